// Invitations to a match, from one friend to others. The match begins once everybody has answered and
// somebody came.
#include <set>

#include "dev_server/services/Lobbies.h"
#include "dev_server/services/Services.h"

namespace dev_server {
namespace {

struct Invitation {
  std::string from;
  std::set<std::string> waiting, concerned;  // account ids; who invites is among the concerned
};

class GameRequests {
 public:
  explicit GameRequests(Server& server);

 private:
  JsonObject Describe(const std::string& id, const Invitation& invitation);
  void Push(const std::string& to, const char* type, JsonObject data) {
    server.Tell(to, {{"type", "Friends"}, {"Data", JsonObject{{"Type", type}, {"Data", std::move(data)}}}});
  }
  // Each gives what went wrong, or "".
  const char* Create(Account& me, const std::string&, const JsonObject& input);
  const char* Cancel(Account& me, const std::string& id, const JsonObject&);
  const char* Reject(Account& me, const std::string& id, const JsonObject&);
  const char* Accept(Account& me, const std::string& id, const JsonObject&);
  void Withdraw(const std::string& id);
  void End(const std::string& id);  // also for those who wait in its lobby
  void StartWhenAnswered(const std::string& id);
  static std::string Door(const std::string& id) { return "invitation " + id; }

  Server& server;
  std::map<std::string, Invitation> invitations;
};

GameRequests::GameRequests(Server& server) : server(server) {
  auto on = [&](const char* name, auto ask) {
    server.OnRequest(name, [this, ask](Account& me, const JsonObject& input) -> JsonObject {
      std::string error = (this->*ask)(me, Text(input, "RequestId"), input);
      return {{"Data", JsonObject{{"Status", error.empty() ? 0 : 1}, {"Error", error}}}};
    });
  };
  on("Friends.CreateGameRequest", &GameRequests::Create);
  on("Friends.CancellGameRequest", &GameRequests::Cancel);
  on("Friends.RejectGameRequest", &GameRequests::Reject);
  on("Friends.AcceptGameRequest", &GameRequests::Accept);
  server.OnContent([this](Account& me, JsonObject& content) {
    Lobby* lobby = this->server.Get<Lobbies>().Of(me);
    JsonArray open;
    for (auto& [id, invitation] : invitations)
      if (invitation.waiting.contains(me.id) || (lobby && lobby->door == Door(id)))
        open.push_back(Describe(id, invitation));
    content["InboxGameRequests"] = std::move(open);
  });
}

JsonObject GameRequests::Describe(const std::string& id, const Invitation& invitation) {
  const Account* from = server.world.FindAccount(invitation.from);
  Lobby* lobby = server.Get<Lobbies>().Behind(Door(id));
  return {{"RequestId", id},
          {"FromAccountId", invitation.from},
          {"FromNickname", from ? from->nickname : ""},
          {"Lobby", lobby ? Lobbies::Describe(server, *lobby) : JsonObject{{"Members", JsonArray()}}}};
}

const char* GameRequests::Create(Account& me, const std::string&, const JsonObject& input) {
  auto table = FindTable(server, Text(input, "MatchName"), Text(Part(input, "InputFlexData"), "ModeName"));
  if (!table) return "NotFoundMatch";
  if (!DataTrees::CanPay(me, table->Fee())) return "NotEnoughCoin";
  Invitation invitation{me.id, {}, {}};
  for (const Json& target : List(input, "Targets"))
    if (std::string id = TextOf(&target); Contains(me.friends, id) && server.Find(id))
      invitation.waiting.insert(id);
  if (invitation.waiting.empty()) return "NobodyThere";
  if (invitation.waiting.size() > 3) return "TooMany";
  invitation.concerned = invitation.waiting;
  invitation.concerned.insert(me.id);

  std::string id = server.world.NewId("invitation");
  auto& lobbies = server.Get<Lobbies>();
  lobbies.Enter(me, *table, Door(id), {});
  Lobby& lobby = *lobbies.Behind(Door(id));
  lobby.onEmpty = [this, id] { Withdraw(id); };
  lobby.onStart = [this, id](Match& match) {
    JsonObject start{{"RequestId", id}, {"GameSession", match.GameSession()}};
    for (auto& member : match.members)
      if (member.account) Push(member.account->id, "OnGameSessionStart", start);
    Withdraw(id);  // for all others
  };
  invitations[id] = invitation;
  for (auto& person : invitation.concerned) Push(person, "OnGameRequest", Describe(id, invitation));
  return "";
}

void GameRequests::Withdraw(const std::string& id) {
  auto node = invitations.extract(id);
  if (node.empty()) return;
  for (auto& person : node.mapped().concerned) Push(person, "OnCancellGameRequest", {{"RequestId", id}});
}

void GameRequests::End(const std::string& id) {
  auto& lobbies = server.Get<Lobbies>();
  Withdraw(id);
  while (Lobby* lobby = lobbies.Behind(Door(id))) lobbies.Dismiss(*lobby->members.front().account);
}

const char* GameRequests::Cancel(Account& me, const std::string& id, const JsonObject&) {
  auto found = invitations.find(id);
  if (found == invitations.end() || found->second.from != me.id) return "NotFoundRequest";
  End(id);
  return "";
}

const char* GameRequests::Reject(Account& me, const std::string& id, const JsonObject&) {
  auto found = invitations.find(id);
  if (found == invitations.end() || !found->second.waiting.erase(me.id)) return "NotFoundRequest";
  Push(found->second.from, "OnRejectGameRequest", {{"RequestId", id}, {"From", Person(server, me)}});
  StartWhenAnswered(id);
  return "";
}

const char* GameRequests::Accept(Account& me, const std::string& id, const JsonObject&) {
  auto found = invitations.find(id);
  auto& lobbies = server.Get<Lobbies>();
  Lobby* lobby = lobbies.Behind(Door(id));
  if (found == invitations.end() || !lobby || !found->second.waiting.contains(me.id))
    return "NotFoundRequest";
  if (!DataTrees::CanPay(me, lobby->table.Fee())) return "NotEnoughCoin";
  found->second.waiting.erase(me.id);
  Table table = lobby->table;
  lobbies.Enter(me, table, Door(id), {});
  StartWhenAnswered(id);
  return "";
}

void GameRequests::StartWhenAnswered(const std::string& id) {
  auto found = invitations.find(id);
  auto& lobbies = server.Get<Lobbies>();
  Lobby* lobby = lobbies.Behind(Door(id));
  if (found == invitations.end() || !lobby || !found->second.waiting.empty()) return;
  // Nobody plays, and pays, without the friend who has invited.
  const Account* host = server.world.FindAccount(found->second.from);
  bool isHostThere = host && lobbies.Of(*host) == lobby && DataTrees::CanPay(*host, lobby->table.Fee());
  if (isHostThere && lobby->members.size() > 1)
    lobbies.Start(*lobby);
  else
    End(id);
}

}  // namespace

const Service service([](Server& server) { server.Get<GameRequests>(); });

}  // namespace dev_server
