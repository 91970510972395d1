#include "profile/PhoneRecoveryBridge.h"

#include "platform/device/Device.h"
#include "platform/text/Utf.h"
#include "profile/AccountRecoveryClient.h"
#include "profile/CallResult.h"
#include "profile/ChatPhoneAccess.h"
#include "profile/WebHooks.h"
#include "server_client/core/QuarnServer.h"

namespace profile {
namespace {

constexpr double kBetweenPolls = 4;
constexpr char kNoSms[] = "Failed to get SMS code from server.";

// The one with the most trophies, but for the present one.
AccountRecoveryClient::AccountRef BestOther(const JsonObject& reply) {
  AccountRecoveryClient::AccountRef best;
  const Json* rows = Find(reply, "accounts");
  if (!rows || !rows->is_array()) return best;
  for (const Json& row : rows->get_array()) {
    auto account = AccountRecoveryClient::ParseAccount(row);
    if (account && account->Id != QuarnServer::AccountId() && (!best || account->Trophy > best->Trophy))
      best = account;
  }
  return best;
}

}  // namespace

void PhoneRecoveryBridge::Init(Callback<> onStartTask, Callback<> onEndTask, Callback<> onFetching) {
  startTask = std::move(onStartTask);
  endTask = std::move(onEndTask);
  fetching = std::move(onFetching);
}

// Calls `next` with the answer. Without one nothing more happens until the player taps the resend button.
Callback<const JsonObject*> PhoneRecoveryBridge::Step(const char* failure,
                                                      std::function<void(const JsonObject&)> next) {
  return Bind(this, [this, mine = road, failure, next = std::move(next)](const JsonObject* reply) {
    if (mine != road) return;
    reply ? next(*reply) : OnLog(failure);
  });
}

void PhoneRecoveryBridge::RecoveryAccount() {
  Stop();
  isActive = true;
  OnLog("Starting Recovery/Bind Process...");
  WebHooks::Post({.endpoint = "generate-recovery-sms-text",
                  .key = "device_id",
                  .value = Device::I().info().uniqueId,
                  .authorization = QuarnServer::LoginToken()},
                 Step(kNoSms, [this](const JsonObject& reply) {
                   std::string number = TextOf(Find(reply, "destination")),
                               message = TextOf(Find(reply, "sms_text"));
                   clientToken = TextOf(Find(reply, "client_token"));
                   if (clientToken.empty() || number.empty() || message.empty()) return OnLog(kNoSms);
                   int mine = road;  // whoever is called here may cancel
                   OnLog("GET SMS Code");
                   startTask();
                   if (mine != road) return;
                   if (!Device::I().sms->Compose(number, message)) OnUnsent(number, message);
                   fetching();
                   OnLog("On Get SMS -> Start Fetching Access Token");
                   if (mine != road) return;
                   isWaiting = true;
                   polling = Run(Poll());
                 }));
}

void PhoneRecoveryBridge::CancelProcess() {
  Stop();
  OnLog("Process Cancelled by User.");
}

void PhoneRecoveryBridge::Stop() {
  ++road;
  polling.Stop();
  isActive = isWaiting = inProgress = false;
}

void PhoneRecoveryBridge::OnFocus(bool focused) {
  if (!focused || !isWaiting) return;
  OnLog("Returned to App. Restarting fetch loop...");
  polling.Stop();
  inProgress = false;
  polling = Run(Poll());
}

Routine PhoneRecoveryBridge::Poll() {
  while (isWaiting) {
    GetAccessToken();
    co_await RealSeconds(kBetweenPolls);
  }
}

void PhoneRecoveryBridge::GetAccessToken() {
  if (std::exchange(inProgress, true)) return;
  WebHooks::Post({.endpoint = "recovery-get-access-token", .key = "client_token", .value = clientToken},
                 Bind(this, [this, mine = road](const JsonObject* reply) {
                   if (mine != road || !isWaiting) return;
                   inProgress = false;
                   if (!reply) return OnLog("GetAccessToken: result was null");
                   std::string state = TextOf(Find(*reply, "state"), "null");
                   OnLog("Server State is: " + state);
                   if (state != "verify") return;
                   isWaiting = false;
                   OnLog("Access Token Received! Fetching Accounts...");
                   if (mine != road) return;
                   FindAccountList(TextOf(Find(*reply, "access_token")));
                 }));
}

// The list of other accounts matters only to who wants to change over: otherwise the current one is bound.
void PhoneRecoveryBridge::FindAccountList(const std::string& accessToken) {
  WebHooks::Post({.endpoint = "recovery-list-accounts", .key = "access_token", .value = accessToken},
                 Bind(this, [this, mine = road, accessToken](const JsonObject* reply) {
                   if (mine != road) return;
                   auto best = reply ? BestOther(*reply) : nullptr;
                   OnLog(!reply            ? "FindAccountList: Server returned null."
                         : best            ? "A recoverable account was found."
                         : isLoginRecovery ? "Phone number does not exist."
                                           : "No old accounts found. Proceeding to Bind...");
                   if (!isLoginRecovery) return BindAccount(accessToken);
                   if (!best) return;
                   isActive = false;
                   AccountRecoveryClient::SwitchTo(best->LoginToken);
                   endTask();  // last: it may log in again
                 }));
}

void PhoneRecoveryBridge::BindAccount(const std::string& accessToken) {
  OnLog("Bind Account");
  WebHooks::Post({.endpoint = "recovery-bind-account", .key = "access_token", .value = accessToken},
                 Step("Bind Failed: Network or Server error.", [this](const JsonObject& reply) {
                   OnLog("On Bind Request Success!");
                   endTask();
                   ChatPhoneAccess::Refresh();
                   std::string phone = TextOf(Find(reply, "bindPhoneNumber"), TextOf(Find(reply, "phone")));
                   if (IsBlank(phone)) return;
                   isActive = false;
                   OnLog("Account binding completed.");
                   OnChangeBindStatus(true, phone);
                 }));
}

std::string PhoneRecoveryBridge::PhoneNumber() {
  auto settings = QuarnServer::EntityManager::GetEntity("Global", "GameSetup");
  return settings ? (*settings)["VerifyPhoneNumber"].AsString() : "";
}

void PhoneRecoveryBridge::UnBindAccount(Callback<bool> completed) {
  if (!QuarnServer::IsOnline()) return completed(false);
  auto answered = [this, completed](const RPCCallBack& result) {
    bool done = WasDone(result);
    if (done) {
      ChatPhoneAccess::Refresh();
      OnChangeBindStatus(false, "");
    }
    completed(done);
  };
  QuarnServer::EntityManager::Call("GameSetup>Global", "UnBindPhoneNumber", Bind(this, answered), {},
                                   kUnlinkPatience);
}

}  // namespace profile
