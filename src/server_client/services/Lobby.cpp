#include "server_client/services/Lobby.h"

#include "platform/objects/Global.h"
#include "server_client/core/Fields.h"
#include "server_client/core/QuarnServer.h"
#include "server_client/services/Services.h"

namespace server_client {
namespace QuarnServer {
namespace {

struct State {
  LobbyRef current;
  Callback<const LobbyRef&> onActiveLobby;
};
Global<State> lobbies;

}  // namespace

Lobby::Member Lobby::Member::Parse(const JsonObject& jObject) {
  return {QuarnServer::AccountInfo::Parse(jObject), FlexData::Parse(Find(jObject, "FlexData"))};
}

LobbyRef Lobby::Parse(const JsonObject& jObject) {
  auto lobby = std::make_shared<Lobby>();
  lobby->SetLobbyData(jObject);
  return lobby;
}

void Lobby::SetLobbyData(const JsonObject& data) {
  Members = ParseReadable<Member>(NeedArray(data, "Members"));
  Id = TextIn(data, "Id");
  UniqueId = TextIn(data, "UniqueId");
  MatchName = TextIn(data, "MatchName");
}

void Lobby::Switch(const JsonObject& data) {
  SetLobbyData(data);
  OnSwitch();
}

void Lobby::OnRecievedData(const JsonObject& data) {
  std::string type = TextIn(data, "Type");
  if (type == "OnEnterMember") {
    Member member = Member::Parse(NeedObject(data, "Member"));
    Members.push_back(member);
    OnEnterMember(member);
    return;
  }
  std::string accountId = TextIn(data, "AccountId");
  auto found = std::find_if(Members.begin(), Members.end(),
                            [&](const Member& member) { return member.AccountInfo.AccountId == accountId; });
  if (found == Members.end()) return;
  Member member = *found;
  if (type == "Message") {
    OnReceivedMessage(member, TextIn(data, "Message"));
  } else if (type == "OnExitMember") {
    Members.erase(found);
    OnExitMember(member);
  }
}

void Lobby::SendMessage(std::string_view message) const {
  Send(JsonObject{{"type", "Lobby"}, {"Data", JsonObject{{"Type", "Message"}, {"Message", message}}}}, true,
       false);
}

const LobbyRef& CurrentLobby() { return lobbies->current; }

void ExpectLobby(Callback<const LobbyRef&> OnActiveLobby) {
  lobbies->current = nullptr;
  lobbies->onActiveLobby = std::move(OnActiveLobby);
}

}  // namespace QuarnServer

// A lobby may be left by whoever hears of it: it is held until all have heard.
void AddLobby(Registry& registry) {
  using namespace QuarnServer;
  registry.OnPush("Lobby.Set", [](const JsonObject& message) {
    const JsonObject& data = NeedObject(message, "Data");
    if (LobbyRef lobby = CurrentLobby()) return lobby->Switch(data);
    LobbyRef lobby = lobbies->current = Lobby::Parse(data);
    std::exchange(lobbies->onActiveLobby, {})(lobby);
  });
  registry.OnOtherAccount([] { *lobbies = {}; });
  registry.OnPush("Lobby.UnSet", [](const JsonObject&) { lobbies->current = nullptr; });
  registry.OnPush("Lobby", [](const JsonObject& message) {
    if (LobbyRef lobby = CurrentLobby()) lobby->OnRecievedData(NeedObject(message, "Data"));
  });
}

}  // namespace server_client
