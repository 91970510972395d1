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
  // A kitty is dealt last, to whoever wins the auction.
  Listen(session->OnDealAllDone, [this] {
    if (session->KittySize() == 0) FinishDeal();
  });
  Listen(session->OnTurnChanged, [this](int player) { ShowTurn(player); });
}

void CardDealAnimator::OnFrame() {
  GamePhase phase = session->CurrentPhase();
  if (session->IsCatchingUp())
    EnterCatchUpVisualMode();
  else if (deckVisual &&
           (phase == GamePhase::Playing || phase == GamePhase::RoundOver || phase == GamePhase::MatchOver))
    FinishDeal();
}

void CardDealAnimator::OnResize() {
  if (!session || session->IsZodarMode()) return;
  for (int player = 0; player < kSeatCount; ++player) RepositionHand(player, true);
}

// --- Where cards lie

float CardDealAnimator::GetResponsiveFanRadius() const {
  Vec2 canvas = cardParent->RectSize();
  return fanRadius * (scaleByHeight ? canvas.y / referenceResolution.y : canvas.x / referenceResolution.x);
}

// Of a card that lies there, next to the cards in the hands.
float CardDealAnimator::ScaleOf(const Node& place) const {
  auto unit = [](const Node& node) { return (node.LocalToWorld({1, 0}) - node.WorldPosition()).Length(); };
  return unit(place) / unit(*cardParent);
}

CardDealAnimator::Pose CardDealAnimator::EvaluateFanWorld(int player, int cardIndex, int totalCards) const {
  if (totalCards <= 1) return EvaluateFanWorldAtAngle(player, 0);
  auto angles = BuildFanAngles(std::vector<bool>(static_cast<size_t>(totalCards)), false);
  return EvaluateFanWorldAtAngle(player, angles[static_cast<size_t>(cardIndex)]);
}

CardDealAnimator::Pose CardDealAnimator::EvaluateFanWorldAtAngle(int player, float angle) const {
  const Node& center = *handCenters[Index(ToSeatIndex(player))];
  float radians = angle * 0.017453292519943295f, radius = GetResponsiveFanRadius();
  return {center.LocalToWorld({radius * std::sin(radians), radius * (std::cos(radians) - 1)}),
          center.Turn() - angle, ScaleOf(center)};
}

CardDealAnimator::Pose CardDealAnimator::DeckPose() const {
  return {deckSpawnPoint->WorldPosition(), deckSpawnPoint->Turn(), ScaleOf(*deckSpawnPoint)};
}

// Nobody throws two cards alike.
CardDealAnimator::Pose CardDealAnimator::SlotPose(const Thrown& thrown) const {
  const Node& slot = *tableSlots[Index(ToSeatIndex(thrown.player))];
  float chance = static_cast<float>(thrown.view->Card().Id() * 29 % 13) / 6 - 1;
  return {slot.LocalToWorld(Vec2{chance * 10, 0} + thrown.offset), slot.Turn() + chance * 5, ScaleOf(slot)};
}

void CardDealAnimator::Put(Node& card, const Pose& pose) {
  card.SetTurn(pose.turn).SetTurnY(0).SetScale(pose.scale).SetWorldPosition(pose.position);
}

void CardDealAnimator::Send(Node& card, const Pose& pose, float seconds, platform::Ease ease, float delay) {
  Tween(card).MoveWorld(pose.position, seconds).Ease(ease).Delay(delay);
  Tween(card).Turn(pose.turn, seconds).Ease(ease).Delay(delay);
  Tween(card).Scale(pose.scale, seconds).Ease(ease).Delay(delay);
}

std::vector<float> CardDealAnimator::BuildFanAngles(const std::vector<bool>& isPlayable,
                                                    bool expandPlayableGaps) const {
  size_t count = isPlayable.size();
  std::vector<float> angles(count, 0);
  if (count <= 1) return angles;
  float gaps = static_cast<float>(count - 1);
  float span = std::min(cardSpacingAngle, maxFanAngle / gaps) * gaps;
  std::vector<float> weights(count - 1, 1);
  if (expandPlayableGaps && static_cast<int>(count) >= playableSpacingMinHandSize) {
    // Comes in over three sizes of the hand.
    float blend =
        std::min(static_cast<float>(static_cast<int>(count) - playableSpacingMinHandSize + 1) / 3, 1.f);
    for (size_t i = 0; i + 1 < count; ++i) {
      int playable = isPlayable[i] + isPlayable[i + 1];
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
  std::vector<bool> isPlayable;
  for (auto& view : hand) isPlayable.push_back(IsPlayable(*view));
  // Where all may be played, none stands out.
  bool rises = player == Own() && isLocalTurn && playableCardIds.size() < hand.size();
  bool expands = rises && playableCardIds.size() > 1;
  std::vector<float> angles = BuildFanAngles(isPlayable, expands);
  for (size_t i = 0; i < hand.size(); ++i) {
    Node& card = hand[i]->node;
    CancelTweens(card);
    card.SetSiblingIndex(static_cast<int>(i));
    Pose pose = EvaluateFanWorldAtAngle(player, angles[i]);
    if (rises && isPlayable[i]) pose.position += Affine::Turn(pose.turn).Apply({0, playableRise});
    if (auto* touch = card.Get<CardInteraction>()) {
      touch->UpdateRestPose(pose.position, pose.turn, pose.scale, isCatchingUp);
      if (touch->IsHeld()) continue;  // it finds its own way back
    }
    if (isCatchingUp)
      Put(card, pose);
    else
      Send(card, pose, expands ? playableSpacingAnimDuration : 0.24f, Ease::InOutCubic);
  }
}

void CardDealAnimator::RepositionTable() {
  if (collection.IsRunning()) return;  // they are on their way
  for (auto& thrown : tableCards) {
    CancelTweens(thrown.view->node);
    if (!session->IsZodarMode()) thrown.view->SetFaceUp(true);  // it may just have been turning over
    Put(thrown.view->node, SlotPose(thrown));
  }
}

// --- What the player may do

void CardDealAnimator::UpdatePlayableState(int player, const CardList& playable, bool isMyTurn) {
  if (player != session->MyPlayerIndex() || player < 0) return;
  isLocalTurn = isMyTurn;
  playableCardIds.clear();
  if (isMyTurn)
    for (Card card : playable) playableCardIds.insert(card.Id());
  for (auto& view : handCards[Index(player)]) {
    view->SetPlayable(!isMyTurn || IsPlayable(*view));
    auto* touch = view->node.Get<CardInteraction>();
    if (!touch) continue;
    touch->SetInteractionState(isMyTurn && IsPlayable(*view), !isMyTurn);
    if (!isMyTurn) touch->Deselect();
  }
  RepositionHand(player, session->IsCatchingUp());
  ShowTurn(session->CurrentTurnIndex());
}

// Of the own cards only those light up that may be played.
void CardDealAnimator::ShowTurn(int player) {
  bool isPlaying =
      session->CurrentPhase() == GamePhase::Playing || session->CurrentPhase() == GamePhase::ZodarPlaying;
  for (int other = 0; other < kSeatCount; ++other)
    for (auto& view : handCards[Index(other)])
      view->SetTurnIndicatorActive(isPlaying && other == player && (player != Own() || IsPlayable(*view)));
}

void CardDealAnimator::AddTouch(CardView& view) {
  if (view.node.Get<CardInteraction>()) return;
  auto& touch = view.node.Add<CardInteraction>([&](CardInteraction& t) {
    t.session = session;
    t.cardView = view;
    t.dropZone = tableDropZone;
    t.selectRiseAmount = selectRise;
  });
  touch.SetInteractionState(false, !isLocalTurn);
  touch.OnCardPlayed.Add(
      Bind(this, [this](CardInteraction& played) { HandleCardPlayed(played.cardView->Card()); }));
}

void CardDealAnimator::RemoveTouch(CardView& view) {
  auto* touch = view.node.Get<CardInteraction>();
  if (!touch) return;
  touch->SetInteractionState(false, false);
  view.node.Remove(*touch);
}

void CardDealAnimator::HandleCardPlayed(Card card) {
  int own = session->MyPlayerIndex();
  UpdatePlayableState(own, {}, false);
  if (session->RequestPlayCard(card.Id())) return;
  // Refused: the card stays in the hand, and whatever may be played still may.
  bool isMyTurn = session->IsLocalCardTurn();
  UpdatePlayableState(own, isMyTurn ? session->GetPlayableCardsForPlayer(own) : CardList(), isMyTurn);
}

// --- Which cards there are

CardView& CardDealAnimator::AddCard(Card card, bool faceUp) {
  CardView& view = MakeCard(*cardParent);
  view.Init(card, faceUp);
  view.node.SetActive(true);
  return view;
}

CardView* CardDealAnimator::GetCardView(int player, Card card) const {
  const Hand& hand = GetHand(player);
  auto found = std::find_if(hand.begin(), hand.end(), [&](auto& view) { return view->Card() == card; });
  return found == hand.end() ? nullptr : found->Get();
}

CardView* CardDealAnimator::RemoveCard(int player, Card card) {
  CardView* view = GetCardView(player, card);
  std::erase_if(handCards[Index(player)], [&](auto& held) { return held.Get() == view; });
  return view;
}

void CardDealAnimator::LayOnTable(int player, Card card) {
  CardView& view = AddCard(card, true);
  tableCards.push_back({view, player});
  Put(view.node, SlotPose(tableCards.back()));
}

CardList CardDealAnimator::TableCards() const {
  CardList cards;
  for (auto& thrown : tableCards) cards.push_back(thrown.view->Card());
  return cards;
}

CardView* CardDealAnimator::TableCard(Card card) const {
  auto found = std::find_if(tableCards.begin(), tableCards.end(),
                            [&](auto& thrown) { return thrown.view->Card() == card; });
  return found == tableCards.end() ? nullptr : found->view.Get();
}

void CardDealAnimator::ReorderHand(int player, const CardList& sorted, bool isCatchingUp) {
  if (isCatchingUp) EnterCatchUpVisualMode();
  Hand old = std::exchange(handCards[Index(player)], {});
  Hand& hand = handCards[Index(player)];
  auto take = [](auto& from, auto shows) -> CardView* {
    auto found = std::find_if(from.begin(), from.end(), shows);
    if (found == from.end()) return nullptr;
    CardView* view;
    if constexpr (requires { found->view; })
      view = found->view;
    else
      view = *found;
    from.erase(found);
    return view;
  };
  for (Card card : sorted) {
    CardView* view = take(old, [&](auto& held) { return held->Card() == card; });
    // A card that was shown and then taken back comes from the table.
    if (!view) view = take(tableCards, [&](auto& thrown) { return thrown.view->Card() == card; });
    if (!view) continue;
    if (player == Own()) AddTouch(*view);
    hand.push_back(view);
  }
  isCatchingUp ? Drop(old) : PutAway(std::move(old));
  RepositionHand(player, isCatchingUp);
}

void CardDealAnimator::Drop(Hand& cards) {
  for (auto& view : std::exchange(cards, {})) view->node.Destroy();
}

// What is under way ends where it stands, and nothing that would follow it happens any more.
void CardDealAnimator::Invalidate() {
  CancelTweens(node);
  collection.Stop();
  for (Hand& hand : handCards)
    for (auto& view : hand) CancelTweens(view->node);
  for (auto& thrown : tableCards) CancelTweens(thrown.view->node);
}

void CardDealAnimator::EnterCatchUpVisualMode() {
  if (std::exchange(catchUpVisualMode, true)) return;
  bool wasTaken = collection.IsRunning();
  Invalidate();
  FinishDeal();
  // An open trick stays in sight until everything is drawn anew: it would only flicker.
  wasTaken ? ClearTableInstant() : RepositionTable();
}

void CardDealAnimator::ClearTableInstant() {
  collection.Stop();
  for (auto& thrown : std::exchange(tableCards, {})) thrown.view->node.Destroy();
}

void CardDealAnimator::ClearTableCards(float delay, bool isCatchingUp) {
  if (isCatchingUp) {
    EnterCatchUpVisualMode();
    ClearTableInstant();
  } else {
    Tween(node).Delay(delay).Then([this] { ClearTableInstant(); });
  }
}

void CardDealAnimator::FinishDeal() {
  if (deckVisual) deckVisual->node.Destroy();
  ShowDeck(0);
  dealtCards = 0;
}

void CardDealAnimator::LayDeck() {
  deckVisual = AddCard(Card::FromId(1), false);
  Put(deckVisual->node, DeckPose());
  ShowDeck(kCardCount - dealtCards);
}

void CardDealAnimator::ShowDeck(int cards) {
  int edges = static_cast<int>(deckEdges.size());
  for (int i = 0; i < edges; ++i)
    deckEdges[static_cast<size_t>(i)]->SetActive(cards * (edges + 1) > (i + 1) * kCardCount);
}

void CardDealAnimator::ResetForNewRound(bool isCatchingUp) {
  isLocalTurn = false;
  playableCardIds.clear();
  ShowTurn(-1);
  for (auto& view : handCards[Index(Own())]) {
    view->SetFaceUp(false);
    view->SetPlayable(false);
    if (auto* touch = view->node.Get<CardInteraction>()) touch->SetInteractionState(false, false);
  }
  RepositionHand(Own(), isCatchingUp);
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
  // A hakem who chooses blindly can't peek by cutting the link.
  GamePhase phase = session->CurrentPhase();
  bool isBlind = session->HidesCardsUntilTrump() && own == session->HakemIndex() &&
                 (phase == GamePhase::DealingFirstFive || phase == GamePhase::ChoosingTrump);
  for (const Player& player : session->Players()) {
    for (Card card : player.Hand) {
      CardView& view = AddCard(card, (player.Index == own && !isBlind) || debugShowAllFaceUp);
      handCards[Index(player.Index)].push_back(view);
      if (player.Index == own) AddTouch(view);
    }
    RepositionHand(player.Index, true);
  }
  dealtCards = kCardCount - session->CardsInDeck();
  if (dealtCards < kCardCount) LayDeck();
  if (auto* trick = session->CurrentTrick(); trick && phase == GamePhase::Playing)
    for (auto& played : trick->PlayedCards()) LayOnTable(played.PlayerIndex, played.Card);
  bool isMyTurn = session->IsLocalCardTurn();
  UpdatePlayableState(own, isMyTurn ? session->GetPlayableCardsForPlayer(own) : CardList(), isMyTurn);
  ShowTurn(session->CurrentTurnIndex());
}

}  // namespace table
