#include "table/CardInteraction.h"

#include "platform/input/Input.h"
#include "platform/motion/Tween.h"

namespace table {

void CardInteraction::SetInteractionState(bool isPlayable, bool isInspectable) {
  playable = isPlayable;
  inspectable = isInspectable;
  bool interactable = playable || inspectable;
  SetTakesTouches(interactable);
  if (!interactable && (isSelected || isDragging)) ResetToRest(false);
}

void CardInteraction::UpdateRestPose(Vec2 position, float turn, float scale, bool applyImmediately) {
  restPosition = position;
  restScale = scale;
  if (isDragging) return;
  restTurn = turn;
  restIndex = node.SiblingIndex();
  if (applyImmediately && !isSelected) node.SetTurn(turn).SetScale(scale).SetWorldPosition(position);
}

void CardInteraction::OnTap(Pointer&) {
  if (!CanInteract()) return;
  if (!isSelected)
    Select();
  else if (Common->multiSelect)
    Deselect();
  else
    PlayCard();
}

void CardInteraction::OnBeginDrag(Pointer& pointer) {
  if (Common->multiSelect || !CanInteract()) return pointer.HandOver();
  isDragging = true;
  cardView->SetPickedUp(true);
  restIndex = node.SiblingIndex();
  node.BringToFront();
  CancelTweens(node);
  Tween(node).Scale(restScale * dragScaleMultiplier, 0.1f);
  Tween(node).Turn(0, 0.1f);
  SetTakesTouches(false);
}

void CardInteraction::OnDrag(Pointer& pointer) {
  if (isDragging)
    node.SetWorldPosition(pointer.position + node.LocalToWorld({0, dragUpOffset}) - node.WorldPosition());
}

void CardInteraction::OnEndDrag(Pointer& pointer) {
  if (!std::exchange(isDragging, false)) return;
  SetTakesTouches(true);
  if (CanInteract() && dropZone && Input::Contains(*dropZone, pointer.position))
    PlayCard();
  else
    ReturnToHand();
}

void CardInteraction::Select() {
  if (!Common->multiSelect && Common->selected.Get() != this) DeselectCurrent();
  isSelected = true;
  Common->selected = this;
  cardView->SetPickedUp(true);
  CancelTweens(node);
  Tween(node).MoveWorld(Lifted(), selectAnimDuration).Ease(Ease::OutBack);
}

void CardInteraction::DropSelection() {
  isSelected = false;
  if (Common->selected.Get() == this) Common->selected = nullptr;
  cardView->SetPickedUp(false);
}

void CardInteraction::Deselect() {
  if (!isSelected) return;
  DropSelection();
  CancelTweens(node);
  Tween(node).MoveWorld(restPosition, selectAnimDuration).Ease(Ease::OutQuad);
}

void CardInteraction::DeselectCurrent() {
  if (Common->selected) Common->selected->Deselect();
}

void CardInteraction::PlayCard() {
  if (!playable || !session->CanAllCardsInteract()) return ResetToRest(false);
  DropSelection();
  playable = inspectable = false;
  CancelTweens(node);
  OnCardPlayed(*this);
}

void CardInteraction::ResetToRest(bool animate) {
  isDragging = false;
  DropSelection();
  SetTakesTouches(playable || inspectable);
  CancelTweens(node);
  node.SetSiblingIndex(restIndex);
  if (!animate) {
    node.SetTurn(restTurn).SetScale(restScale).SetWorldPosition(restPosition);
    return;
  }
  Tween(node).MoveWorld(restPosition, returnAnimDuration).Ease(Ease::OutCubic);
  Tween(node).Turn(restTurn, returnAnimDuration).Ease(Ease::OutCubic);
  Tween(node).Scale(restScale, returnAnimDuration).Ease(Ease::OutCubic);
}

void CardInteraction::ReturnToHand() {
  CancelTweens(node);
  Tween(node).Scale(restScale, 0.1f);
  Tween(node).Turn(restTurn, returnAnimDuration).Ease(Ease::OutQuad);
  Tween(node)
      .MoveWorld(isSelected ? Lifted() : restPosition, returnAnimDuration)
      .Ease(Ease::OutQuad)
      .Then([this] {
        if (isSelected) return;
        node.SetSiblingIndex(restIndex);
        cardView->SetPickedUp(false);
      });
}

}  // namespace table
