// The other end of the players' voice links. It carries no sound: of those whose microphone is on, one after
// the other counts as speaking.
#pragma once

#include "dev_server/Server.h"

namespace dev_server {

class VoiceRelay {
 public:
  explicit VoiceRelay(Server& server);
  ~VoiceRelay();
  void Open();  // tells the clients where it is; also after the network thread was stopped

  // Whoever comes with that token is this player in that room; it works once.
  void Admit(const std::string& token, const std::string& room, const std::string& accountId);

  enum class Fault { None, Refuse, Drop };  // drops everybody, once
  void SetFault(Fault fault);

 private:
  struct Rooms;
  Server& server;
  std::shared_ptr<Rooms> rooms;  // lives on the network thread
};

}  // namespace dev_server
