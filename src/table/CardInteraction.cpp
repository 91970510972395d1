#include "table/CardInteraction.h"

#include "platform/input/Input.h"
#include "platform/motion/Tween.h"
#include "platform/time/Clock.h"

namespace table {
namespace {

// Whoever puts a lifted card down just when the turn comes has not seen that yet.
constexpr double kReaction = 0.25;

}  // namespace

void CardInteraction::SetInteractionState(bool isPlayable, bool isInspectable) {
  if (isPlayable && !playable) playableSince = Clock::UnscaledTime();
  playable = isPlayable;
  inspectable = isInspectable;
  bool interactable = playable || inspectable;
  if (!draggedBy) SetTakesTouches(interactable);
  if (!interactable && IsHeld()) ResetToRest(false);
}

void CardInteraction::UpdateRestPose(Vec2 position, float turn, float scale, bool applyImmediately) {
  restPosition = position;
  restTurn = turn;
  restScale = scale;
  if (draggedBy) {
    node.BringToFront();
  } else if (isSelected) {
    CancelTweens(node);
    node.SetTurn(turn).SetScale(scale);
    Tween(node).MoveWorld(Lifted(), applyImmediately ? 0 : selectAnimDuration).Ease(Ease::OutQuad);
  } else if (applyImmediately) {
    node.SetTurn(turn).SetScale(scale).SetWorldPosition(position);
  }
}

// --- Touches

// Dimmed cards let touches through, so that a finger may miss its card by a little. Further in, it meant the
// dimmed one.
bool CardInteraction::IsMeantAt(Vec2 place) const {
  constexpr float kMiss = 22;
  auto cards = node.Parent()->Children();
  // The next of the hand lies on this one, but for its left edge. Other cards may come between.
  auto next = std::find_if(cards.begin() + node.SiblingIndex() + 1, cards.end(),
                           [](const Ref<Node>& card) { return card->Get<CardInteraction>(); });
  if (next == cards.end()) return true;
  Vec2 at = (*next)->WorldToLocal(place);
  Rect rect = (*next)->LocalRect();
  if (!rect.Contains(at) || at.x < rect.x + kMiss) return true;
  return isSelected && at.y > rect.y + rect.height - kMiss;  // a lifted one stands out above it, too
}

void CardInteraction::OnTap(Pointer& pointer) {
  if (!CanInteract() || draggedBy) return;
  if (!IsMeantAt(pointer.position)) return DeselectCurrent();
  if (!isSelected) {
    cardView->KeepFinger(pointer.position, selectRiseAmount);
    Select();
  } else if (Common->multiSelect || (playable && pointer.pressTime < playableSince + kReaction))
    Deselect();
  else
    PlayCard();
}

void CardInteraction::OnPossibleDrag(Pointer& pointer) { pointer.dragThreshold = dragThreshold; }

void CardInteraction::OnBeginDrag(Pointer& pointer) {
  if (Common->multiSelect || !CanInteract() || draggedBy || !IsMeantAt(pointer.pressPosition))
    return pointer.HandOver();
  draggedBy = pointer.id;
  cardView->SetPickedUp(true);
  node.BringToFront();
  CancelTweens(node);
  Tween(node).Scale(restScale * dragScaleMultiplier, 0.1f);
  Tween(node).Turn(0, 0.1f);
  SetTakesTouches(false);
}

void CardInteraction::OnDrag(Pointer& pointer) {
  if (draggedBy == pointer.id)
    node.SetWorldPosition(pointer.position + node.LocalToWorld({0, dragUpOffset}) - node.WorldPosition());
}

void CardInteraction::OnEndDrag(Pointer& pointer) {
  if (draggedBy != pointer.id) return;
  draggedBy.reset();
  SetTakesTouches(playable || inspectable);
  bool isDropped = dropZone && !pointer.isCancelled && Input::Contains(*dropZone, pointer.position);
  if (isDropped && playable && session->CanAllCardsInteract())
    PlayCard();
  else
    ReturnToHand();
}

// --- Lifted and lowered

void CardInteraction::Select() {
  if (!Common->multiSelect && Common->selected.Get() != this) DeselectCurrent();
  isSelected = true;
  Common->selected = this;
  cardView->SetPickedUp(true);
  CancelTweens(node);
  node.SetTurn(restTurn).SetScale(restScale);
  Tween(node).MoveWorld(Lifted(), selectAnimDuration).Ease(selectEase);
  Common->onSelected(*this);
}

void CardInteraction::DropSelection() {
  bool wasSelected = std::exchange(isSelected, false);
  if (Common->selected.Get() == this) Common->selected = nullptr;
  cardView->SetPickedUp(false);
  if (wasSelected) Common->onDeselected(*this);
}

void CardInteraction::Lower(float seconds, platform::Ease ease) {
  CancelTweens(node);
  Tween(node).MoveWorld(restPosition, seconds).Ease(ease);
  Tween(node).Turn(restTurn, seconds).Ease(ease);
  Tween(node).Scale(restScale, seconds).Ease(ease);
}

void CardInteraction::Deselect() {
  if (!isSelected) return;
  DropSelection();
  if (!draggedBy) Lower(selectAnimDuration, Ease::OutQuad);
}

void CardInteraction::DeselectCurrent() {
  if (Common->selected) Common->selected->Deselect();
}

void CardInteraction::PlayCard() {
  if (!playable || !session->CanAllCardsInteract()) return ResetToRest(true);
  DropSelection();
  playable = inspectable = false;
  CancelTweens(node);
  OnCardPlayed(*this);
}

void CardInteraction::ResetToRest(bool animate) {
  if (std::exchange(draggedBy, std::nullopt)) GoAmongOthers();
  DropSelection();
  SetTakesTouches(playable || inspectable);
  if (animate) return Lower(returnAnimDuration, Ease::OutCubic);
  CancelTweens(node);
  node.SetTurn(restTurn).SetScale(restScale).SetWorldPosition(restPosition);
}

// From the front to just above its left neighbour, wherever that lies by now. Those under other fingers are in
// front of all.
void CardInteraction::GoAmongOthers() {
  auto cards = node.Parent()->Children();
  int place = 0;
  for (size_t i = 0; i < cards.size(); ++i)
    if (auto* other = cards[i]->Get<CardInteraction>();
        other && !other->draggedBy && other->restPosition.x < restPosition.x)
      place = static_cast<int>(i) + 1;
  node.SetSiblingIndex(place);
}

void CardInteraction::ReturnToHand() {
  CancelTweens(node);
  GoAmongOthers();
  if (!isSelected) cardView->SetPickedUp(false);
  Tween(node).Scale(restScale, 0.1f);
  Tween(node).Turn(restTurn, returnAnimDuration).Ease(Ease::OutQuad);
  Tween(node).MoveWorld(isSelected ? Lifted() : restPosition, returnAnimDuration).Ease(Ease::OutQuad);
}

void CardInteraction::AnimateToTable(Vec2 position, float turn, float seconds, Callback<> onComplete) {
  CancelTweens(node);
  Tween(node).Scale(restScale, 0.1f);
  Tween(node).Turn(turn, seconds).Ease(Ease::InOutQuad);
  Tween(node).MoveWorld(position, seconds).Ease(Ease::InOutQuad).Then(onComplete);
}

}  // namespace table
