#include "table/TableView.h"

#include "platform/motion/Tween.h"
#include "platform/text/Utf.h"
#include "table/CardSpriteData.h"
#include "table/TableLook.h"
#include "ui_kit/Players.h"

namespace table {

// --- Seats

void SeatPanel::Show(const SessionMember& member) {
  name->SetText(member.Nickname);
  portrait->SetPicture(AvatarOf(member.Avatar));
  level->SetText(PersianDigits(std::to_string(member.Avatar["Stats"]["Level"].asIntDef(1))));
}

void SeatPanel::SetHakem(bool value) {
  if (crown->IsActive() == value) return;
  crown->SetActive(value);
  crown->SetScale(2.2f);
  Tween(*crown).Scale(1, 0.45f).Ease(Ease::OutBack);
}

void SeatPanel::SetGolden(bool value) {
  goldFrame->SetActive(value);
  name->SetTextColor(value ? kPaleGold : Theme::kText);
}

void SeatPanel::PlayCut() {
  for (auto& effect : {cut, smoke}) {
    effect->node.SetActive(true);
    effect->Play();
  }
}

// --- Score

Vec2 TeamScore::PlaceOfDot(int index, int count) const {
  // Counted from the right, as everything is read.
  float step = length / static_cast<float>(std::max(count, kSlots) - 1);
  return {length / 2 - step * static_cast<float>(index), 0};
}

Vec2 TeamScore::NextDotInWorld() const { return node.LocalToWorld(PlaceOfDot(tricks, tricks + 1)); }

void TeamScore::SetTricks(int count) {
  for (int i = 0; i < static_cast<int>(dots.size()); ++i) {
    Node& dot = *dots[static_cast<size_t>(i)];
    bool isNew = i < count && !dot.IsActive();
    dot.SetActive(i < count);
    dot.SetPosition(PlaceOfDot(i, count));
    if (!isNew) continue;
    dot.SetScale(0);
    Tween(dot).Scale(1, 0.35f).Ease(Ease::OutBack, 1.5f);
  }
  tricks = count;
}

// --- The match

void DealAndTurn::OnCreate() {
  Listen(session->OnDealClearAll, [this] {
    cards->ClearAll();
    trump->node.SetActive(false);
    ShowScore();
  });
  Listen(session->OnDealBatch, [this](int player, const CardList& batch, bool faceUp) {
    Run(cards->DealCardsToPlayer(player, batch, faceUp, session->IsCatchingUp()));
  });
  Listen(session->OnDealAllDone, [this] {
    Tween(node).Delay(0.6f).Then([this] {
      if (!session->IsCatchingUp()) ReorderAll();
    });
  });
  Listen(session->OnTurnChanged, [this](int player) { ShowTurn(player); });
  Listen(session->OnHakemMustChooseTrump, [this](int hakem, const CardList&) { ShowHakem(hakem); });
  Listen(session->OnTrumpChosen, [this](Suit suit) { ShowTrump(suit, !session->IsCatchingUp()); });
  Listen(session->OnTrumpCoup, [this](int, Suit suit) { ShowTrump(suit, !session->IsCatchingUp()); });
  Listen(session->OnCardPlayed, [this](int player, Card card, int cutLevel) {
    cards->PlayRemoteCard(player, card, player != session->MyPlayerIndex(), cutLevel,
                          session->IsCatchingUp());
  });
  Listen(session->OnPlayableCardsUpdated, [this](int player, const CardList& playable, bool isMyTurn) {
    if (!session->IsCatchingUp()) cards->UpdatePlayableState(player, playable, isMyTurn);
  });
  Listen(session->OnLocalCardPredictionRollback, [this](Card) {
    int own = session->MyPlayerIndex();
    cards->ReorderHand(own, session->Players()[static_cast<size_t>(own)].Hand, session->IsCatchingUp());
  });
  Listen(cards->OnCutImpact, [this](int player) { SeatOf(player).PlayCut(); });
  Listen(session->OnTrickWon, [this](int winner, int, int) { TrickWon(winner); });
  Listen(session->OnRoundScored, [this](int, int, int) { ShowScore(); });
  Listen(session->OnCatchupCompletedEvent, [this] {
    ShowScore();
    if (session->HakemIndex() >= 0) ShowHakem(session->HakemIndex());
    if (session->CurrentPhase() == GamePhase::Playing) ShowTrump(session->TrumpSuit(), false);
  });
}

void DealAndTurn::OnFrame() {
  if (playersShown || session->Players().empty() || session->MyPlayerIndex() < 0) return;
  playersShown = true;
  for (int player = 0; player < kSeatCount; ++player)
    if (static_cast<size_t>(player) < session->Members.size())
      SeatOf(player).Show(session->Members[static_cast<size_t>(player)]);
}

void DealAndTurn::ReorderAll() {
  for (const Player& player : session->Players())
    cards->ReorderHand(player.Index, player.Hand, session->IsCatchingUp());
}

void DealAndTurn::ShowTurn(int player) {
  timer->SetCurrentPlayer(player < 0 ? -1 : cards->ToPlace(player));
  bool isMine = player >= 0 && player == session->MyPlayerIndex() && !session->IsCatchingUp();
  CancelTweens(*yourTurn);
  yourTurn->SetActive(isMine);
  seats[0]->plate->SetActive(!isMine);  // it takes the name's place
  if (!isMine) return;
  yourTurn->GetOrAdd<FadeGroup>().SetAlpha(0);
  yourTurn->SetScale(0.9f);
  Tween(*yourTurn).Scale(1, 0.4f).Ease(Ease::OutQuint);
  Tween(*yourTurn).Fade(1, 0.4f).Ease(Ease::OutQuint).Then([this] {
    Tween(*yourTurn).Fade(0.2f, 0.5f).ThereAndBack();
  });
}

void DealAndTurn::ShowHakem(int player) {
  for (int other = 0; other < kSeatCount; ++other) SeatOf(other).SetHakem(other == player);
}

void DealAndTurn::ShowTrump(Suit suit, bool animated) {
  trump->SetPicture(CardSpriteData::Trump(suit));
  trump->node.SetActive(true);
  if (!animated) return;
  trump->node.SetScale(2.5f);
  Tween(trump->node).Scale(1, 0.6f).Ease(Ease::OutBack);
}

void DealAndTurn::ShowScore() {
  bool isFirst = std::max(session->MyPlayerIndex(), 0) % 2 == 0;
  auto show = [](TeamScore& team, int tricks, int score) {
    team.SetTricks(tricks);
    team.matchScore->SetText(PersianDigits(std::to_string(score)));
  };
  show(isFirst ? *ours : *theirs, session->Team0Tricks(), session->Team0MatchScore());
  show(isFirst ? *theirs : *ours, session->Team1Tricks(), session->Team1MatchScore());
}

void DealAndTurn::TrickWon(int winner) {
  TeamScore& team = TeamOfSeat(winner) == TeamOfSeat(session->MyPlayerIndex()) ? *ours : *theirs;
  cards->CollectCardsToPoint(
      team.NextDotInWorld(), [this] { ShowScore(); }, 0.5f, session->IsCatchingUp());
}

}  // namespace table
