// The hakem may pay to have the cards dealt anew, up to three times a hand.
#include <fmt/format.h>

#include "card_core/rules/DoviMatchConfig.h"
#include "match/DoviGameSession.h"
#include "match/MatchEconomy.h"
#include "platform/Log.h"
#include "platform/device/Preferences.h"
#include "platform/time/Clock.h"

namespace match {
namespace {

constexpr int kMaxReDeals = 3;

}  // namespace

// The mode in force: shown price and paid price are the same.
std::string DoviGameSession::ReDealModeName() const {
  if (!activeModeName.empty()) return activeModeName;
  return Preferences::GetText(DoviMatchConfig::ActiveModePrefKey, "Table_1");
}

bool DoviGameSession::IsReDealPending() const {
  return reDealPending && Clock::RealTime() < reDealPendingUntil;
}

void DoviGameSession::RequestReDeal() {
  if (IsSandboxMode() || IsReDealPending() || !SupportsReDeal()) return;
  if (IsCatchingUp()) return FailReDealRequest("");
  if (currentPhase != GamePhase::ChoosingTrump || MyPlayerIndex() != hakemIndex) return;
  if (Timer.IsRunning() && Timer.Remaining() < reDealMinimumRemainingSeconds)
    return FailReDealRequest("زمان کافی برای بر زدن مجدد باقی نمانده است!");
  if (redealCountInCurrentHand >= kMaxReDeals) return;

  auto waitForIt = [this] {
    reDealPending = true;
    reDealPendingUntil = Clock::RealTime() + reDealPendingTimeoutSeconds;
  };
  waitForIt();
  MatchEconomyManager::BuyReDeal(ReDealModeName(), redealCountInCurrentHand,
                                 Bind(this,
                                      [this, waitForIt] {
                                        if (currentPhase != GamePhase::ChoosingTrump) return;
                                        waitForIt();
                                        SendCall("Net_ReDeal", {});
                                      }),
                                 Bind(this,
                                      [this](const std::string& message) {
                                        Log::Error(fmt::format("[REDEAL ERROR] {}", message));
                                        if (reDealPending) FailReDealRequest(message);
                                      }),
                                 *Link);
}

// Once a frame: a payment or a new deal that doesn't come gives the choice back. Once the choice is over,
// nobody waits any more.
void DoviGameSession::WatchReDeal() {
  if (currentPhase != GamePhase::ChoosingTrump) reDealPending = false;
  if (reDealPending && !IsReDealPending()) FailReDealRequest(MatchEconomyManager::kNoAnswer);
}

void DoviGameSession::FailReDealRequest(const std::string& message) {
  reDealPending = false;
  InvokeGameEventSafely(OnReDealRequestFailed, message);
}

void DoviGameSession::Net_ReDeal() {
  if (!SupportsReDeal() || currentPhase != GamePhase::ChoosingTrump || !round.isTrumpChoiceOpen ||
      CallerSeat() != hakemIndex || redealCountInCurrentHand >= kMaxReDeals)
    return;
  StopGameplayTimer();
  ++redealCountInCurrentHand;
  roundSeed = GenerateDeterministicSeed();
  IECall(IE_StartRound());
}

int32_t DoviGameSession::GenerateDeterministicSeed() {
  if (initialBaseSeed == -1) initialBaseSeed = 123456;
  int64_t sum =
      int64_t{currentHandInRound} * 789101 + initialBaseSeed + int64_t{redealCountInCurrentHand} * 456787;
  return static_cast<int32_t>(std::abs(sum % 1000000));
}

}  // namespace match
