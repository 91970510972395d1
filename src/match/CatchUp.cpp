// A client that is seconds behind lives through what it missed quickly and quietly: without bots, time-outs,
// sounds or the player's hand, in small steps, so that the screen keeps moving.
#include "match/DoviGameSession.h"
#include "platform/time/Clock.h"

namespace match {
namespace {

constexpr double kMinimumSafeEnterThreshold = 1.5;
constexpr int kCalmTicks = 25;  // more in one frame, and the client was behind
constexpr double kFrameSeconds = 0.008;

}  // namespace

void DoviGameSession::OnFrame() {
  double begun = Clock::Now();
  bool isFirst = true, goesOn = true;
  while (goesOn) {
    double threshold = budgetCatchUpActive
                           ? catchUpExitThresholdSeconds
                           : std::max<double>(catchUpEnterThresholdSeconds, kMinimumSafeEnterThreshold);
    auto frame = BeginDoviCatchUpBudget(maxSdkFixedStepsPerFrame, maxSimulationTicksPerFrame, threshold);
    if (frame.BacklogDetected) MarkBudgetWork();
    if (std::exchange(isFirst, false))
      GameSessionBase::OnFrame();
    else
      RunFixedSteps();
    auto result = EndDoviCatchUpBudget(frame);
    catchUpBacklogSeconds =
        std::max(result.RemainingOuterBacklogSeconds, result.RemainingSimulationBacklogSeconds);
    if (budgetCatchUpActive && catchUpBacklogSeconds > catchUpExitThresholdSeconds) MarkBudgetWork();
    goesOn = budgetCatchUpActive && frame.RowServerTimeWasClamped && result.ProcessedSimulationTicks > 0 &&
             Clock::Now() - begun < kFrameSeconds;
  }
  lastCatchUpProcessedTicks = netUpdatesThisFrame;
}

void DoviGameSession::NetUpdate() {
  GameSessionBase::NetUpdate();
  if (hasSessionStarted) Timer.AdvanceGameTime(Time(), isCatchingUp);
  if (++netUpdatesThisFrame > kCalmTicks) EnterCatchUpMode();
}

void DoviGameSession::OnLateFrame() {
  bool keep = KeepsBudgetCatchUp();
  if (std::exchange(netUpdatesThisFrame, 0) > kCalmTicks) return;
  if (keep)
    EnterCatchUpMode();
  else
    ExitCatchUpMode();
}

void DoviGameSession::MarkBudgetWork() {
  budgetWorkDetectedThisFrame = true;
  stableCatchUpFrames = 0;
  if (budgetCatchUpActive) return;
  budgetCatchUpActive = true;
  catchUpStartedRealtime = Clock::RealTime();
  EnterCatchUpMode();
}

bool DoviGameSession::KeepsBudgetCatchUp() {
  bool hadWork = std::exchange(budgetWorkDetectedThisFrame, false);
  if (!budgetCatchUpActive) return false;
  if (hadWork || catchUpBacklogSeconds > catchUpExitThresholdSeconds) {
    stableCatchUpFrames = 0;
    return true;
  }
  if (Clock::RealTime() - catchUpStartedRealtime < minimumCatchUpHoldSeconds) return true;
  if (++stableCatchUpFrames < stableFramesBeforeCatchUpExit) return true;
  return budgetCatchUpActive = false;
}

void DoviGameSession::EnterCatchUpMode() {
  if (std::exchange(isCatchingUp, true)) return;
  SetCanAllCardsInteract(false);
}

void DoviGameSession::ExitCatchUpMode() {
  if (std::exchange(isCatchingUp, false)) OnCatchupFinished();
}

void DoviGameSession::OnCatchupFinished() {
  ReconcilePendingLocalCardAction();
  InvokeGameEventSafely(OnPhaseChanged, "OnPhaseChanged", currentPhase);
  RaiseTurnChanged(currentTurnIndex);
  InvokeGameEventSafely(OnCatchupCompletedEvent, "OnCatchupCompletedEvent");
  int own = MyPlayerIndex();
  SetCanAllCardsInteract(currentPhase == GamePhase::Playing && own >= 0 && own == currentTurnIndex &&
                         !isActionPending);
  TryBotAction();
}

}  // namespace match
