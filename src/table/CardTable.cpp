// The hands and how they lie.
#include "platform/motion/Tween.h"
#include "table/CardDealAnimator.h"

namespace table {

void CardDealAnimator::OnCreate() {
  session->DealAnimator = this;
  Listen(session->OnCatchupCompletedEvent, [this] {
    catchUpVisualMode = false;
    if (!session->IsZodarMode()) RebuildFromAuthoritativeState();
  });
  Listen(session->OnDealAllDone, [this] { FinishDeal(); });
  Listen(session->OnTurnChanged, [this](int player) { ShowTurn(player); });
}

void CardDealAnimator::OnFrame() {
  if (session->IsCatchingUp()) EnterCatchUpVisualMode();
}

void CardDealAnimator::OnResize() {
  for (int player = 0; player < kSeatCount; ++player) RepositionHand(player, true);
}

CardDealAnimator::Pose CardDealAnimator::FanPose(int player, float angle) const {
  Node& center = *HandCenter(player);
  float radians = angle * 0.017453292519943295f;
  float room = player == Own() ? cardParent->RectSize().x / 1080 : 1;  // as broad as the screen
  float radius = fanRadius * room;
  return {center.LocalToWorld({radius * std::sin(radians), radius * (std::cos(radians) - 1)}),
          center.Turn() - angle, center.Scale().x * std::min(room, 1.f)};
}

// Nobody throws two cards alike.
CardDealAnimator::Pose CardDealAnimator::SlotPose(int player, Card card) const {
  Node& slot = *Slot(player);
  float chance = static_cast<float>(card.Id() * 29 % 13) / 6 - 1;
  return {slot.LocalToWorld({chance * 10, 0}), slot.Turn() + chance * 5, slot.Scale().x};
}

void CardDealAnimator::Put(Node& card, const Pose& pose) {
  card.SetTurn(pose.turn).SetTurnY(0).SetScale(pose.scale).SetWorldPosition(pose.position);
}

void CardDealAnimator::Send(Node& card, const Pose& pose, float seconds, platform::Ease ease, float delay) {
  Tween(card).MoveWorld(pose.position, seconds).Ease(ease).Delay(delay);
  Tween(card).Turn(pose.turn, seconds).Ease(ease).Delay(delay);
  Tween(card).Scale(pose.scale, seconds).Ease(ease).Delay(delay);
}

std::vector<float> CardDealAnimator::BuildFanAngles(const Hand& hand, bool expandPlayableGaps) const {
  size_t count = hand.size();
  std::vector<float> angles(count, 0);
  if (count <= 1) return angles;
  float gaps = static_cast<float>(count - 1);
  float span = std::min(cardSpacingAngle, maxFanAngle / gaps) * gaps;
  std::vector<float> weights(count - 1, 1);
  if (expandPlayableGaps && static_cast<int>(count) >= playableSpacingMinHandSize) {
    float blend = std::clamp(static_cast<float>(static_cast<int>(count) - playableSpacingMinHandSize + 1) / 3,
                             0.f, 1.f);
    for (size_t i = 0; i + 1 < count; ++i) {
      int playable = IsPlayable(*hand[i]) + IsPlayable(*hand[i + 1]);
      float full = playable == 2 ? playableGapMultiplier : playable ? playableBoundaryGapMultiplier : 1;
      weights[i] = Lerp(1.f, full, blend);
    }
  }
  float total = 0, sum = 0;
  for (float weight : weights) total += weight;
  for (size_t i = 0; i < count; ++i) {
    angles[i] = -span / 2 + span * sum / total;
    if (i + 1 < count) sum += weights[i];
  }
  return angles;
}

void CardDealAnimator::RepositionHand(int player, bool isCatchingUp) {
  Hand& hand = handCards[Index(player)];
  size_t playable = playableCardIds.size();
  bool rises = player == Own() && isLocalTurn && playable < hand.size();
  bool expands = rises && playable > 1;
  std::vector<float> angles = BuildFanAngles(hand, expands);
  for (size_t i = 0; i < hand.size(); ++i) {
    if (!hand[i]) continue;
    Node& card = hand[i]->node;
    CancelTweens(card);
    card.SetSiblingIndex(static_cast<int>(i));
    Pose pose = FanPose(player, angles[i]);
    if (rises && IsPlayable(*hand[i])) pose.position += Affine::Turn(pose.turn).Apply({0, playableRise});
    if (auto* touch = card.Get<CardInteraction>())
      touch->UpdateRestPose(pose.position, pose.turn, pose.scale, isCatchingUp);
    if (isCatchingUp)
      Put(card, pose);
    else
      Send(card, pose, expands ? 0.32f : 0.24f, Ease::InOutCubic);
  }
}

void CardDealAnimator::UpdatePlayableState(int player, const CardList& playable, bool isMyTurn) {
  if (player != Own()) return;
  isLocalTurn = isMyTurn;
  playableCardIds.clear();
  if (isMyTurn)
    for (Card card : playable) playableCardIds.insert(card.Id());
  for (auto& view : handCards[Index(player)]) {
    view->SetPlayable(!isMyTurn || IsPlayable(*view));
    if (auto* touch = view->node.Get<CardInteraction>()) {
      touch->SetInteractionState(isMyTurn && IsPlayable(*view), !isMyTurn);
      if (!isMyTurn) touch->Deselect();
    }
  }
  RepositionHand(player, false);
  ShowTurn(session->CurrentTurnIndex());
}

// Of the own cards only those light up that may be played.
void CardDealAnimator::ShowTurn(int player) {
  bool isPlaying =
      session->CurrentPhase() == GamePhase::Playing || session->CurrentPhase() == GamePhase::ZodarPlaying;
  for (int other = 0; other < kSeatCount; ++other)
    for (auto& view : handCards[Index(other)])
      if (view)
        view->SetTurnIndicatorActive(isPlaying && other == player && (player != Own() || IsPlayable(*view)));
}

void CardDealAnimator::ReorderHand(int player, const CardList& sorted, bool isCatchingUp) {
  if (isCatchingUp) EnterCatchUpVisualMode();
  Hand old = std::exchange(handCards[Index(player)], {});
  Hand& hand = handCards[Index(player)];
  auto take = [](Hand& from, Card card) -> CardView* {
    auto found =
        std::find_if(from.begin(), from.end(), [&](auto& view) { return view && view->Card() == card; });
    if (found == from.end()) return nullptr;
    CardView* view = *found;
    from.erase(found);
    return view;
  };
  for (Card card : sorted) {
    CardView* view = take(old, card);
    if (!view && (view = take(tableCards, card)) && player == Own()) AddTouch(*view);
    if (view) hand.push_back(view);
  }
  Drop(old);
  RepositionHand(player, isCatchingUp);
}

void CardDealAnimator::AddTouch(CardView& view) {
  if (view.node.Get<CardInteraction>()) return;
  auto& touch = view.node.Add<CardInteraction>([&](CardInteraction& t) {
    t.session = session;
    t.cardView = view;
    t.dropZone = tableDropZone;
  });
  touch.SetInteractionState(false, !isLocalTurn);
  touch.OnCardPlayed.Add(Bind(this, [this](CardInteraction& played) {
    int id = played.cardView->Card().Id();
    // First: a request that is refused hands the playable cards back within the call.
    UpdatePlayableState(Own(), {}, false);
    session->RequestPlayCard(id);
  }));
}

void CardDealAnimator::RemoveTouch(CardView& view) {
  auto* touch = view.node.Get<CardInteraction>();
  if (!touch) return;
  touch->SetInteractionState(false, false);
  view.node.Remove(*touch);
}

void CardDealAnimator::Drop(Hand& cards) {
  for (auto& view : std::exchange(cards, {}))
    if (view) view->node.Destroy();
}

void CardDealAnimator::Invalidate() {
  generation = generation == INT32_MAX ? 1 : generation + 1;
  CancelTweens(node);
  collection.Stop();
  for (auto* cards : {&handCards[0], &handCards[1], &handCards[2], &handCards[3], &tableCards})
    for (auto& view : *cards)
      if (view) CancelTweens(view->node);
}

void CardDealAnimator::EnterCatchUpVisualMode() {
  if (std::exchange(catchUpVisualMode, true)) return;
  Invalidate();
  FinishDeal();
  ClearTableInstant();
}

void CardDealAnimator::ClearTableInstant() { Drop(tableCards); }

void CardDealAnimator::FinishDeal() {
  if (deckVisual) deckVisual->node.Destroy();
  dealtCards = 0;
}

void CardDealAnimator::ClearAll() {
  Invalidate();
  isLocalTurn = false;
  playableCardIds.clear();
  FinishDeal();
  for (Hand& hand : handCards) Drop(hand);
  ClearTableInstant();
}

void CardDealAnimator::RebuildFromAuthoritativeState() {
  int own = session->MyPlayerIndex();
  if (own < 0 || session->Players().empty()) return;
  ClearAll();
  auto snapshot = [&](Card card, bool faceUp) -> CardView& {
    CardView& view = MakeCard(*cardParent);
    view.Init(card, faceUp);
    view.node.SetActive(true);
    return view;
  };
  for (const Player& player : session->Players()) {
    for (Card card : player.Hand) {
      CardView& view = snapshot(card, player.Index == own);
      handCards[Index(player.Index)].push_back(view);
      if (player.Index == own) AddTouch(view);
    }
    RepositionHand(player.Index, true);
  }
  if (auto* trick = session->CurrentTrick())
    for (auto& played : trick->PlayedCards()) {
      CardView& view = snapshot(played.Card, true);
      Put(view.node, SlotPose(played.PlayerIndex, played.Card));
      tableCards.push_back(view);
    }
  bool isMyTurn = session->CurrentPhase() == GamePhase::Playing && session->CurrentTurnIndex() == own;
  UpdatePlayableState(own, session->GetPlayableCardsForPlayer(own), isMyTurn);
  ShowTurn(session->CurrentTurnIndex());
}

}  // namespace table
