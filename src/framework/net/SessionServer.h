// The server's side of game connections, for a server on loopback: takes links, keeps the sessions that come
// and go on them, and loses nothing either. It can be told to misbehave.
//
// Main thread, like GameConnection at the other end.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>

#include "framework/util/Bytes.h"
#include "platform/net/Sockets.h"
#include "platform/objects/Event.h"

namespace framework {

class SessionServer : public Tracked {
 public:
  // One client from its connecting to the end of its session, whatever links carry it.
  class Session : public Tracked {
   public:
    Event<const std::string&> OnText;
    Event<const Bytes&> OnBytes;
    Event<bool> OnAway;  // true: its link is lost; false: it is back
    Event<> OnEnded;     // by whichever side; the session is destroyed right after

    void Send(std::string text, bool compress = false);
    void Send(Bytes bytes, bool compress = false);
    void End();      // the client learns that its session is over
    void CutLink();  // without a word; the client may come back

    std::string serviceName;
    bool isAway = false;
    bool backgroundMode = false, holdMode = false;  // as the client last told

   private:
    friend class SessionServer;
    std::string id;
    SessionServer* server = nullptr;
  };

  struct Options {
    int port = 0;                  // 0: any free one
    std::string certificate, key;  // PEM texts; with them wss is served as well
    double forgetAfter = 60;       // seconds that a session outlives its last link
    int32_t longest = 64 << 20;    // bytes of a message, unpacked: a longer one is damage, and ends its link
    double mostPerSecond = 1e9;    // such bytes from one session, after a beginning of twice the longest
    // Bytes kept for a client that doesn't say what it has got: its session ends. Where it is too much for
    // all together, those go who hold the most.
    size_t mostUnheard = 64 << 20, mostUnheardByAll = size_t{1} << 30;
    std::function<void(WebRequest request)> webRequest;
  };

  // What happens to every link while it is set, those that stand included.
  enum class Fault {
    None,
    Refuse,      // nobody listens
    Silence,     // links are taken and read, and nothing is ever said on them
    Close,       // every session is told that it is over
    NoListener,  // every handshake is answered with "no such listener"
  };

  explicit SessionServer(Options options);
  ~SessionServer() override;

  int Port() const { return port; }  // 0 when the port could not be had
  Event<Session&> OnSession;         // a new one; attach to its events here
  void SetFault(Fault fault);
  size_t SessionCount() const { return sessions.size(); }

 private:
  struct Core;
  struct Link;
  struct Known;

  std::shared_ptr<Core> core;
  std::map<std::string, std::unique_ptr<Session>> sessions;
  int port = 0;
};

}  // namespace framework
