#include "economy/DailyRewardManager.h"

#include "economy/CurrencyManager.h"
#include "framework/util/Numbers.h"
#include "platform/Log.h"
#include "platform/objects/Global.h"
#include "platform/text/Utf.h"
#include "server_client/core/ManagerCall.h"
#include "server_client/core/QuarnServer.h"

namespace economy::DailyRewardManager {
namespace {

constexpr size_t kDays = 7;
constexpr const char* kEntity = "Manager>DailyReward";

struct State {
  std::vector<DayReward> rewards{{1, 200}, {2, 400}, {3, 600}, {4, 1000}, {5, 0, 1}, {6, 2000}, {7, 3000, 3}};
  bool isAvailable = false, isClaiming = false, isInitialising = false;
  Event<> onRewardAvailable, onClaimFailed, onAllRewardsClaimed, onRewardsUpdated;
  Event<const DayReward*> onRewardClaimed;
};
Global<State> state;

FlexData Calendar() { return QuarnServer::ClientFlexData()["DailyReward"]; }

void UpdateAvailability() {
  std::string today = QuarnServer::ServerTime_utc().Iso().substr(0, 10);
  state->isAvailable = !IsCompleted() && Calendar()["LastClaimDate"].asString() != today;
}

void ClaimFailed() {
  state->isClaiming = false;
  UpdateAvailability();
  state->onClaimFailed();
}

std::vector<std::string_view> Split(std::string_view text, char separator) {
  std::vector<std::string_view> parts;
  for (size_t from = 0; from <= text.size();) {
    size_t to = std::min(text.find(separator, from), text.size());
    parts.push_back(text.substr(from, to - from));
    from = to + 1;
  }
  return parts;
}

// "200,400,…|0,0,…": the coins and the cash of the seven days. Empty where the text says anything else.
std::vector<DayReward> Read(std::string_view text) {
  auto lists = Split(text, '|');
  if (lists.size() != 2) return {};
  auto coins = Split(lists[0], ','), cash = Split(lists[1], ',');
  if (coins.size() != kDays || cash.size() != kDays) return {};
  std::vector<DayReward> rewards;
  for (size_t i = 0; i < kDays; ++i) {
    auto coin = ParseInt(Trim(coins[i])), note = ParseInt(Trim(cash[i]));
    if (!coin || !note || *coin < 0 || *note < 0) return {};
    rewards.push_back({static_cast<int>(i) + 1, *coin, *note});
  }
  return rewards;
}

void FetchConfiguration() {
  auto answered = [](const RPCCallBack& result) {
    auto rewards = result.Success ? Read(result.Value) : std::vector<DayReward>();
    if (rewards.empty()) return;
    state->rewards = std::move(rewards);
    state->onRewardsUpdated();
  };
  QuarnServer::EntityManager::Call(kEntity, "GetDailyRewardConfig", Bind(state, answered));
}

}  // namespace

void Initialize() {
  if (!QuarnServer::IsOnline() || std::exchange(state->isInitialising, true)) return;
  QuarnServer::CheckSyncClientFlexData(Bind(state, [] {
    state->isInitialising = false;
    UpdateAvailability();
    FetchConfiguration();
    if (state->isAvailable) state->onRewardAvailable();
  }));
}

void ClaimReward() {
  if (state->isClaiming) return;
  UpdateAvailability();
  if (!state->isAvailable) return state->onClaimFailed();
  state->isClaiming = true;
  auto answered = Bind(state, [day = CurrentDay()](const RPCCallBack& result) {
    if (!result.Success || result.Value != "Success") {
      Log::Error(result.Error == kNoEntity ? "[DailyReward] Entity 'DailyReward' not found in group 'Manager'"
                                           : "[DailyReward] RPC failed.");
      return ClaimFailed();
    }
    QuarnServer::CheckSyncClientFlexData(Bind(state, [day] {
      state->isClaiming = state->isAvailable = false;
      state->onRewardClaimed(GetRewardForDay(day));
      if (IsCompleted() || CurrentDay() > static_cast<int>(kDays)) state->onAllRewardsClaimed();
      CurrencyManager::Refresh();
    }));
  });
  QuarnServer::EntityManager::Call(kEntity, "ClaimDailyReward", answered, {}, kShortPatience, answered);
}

int CurrentDay() {
  int day = Calendar()["CurrentDay"].asIntDef(1);
  return day >= 1 && day <= static_cast<int>(kDays) + 1 ? day : 1;
}
bool IsCompleted() { return Calendar()["Completed"].asInt() == 1; }
bool IsRewardAvailable() { return state->isAvailable; }
const std::vector<DayReward>& GetAllRewards() { return state->rewards; }

const DayReward* GetRewardForDay(int day) {
  for (auto& reward : state->rewards)
    if (reward.day == day) return &reward;
  return nullptr;
}

DayStatus GetDayStatus(int day) {
  int current = CurrentDay();
  if (day < current || (day == current && IsCompleted())) return DayStatus::Claimed;
  return day == current ? DayStatus::Current : DayStatus::Locked;
}

TimeSpan GetTimeUntilReset() {
  constexpr int64_t kDay = 86400 * TimeSpan::kTicksPerSecond;
  return {kDay - QuarnServer::ServerTime_utc().ticks % kDay};
}

Event<>& OnRewardAvailable() { return state->onRewardAvailable; }
Event<const DayReward*>& OnRewardClaimed() { return state->onRewardClaimed; }
Event<>& OnClaimFailed() { return state->onClaimFailed; }
Event<>& OnAllRewardsClaimed() { return state->onAllRewardsClaimed; }
Event<>& OnRewardsUpdated() { return state->onRewardsUpdated; }

}  // namespace economy::DailyRewardManager
