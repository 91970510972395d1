// Sockets for the network thread: streams, WebSockets and datagrams, the client's side and the server's.
// Everything here is made, used and destroyed on that thread, and calls back on it.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "platform/Namespaces.h"

namespace platform {

enum class NetError { Closed, TimedOut, Refused, HostDown, HostUnreachable, HostNotFound, Other };

struct StreamAddress {
  std::string host;  // a name, an IPv4 or an IPv6 address
  int port = 0;
  bool tls = false;
  std::string webSocketTarget;  // path and query; empty for a plain stream of bytes
};

// One connection to another program. Over a WebSocket what is sent and received are whole binary messages, of
// at most 64 MiB and a little; over a plain stream they are pieces of any length.
class Stream {
 public:
  struct Events {
    std::function<void()> opened;  // connected, with every handshake done
    std::function<void(std::span<const uint8_t> bytes)> received;
    std::function<void(NetError error)> ended;  // once, the last of all
  };

  // Connects at once. There is no time limit; whoever opens a stream sets one of its own.
  Stream(StreamAddress address, Events events);
  // Cuts the connection if it still stands. No event comes after this, nor after Close.
  ~Stream();

  void Send(std::vector<uint8_t> bytes);
  // Lets what was sent go out and says goodbye, within a second at most. The stream object may go meanwhile.
  void Close();

  void SetNoDelay(bool on);
  // The longest piece read at once from a plain stream, and the system's own buffers for it, which it chooses
  // itself otherwise.
  void SetBufferSize(int bytes);

  // The server's side: what the client asked for, "" on a plain stream.
  const std::string& Target() const;
  // Takes the events of a stream that a Listener handed over. `opened` isn't called: it is open. A caller who
  // must still show what it wants stays a stranger until Know.
  void Accept(Events events, bool isKnown = true);
  void Know();

  struct Impl;
  explicit Stream(std::shared_ptr<Impl> impl);

 private:
  friend class UdpSocket;
  int Handle() const;
  std::shared_ptr<Impl> impl;
};

// A web request that was no WebSocket. The answer may be given later and from any thread, once.
struct WebRequest {
  std::string method;
  std::string target;  // path and query as they came
  std::vector<std::pair<std::string, std::string>> headers;
  std::string body;
  std::function<void(int status, std::string contentType, std::string body)> answer;
};

// The server's side, on loopback. One port takes plain streams, WebSockets and web requests, and with a
// certificate the last two over TLS as well: the first byte tells them apart.
//
// Nobody can shut the others out: callers stay strangers until they are known or answered, for 15 seconds at
// most. They hold no more than a quarter of the handles that this program may have open; then the one who has
// waited longest goes for the next.
class Listener {
 public:
  struct Options {
    int port = 0;                  // 0: any free one
    std::string certificate, key;  // PEM texts
    // Bytes, for which there are no usual values: of a WebSocket's message, of one by a stranger as of a web
    // request's body, and of what a caller doesn't take. It is cut then.
    size_t longest, longestOfStrangers, mostUnsent;
  };
  using Accepted = std::function<void(std::unique_ptr<Stream> stream)>;
  using Requested = std::function<void(WebRequest request)>;
  Listener(Options options, Accepted accepted, Requested requested = {});
  ~Listener();
  int Port() const;  // 0 when the port could not be had

 private:
  struct Impl;
  std::shared_ptr<Impl> impl;
};

// Datagrams to and from one other program.
class UdpSocket {
 public:
  using Received = std::function<void(std::span<const uint8_t> datagram)>;

  // To the other end of a plain or encrypted stream, at the same address and port.
  UdpSocket(const Stream& beside, Received received);
  // To an IPv4 or IPv6 address. Anything else is heard and answered by nobody.
  UdpSocket(const std::string& address, int port, Received received);
  ~UdpSocket();
  void Send(std::span<const uint8_t> datagram);  // may be lost, here or on the way
  StreamAddress EndPoint() const;                // of the other program; empty without one

 private:
  struct Impl;
  std::shared_ptr<Impl> impl;
};

// PEM text of certificates to trust in place of the system's: for tests and a server on loopback. Any thread,
// before the first encrypted connection; holds for streams and for Http.
void TrustOnly(std::string certificates);
const std::string& TrustedOnly();

}  // namespace platform
