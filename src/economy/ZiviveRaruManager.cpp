#include "economy/ZiviveRaruManager.h"

#include <fmt/format.h>

#include "economy/CurrencyManager.h"
#include "platform/Log.h"
#include "platform/objects/Global.h"
#include "server_client/core/ManagerCall.h"
#include "server_client/core/QuarnServer.h"

namespace economy::ZiviveRaruManager {
namespace {

constexpr char kName[] = "ZiviveRaru";

struct State : Tracked {
  // Each login brings new data trees to listen to.
  State() {
    QuarnServer::OnLoginToServer().Add(Bind(this, [] { Initialize(); }));
  }
  bool isProcessing = false;
  Event<> onDataUpdated;
  std::array<std::optional<FlexData>, 2> observed;
  std::array<Subscription, 2> subscriptions;
};
Global<State> state;

FlexData Season() { return QuarnServer::ClientFlexData()[kName]; }

// `done` hears whether the answer was "Success".
void Call(const char* procedure, const Arguments& arguments, std::function<void(bool)> done) {
  state->isProcessing = true;
  auto answered = [done](const RPCCallBack& result) {
    state->isProcessing = false;
    if (result.Error == kNoEntity) Log::Error("<color=red>[ENTITY ERROR]</color> Could not find entity.");
    done(result.Success && result.Value == "Success");
  };
  QuarnServer::EntityManager::Call("Manager>ZiviveRaru", procedure, Bind(state, answered), arguments,
                                   kShortPatience);
}

}  // namespace

std::string CurrentSeason() { return Season()["SeasonId"].asString(); }
int HandsWon() { return std::max(Season()["HandsWon"].asInt(), 0); }
int CurrentLevel() { return std::min(HandsWon() / WINS_PER_LEVEL, MAX_LEVEL); }
int ProgressToNextLevel() {
  return CurrentLevel() < MAX_LEVEL ? HandsWon() % WINS_PER_LEVEL : WINS_PER_LEVEL;
}
bool IsPremium() { return QuarnServer::ProfileFlexData()[kName]["IsPremium"].asInt() == 1; }

std::string ClaimedFreeStr() { return Season()["ClaimedFree"].asStringDef(","); }
std::string ClaimedPremiumStr() { return Season()["ClaimedPremium"].asStringDef(","); }

bool IsRewardClaimed(int level, bool checkPremium) {
  std::string claimed = checkPremium ? ClaimedPremiumStr() : ClaimedFreeStr();
  return claimed.find(fmt::format(",{},", level)) != std::string::npos;
}

bool CanBeClaimed(int level, bool premium) {
  return level <= CurrentLevel() && (!premium || IsPremium()) && !IsRewardClaimed(level, premium);
}

bool HasAnyUnclaimedReward() {
  for (int level = 1; level <= CurrentLevel(); ++level)
    if (CanBeClaimed(level, false) || CanBeClaimed(level, true)) return true;
  return false;
}

void Initialize() {
  FlexData trees[] = {Season(), QuarnServer::ProfileFlexData()[kName]};
  for (size_t i = 0; i < 2; ++i) {
    if (state->observed[i]) state->observed[i]->OnChange().Remove(state->subscriptions[i]);
    state->observed[i].emplace(trees[i]);
    state->subscriptions[i] =
        trees[i].OnChange().Add(Bind(state, [](auto&, auto&, auto&) { state->onDataUpdated(); }));
  }
  state->onDataUpdated();
}

void Refresh() {
  QuarnServer::CheckSyncClientFlexData(Bind(
      state, [] { QuarnServer::CheckSyncProfileFlexData(Bind(state, [] { state->onDataUpdated(); })); }));
}

Event<>& OnDataUpdated() { return state->onDataUpdated; }
bool IsBusy() { return state->isProcessing; }

void ClaimReward(int level, bool isPremium, Callback<> onSuccess, Callback<> onError) {
  if (state->isProcessing) return;
  if (level > CurrentLevel())
    return Log::Error(fmt::format("<color=red>[LOGIC ERROR]</color> Level {} is higher than CurrentLevel {}!",
                                  level, CurrentLevel()));
  FlexData claim = FlexData::Parse(JsonObject{{"Level", level}, {"IsPremium", isPremium}});
  Call("ClaimZiviveRaruReward", {claim}, [onSuccess, onError](bool succeeded) {
    if (!succeeded) {
      Log::Error("<color=red>[SERVER ERROR]</color> Reward claim failed.");
      return onError();
    }
    onSuccess();
    if (CurrencyManager::IsInitialized()) CurrencyManager::Refresh();
  });
}

void BuyGoldenPass() {
  if (state->isProcessing || IsPremium()) return;
  Call("BuyGoldenPass", {}, [](bool succeeded) {
    if (!succeeded) Log::Error("[ZiviveRaru] Failed to buy pass.");
  });
}

}  // namespace economy::ZiviveRaruManager
