// One session with the game server that outlives the links under it. When a link breaks for a reason that may
// pass, it opens another, asks the server to go on, and sends again what the server hasn't acknowledged; what
// the server sent arrives once and in order.
//
// Lives on the network thread; what other threads may ask is marked. One object is one session.
#pragma once

#include "framework/net/Connection.h"
#include "framework/net/ReliableMessages.h"

namespace framework {

class StickyConnection : public std::enable_shared_from_this<StickyConnection> {
 public:
  enum class ConnectionStatus { Disconnected, Connected, Connecting };

  // What the owner sets before it connects.
  double DisconnectTime = 15;                                 // seconds of trying to come back
  std::function<void()> OnConnectedToServer;                  // once: coming back is no news
  std::function<void(DisconnectReason reason)> OnDisconnect;  // once, the last of all
  std::function<bool(ByteView message)> OnReceivedPacket;     // false: the message is damaged
  std::function<void(ByteView message)> OnReceivedUDPPacket;

  void Connect(const std::string& Hostname, int Port, const std::string& ServiceName);
  void Send(ByteView message, bool ctrPacket = false);
  void SendCtr(ByteView message) { Send(message, true); }
  void BulkSend(std::span<const Bytes> Packets, bool ctrPacket = false);  // one message with one number
  void SendNoGuaranty(ByteView message);  // may get lost, and does while the session is resuming
  void UDPSend(ByteView message);

  // In the background the first loss of the link ends the session, unless it is on hold.
  void SetBackgroundMode(bool flag);
  void SetHold(bool flag);
  void Resume();  // leaves the link for a new one, now
  void Disconnect(DisconnectReason Resone = DisconnectReason::FromClient);
  void SetConfig(int bufferSize, bool NoDelay);

  const std::string& Id() const { return id; }
  ConnectionStatus Status() const { return status; }  // any thread
  bool IsLowConnection() const;                       // any thread

 private:
  void OpenLink();
  void LinkConnected();
  void LinkLost(DisconnectReason reason);
  void Try_Resume_Connection(DisconnectReason reason);
  void AttemptFailed(DisconnectReason reason);
  void AwaitAnswer();
  void Write(ByteView message);
  void Control(std::string_view name, bool flag);

  bool Received(ByteView message);
  bool ReceivedReliable(uint8_t type, ByteReader& reader);
  void Resumed();

  std::atomic<ConnectionStatus> status = ConnectionStatus::Disconnected;
  std::atomic<bool> resumeing = false;
  std::shared_ptr<std::atomic<double>> dataStopwatch = std::make_shared<std::atomic<double>>(0);

  std::string id, hostname, serviceName;
  int port = 0;
  std::string ListenerId = "NONE";  // of the first link, for all others
  std::shared_ptr<Connection> CurrentConnection;
  ReliableMessages messages;
  bool backgroundMode = false, hold = false;
  std::optional<int> bufferSize;  // once somebody has asked for one
  bool NoDelay = true;

  double resumeTimeout = 0;     // since when the way back is sought
  bool resumeExtended = false;  // a link that was taken has given it more time
  int32_t brokenAfter = -2;     // the last sound message before a gap or damage that a resume should mend
  NetTimer timer;               // for the next attempt, or for the server's answer
};

}  // namespace framework
