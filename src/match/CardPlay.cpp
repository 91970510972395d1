// Card turns. The player's own card lies on the table at once (optimistically); the match goes on when the
// server has relayed it.
#include <fmt/format.h>

#include "match/DoviGameSession.h"
#include "platform/Log.h"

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
  if (IsCatchingUp() || currentPhase != GamePhase::Playing || !IsSeat(own) || own != currentTurnIndex ||
      !currentTrick || pendingCard || !card ||
      !gameRules->GetPlayableCards(players[own], &*currentTrick).contains(card) ||
      !Lesson().AllowsPlayerCard(card))
    return false;
  ShowLocalCard(card, "LocalCardPrediction");
  if (SendCall("Net_PlayCard", {own, cardId})) return true;
  Log::Error("[DOVI-006][PlayCard] Initial send failed; prediction rolled back.");
  ReconcilePendingLocalCardAction();
  return false;
}

int DoviGameSession::GetCutLevel(Card card) const {
  return currentTrick && gameRules->IsOverCut(card, *currentTrick) ? round.validCuts + 1 : 0;
}

// Also for the card that the player's own client plays when the time is up.
void DoviGameSession::ShowLocalCard(Card card, const char* context) {
  pendingCard.Begin(card, ++localPlayActionSequence, currentTurnToken);
  int cutLevel = GetCutLevel(card);
  PlaySound(context,
            [&](IMatchAudio& audio) { cutLevel ? audio.PlayCardCut(cutLevel) : audio.PlayCardPlay(); });
  if (DealAnimator)
    RunPresentationSafely(
        context, [&] { DealAnimator->PlayRemoteCard(MyPlayerIndex(), card, false, cutLevel, false); });
}

bool DoviGameSession::CanPendingLocalCardStillBeAccepted() const {
  int own = MyPlayerIndex();
  return pendingCard && currentPhase == GamePhase::Playing && IsSeat(own) && own == currentTurnIndex &&
         pendingCard.TurnToken() == currentTurnToken && currentTrick &&
         gameRules->GetPlayableCards(players[own], &*currentTrick).contains(pendingCard.Card());
}

void DoviGameSession::WatchPendingLocalCard() {
  if (!pendingCard) return;
  bool isEchoDelayed = !Link->IsOnline() || IsServerSilent() || IsCatchingUp();
  if (!isEchoDelayed && !CanPendingLocalCardStillBeAccepted()) return ReconcilePendingLocalCardAction();
  switch (pendingCard.Watch(isEchoDelayed, playCardEchoRetrySeconds, playCardEchoTimeoutSeconds)) {
    case PendingCard::Due::Retry: RetryPendingLocalCardAction("echo retry"); break;
    case PendingCard::Due::TakeBack: ReconcilePendingLocalCardAction(); break;
    case PendingCard::Due::Nothing: break;
  }
}

bool DoviGameSession::RetryPendingLocalCardAction(const char* reason) {
  if (!CanPendingLocalCardStillBeAccepted()) return false;
  if (Link->IsOnline() && !IsCatchingUp() &&
      !SendCall("Net_PlayCard", {MyPlayerIndex(), pendingCard.Card().Id()}))
    Log::Error(fmt::format("[DOVI-006][PlayCard] Retry send failed. Action={}, Reason={}.",
                           pendingCard.ActionId(), reason));
  return true;
}

void DoviGameSession::ClearPendingLocalCardAction(bool requestVisualRollback) {
  PendingCard was = std::exchange(pendingCard, {});
  int own = MyPlayerIndex();
  if (!was || !requestVisualRollback || !IsSeat(own) || !players[own].HasCard(was.Card())) return;
  InvokeGameEventSafely(OnLocalCardPredictionRollback, was.Card());
  bool mayStillPlay =
      currentPhase == GamePhase::Playing && own == currentTurnIndex && was.TurnToken() == currentTurnToken;
  InvokeGameEventSafely(OnPlayableCardsUpdated, own,
                        mayStillPlay ? GetPlayableCardsForPlayer(own) : CardList(), mayStillPlay);
  SetCanAllCardsInteract(CanUseLocalCardInteractions());
}

bool DoviGameSession::HandlePendingLocalCardAtTurnTimeout() {
  if (!pendingCard) return false;
  if (RetryPendingLocalCardAction("turn timer expired while echo pending")) return true;
  ReconcilePendingLocalCardAction();
  return false;
}

// --- The relayed card

void DoviGameSession::Net_PlayCard(int32_t seat, int32_t cardId) {
  Card card = Card::FromId(cardId);
  if (!currentTrick || currentPhase != GamePhase::Playing || !MayCallerActFor(seat) ||
      seat != currentTurnIndex || !card ||
      !gameRules->GetPlayableCards(players[seat], &*currentTrick).contains(card))
    return;
  RecordAcceptedTurnAction(seat);
  if (seat == MyPlayerIndex())
    ClearPendingLocalCardAction(card != pendingCard.Card() || pendingCard.TurnToken() != currentTurnToken);

  int cutLevel = GetCutLevel(card);
  if (cutLevel) round.validCuts = cutLevel;
  players[seat].PlayCard(card);
  currentTrick->AddCard(seat, card);
  round.playedCards.push_back(card);
  round.playHistory.push_back({seat, card});

  int winner = -1;
  if (currentTrick->IsComplete())
    winner = CompleteTrick();
  else
    CommitNextTurnState((seat + 1) % kSeatCount);

  if (seat != MyPlayerIndex())
    PlaySound("RemoteCardAudioAndCutEffect",
              [&](IMatchAudio& audio) { cutLevel ? audio.PlayCardCut(cutLevel) : audio.PlayCardPlay(); });
  InvokeGameEventSafely(OnCardPlayed, seat, card, cutLevel);
  if (winner < 0) return NotifyAndRunCommittedTurn();
  RaiseTurnChanged(-1);
  IECall(IE_CompleteTrickTransition(winner));
}

}  // namespace match
