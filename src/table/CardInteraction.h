// The touch handling of one card of the own hand.
#pragma once

#include "match/DoviGameSession.h"
#include "platform/input/Pointer.h"
#include "platform/motion/Ease.h"
#include "platform/objects/Global.h"
#include "table/CardView.h"

namespace table {

// A first tap lifts the card, a second plays it, and so does a drag onto the table. Off turn it can only be
// looked at.
class CardInteraction : public Component, public TapHandler, public DragHandler {
 public:
  // What all cards share, for one table at a time.
  struct Shared {
    bool multiSelect = false;
    Ref<CardInteraction> selected;
    Event<CardInteraction&> onSelected, onDeselected;
  };
  static inline Global<Shared> Common;

  float dragUpOffset = 50;
  float dragThreshold = 15;
  float selectRiseAmount = 40;
  float selectAnimDuration = 0.15f;
  platform::Ease selectEase = platform::Ease::OutBack;
  float dragScaleMultiplier = 1.1f;
  float returnAnimDuration = 0.25f;
  Ref<match::DoviGameSession> session;  // gives the permission to play
  Ref<CardView> cardView;
  Ref<Node> dropZone;
  Event<CardInteraction&> OnCardPlayed;

  void SetInteractionState(bool isPlayable, bool isInspectable);
  void UpdateRestPose(Vec2 position, float turn, float scale, bool applyImmediately);
  void Select();
  void Deselect();
  void PlayCard();
  void ResetToRest(bool animate);
  void ReturnToHand();
  void AnimateToTable(Vec2 position, float turn, float seconds, Callback<> onComplete = {});
  static void DeselectCurrent();
  bool IsSelected() const { return isSelected; }
  bool IsHeld() const { return isSelected || draggedBy; }  // lifted, or under a finger

  void OnTap(Pointer& pointer) override;
  void OnPossibleDrag(Pointer& pointer) override;
  void OnBeginDrag(Pointer& pointer) override;
  void OnDrag(Pointer& pointer) override;
  void OnEndDrag(Pointer& pointer) override;

 private:
  bool CanInteract() const {
    return (playable || inspectable) && (inspectable || session->CanAllCardsInteract());
  }
  bool IsMeantAt(Vec2 place) const;
  // Straight up: along its own side an outer card would leave the screen.
  Vec2 Lifted() const { return restPosition + Vec2{0, selectRiseAmount}; }
  void SetTakesTouches(bool on) { node.GetOrAdd<FadeGroup>().takesTouches = on; }
  void DropSelection();
  void GoAmongOthers();
  void Lower(float seconds, Ease ease);

  Vec2 restPosition;
  float restTurn = 0, restScale = 1;
  bool isSelected = false, playable = false, inspectable = false;
  std::optional<int> draggedBy;  // the finger
  double playableSince = 0;
};

// Lowers the lifted card when the table is tapped.
class CardDeselectArea : public Component, public TapHandler {
 public:
  void OnTap(Pointer&) override { CardInteraction::DeselectCurrent(); }
};

}  // namespace table
