#include "economy/ProgressManager.h"

#include <cmath>

#include "economy/PlayerNumbers.h"
#include "platform/objects/Global.h"
#include "server_client/core/QuarnServer.h"

namespace economy::ProgressManager {
namespace {

enum { kXp, kTrophy };

struct State {
  PlayerNumbers progress{QuarnServer::ProfileFlexData, "Progress", "XP", "Trophy"};
  bool isInitialized = false;
};
Global<State> state;

}  // namespace

int32_t XP() { return state->progress.Read(kXp); }
int32_t Trophy() { return state->progress.Read(kTrophy); }
int32_t CurrentLevel() { return GetLevelFromTotalXP(XP()); }
Event<int32_t>& OnXpChanged() { return state->progress.onChange[kXp]; }
Event<int32_t>& OnTrophyChanged() { return state->progress.onChange[kTrophy]; }
bool IsInitialized() { return state->isInitialized; }

void Init() {
  state->progress.Follow();
  if (std::exchange(state->isInitialized, true)) return;
  QuarnServer::OnLoginToServer().Add(Bind(state, [] { Refresh(); }));
}

void Refresh(Callback<> onComplete) {
  state->progress.Follow();
  QuarnServer::CheckSyncProfileFlexData(Bind(state, [onComplete] {
    state->progress.Tell();
    onComplete();
  }));
}

int32_t GetLevelFromTotalXP(int32_t totalXP) {
  if (totalXP <= 0) return 1;
  double q = (std::sqrt(totalXP / 12.5 + 1) - 1) * 0.5;
  return std::max(static_cast<int32_t>(std::floor(q)) + 1, 1);
}

int32_t GetTotalXpRequiredForLevel(int32_t targetLevel) {
  if (targetLevel < 2) return 0;
  return static_cast<int32_t>(std::min<int64_t>(int64_t{50} * targetLevel * (targetLevel - 1), INT32_MAX));
}

}  // namespace economy::ProgressManager
