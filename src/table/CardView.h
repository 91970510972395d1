// One card on the table: its picture and the lights around it.
#pragma once

#include "card_core/model/Card.h"
#include "platform/objects/Global.h"
#include "platform/ui/Image.h"

namespace table {

class CardView : public Component {
 public:
  static constexpr Vec2 kSize{240, 336};

  Ref<Image> cardImage;
  Ref<Node> disabledOverlay;  // greys a card that may not be played
  Ref<Node> haloEffect;       // while the card is picked up
  Ref<Node> foot;             // below it: where the finger that lifted it still rests
  Ref<Node> turnIndicator;    // on the cards of the player whose turn it is
  Ref<Node> shadow;

  void Init(Card card, bool faceUp);
  void SetFaceUp(bool faceUp);
  bool IsFaceUp() const { return isFaceUp; }
  void SetPlayable(bool playable);
  void SetPickedUp(bool value);
  // Call it before the card rises by `rise`, so that a finger at its lower end still touches it.
  void KeepFinger(Vec2 finger, float rise);
  void SetTurnIndicatorActive(bool value);
  void SetMark(std::optional<Color> color);  // an outline around what is special in its mode
  void Land(float seconds);                  // comes down meanwhile: its shadow draws near
  card_core::Card Card() const { return card; }

  // In place of the skin's pictures, for as long as a table wants its own: of a card, or of the back for no
  // card. None for what it leaves alone.
  static inline Global<std::function<Picture(card_core::Card)>> FaceSpriteOverride;

 private:
  static Picture PictureOf(card_core::Card card);  // the back for no card
  void RefreshTurnIndicator();
  card_core::Card card;
  bool isFaceUp = false, turnIndicatorRequested = false, isPickedUp = false;
};

// Asleep, like every new node.
CardView& MakeCard(Node& parent);

}  // namespace table
