#include "match/TurnTimerManager.h"

#include <fmt/format.h>

namespace match {
namespace {

struct TimerGuard final : SubscriberGuard {
  TimerGuard(const TurnTimerManager& timer, const char* eventName)
      : SubscriberGuard("TimerEvent", eventName), timer(timer) {}
  std::string State() const override {
    static constexpr std::string_view kNames[] = {"ChoosingTrump", "PlayingCard", "Bidding",
                                                  "ExchangingKitty", "ZodarTurn"};
    return fmt::format("Timer progression was preserved. Type={}, Running={}.",
                       kNames[static_cast<int>(timer.ActiveTimerType())],
                       timer.IsRunning() ? "True" : "False");
  }
  const TurnTimerManager& timer;
};

}  // namespace

TurnTimerManager::TurnTimerManager() { current = this; }

TurnTimerManager::~TurnTimerManager() {
  if (current == this) current = nullptr;
}

TurnTimerManager* TurnTimerManager::I() { return current; }

template <class... Args, class... Given>
void TurnTimerManager::Raise(const NamedEvent<Args...>& event, Given... args) {
  TimerGuard guard(*this, event.Name());
  event(args...);
}

void TurnTimerManager::Initialize(Callback<TimerType> newCallback, std::function<double()> newProvider) {
  Stop();
  defaultCallback = std::move(newCallback);
  gameTimeProvider = std::move(newProvider);
  lastGameTime = Now();
}

void TurnTimerManager::StartTimer(TimerType type, float duration, Callback<TimerType> newCallback) {
  Stop();
  ++timerGeneration;
  activeType = type;
  total = std::max(duration, 0.0f);
  lastGameTime = nextPresentationTick = Now();
  zeroTickSent = false;
  callback = newCallback ? std::move(newCallback) : defaultCallback;
  deadlineGameTime = lastGameTime + total;
  running = true;
  Raise(OnTimerStarted, type, total);
}

void TurnTimerManager::Stop() {
  pending.reset();
  ++timerGeneration;
  if (std::exchange(running, false)) Raise(OnTimerStopped);
}

float TurnTimerManager::Remaining() const {
  return running ? static_cast<float>(std::max(0.0, deadlineGameTime - Now())) : 0;
}

void TurnTimerManager::AdvanceGameTime(double gameTime, bool deferExpiry) {
  lastGameTime = gameTime;
  if (pending) {
    if (!deferExpiry) DispatchWhenDue();
    return;
  }
  if (!running) return;
  double remaining = std::max(0.0, deadlineGameTime - gameTime);
  if (gameTime >= nextPresentationTick || (remaining == 0 && !zeroTickSent)) {
    nextPresentationTick = gameTime + kPresentationTickInterval;
    zeroTickSent = remaining == 0;
    Raise(OnTimerTick, static_cast<float>(remaining), total);
  }
  if (running && remaining == 0 && !deferExpiry) Expire();
}

void TurnTimerManager::Expire() {
  PendingCallback next{callback, activeType, lastGameTime + std::max(TurnTimerConfig::gracePeriod, 0.0f),
                       timerGeneration};
  running = false;
  Raise(OnTimerExpired, activeType);
  Raise(OnTimerStopped);
  if (next.generation == timerGeneration) pending = std::move(next);
}

void TurnTimerManager::DispatchWhenDue() {
  if (lastGameTime < pending->due) return;
  PendingCallback due = *std::exchange(pending, std::nullopt);
  due.target(due.type);
}

}  // namespace match
