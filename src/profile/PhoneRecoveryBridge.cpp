#include "profile/PhoneRecoveryBridge.h"

#include "platform/Log.h"
#include "platform/device/Device.h"
#include "platform/text/Utf.h"
#include "profile/CallResult.h"
#include "profile/ChatPhoneAccess.h"
#include "profile/WebHooks.h"
#include "server_client/core/QuarnServer.h"

namespace profile {
namespace {

constexpr double kBetweenPolls = 4;

}  // namespace

// Calls `next` with the answer. Without one nothing more happens until the player taps the resend button.
Callback<const JsonObject*> PhoneRecoveryBridge::Step(std::function<void(const JsonObject&)> next) {
  return Bind(this, [this, mine = road, next = std::move(next)](const JsonObject* reply) {
    if (mine == road && reply) next(*reply);
  });
}

void PhoneRecoveryBridge::RecoveryAccount() {
  CancelProcess();
  isActive = true;
  WebHooks::Post({.endpoint = "generate-recovery-sms-text",
                  .key = "device_id",
                  .value = Device::I().info().uniqueId,
                  .authorization = QuarnServer::LoginToken()},
                 Step([this](const JsonObject& reply) {
                   std::string number = TextOf(Find(reply, "destination")),
                               message = TextOf(Find(reply, "sms_text"));
                   clientToken = TextOf(Find(reply, "client_token"));
                   if (clientToken.empty() || number.empty() || message.empty()) return;
                   if (!Device::I().sms->Compose(number, message)) OnUnsent(number, message);
                   isWaiting = true;
                   polling = Run(Poll());
                 }));
}

void PhoneRecoveryBridge::CancelProcess() {
  ++road;
  polling.Stop();
  isActive = isWaiting = inProgress = false;
}

void PhoneRecoveryBridge::OnFocus(bool focused) {
  if (!focused || !isWaiting) return;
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
                   if (!reply || TextOf(Find(*reply, "state")) != "verify") return;
                   isWaiting = false;
                   FindAccountList(TextOf(Find(*reply, "access_token")));
                 }));
}

// The list of other accounts isn't used: the current account is bound in any case.
void PhoneRecoveryBridge::FindAccountList(const std::string& accessToken) {
  WebHooks::Post({.endpoint = "recovery-list-accounts", .key = "access_token", .value = accessToken},
                 Bind(this, [this, mine = road, accessToken](const JsonObject*) {
                   if (mine == road) BindAccount(accessToken);
                 }));
}

void PhoneRecoveryBridge::BindAccount(const std::string& accessToken) {
  WebHooks::Post({.endpoint = "recovery-bind-account", .key = "access_token", .value = accessToken},
                 Step([this](const JsonObject& reply) {
                   ChatPhoneAccess::Refresh();
                   std::string phone = TextOf(Find(reply, "bindPhoneNumber"), TextOf(Find(reply, "phone")));
                   if (IsBlank(phone)) return;
                   isActive = false;
                   OnChangeBindStatus(true, phone);
                 }));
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
