#include "profile/AccountRecoveryClient.h"

#include <unicode/uchar.h>

#include "economy/ProgressManager.h"
#include "platform/device/Device.h"
#include "platform/device/Preferences.h"
#include "platform/text/Utf.h"
#include "platform/time/Clock.h"
#include "profile/AccountLoginRecoveryUI.h"
#include "profile/WebHooks.h"
#include "server_client/core/MatchBinding.h"
#include "server_client/core/QuarnServer.h"

namespace profile {
namespace {

constexpr double kSession = 600, kBetweenPolls = 3, kPatience = 15;
constexpr int kLostPolls = 3;
constexpr size_t kCodeLength = 15;

}  // namespace

void AccountRecoveryClient::Begin() {
  Cancel();
  isPending = true;
  expiresAt = Clock::RealTime() + kSession;
  Run(Recover());
}

void AccountRecoveryClient::Cancel() {
  activeRequest.Abort();
  StopAllRoutines();
  accessToken.clear();
  isPending = false;
  accounts.clear();
}

bool AccountRecoveryClient::HasValidSession() const {
  return !accessToken.empty() && Clock::RealTime() < expiresAt;
}

std::string AccountRecoveryClient::TryGetLoginToken(const AccountRef& account) const {
  bool isListed = account && std::ranges::find(accounts, account) != accounts.end();
  return isListed && HasValidSession() ? account->LoginToken : "";
}

void AccountRecoveryClient::Fail(std::string_view message) {
  accessToken.clear();
  isPending = false;
  accounts.clear();
  Failed(std::string(message));
}

Routine AccountRecoveryClient::Ask(std::string endpoint, std::string key, std::string value) {
  isAnswered = false;
  activeRequest = WebHooks::Post({.endpoint = endpoint, .key = key, .value = value, .timeLimit = kPatience},
                                 Bind(this, [this](const JsonObject* answer) {
                                   reply = answer ? std::optional(*answer) : std::nullopt;
                                   isAnswered = true;
                                 }));
  co_await Until([this] { return isAnswered; });
}

std::string AccountRecoveryClient::Answered(const char* key) const {
  std::string text = reply ? platform::TextOf(Find(*reply, key)) : "";
  return IsBlank(text) ? "" : text;
}

Routine AccountRecoveryClient::Recover() {
  StatusChanged("در حال آماده‌سازی پیامک…");
  co_await Ask("generate-recovery-sms-text", "", "");
  if (!reply) {
    Fail("ارتباط برقرار نشد. اینترنت را بررسی کن و دوباره تلاش کن.");
    co_return;
  }
  std::string clientToken = Answered("client_token"), destination = Answered("destination"),
              message = Answered("sms_text");
  if (clientToken.empty() || destination.empty() || message.empty()) {
    Fail("پاسخ سرویس پیامک معتبر نیست. دوباره تلاش کن.");
    co_return;
  }
  std::string code = ExtractCode(message);
  std::string prefix =
      AccountLoginRecoveryUI::ResolveText("برای بازیابی حساب، این پیامک را ارسال کن و به بازی برگرد. کد: ");
  if (code.empty()) {
    Fail("برنامه پیامک باز نشد. امکان ارسال پیامک را روی دستگاه بررسی کن.");
    co_return;
  }
  if (!Device::I().sms->Compose(destination, prefix + code)) Unsent(destination, prefix + code);
  StatusChanged(
      "پیامک آماده را با شماره‌ای که حسابت را ذخیره کردی ارسال کن و به بازی برگرد.\nدر انتظار تأیید پیامک…");

  int lost = 0;
  do {
    if (Clock::RealTime() >= expiresAt) {
      Fail("مهلت بازیابی تمام شد. برای دریافت پیامک جدید دوباره تلاش کن.");
      co_return;
    }
    co_await RealSeconds(kBetweenPolls);
    co_await Ask("recovery-get-access-token", "client_token", clientToken);
    lost = reply ? 0 : lost + 1;
    if (lost == kLostPolls) {
      Fail("ارتباط با سرور قطع شد. دوباره تلاش کن.");
      co_return;
    }
  } while (Answered("state") != "verify");
  accessToken = Answered("access_token");
  if (accessToken.empty()) {
    Fail("تأیید پیامک کامل نشد. دوباره تلاش کن.");
    co_return;
  }

  StatusChanged("شماره تأیید شد؛ در حال دریافت حساب‌ها…");
  co_await Ask("recovery-list-accounts", "access_token", accessToken);
  const Json* rows = reply ? Find(*reply, "accounts") : nullptr;
  if (rows && rows->is_array())
    List(rows->get_array());
  else
    Fail("دریافت حساب‌ها انجام نشد. دوباره تلاش کن.");
}

void AccountRecoveryClient::List(const JsonArray& rows) {
  for (const Json& row : rows) {
    AccountRef account = ParseAccount(row);
    if (account && std::ranges::none_of(accounts, [&](auto& other) { return other->Id == account->Id; }))
      accounts.push_back(std::move(account));
  }
  if (accounts.empty() && !rows.empty())
    return Fail(
        "اطلاعات حساب‌ها کامل نیست. دوباره تلاش کن یا با پشتیبانی تماس بگیر.");
  std::ranges::stable_sort(accounts, std::greater(), [](auto& account) { return account->Trophy; });
  isPending = false;
  AccountsReceived(std::vector(accounts));
}

std::string AccountRecoveryClient::ExtractCode(std::string_view message) {
  size_t begin = 0, count = 0;
  for (size_t at = 0; at < message.size();) {
    size_t letter = at;
    if (!u_isdigit(static_cast<UChar32>(NextCodePoint(message, at)))) {
      count = 0;
      continue;
    }
    if (count++ == 0) begin = letter;
    if (count == kCodeLength) return std::string(message.substr(begin, at - begin));
  }
  return "";
}

AccountRecoveryClient::AccountRef AccountRecoveryClient::ParseAccount(const Json& row) {
  auto text = [&](const char* key) { return platform::TextOf(Find(row, key)); };
  auto number = [&](const char* key, int64_t least) {
    return static_cast<int>(std::clamp<int64_t>(IntOf(Find(row, key)), least, 2'000'000'000));
  };
  if (IsBlank(text("id")) || IsBlank(text("loginToken"))) return nullptr;
  bool hasXp = TryInt(Find(row, "xp")) && IntOf(Find(row, "xp")) >= 0;
  return std::make_shared<Account>(Account{
      .Id = text("id"),
      .UniqueId = text("uniqueId"),
      .Name = IsBlank(text("nickName")) ? "بازیکن" : text("nickName"),
      .Trophy = number("trophy", 0),
      .Level = hasXp ? economy::ProgressManager::GetLevelFromTotalXP(number("xp", 0)) : number("level", 1),
      .LoginToken = text("loginToken")});
}

void AccountRecoveryClient::SwitchTo(const std::string& loginToken) {
  QuarnServer::Disconnect(true);
  QuarnServer::SetLoginToken(loginToken);
  QuarnServer::SetHasGameSession(false);
  Preferences::Delete("LastActiveTime");
  Preferences::Delete("LastSessionIdHash");
  Preferences::Save();
}

}  // namespace profile
