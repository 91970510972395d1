// A client that is seconds behind lives through what it missed quickly and quietly: without bots, time-outs,
// sounds or the player's hand, in small steps, so that the screen keeps moving. When it does so CatchUpMode
// decides.
//
// After a lost link it begins far from here: the server client's login brings the match's frames again
// (server_client/core/MatchBinding.cpp), and the session finds itself behind.
#include "match/DoviGameSession.h"
#include "platform/time/Clock.h"

namespace match {

void DoviGameSession::OnFrame() {
  constexpr double kFrameSeconds = 0.008;
  double begun = Clock::Now();
  bool isFirst = true, goesOn = true;
  while (goesOn) {
    auto frame =
        BeginDoviCatchUpBudget(maxSdkFixedStepsPerFrame, maxSimulationTicksPerFrame, CatchUp.Threshold());
    if (frame.BacklogDetected) CatchUp.MarkWork();
    if (std::exchange(isFirst, false))
      GameSessionBase::OnFrame();
    else
      RunFixedSteps();
    auto result = EndDoviCatchUpBudget(frame);
    CatchUp.SetBacklog(
        std::max(result.RemainingOuterBacklogSeconds, result.RemainingSimulationBacklogSeconds));
    goesOn = CatchUp.HasBudget() && frame.RowServerTimeWasClamped && result.ProcessedSimulationTicks > 0 &&
             Clock::Now() - begun < kFrameSeconds;
  }
  WatchPendingLocalCard();
  WatchReDeal();
}

void DoviGameSession::NetUpdate() {
  GameSessionBase::NetUpdate();
  if (hasSessionStarted) Timer.AdvanceGameTime(Time(), IsCatchingUp());
  CatchUp.CountTick();
}

void DoviGameSession::OnLateFrame() {
  if (CatchUp.EndFrame()) OnCatchupFinished();
}

void DoviGameSession::ExitCatchUpMode() {
  if (CatchUp.Leave()) OnCatchupFinished();
}

void DoviGameSession::OnCatchupFinished() {
  ReconcilePendingLocalCardAction();
  InvokeGameEventSafely(OnPhaseChanged, currentPhase);
  RaiseTurnChanged(currentTurnIndex);
  InvokeGameEventSafely(OnCatchupCompletedEvent);
  SetCanAllCardsInteract(IsLocalCardTurn());
  TryBotAction();
}

}  // namespace match
