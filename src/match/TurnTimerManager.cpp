#include "match/TurnTimerManager.h"

#include <fmt/format.h>

#include "platform/Json.h"
#include "platform/device/Files.h"
#include "platform/device/Folders.h"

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

TurnTimerConfig LoadConfig() {
  TurnTimerConfig config;
  JsonObject json = ParseJsonObject(Files::Read(Folders::Assets() / "TurnTimerConfig.json").value_or(""));
  auto read = [&](float& to, std::string_view key) {
    to = std::max(static_cast<float>(NumberOf(Find(json, key), to)), 0.0f);
  };
  read(config.chooseTrumpDuration, "chooseTrumpDuration");
  read(config.playCardDuration, "playCardDuration");
  read(config.gracePeriod, "gracePeriod");
  return config;
}

}  // namespace

const TurnTimerConfig& TurnTimerConfig::I() {
  static const TurnTimerConfig config = LoadConfig();
  return config;
}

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
    int generation = timerGeneration;
    Raise(OnTimerTick, static_cast<float>(remaining), total);
    if (generation != timerGeneration) return;  // a listener has ended this one
  }
  if (remaining == 0 && !deferExpiry) Expire();
}

void TurnTimerManager::Expire() {
  PendingCallback next{callback, activeType, lastGameTime + TurnTimerConfig::I().gracePeriod,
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
