// Letters from the server and from other players.
#include "dev_server/DataTrees.h"
#include "dev_server/services/Services.h"

namespace dev_server {
namespace {

constexpr size_t kKept = 200, kOfOne = 20, kLongest = 2000;
constexpr char kServer[] = "SERVER";  // writes letters too

JsonObject Describe(Server& server, const Letter& letter) {
  Json from = nullptr;
  if (const Account* account = server.world.FindAccount(letter.fromId)) from = Summary(server, *account);
  return {{"id", letter.id},
          {"fromId", letter.fromId},
          {"subject", letter.subject},
          {"body", letter.body},
          {"flexData", WriteJson(letter.flexData)},
          {"dateTime", letter.sent.Iso()},
          {"isRead", letter.isRead},
          {"fromAccount", from}};
}

Letter* FindLetter(Account& me, const std::string& id) {
  auto found = std::ranges::find(me.inbox, id, &Letter::id);
  return found == me.inbox.end() ? nullptr : &*found;
}

}  // namespace

void SendLetter(Server& server, Account& to, Letter letter) {
  // Nobody fills another's inbox: of a player's letters the last ones stay, and those of the server as long as
  // anything else can go.
  auto dropOldest = [&](size_t most, auto isMeant) {
    if (static_cast<size_t>(std::ranges::count_if(to.inbox, isMeant)) < most) return;
    to.inbox.erase(std::next(std::find_if(to.inbox.rbegin(), to.inbox.rend(), isMeant)).base());
  };
  if (letter.fromId != kServer) dropOldest(kOfOne, [&](auto& old) { return old.fromId == letter.fromId; });
  if (to.inbox.size() >= kKept) dropOldest(1, [](auto& old) { return old.isRead || old.fromId != kServer; });
  dropOldest(kKept, [](auto&) { return true; });
  letter.id = server.world.NewId("letter");
  letter.sent = server.Utc();
  to.inbox.insert(to.inbox.begin(), std::move(letter));
  server.Tell(to.id,
              {{"type", "Inbox.RawData"},
               {"Data", JsonObject{{"Type", "NewMessage"},
                                   {"Data", JsonObject{{"message", Describe(server, to.inbox.front())}}}}}});
}

const Service service([](Server& server) {
  server.OnRequest("Inbox.GetList", [&](Account& me, const JsonObject& input) -> JsonObject {
    JsonArray items;
    for (auto& letter : Page(me.inbox, input, "page", "perPage")) items.push_back(Describe(server, letter));
    return {{"Items", std::move(items)}};
  });
  server.OnRequest("Inbox.Get", [&](Account& me, const JsonObject& input) -> JsonObject {
    const Letter* letter = FindLetter(me, Text(input, "messageId"));
    if (!letter) return {};
    return {{"Item", Describe(server, *letter)}};
  });
  server.OnRequest("Inbox.Remove", [&](Account& me, const JsonObject& input) -> JsonObject {
    std::string id = Text(input, "Id");
    return {{"Status", std::erase_if(me.inbox, [&](auto& letter) { return letter.id == id; }) > 0}};
  });
  server.OnRequest("Inbox.ReadMessage", [&](Account& me, const JsonObject& input) -> JsonObject {
    Letter* letter = FindLetter(me, Text(input, "Id"));
    return {{"Status", letter && !std::exchange(letter->isRead, true)}};
  });
  server.OnRequest("Inbox.Send", [&](Account& me, const JsonObject& input) -> JsonObject {
    std::string subject = NameIn(Text(input, "subject"), kLongest), body = Text(input, "body");
    if (subject.size() + body.size() > kLongest) return {{"Error", "TooLong"}};
    if (!me.talk.Take(server.Now())) return {{"Error", "TooMuch"}};
    if (Account* to = server.world.accounts.Edit(Text(input, "accountId")); to && to != &me)
      SendLetter(server, *to, {"", me.id, subject, body, {}, {}, false});
    return {};
  });
  server.OnRequest("Inbox.ActionMessage", [&](Account& me, const JsonObject& input) -> JsonObject {
    Letter* letter = FindLetter(me, Text(input, "Id"));
    if (!letter) return {{"Data", nullptr}};
    JsonObject output;
    if (JsonObject gift = Part(letter->flexData, "Gift");
        Text(input, "ActionName") == "Claim" && !gift.empty()) {
      letter->flexData.stable_erase("Gift");
      server.Get<DataTrees>().Earn(me, {Int(gift, "Coin"), Int(gift, "Cash")});
      output = gift;
    }
    letter->isRead = true;
    return {{"Data", JsonObject{{"outputFlexData", output}, {"updatedMessage", Describe(server, *letter)}}}};
  });

  server.OnContent([&](Account& me, JsonObject& content) {
    content["Inbox"] =
        JsonObject{{"messageCount", static_cast<int64_t>(me.inbox.size())},
                   {"unreadMessageCount", std::ranges::count(me.inbox, false, &Letter::isRead)}};
  });
});

}  // namespace dev_server
