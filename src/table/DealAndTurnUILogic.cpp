#include "table/DealAndTurnUILogic.h"

#include <fmt/format.h>

#include "card_core/rules/DoviMatchConfig.h"
#include "card_core/rules/ShelemRules.h"
#include "platform/motion/Tween.h"
#include "table/DoviAudioManager.h"
#include "table/Moments.h"

namespace table {

void DealAndTurnUILogic::Initialize() {
  Listen(session.OnDealClearAll, [this] {
    ui.dealAnimator->ClearAll();
    UpdateScore();
  });
  Listen(session.OnDealBatch,
         [this](int player, const CardList& cards, bool faceUp) { HandleDealBatch(player, cards, faceUp); });
  Listen(session.OnDealAllDone, [this] {
    UpdateScore();
    session.IsCatchingUp() ? ReorderInstantly() : ReorderSoon();
  });
  Listen(session.OnPhaseChanged, [this](GamePhase) {
    ShowPromise();
    WriteDiagnostics();
  });
  Listen(session.OnTurnChanged, [this](int player) { HandleTurnChanged(player); });
  Listen(session.OnZodarShowdown, [this](const ZodarShowdown&) { HideYourTurnMessage(); });
  Listen(session.OnCardPlayed,
         [this](int player, Card card, int cutLevel) { HandleCardPlayed(player, card, cutLevel); });
  Listen(session.OnTrickWon, [this](int winner, int team0Tricks, int team1Tricks) {
    HandleTrickWon(winner, team0Tricks, team1Tricks);
  });
  Listen(session.OnRoundScored,
         [this](int winningTeam, int gained, int) { HandleRoundScored(winningTeam, gained); });
  Listen(session.OnCatchupCompletedEvent, [this] { UpdateScore(); });  // the cards are laid anew
  Listen(session.OnPlayableCardsUpdated, [this](int player, const CardList& cards, bool isMyTurn) {
    if (!session.IsCatchingUp()) ui.dealAnimator->UpdatePlayableState(player, cards, isMyTurn);
  });
  Listen(session.OnLocalCardPredictionRollback, [this](Card) { HandlePredictionRollback(); });
  Listen(ui.dealAnimator->OnCutImpact, [this](int player) { ui.PlayCutEffectForPlayer(player); });
  Listen(session.Timer.OnTimerExpired, [this](TimerType) { HandleTimeIsUp(); });
  auto watch = [this](CardInteraction&) { WatchLiftedCard(); };
  Listen(CardInteraction::Common->onSelected, watch);
  Listen(CardInteraction::Common->onDeselected, watch);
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
  bool hasChoice = !session.IsZodarMode() || session.CanLocalZodarPlay() || session.CanLocalZodarCall();
  if (isKnown && player == session.MyPlayerIndex() && hasChoice)
    ShowYourTurnMessage();
  else
    HideYourTurnMessage();
  WatchLiftedCard();
  WriteDiagnostics();
}

// The card that came before lands first.
void DealAndTurnUILogic::ShowYourTurnMessage() {
  Node& banner = *parts.yourTurn;
  banner.GetInChildren<Label>()->SetText(kYourTurn);
  if (banner.IsActive() && banner.Get<FadeGroup>() && !IsTweening(banner)) return;
  CancelTweens(banner);
  banner.SetActive(true);
  banner.SetScale(0.9f);
  banner.GetOrAdd<FadeGroup>().SetAlpha(0);
  float wait = ui.dealAnimator->SecondsUntilLanded();
  Tween(banner).Delay(wait).Scale(1, 0.4f).Ease(Ease::OutQuint);
  Tween(banner).Delay(wait).Fade(1, 0.4f).Ease(Ease::OutQuint);
  Tween(banner).Delay(wait).Then([] {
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

// What follows isn't the player's own move.
void DealAndTurnUILogic::HandleTimeIsUp() {
  int own = session.MyPlayerIndex();
  if (session.IsCatchingUp() || own < 0 || session.SitterAt(own) != match::Sitter::Player) return;
  if (ui.trump.panel->IsActive() || session.IsLocalCardTurn() || session.IsLocalBidTurn() ||
      session.IsLocalKittyTurn() || session.CanLocalZodarPlay() || session.CanLocalZodarCall())
    ui.ShowWarningToast("وقتتان تمام شد");
}

// Nothing about a lifted card tells that it waits for a second tap.
void DealAndTurnUILogic::WatchLiftedCard() {
  CancelTween(reminder);
  Label& words = *parts.yourTurn->GetInChildren<Label>();
  const bool isLifted = CardInteraction::Common->selected;
  auto tell = [this, &words, isLifted] {
    // Once the card is played they go as they are.
    if (session.IsLocalCardTurn()) words.SetText(isLifted ? "دوباره بزنید" : kYourTurn);
  };
  reminder = Tween(words.node).Delay(isLifted ? Moments::kStaysLifted : 0).Then(tell).Id();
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
    return ui.dealAnimator->ClearTableCards(0, true);
  }
  WriteDiagnostics();
  TrickDots& dots = TeamOfSeat(winner) == MyTeam() ? *parts.own.tricks : *parts.opponents.tricks;
  int count = TeamOfSeat(winner) == 1 ? team1Tricks : team0Tricks;
  ui.dealAnimator->CollectCardsToPoint(
      dots.Expect(count),
      [this, &dots, count] {
        UpdateTricks();
        dots.Pop(count);
      },
      ui.dealAnimator->SecondsUntilLanded() + Moments::kTrickRests, false);
}

// Who won, and how much it counts: together with the score above, which says where the match stands now.
void DealAndTurnUILogic::HandleRoundScored(int winningTeam, int gained) {
  if (session.IsCatchingUp()) return UpdateScore();
  const bool isOurs = winningTeam == MyTeam();
  std::string what, change = Signed("+", gained);
  if (const IAuction* auction = session.CurrentAuction()) {
    int bid = auction->WinningBid();
    bool isOurBid = TeamOfSeat(auction->WinnerIndex()) == MyTeam(), isKept = isOurBid == isOurs;
    what = fmt::format("{} به قول {} {}", isOurBid ? "ما" : "حریف", Shown(bid),
                       isOurBid ? isKept ? "رسیدیم" : "نرسیدیم"
                       : isKept ? "رسید"
                                : "نرسید");
    if (!isKept) change = Signed("−", bid);
  } else {
    // More than one point brings only a round in which the others took no trick.
    what = fmt::format("{}{}", gained > 1 ? "کوت! " : "این راند را ", isOurs ? "ما بردیم" : "حریف برد");
  }
  Tween(ui.node).Delay(Moments::kRoundTold).Then([this, what, change] {
    UpdateScore();
    ui.ShowBidToast(what, change);
    for (auto& team : {parts.own, parts.opponents})
      Tween(*team.score->node.Parent()).Scale(1.2f, 0.14f).Ease(Ease::OutQuad).ThereAndBack(1);
  });
}

void DealAndTurnUILogic::UpdateTricks() {
  bool isTeam0 = MyTeam() == 0;
  int tricks[] = {session.Team0Tricks(), session.Team1Tricks()};
  parts.own.tricks->SetTricks(tricks[isTeam0 ? 0 : 1]);
  parts.opponents.tricks->SetTricks(tricks[isTeam0 ? 1 : 0]);
}

// Beside the team that has bid. Shelem has a line for it.
void DealAndTurnUILogic::ShowPromise() {
  const IAuction* auction = session.CurrentAuction();
  bool isSaid = !auction || !auction->IsComplete() || dynamic_cast<const ShelemAuction*>(auction);
  bool isOurs = !isSaid && TeamOfSeat(auction->WinnerIndex()) == MyTeam();
  std::string promise = isSaid ? "" : "، خواندن: " + Shown(auction->WinningBid());
  parts.own.name->SetText("ما" + (isOurs ? promise : ""));
  parts.opponents.name->SetText("حریف" + (isOurs ? "" : promise));
}

void DealAndTurnUILogic::UpdateScore() {
  UpdateTricks();
  bool isTeam0 = MyTeam() == 0;
  int scores[] = {session.Team0MatchScore(), session.Team1MatchScore()};
  parts.own.score->SetText(Shown(scores[isTeam0 ? 0 : 1]));
  parts.opponents.score->SetText(Shown(scores[isTeam0 ? 1 : 0]));
  // A lesson has one round.
  std::string end = session.IsTutorial() ? "" : "از " + Shown(DoviMatchConfig::I().WinsNeeded);
  for (auto& team : {parts.own, parts.opponents}) team.end->SetText(end);
  WriteDiagnostics();
}

void DealAndTurnUILogic::WriteDiagnostics() {
  if (parts.scoreText)
    parts.scoreText->SetText(fmt::format("T0: {} | T1: {}  [Match: {}-{}]", session.Team0Tricks(),
                                         session.Team1Tricks(), session.Team0MatchScore(),
                                         session.Team1MatchScore()));
  if (parts.phaseText) parts.phaseText->SetText(fmt::format("Phase: {}", NameOf(session.CurrentPhase())));
  constexpr const char* kNames[] = {"South (You)", "East", "North", "West"};
  if (int player = session.CurrentTurnIndex(); parts.trickInfoText && player >= 0)
    parts.trickInfoText->SetText(
        fmt::format("Trick {}/13 | Turn: {}", session.TrickNumber() + 1, kNames[ui.ToSeatIndex(player)]));
}

}  // namespace table
