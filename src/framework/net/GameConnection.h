// The connection as the game knows it: texts and binary records to and from the server, in order,
// whatever happens to the links underneath. Its events come on the main thread; everything else
// happens on the network thread.
#pragma once

#include <atomic>
#include <memory>
#include <string>

#include "framework/net/DisconnectReason.h"
#include "framework/util/Bytes.h"
#include "platform/objects/Event.h"

namespace framework {

// Made and destroyed on the main thread. One object serves for one connection after the other, but each
// connection starts from nothing. Destroying it closes the connection.
class GameConnection : public Tracked {
 public:
  enum class ConnectionStatus { Disconnected, Connected, Connecting };

  Event<> OnConnectedToServer;
  Event<DisconnectReason> OnDisconnect;
  Event<const Bytes&> OnRecievedBytes;
  Event<const std::string&> OnRecievedString;

  GameConnection();
  ~GameConnection() override;

  // Nothing happens unless it is disconnected. For what `hostname` may be see Connection.
  void Connect(const std::string& hostname, int port, const std::string& serviceName);
  // Tells the server. What waits for the next flush is dropped. With `mainThread`, for an app that quits,
  // this returns when the server's message has been sent.
  void Disconnect(bool mainThread = false);

  // Any thread. `compress` packs the message with gzip; `AddToFlush` lets it wait for the next Flush, which
  // sends all that has gathered as one.
  void Send(std::string msg, bool compress, bool AddToFlush);
  void Send(Bytes bytes, bool compress, bool AddToFlush);
  void Flush();

  void Resume();  // leaves the link for a new one, now
  void SetBackgroundMode(bool flag);
  void SetHold(bool flag);

  ConnectionStatus Status() const;
  bool IsLowConnection() const;

 private:
  struct Front;
  struct Core;
  void Begin();
  void Leave();

  std::shared_ptr<Front> front;
  std::shared_ptr<Core> core;
  bool used = false;
};

}  // namespace framework
