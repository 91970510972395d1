// What clans say to each other, their common tree, and matches that are arranged in the chat.
#include "dev_server/services/Clans.h"
#include "dev_server/services/Services.h"

namespace dev_server {
namespace {

constexpr size_t kKept = 300, kLongest = 200, kLongestId = 64, kLargestTree = 8 << 10;
constexpr size_t kLargestNote = 1 << 10;  // what an invitation may carry for its author's game
constexpr double kMatchWait = 30;         // seconds until bots join those who answered

std::string Door(const std::string& messageId) { return "clan " + messageId; }

// Without the keys by which apps know gifts and the looks of a message: those are the server's to say.
JsonObject NoteIn(const JsonObject& written) {
  JsonObject note;
  for (const auto& [key, value] : written)
    if (!key.starts_with("Dovi") || key == "DoviClientMessageId") note.emplace(key, value);
  return WriteJson(note).size() <= kLargestNote ? note : JsonObject();
}

}  // namespace

void Clans::AddChat() {
  EndInvitations();
  server.OnMessage("Clan", [this](Account& me, const JsonObject& message) {
    const JsonObject& envelope = Part(message, "Data");
    const JsonObject& data = Part(envelope, "Data");
    std::string type = Text(envelope, "Type");
    Clan* clan = Of(me);
    if (!clan || AccessOf(*clan, me) > dev_server::User) return;
    if ((type == "IsTyping" || type == "NewMessage") && IsShadowed(server, me)) return;
    if (type == "IsTyping" && me.talk.Take(server.Now()))
      Push(*clan, "IsTyping", {{"FromUser", me.id}, {"Nickname", me.nickname}});
    if (JsonObject diff = Part(data, "Diff"); type == "FlexData.Update") {
      diff.stable_erase("GoldenPassGifts");  // the server's own
      if (diff.empty() || WriteJson(clan->client).size() + WriteJson(diff).size() > kLargestTree) return;
      Util::CombineJson(clan->client, diff);
      Push(*clan, "FlexData.Update", {{"DomainName", "Client"}, {"Diff", diff}});
    }
    if (type != "NewMessage") return;
    std::string text = Text(data, "Message");
    if (!IsSayable(text) || Utf16Length(text) > kLongest) return;
    // Its author's app knows it by that again.
    JsonObject tree;
    if (std::string id = Text(Part(data, "FlexData"), "DoviClientMessageId"); id.size() <= kLongestId)
      tree["DoviClientMessageId"] = id;
    Say(*clan, {"", "Chat", me.id, me.nickname, StyleOf(me), text, tree, {}, {}});
  });

  server.OnRequest("Clan.GetMessage", [this](Account& me, const JsonObject& input) -> JsonObject {
    if (Clan* clan = Of(me); clan && AccessOf(*clan, me) <= dev_server::User) {
      auto found = std::ranges::find(clan->messages, Text(input, "messageId"), &ClanMessage::id);
      if (found != clan->messages.end()) return {{"Data", Describe(*found)}};
    }
    return {{"Data", nullptr}};
  });
  server.OnRequest("Clan.ActionMessage", [](Account&, const JsonObject&) -> JsonObject {
    return {{"Data", JsonObject{{"Status", 0}, {"Result", JsonObject()}}}};
  });

  server.OnRequest("Clan.CreateMatchRequest", [this](Account& me, const JsonObject& input, Answer answer) {
    RequestMatch(me, input, answer);
  });
  server.OnRequest("Clan.AcceptMatchRequest", [this](Account& me, const JsonObject& input, Answer answer) {
    AcceptMatch(me, input, answer);
  });
  server.OnRequest("Clan.CancelMatchRequest", [this](Account& me, const JsonObject&) -> JsonObject {
    Lobby* lobby = server.Get<Lobbies>().Of(me);
    if (!lobby || !lobby->door.starts_with("clan "))
      return {{"Data", JsonObject{{"Success", false}, {"Error", "NotInLobby"}}}};
    server.Get<Lobbies>().Dismiss(me);
    return {{"Data", JsonObject{{"Success", true}}}};
  });
}

JsonObject Clans::Describe(const ClanMessage& message) {
  JsonObject object{{"SysMessageType", message.sysType},
                    {"Id", message.id},
                    {"FromUser", message.fromUser},
                    {"Nickname", message.nickname},
                    {"Type", message.type},
                    {"Message", message.message},
                    {"FlexData", WriteJson(message.flexData)},
                    {"Seen", false},
                    {"DateTime", message.sent.Iso()}};
  if (!message.metaData.empty()) object["MetaData"] = WriteJson(message.metaData);
  return object;
}

void Clans::Say(Clan& clan, ClanMessage message) {
  // All that stands in the chat is talk, also who comes and goes and who looks for a match.
  if (!server.world.accounts.Edit(message.fromUser)->talk.Take(server.Now())) return;
  if (message.id.empty()) message.id = server.world.NewId("clan-message");
  message.sent = server.Utc();
  clan.messages.push_back(std::move(message));
  Shorten<ClanMessage>(
      clan.messages, kKept,
      [](auto& one) {
        return one.type.size() + one.message.size() + WriteJson(one.flexData).size() +
               WriteJson(one.metaData).size();
      },
      &ClanMessage::fromUser);
  Push(clan, "NewMessage", Describe(clan.messages.back()));  // to its author too
}

void Clans::Announce(Clan& clan, const Account& who, const std::string& what) {
  std::string text = "\u2068" + who.nickname + "\u2069 " + what;  // whatever the name is written in
  Say(clan, {"", "Event", who.id, who.nickname, "text", text, {}, {}, {}});
}

Clans::Result Clans::RemoveMessage(Account& me, const JsonObject& input) {
  Clan* clan = Of(me);
  if (!clan) return {2, {}};
  auto found = std::ranges::find(clan->messages, Text(input, "Id"), &ClanMessage::id);
  if (found == clan->messages.end()) return {2, {}};
  if (found->fromUser != me.id && AccessOf(*clan, me) > Admin) return {1, {}};
  std::string id = found->id;
  clan->messages.erase(found);
  Push(*clan, "RemoveMessage", {{"MessageId", id}});
  return {0, {}};
}

// --- Matches arranged in the chat: the message shows how far it has come.

// No lobby and no match survives the server's end.
void Clans::EndInvitations() {
  auto isOpen = [](const ClanMessage& message) { return Text(message.metaData, "Status").starts_with("In"); };
  for (auto& [id, clan] : server.world.clans) {
    if (std::ranges::none_of(clan.messages, isOpen)) continue;
    for (auto& message : server.world.clans.Edit(id)->messages)
      if (isOpen(message)) message.metaData["Status"] = "TimeOut";
  }
}

void Clans::RequestMatch(Account& me, const JsonObject& input, Answer answer) {
  auto table =
      FindTable(server, Text(input, "MatchName"), Text(Part(input, "MatchInputFlexData"), "ModeName"));
  Clan* clan = Of(me);
  if (!clan || AccessOf(*clan, me) > dev_server::User || !table || table->isFriendly)
    return answer({{"Status", "Error"}, {"error", clan ? "NotFoundMatch" : "NoClan"}});
  if (!DataTrees::CanPay(me, table->Fee()))
    return answer({{"Status", "NotEnoughCoin"}, {"error", "no coins"}});

  std::string id = server.world.NewId("clan-message");
  auto change = [this, clanId = clan->id, id](std::string_view status, Match* match) {
    Clan* clan = server.world.clans.Edit(clanId);
    if (!clan) return;
    auto message = std::ranges::find(clan->messages, id, &ClanMessage::id);
    if (message == clan->messages.end()) return;
    message->metaData["Status"] = status;
    if (match) {
      message->metaData["SessionId"] = match->id;
      JsonArray members;
      for (auto& member : match->members)
        if (member.account)
          members.push_back(
              JsonObject{{"AccountId", member.account->id}, {"MatchInputFlexData", member.input}});
      message->metaData["Members"] = std::move(members);
      if (status == "Result" && match->winningTeam)
        message->metaData["Result"] = WriteJson(match->FinishResult());
    }
    Push(*clan, "UpdateMessage", Describe(*message));
  };

  auto& lobbies = server.Get<Lobbies>();
  lobbies.Enter(me, *table, Door(id), answer, kMatchWait);
  Lobby& lobby = *lobbies.Behind(Door(id));
  lobby.onStart = [change](Match& match) {
    change("InGame", &match);
    match.WhenSettled([change, &match] { change("Result", &match); });
  };
  lobby.onEmpty = [change] { change("TimeOut", nullptr); };

  JsonObject inviter{{"AccountId", me.id}, {"MatchInputFlexData", lobby.members.front().input}};
  JsonObject metaData{{"MatchConfig", table->Config()},
                      {"Status", "InMatching"},
                      {"SessionId", ""},
                      {"Members", JsonArray{Json(inviter)}},
                      {"Result", nullptr}};
  std::string type = Text(input, "Type");
  JsonObject note = NoteIn(Part(input, "MessageFlexData"));
  bool isAnothersStyle = type == "golden" && type != StyleOf(me);
  if (!IsSayable(type) || type.size() > kLongestId || isAnothersStyle) type = "text";
  if (IsShadowed(server, me)) type = "text", note = {};
  Say(*clan, {id, "MatchRequest", me.id, me.nickname, type, "", note, metaData, {}});
}

void Clans::AcceptMatch(Account& me, const JsonObject& input, Answer answer) {
  std::string id = Text(input, "MessageId");
  Clan* clan = Of(me);
  Lobby* lobby = server.Get<Lobbies>().Behind(Door(id));
  bool isOurs = clan && AccessOf(*clan, me) <= dev_server::User &&
                std::ranges::find(clan->messages, id, &ClanMessage::id) != clan->messages.end();
  if (!lobby || !isOurs || server.Get<Lobbies>().Of(me) == lobby)
    return answer({{"Status", "Error"}, {"error", "NotFoundRequest"}});
  Table table = lobby->table;
  if (!DataTrees::CanPay(me, table.Fee()))
    return answer({{"Status", "NotEnoughCoin"}, {"error", "no coins"}});
  server.Get<Lobbies>().Enter(me, table, Door(id), answer);
}

}  // namespace dev_server
