// The time that a seat has for its move, counted on the session's clock: every client sees the same deadline.
#pragma once

#include <functional>
#include <optional>

#include "match/EventSafety.h"

namespace match {

enum class TimerType : int32_t {
  ChoosingTrump = 0,
  PlayingCard = 1,
  Bidding = 2,
  ExchangingKitty = 3,
  ZodarTurn = 4
};

// Seconds, from the asset "TurnTimerConfig"; these are the values of what it lacks. Every device of a match
// needs the same, and so does the server's referee: by them it judges who may play for whom.
struct TurnTimerConfig {
  float chooseTrumpDuration = 15;  // also for bids
  float playCardDuration = 20;     // where the mode has no time of its own
  float gracePeriod = 1;           // between the end of the time and its consequences

  static const TurnTimerConfig& I();
  bool operator==(const TurnTimerConfig&) const = default;
};

// One timer runs at a time. When it is up, listeners hear it at once; whoever started it is called back after
// the grace period, unless a timer was started or stopped meanwhile. It moves only with the session's ticks.
class TurnTimerManager : public Tracked {
 public:
  TurnTimerManager();
  ~TurnTimerManager() override;
  // That of the match being played, or none.
  static TurnTimerManager* I();

  GAME_EVENT(OnTimerStarted, TimerType, float);  // how long
  GAME_EVENT(OnTimerTick, float, float);         // remaining and total: every 0.1 s, and once at zero
  GAME_EVENT(OnTimerStopped);                    // stopped or ran out
  GAME_EVENT(OnTimerExpired, TimerType);

  // Stops what runs. `callback` serves timers that bring none of their own.
  void Initialize(Callback<TimerType> callback, std::function<double()> gameTimeProvider);
  void StartTimer(TimerType type, float duration, Callback<TimerType> callback = {});
  void Stop();
  // Once a tick. While `deferExpiry`, a timer reaches zero but nothing expires.
  void AdvanceGameTime(double gameTime, bool deferExpiry);

  bool IsRunning() const { return running; }
  float Remaining() const;  // 0 when none runs
  float TotalDuration() const { return total; }
  TimerType ActiveTimerType() const { return activeType; }
  double DeadlineGameTime() const { return deadlineGameTime; }

 private:
  static constexpr double kPresentationTickInterval = 0.1;

  double Now() const { return gameTimeProvider ? gameTimeProvider() : lastGameTime; }
  void Expire();
  void DispatchWhenDue();
  template <class... Args, class... Given>
  void Raise(const NamedEvent<Args...>& event, Given... args);

  static inline TurnTimerManager* current = nullptr;

  Callback<TimerType> defaultCallback, callback;
  std::function<double()> gameTimeProvider;
  TimerType activeType = TimerType::ChoosingTrump;
  float total = 0;
  double deadlineGameTime = 0;
  double lastGameTime = 0;
  double nextPresentationTick = 0;
  bool running = false;
  bool zeroTickSent = false;

  struct PendingCallback {
    Callback<TimerType> target;
    TimerType type{};
    double due = 0;
    int32_t generation = 0;
  };
  std::optional<PendingCallback> pending;  // a timer ran out, and its grace period runs
  int32_t timerGeneration = 0;             // raised by every start and stop
};

}  // namespace match
