#include "table/DealAndTurnUILogic.h"

#include "platform/motion/Tween.h"
#include "table/DoviAudioManager.h"

namespace table {

void DealAndTurnUILogic::Initialize() {
  Listen(session.OnDealClearAll, [this] {
    ui.dealAnimator->ClearAll();
    parts.own.tricks->SetTricks(0);
    parts.opponents.tricks->SetTricks(0);
  });
  Listen(session.OnDealBatch,
         [this](int player, const CardList& cards, bool faceUp) { HandleDealBatch(player, cards, faceUp); });
  Listen(session.OnDealAllDone, [this] {
    UpdateScore();
    session.IsCatchingUp() ? ReorderInstantly() : ReorderSoon();
  });
  Listen(session.OnTurnChanged, [this](int player) { HandleTurnChanged(player); });
  Listen(session.OnCardPlayed,
         [this](int player, Card card, int cutLevel) { HandleCardPlayed(player, card, cutLevel); });
  Listen(session.OnTrickWon, [this](int winner, int team0Tricks, int team1Tricks) {
    HandleTrickWon(winner, team0Tricks, team1Tricks);
  });
  Listen(session.OnRoundScored, [this](int, int, int) {
    if (session.IsCatchingUp()) return UpdateScore();
    // The last trick still flies to its dot; and after an auction it is first told whose promise was kept.
    constexpr float kTrick = 0.3f, kPromise = 1.3f;
    Tween(ui.node).Delay(session.CurrentAuction() ? kPromise : kTrick).Then([this] { UpdateScore(); });
  });
  Listen(session.OnCatchupCompletedEvent, [this] { UpdateScore(); });  // the cards are laid anew
  Listen(session.OnPlayableCardsUpdated, [this](int player, const CardList& cards, bool isMyTurn) {
    if (!session.IsCatchingUp()) ui.dealAnimator->UpdatePlayableState(player, cards, isMyTurn);
  });
  Listen(session.OnLocalCardPredictionRollback, [this](Card) { HandlePredictionRollback(); });
  Listen(ui.dealAnimator->OnCutImpact, [this](int player) { ui.PlayCutEffectForPlayer(player); });
}

// --- The deal

void DealAndTurnUILogic::HandleDealBatch(int player, const CardList& cards, bool faceUp) {
  ui.Run(ui.dealAnimator->DealCardsToPlayer(player, cards, faceUp, session.IsCatchingUp()));
  if (!session.IsCatchingUp()) ReorderSoon();
}

void DealAndTurnUILogic::ReorderSoon() {
  Tween(ui.node).Delay(0.6f).Then([this] {
    if (!session.IsCatchingUp()) ReorderInstantly();
  });
}

void DealAndTurnUILogic::ReorderInstantly() {
  if (session.IsZodarMode()) return;
  CardList table = ui.dealAnimator->TableCards();
  for (const Player& player : session.Players()) {
    // A card that lies on the table already waits there for the server's word.
    CardList hand;
    for (Card card : player.Hand)
      if (!table.contains(card)) hand.push_back(card);
    ui.dealAnimator->ReorderHand(player.Index, hand, session.IsCatchingUp());
  }
}

// --- Turns

void DealAndTurnUILogic::HandleTurnChanged(int player) {
  bool isKnown = player >= 0 && !session.IsCatchingUp();
  ui.ShowActivePlayer(isKnown ? player : -1);
  if (isKnown && player == session.MyPlayerIndex())
    ShowYourTurnMessage();
  else
    HideYourTurnMessage();
}

void DealAndTurnUILogic::ShowYourTurnMessage() {
  Node& banner = *parts.yourTurn;
  if (banner.IsActive() && banner.Get<FadeGroup>() && !IsTweening(banner)) return;
  CancelTweens(banner);
  banner.SetActive(true);
  banner.SetScale(0.9f);
  banner.GetOrAdd<FadeGroup>().SetAlpha(0);
  Tween(banner).Scale(1, 0.4f).Ease(Ease::OutQuint);
  Tween(banner).Fade(1, 0.4f).Ease(Ease::OutQuint);
  Tween(banner).Delay(0.35f).Then([] {  // the card before has landed
    if (DoviAudioManager::Instance) DoviAudioManager::Instance->PlayYourTurn();
  });
}

void DealAndTurnUILogic::HideYourTurnMessage() {
  Node& banner = *parts.yourTurn;
  if (!banner.IsActive()) return;
  CancelTweens(banner);
  if (session.IsCatchingUp()) return banner.SetActive(false);
  Tween(banner).Fade(0, 0.15f).Ease(Ease::OutQuint).Then([&banner] { banner.SetActive(false); });
}

// --- Cards and tricks

void DealAndTurnUILogic::HandleCardPlayed(int player, Card card, int cutLevel) {
  // The player's own card lies there already, but for one that somebody else has played in his place.
  bool isMine = player == session.MyPlayerIndex();
  ui.dealAnimator->PlayRemoteCard(player, card, !isMine, isMine ? 0 : cutLevel, session.IsCatchingUp());
}

void DealAndTurnUILogic::HandlePredictionRollback() {
  int own = session.MyPlayerIndex();
  if (own < 0 || own >= static_cast<int>(session.Players().size())) return;
  ui.dealAnimator->ReorderHand(own, session.Players()[static_cast<size_t>(own)].Hand, session.IsCatchingUp());
}

void DealAndTurnUILogic::HandleTrickWon(int winner, int team0Tricks, int team1Tricks) {
  if (session.IsCatchingUp()) {
    UpdateScore();
    return ui.dealAnimator->CollectCardsToPoint(
        {}, [] {}, 0, true);
  }
  TrickDots& dots = TeamOfSeat(winner) == MyTeam() ? *parts.own.tricks : *parts.opponents.tricks;
  int count = TeamOfSeat(winner) == 1 ? team1Tricks : team0Tricks;
  ui.dealAnimator->CollectCardsToPoint(
      dots.Expect(count),
      [this, &dots, count] {
        UpdateTricks();
        dots.Pop(count);
      },
      ui.dealAnimator->SecondsUntilLanded() + 0.5f, false);
}

void DealAndTurnUILogic::UpdateTricks() {
  bool isTeam0 = MyTeam() == 0;
  int tricks[] = {session.Team0Tricks(), session.Team1Tricks()};
  parts.own.tricks->SetTricks(tricks[isTeam0 ? 0 : 1]);
  parts.opponents.tricks->SetTricks(tricks[isTeam0 ? 1 : 0]);
}

void DealAndTurnUILogic::UpdateScore() {
  UpdateTricks();
  bool isTeam0 = MyTeam() == 0;
  int scores[] = {session.Team0MatchScore(), session.Team1MatchScore()};
  parts.own.score->SetText(Shown(scores[isTeam0 ? 0 : 1]));
  parts.opponents.score->SetText(Shown(scores[isTeam0 ? 1 : 0]));
}

}  // namespace table
