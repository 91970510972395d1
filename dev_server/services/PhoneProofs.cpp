#include "dev_server/services/PhoneProofs.h"

#include <fmt/format.h>

#include <cmath>
#include <random>

#include "dev_server/services/Calls.h"
#include "dev_server/services/Services.h"
#include "framework/util/Util.h"

namespace dev_server {
namespace {

constexpr char kPhone[] = "09120000000";
constexpr char kGateway[] = "+983000500", kHooks[] = "/v1/zarvaneland/web-hook/";
constexpr double kLife = 600;

std::string NewCode() {
  std::random_device random;
  std::string code;
  while (code.size() < 15) code += static_cast<char>('0' + random() % 10);
  return code;
}

}  // namespace

JsonObject PhoneProofs::Begin(const std::string& loginToken) {
  Account* account = server.world.FindByToken(loginToken);
  if (!(account ? account->kept : guests).Take(server.Now())) return {};
  std::erase_if(proofs, [&](auto& proof) { return (server.Utc() - proof.begin).Seconds() > kLife; });
  Proof& proof = proofs.emplace_back(Proof{.clientToken = Util::NewGuid(),
                                           .accessToken = Util::NewGuid(),
                                           .code = NewCode(),
                                           .accountId = account ? account->id : "",
                                           .begin = server.Utc()});
  // No message is ever sent here. All who play on this machine have one phone between them, and its message
  // arrives by itself, unless the control lets another one arrive before.
  if (std::isfinite(messageTakes))
    server.After(messageTakes, [this, code = proof.code] {
      auto waiting = std::ranges::find(proofs, code, &Proof::code);
      if (waiting != proofs.end() && waiting->number.empty()) waiting->number = kPhone;
    });
  fmt::print("A phone would now send \"{}\" to {}. Let it arrive: sms 09120000000 {}\n", proof.code, kGateway,
             proof.code);
  std::fflush(stdout);
  return {{"client_token", proof.clientToken},
          {"destination", kGateway},
          {"sms_text", "برای ثبت شماره در بازی این پیامک را بفرستید. کد: " + proof.code}};
}

bool PhoneProofs::Arrive(const std::string& number, const std::string& message) {
  bool isNumber = number.size() >= 5 && number.find_first_not_of("+0123456789") == std::string::npos;
  auto proof = std::ranges::find_if(
      proofs, [&](auto& proof) { return message.find(proof.code) != std::string::npos; });
  if (message.empty() && !proofs.empty()) proof = proofs.end() - 1;
  if (!isNumber || proof == proofs.end()) return false;
  proof->number = number;
  return true;
}

JsonObject PhoneProofs::State(const std::string& clientToken) const {
  auto proof = std::ranges::find(proofs, clientToken, &Proof::clientToken);
  if (proof == proofs.end() || proof->number.empty()) return {{"state", "pending"}};
  return {{"state", "verify"}, {"access_token", proof->accessToken}};
}

const PhoneProofs::Proof* PhoneProofs::Proved(const std::string& accessToken) const {
  auto proof = std::ranges::find(proofs, accessToken, &Proof::accessToken);
  bool holds =
      proof != proofs.end() && !proof->number.empty() && (server.Utc() - proof->begin).Seconds() <= kLife;
  return holds ? &*proof : nullptr;
}

JsonObject PhoneProofs::Accounts(const std::string& accessToken) const {
  const Proof* proof = Proved(accessToken);
  if (!proof) return {};
  JsonArray rows;
  for (auto& [id, account] : server.world.accounts)
    if (account.phoneVerified && account.phone == proof->number)
      rows.push_back({{"id", id},
                      {"uniqueId", account.uniqueId},
                      {"nickName", account.nickname},
                      {"trophy", DataTrees::Trophy(account)},
                      {"xp", DataTrees::XP(account)},
                      {"loginToken", account.token}});
  return {{"accounts", std::move(rows)}};
}

JsonObject PhoneProofs::Bind(const std::string& accessToken) {
  const Proof* proof = Proved(accessToken);
  Account* account = proof ? server.world.accounts.Edit(proof->accountId) : nullptr;
  if (!account) return {};
  account->phone = proof->number;
  account->phoneVerified = true;
  return {{"bindPhoneNumber", account->phone}};
}

namespace {

const Service service([](Server& server) {
  server.OnPage(kHooks, [&server](const WebRequest& request) {
    auto& proofs = server.Get<PhoneProofs>();
    std::string_view target = std::string_view(request.target).substr(std::size(kHooks) - 1);
    size_t query = std::min(target.find('?'), target.size());
    std::string_view endpoint = target.substr(0, query);
    // The only value: tokens have no letters that a query would write otherwise.
    std::string value(target.substr(std::min(target.find('=', query), target.size() - 1) + 1));
    JsonObject answer;
    if (endpoint == "generate-recovery-sms-text") {
      std::string token;
      for (auto& [name, text] : request.headers)
        if (EqualIgnoringAsciiCase(name, "Authorization")) token = text;
      answer = proofs.Begin(token);
    }
    if (endpoint == "recovery-get-access-token") answer = proofs.State(value);
    if (endpoint == "recovery-list-accounts") answer = proofs.Accounts(value);
    if (endpoint == "recovery-bind-account") answer = proofs.Bind(value);
    bool allowed = request.method == "POST" && !answer.empty();
    request.answer(allowed ? 200 : 403, "application/json", allowed ? WriteJson(answer) : "{}");
  });

  server.OnCall("GameSetup>Global>UnBindPhoneNumber", [](Account& me, const JsonArray&) -> Json {
    me.phone.clear();  // there may be none any more: the first answer got lost
    me.phoneVerified = false;
    return Done();
  });
});

}  // namespace
}  // namespace dev_server
