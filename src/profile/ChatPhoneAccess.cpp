#include "profile/ChatPhoneAccess.h"

#include "platform/objects/Frame.h"
#include "platform/objects/Global.h"
#include "platform/time/Clock.h"
#include "server_client/core/ManagerCall.h"
#include "server_client/core/QuarnServer.h"
#include "ui_kit/Say.h"

namespace profile::ChatPhoneAccess {
namespace {

constexpr double kTick = 0.5, kAfterSilence = 5, kAfterAnswer = 15;  // seconds

struct Answer {
  bool ready = false, required = false, verified = false;
  bool operator==(const Answer&) const = default;
};

struct State {
  Answer answer;
  Event<> changed, registrationRequested;
  Ref<Component> loop;
  int generation = 0;  // of the query whose reply counts
  bool pending = false;
  double nextRefresh = 0;  // in real time
  std::string accountId;
};
Global<State> state;

void Set(const Answer& answer) {
  if (state->answer == answer) return;
  state->answer = answer;
  state->changed();
}

// Not ready unless the answer has both values as booleans.
Answer Read(const RPCCallBack& result) {
  JsonObject json = result.Success ? ParseJsonObject(result.Value) : JsonObject();
  const Json *required = Find(json, "require_verified_phone"), *verified = Find(json, "has_verified_phone");
  if (!required || !required->is_bool() || !verified || !verified->is_bool()) return {};
  return {true, required->get_bool(), verified->get_bool()};
}

void Ask() {
  state->pending = true;
  auto answered = [mine = ++state->generation](const RPCCallBack& result) {
    if (mine != state->generation) return;
    state->pending = false;
    bool isSilent = result.Error == kNoAnswer || result.Error == kNoEntity;
    state->nextRefresh = Clock::RealTime() + (isSilent ? kAfterSilence : kAfterAnswer);
    Set(Read(result));
  };
  QuarnServer::EntityManager::Call("ChatAccess>Settings", "Get", Bind(state, answered), {}, kShortPatience);
}

void Tick() {
  std::string account = QuarnServer::IsOnline() ? QuarnServer::AccountId() : "";
  if (account != state->accountId) {
    state->accountId = account;
    Refresh();
  }
  if (!account.empty() && !state->pending && Clock::RealTime() >= state->nextRefresh) Ask();
}

class AccessLoop : public Component {
 public:
  void OnStart() override {
    Listen(QuarnServer::OnLoginToServer(), [] { Refresh(); });
    Run(Query());
  }
  void OnFocus(bool focused) override {
    if (focused) Refresh();
  }

 private:
  Routine Query() {
    while (true) {
      Tick();
      co_await RealSeconds(kTick);
    }
  }
};

}  // namespace

void Bootstrap() {
  if (state->loop) return;
  Node& node = Scenes::Kept().AddChild("ChatPhoneAccess");
  state->loop = node.Add<AccessLoop>();
  node.SetActive(true);
}

void Refresh() {
  if (!state->loop) return;
  state->pending = false;
  ++state->generation;
  state->nextRefresh = 0;
  Set({});
}

bool IsReady() { return state->answer.ready; }
bool RequireVerifiedPhone() { return state->answer.required; }
bool HasVerifiedPhone() { return state->answer.verified; }
bool RequiresPhoneRegistration() { return IsReady() && RequireVerifiedPhone() && !HasVerifiedPhone(); }
bool CanSend() { return QuarnServer::IsOnline() && IsReady() && !RequiresPhoneRegistration(); }

const char* BlockReason() {
  return RequiresPhoneRegistration() ? "برای ارسال پیام ابتدا شماره تلفن خود را ثبت کنید."
                                     : "در حال بررسی مجوز ارسال پیام؛ لطفاً دوباره تلاش کنید.";
}

bool RequestSendPermission() {
  if (CanSend()) return true;
  if (RequiresPhoneRegistration())
    state->registrationRequested();
  else
    ui_kit::Say(BlockReason());
  return false;
}

Event<>& Changed() { return state->changed; }
Event<>& RegistrationRequested() { return state->registrationRequested; }

}  // namespace profile::ChatPhoneAccess
