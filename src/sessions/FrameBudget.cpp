// A session seconds behind its server would run hundreds of ticks in one frame. These two trim what a frame's
// step may do, and put back what was trimmed.
#include "platform/time/Clock.h"
#include "sessions/GameSessionBase.h"

namespace sessions {

GameSessionBase::DoviCatchUpBudgetFrame GameSessionBase::BeginDoviCatchUpBudget(
    int maxFixedStepsPerFrame, int maxSimulationTicksPerFrame, double catchUpThresholdSeconds) {
  // Half a tick less than the limit, so that rounding never adds one.
  auto allowance = [](int limit) { return std::max(std::max(limit, 1) - 0.5, 0.5) * kTick; };
  double outerAllowance = allowance(maxFixedStepsPerFrame);
  double simulationAllowance = allowance(maxSimulationTicksPerFrame);
  double now = Clock::Time();

  DoviCatchUpBudgetFrame frame;
  frame.OriginalRowServerTime = frame.EffectiveRowServerTime = rowServerTime;
  frame.SimulationTimeBefore = simulateTime;
  frame.InitialOuterBacklogSeconds = std::max(0.0, now - lastUpdated);
  frame.InitialSimulationBacklogSeconds = std::max(0.0, rowServerTime - EndMargin() - simulateTime);
  frame.BacklogDetected = std::max(frame.InitialOuterBacklogSeconds, frame.InitialSimulationBacklogSeconds) >
                          std::max(catchUpThresholdSeconds, kTick);

  // Exactly so many fixed steps: older debt of this device's time is dropped, or some is made up so that the
  // game clock can advance as often.
  bool isFarBehind = frame.InitialSimulationBacklogSeconds > simulationAllowance;
  if (frame.InitialOuterBacklogSeconds > outerAllowance ||
      (isFarBehind && lastUpdated > now - outerAllowance)) {
    lastUpdated = now - outerAllowance;
    frame.BudgetWasApplied = true;
  }
  if (isFarBehind && !isSandboxMode) {
    frame.EffectiveRowServerTime = EndMargin() + simulateTime + simulationAllowance;
    rowServerTime = frame.EffectiveRowServerTime;
    intepolateGameTime = std::min(intepolateGameTime, rowServerTime);
    frame.RowServerTimeWasClamped = frame.BudgetWasApplied = true;
  }
  return frame;
}

GameSessionBase::DoviCatchUpBudgetResult GameSessionBase::EndDoviCatchUpBudget(
    const DoviCatchUpBudgetFrame& frame) {
  // A frame that came meanwhile has set a newer time.
  if (frame.RowServerTimeWasClamped) rowServerTime = std::max(rowServerTime, frame.OriginalRowServerTime);

  DoviCatchUpBudgetResult result;
  result.ProcessedSimulationTicks =
      static_cast<int>(std::lrint(std::max(simulateTime - frame.SimulationTimeBefore, 0.0) / kTick));
  result.RemainingOuterBacklogSeconds = std::max(0.0, Clock::Time() - lastUpdated);
  result.RemainingSimulationBacklogSeconds = std::max(0.0, rowServerTime - EndMargin() - simulateTime);
  return result;
}

}  // namespace sessions
