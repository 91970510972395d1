// One link to the game server, over a WebSocket or plain TCP: connects, shakes hands with the server's
// service, keeps itself alive, notices silence, and tells once why it ended. It serves for one attempt;
// whoever wants another makes a new one.
//
// Lives on the network thread; its owner holds the only lasting reference.
#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "framework/net/DisconnectReason.h"
#include "framework/net/Packet.h"
#include "framework/net/QuarnUdpClient.h"
#include "platform/net/NetThread.h"
#include "platform/net/Sockets.h"

namespace framework {

class Connection : public std::enable_shared_from_this<Connection> {
 public:
  enum class ConnectionStatus { Disconnected, Connected, Connecting };

  // Over all links since the program started. Received ones are those of TCP streams.
  static inline std::atomic<int64_t> SentBytes = 0, ReceivedBytes = 0;

  // What the owner sets before it connects.
  double KeepAliveTime = 4;    // seconds between two signs of life, and between two looks for silence
  double DisconnectTime = 15;  // seconds to open, then to be accepted, and of silence on a TCP link
  std::function<void()> OnConnected;
  std::function<void(DisconnectReason reason)> OnDisconnect;  // at most once
  std::function<bool(ByteView message)> OnReceivedPacket;     // false: the message is damaged, end the link
  std::function<void(ByteView message)> OnReceivedUDPPacket;
  // When something last came, by the network's clock. The owner may share its own, to
  // be read on other threads.
  std::shared_ptr<std::atomic<double>> dataStopwatch = std::make_shared<std::atomic<double>>(0);

  // `Hostname` is a name, an address, or a URL whose scheme is ws or wss: of that only scheme and host count.
  // Without a service name no answer is awaited: the link counts as connected as soon as it is open.
  void Connect(const std::string& Hostname, int Port, std::optional<std::string> ServiceName,
               std::string ListenerId);
  void Send(ByteView bytes);  // dropped unless connected
  void UDPSend(ByteView bytes);
  // The client's own close: the server is told, and everything sent before still goes out. With `mainThread`,
  // for an app that quits, OnDisconnect isn't raised.
  void Disconnect(bool mainThread = false);
  // Ends the link without a word to the server and raises OnDisconnect.
  void End(DisconnectReason reason);

  // The size, in bytes, is that of the pieces read and of the socket's buffers. Until somebody asks for one
  // the system chooses the latter.
  void SetConfig(int bufferSize, bool NoDelay);
  ConnectionStatus Status() const { return status; }
  const std::optional<std::string>& ServiceName() const { return serviceName; }
  const std::string& ListenerId() const { return listenerId; }
  int64_t UdpId() const { return udpId; }  // of this client among all datagrams, given by the server
  double LastDataReceived() const { return NetThread::Now() - *dataStopwatch; }  // seconds ago
  bool IsLowConnection() const { return LastDataReceived() > 1.5 * KeepAliveTime; }

 private:
  void Configure();
  void AwaitServer();
  void Opened();
  void Connected();
  void Beat();
  void SendPacket(uint8_t type, Bytes payload = {});
  void PacketParser_onReadyPacket(const Packet& packet);
  void ReceivedDatagram(ByteView body);

  ConnectionStatus status = ConnectionStatus::Disconnected;
  bool used = false;
  bool isWebSocket = false;
  std::optional<std::string> serviceName;
  std::string listenerId;
  std::optional<int> bufferSize;
  bool noDelay = true;
  int64_t udpId = 0;
  PacketParser packetParser{[this](const Packet& packet) { PacketParser_onReadyPacket(packet); }};
  std::unique_ptr<Stream> stream;
  NetTimer timer;
  std::unique_ptr<QuarnUdpClient> udpClient;
};

}  // namespace framework
