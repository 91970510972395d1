// Where players wait for their match to begin.
#pragma once

#include <memory>
#include <vector>

#include "platform/objects/Event.h"
#include "server_client/services/AccountInfo.h"

namespace server_client::QuarnServer {

class Lobby;
using LobbyRef = std::shared_ptr<Lobby>;

class Lobby : public Tracked {
 public:
  struct Member {
    QuarnServer::AccountInfo AccountInfo;
    FlexData InputFlexData;  // what the member declared on entry

    static Member Parse(const JsonObject& jObject);
  };

  std::string Id;
  std::string UniqueId;
  std::string MatchName;
  std::vector<Member> Members;  // the first is the host

  Event<const Member&, const std::string&> OnReceivedMessage;
  Event<const Member&> OnEnterMember;  // who is listed by then
  Event<const Member&> OnExitMember;   // who isn't any more
  Event<> OnSwitch;                    // all of the above was replaced

  // To the other members; it doesn't come back.
  void SendMessage(std::string_view message) const;

  static LobbyRef Parse(const JsonObject& jObject);

  // --- For the server's messages
  void OnRecievedData(const JsonObject& data);
  void Switch(const JsonObject& data);

 private:
  void SetLobbyData(const JsonObject& data);
};

// None unless a search or a friendly room is under way. Nobody is told when it goes.
const LobbyRef& CurrentLobby();
// Forgets the lobby. The next one is handed to `OnActiveLobby`, once.
void ExpectLobby(Callback<const LobbyRef&> OnActiveLobby);

}  // namespace server_client::QuarnServer
