// Card turns. The player's own card lies on the table at once; the match goes on when the server has relayed
// it.
#include "match/DoviGameSession.h"
#include "platform/Log.h"
#include "platform/time/Clock.h"

namespace match {

void DoviGameSession::SetNextTurn(int nextPlayerIndex) {
  CommitNextTurnState(nextPlayerIndex);
  NotifyAndRunCommittedTurn();
}

void DoviGameSession::NotifyAndRunCommittedTurn() {
  RaiseTurnChanged(currentTurnIndex);
  StartTimerOfTurn();
  TryBotAction();
}

// --- The player's card

bool DoviGameSession::RequestPlayCard(int cardId) {
  int own = MyPlayerIndex();
  Card card = Card::FromId(cardId);
  if (isCatchingUp || currentPhase != GamePhase::Playing || !IsSeat(own) || own != currentTurnIndex ||
      !currentTrick || isActionPending || !card ||
      !gameRules->GetPlayableCards(players[own], &*currentTrick).contains(card) || !TutorialAllowsCard(card))
    return false;
  ShowLocalCard(card, "LocalCardPrediction");
  if (SendCall("Net_PlayCard", {own, cardId})) return true;
  Log::Error("[DOVI-006][PlayCard] Initial send failed; prediction rolled back.");
  ReconcilePendingLocalCardAction();
  return false;
}

int DoviGameSession::GetCutLevel(Card card) const {
  return currentTrick && gameRules->IsOverCut(card, *currentTrick) ? validCutsInCurrentTrick + 1 : 0;
}

// Also for the card that the player's own client plays when the time is up.
void DoviGameSession::ShowLocalCard(Card card, const char* context) {
  BeginPendingLocalCardAction(card.Id());
  int cutLevel = GetCutLevel(card);
  PlaySound(context,
            [&](IMatchAudio& audio) { cutLevel ? audio.PlayCardCut(cutLevel) : audio.PlayCardPlay(); });
  if (DealAnimator)
    RunPresentationSafely(
        context, [&] { DealAnimator->PlayRemoteCard(MyPlayerIndex(), card, false, cutLevel, false); });
}

void DoviGameSession::BeginPendingLocalCardAction(int cardId) {
  echoWait.Stop();
  isActionPending = true;
  pendingPlayCardId = cardId;
  pendingPlayActionId = ++localPlayActionSequence;
  pendingPlayTurnToken = currentTurnToken;
  echoWait = Run(IE_WaitForLocalPlayCardEcho(pendingPlayActionId, pendingPlayTurnToken, cardId));
}

bool DoviGameSession::IsPendingLocalCardAction(int actionId, int32_t turnToken, int cardId) const {
  return isActionPending && pendingPlayActionId == actionId && pendingPlayTurnToken == turnToken &&
         pendingPlayCardId == cardId;
}

bool DoviGameSession::CanPendingLocalCardStillBeAccepted(int32_t turnToken, int cardId) const {
  int own = MyPlayerIndex();
  return isActionPending && pendingPlayTurnToken == turnToken && currentPhase == GamePhase::Playing &&
         IsSeat(own) && own == currentTurnIndex && turnToken == currentTurnToken && currentTrick &&
         gameRules->GetPlayableCards(players[own], &*currentTrick).contains(Card::FromId(cardId));
}

// In real time, whatever the session's clock does: one more try when the echo is late, then the card comes
// back. While the link is down or the match catches up, the echo may still be on its way, and both waits
// begin again.
Routine DoviGameSession::IE_WaitForLocalPlayCardEcho(int actionId, int32_t turnToken, int cardId) {
  double retryDelay = std::max(playCardEchoRetrySeconds, 0.5f);
  double takeBackDelay = std::max<double>(playCardEchoTimeoutSeconds, retryDelay + 0.5);
  double begun = Clock::RealTime();
  bool wasRetried = false;
  while (IsPendingLocalCardAction(actionId, turnToken, cardId)) {
    if (!Link->IsOnline() || isCatchingUp) {
      begun = Clock::RealTime();
    } else if (!CanPendingLocalCardStillBeAccepted(turnToken, cardId)) {
      ReconcilePendingLocalCardAction();
      co_return;
    } else {
      double waited = Clock::RealTime() - begun;
      if (!wasRetried && waited >= retryDelay) {
        wasRetried = true;
        RetryPendingLocalCardAction();
      }
      if (waited >= takeBackDelay) {
        ReconcilePendingLocalCardAction();
        co_return;
      }
    }
    co_await NextFrame();
  }
}

bool DoviGameSession::RetryPendingLocalCardAction() {
  if (!CanPendingLocalCardStillBeAccepted(pendingPlayTurnToken, pendingPlayCardId)) return false;
  if (Link->IsOnline() && !isCatchingUp) SendCall("Net_PlayCard", {MyPlayerIndex(), pendingPlayCardId});
  return true;
}

void DoviGameSession::ClearPendingLocalCardAction(bool requestVisualRollback) {
  if (!isActionPending) return;
  Card card = Card::FromId(pendingPlayCardId);
  int32_t turnToken = pendingPlayTurnToken;
  RoutineHandle wait = std::exchange(echoWait, {});
  isActionPending = false;
  pendingPlayActionId = 0;
  pendingPlayCardId = -1;
  pendingPlayTurnToken = -1;

  int own = MyPlayerIndex();
  if (requestVisualRollback && IsSeat(own) && players[own].HasCard(card)) {
    InvokeGameEventSafely(OnLocalCardPredictionRollback, "OnLocalCardPredictionRollback", card);
    bool mayStillPlay =
        currentPhase == GamePhase::Playing && own == currentTurnIndex && turnToken == currentTurnToken;
    InvokeGameEventSafely(OnPlayableCardsUpdated, "OnPlayableCardsUpdated", own,
                          mayStillPlay ? GetPlayableCardsForPlayer(own) : CardList(), mayStillPlay);
    SetCanAllCardsInteract(CanUseLocalCardInteractions());
  }
  wait.Stop();  // last: this may run within it
}

bool DoviGameSession::HandlePendingLocalCardAtTurnTimeout() {
  if (!isActionPending) return false;
  if (RetryPendingLocalCardAction()) return true;
  ReconcilePendingLocalCardAction();
  return false;
}

void DoviGameSession::ResetLocalPlayActionTracking() {
  echoWait.Stop();
  isActionPending = false;
  currentTurnToken = 0;
  localPlayActionSequence = pendingPlayActionId = 0;
  pendingPlayCardId = pendingPlayTurnToken = -1;
}

// --- The relayed card

void DoviGameSession::Net_PlayCard(int32_t seat, int32_t cardId) {
  Card card = Card::FromId(cardId);
  if (!currentTrick || currentPhase != GamePhase::Playing || !MayCallerActFor(seat) ||
      seat != currentTurnIndex || !card ||
      !gameRules->GetPlayableCards(players[seat], &*currentTrick).contains(card))
    return;
  RecordAcceptedTurnAction(seat);
  if (seat == MyPlayerIndex() && isActionPending) {
    bool isEcho = cardId == pendingPlayCardId && pendingPlayTurnToken == currentTurnToken;
    ClearPendingLocalCardAction(!isEcho);
  }

  int cutLevel = GetCutLevel(card);
  if (cutLevel) validCutsInCurrentTrick = cutLevel;
  players[seat].PlayCard(card);
  currentTrick->AddCard(seat, card);
  playedCardsThisRound.push_back(card);
  playHistoryThisRound.push_back({seat, card});

  int winner = -1;
  if (currentTrick->IsComplete())
    winner = CompleteTrick();
  else
    CommitNextTurnState((seat + 1) % kSeatCount);

  if (seat != MyPlayerIndex())
    PlaySound("RemoteCardAudioAndCutEffect",
              [&](IMatchAudio& audio) { cutLevel ? audio.PlayCardCut(cutLevel) : audio.PlayCardPlay(); });
  InvokeGameEventSafely(OnCardPlayed, "OnCardPlayed", seat, card, cutLevel);
  if (winner < 0) return NotifyAndRunCommittedTurn();
  RaiseTurnChanged(-1);
  IECall(IE_CompleteTrickTransition(winner));
}

}  // namespace match
