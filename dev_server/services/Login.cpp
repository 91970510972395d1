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
  const JsonObject &client = Part(offline, "DiffFlexData.Client"),
                   &profile = Part(offline, "DiffFlexData.Profile");
  JsonArray earned;
  for (const Json& resource : List(offline, "Resources"))
    if (NumberOf(Find(resource, "OfflineDelta")) != 0) earned.push_back(resource);
  // A client that died before it saved its new number sends the same edits again: they are known by their
  // text. With any others it has been used since, so they count although the number is old.
  std::string edits = WriteJson(JsonArray{client, profile, earned});
  std::string number = Text(offline, "SaveNumberId");
  bool isCurrent = number.empty() || IntOf(Find(offline, "SaveNumberId")) == account.saveNumber;
  if (isCurrent || edits != account.lastOfflineEdits) {
    auto& trees = server.Get<DataTrees>();
    trees.TakeEdits(account, Tree::Client, client, false);
    trees.TakeEdits(account, Tree::Profile, profile, false);
  }
  if (isCurrent) {  // with an old number another device may have changed them since
    SetNickname(server, account, Text(offline, "Nickname"));
    SetAvatar(server, account, Text(offline, "Avatar"));
    if (edits != account.lastOfflineEdits)  // differences must never be added twice
      for (const Json& resource : earned)
        EarnResource(server, account, TextOf(Find(resource, "Name")),
                     NumberOf(Find(resource, "OfflineDelta")));
  }
  account.lastOfflineEdits = edits;
  ++account.saveNumber;
}

// Two devices with one account would throw each other out for ever, for an app whose session was ended logs
// in again by itself. It may not while the other plays: its player is asked.
bool IsOpenElsewhere(const Server& server, const Account& account, const std::string& device) {
  return std::ranges::any_of(server.Connections(), [&](auto& connection) {
    return connection->account == &account && connection->device != device;
  });
}

// What the login ends with, without the highest version, which every outcome carries.
JsonObject LogIn(Server& server, Connection& from, const JsonObject& input) {
  JsonObject maintenance = server.Get<Upkeep>().Maintenance();
  if (std::string status = server.faults.loginStatus; status == "Maintenance" && maintenance.empty())
    return {{"Status", status}, {"Maintenance", JsonObject{{"InMaintenance", false}}}};
  else if (!status.empty())
    return status.starts_with('{') ? ParseJsonObject(status) : JsonObject{{"Status", status}};
  if (!maintenance.empty()) return {{"Status", "Maintenance"}, {"Maintenance", maintenance}};
  if (NumberOf(Find(input, "Version")) < server.settings.lowestVersion) return {{"Status", "ForceUpdate"}};

  Account* account = server.world.FindByToken(Text(input, "LoginToken"));
  if (!account) return {{"Status", "NotFoundAccount"}};
  if (!account->work.Has(server.Now())) return {{"Status", "ServerError"}};
  if (account->ban.until > server.Utc())
    return {{"Status", "LimitedAccount"},
            {"Reason", JsonObject{{"reason", account->ban.reason}, {"time", account->ban.time}}},
            {"BanRemainingSeconds", (account->ban.until - server.Utc()).Seconds()}};

  std::string device = Text(Part(input, "Device"), "DeviceId");
  if (BoolOf(Find(input, "ComesByItself")) && IsOpenElsewhere(server, *account, device))
    return {{"Status", "ServerError"}, {"OpenElsewhere", true}};
  from.device = device;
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
  server.OnGreeting(
      "Register", [&, allowed = Limits::kNewAccounts](Connection&, const JsonObject&, Answer answer) mutable {
        if (!allowed.Take(server.Now())) {
          ++server.counts["refused"];
          return answer({{"Error", "TooMuch"}});
        }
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
        connection->clientNews.clear();  // the content holds them
        connection->profileNews.clear();
        return answer(server.ContentOf(me), [&server](Connection& to) { server.Arrive(to); });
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
