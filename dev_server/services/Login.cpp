// The road to being online: a new account, the login with its outcomes, and the content.
#include <fmt/format.h>

#include "dev_server/DataTrees.h"
#include "dev_server/services/Services.h"
#include "dev_server/services/Upkeep.h"
#include "framework/data/SampleContent.h"

namespace dev_server {
namespace {

void TakeOfflineEdits(Server& server, Account& account, const JsonObject& offline) {
  // Another player's, made before the device changed hands.
  if (std::string owner = Text(offline, "AccountId"); !owner.empty() && owner != account.id) return;
  JsonObject client = Part(offline, "DiffFlexData.Client"), profile = Part(offline, "DiffFlexData.Profile");
  // A client that died before it saved its new number sends the same edits again: they are known by their
  // text. With any others it has been used since, so they count although the number is old.
  std::string edits = WriteJson(JsonArray{client, profile});
  std::string number = Text(offline, "SaveNumberId");
  bool isCurrent = number.empty() || IntOf(Find(offline, "SaveNumberId")) == account.saveNumber;
  if (isCurrent || edits != account.lastOfflineEdits) {
    auto& trees = server.Get<DataTrees>();
    trees.TakeEdits(account, Tree::Client, client, false);
    trees.TakeEdits(account, Tree::Profile, profile, false);
    if (!Text(offline, "Nickname").empty() && !Text(offline, "AccountId").empty())
      account.nickname = Text(offline, "Nickname");
  }
  account.lastOfflineEdits = edits;
  ++account.saveNumber;
}

// What the login ends with, without the highest version, which every outcome carries.
JsonObject LogIn(Server& server, Connection& from, const JsonObject& input) {
  JsonObject maintenance = server.Get<Upkeep>().Maintenance();
  if (std::string status = server.faults.loginStatus; status == "Maintenance" && maintenance.empty())
    return {{"Status", status}, {"Maintenance", JsonObject{{"InMaintenance", false}}}};
  else if (!status.empty())
    return {{"Status", status}};
  if (!maintenance.empty()) return {{"Status", "Maintenance"}, {"Maintenance", maintenance}};
  if (NumberOf(Find(input, "Version")) < server.settings.lowestVersion) return {{"Status", "ForceUpdate"}};

  Account* account = server.world.FindByToken(Text(input, "LoginToken"));
  if (!account) return {{"Status", "NotFoundAccount"}};
  if (account->ban.until > server.Utc())
    return {{"Status", "LimitedAccount"},
            {"Reason", JsonObject{{"reason", account->ban.reason}, {"time", account->ban.time}}},
            {"BanUntilUtc", account->ban.until.Iso()}};

  server.TakeOver(from, *account);
  account->language = Text(input, "Language");
  TakeOfflineEdits(server, *account, Part(input, "OfflineData"));
  return {{"Status", "Success"}, {"SaveNumberId", account->saveNumber}};
}

void FillContent(Server& server, Account& me, JsonObject& content) {
  for (auto key : {"Nickname", "Avatar", "AccountId", "UniqueId"})
    content[key] = Text(Summary(server, me), key);
  if (me.rateStars >= 0)
    content["RateStars"] = me.rateStars;
  else
    content.stable_erase("RateStars");
  content["FlexData.Client"] = me.client;
  content["FlexData.Profile"] = me.profile;
  content["ServerTime_utc"] = server.Utc().Iso();
}

}  // namespace

void AddLogin(Server& server) {
  server.OnGreeting("Register", [&](Connection&, const JsonObject&, Answer answer) {
    Account& account = server.world.NewAccount(server.settings.sample, server.Utc());
    Log::Info(fmt::format("[Login] {} is new.", account.id));
    answer({{"LoginToken", account.token}});
  });

  server.OnGreeting("Login", [&](Connection& from, const JsonObject& input, Answer answer) {
    JsonObject result = LogIn(server, from, input);
    result["HighestAvailableVersion"] =
        std::max(server.settings.highestVersion, server.settings.lowestVersion);
    Log::Info(
        fmt::format("[Login] {}: {}", from.account ? from.account->id : "someone", Text(result, "Status")));
    answer(result);
  });

  server.OnRequest("Content", [&](Account& me, const JsonObject&, Answer answer) {
    for (auto& connection : server.Connections())
      if (connection->account == &me) {
        auto held = connection;
        answer(server.ContentOf(me));
        server.Arrive(*held);
        return;
      }
  });

  server.OnContent(
      [&, sample = SampleContent::ContentReply(server.settings.sample)](Account& me, JsonObject& content) {
        content = sample;
        FillContent(server, me, content);
      });

  server.OnGreeting("ServerTime", [&](Connection&, const JsonObject&, Answer answer) {
    answer({{"ServerTime_utc", server.Utc().Iso()}});
  });
}

}  // namespace dev_server
