// One card on the table: its picture and the lights around it.
#pragma once

#include "card_core/model/Card.h"
#include "platform/ui/Image.h"

namespace table {

class CardView : public Component {
 public:
  static constexpr Vec2 kSize{240, 336};

  Ref<Image> cardImage;
  Ref<Node> disabledOverlay;  // greys a card that may not be played
  Ref<Node> haloEffect;       // while the card is picked up
  Ref<Node> turnIndicator;    // on the cards of the player whose turn it is

  void Init(Card card, bool faceUp);
  void SetFaceUp(bool faceUp);
  void SetPlayable(bool playable);
  void SetPickedUp(bool value);
  void SetTurnIndicatorActive(bool value);
  card_core::Card Card() const { return card; }

 private:
  void RefreshTurnIndicator();
  card_core::Card card;
  bool turnIndicatorRequested = false, isPickedUp = false;
};

// Asleep, like every new node.
CardView& MakeCard(Node& parent);

}  // namespace table
