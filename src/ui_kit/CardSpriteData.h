// The pictures of the cards and of the trumps.
#pragma once

#include <array>
#include <string>

#include "card_core/model/Card.h"
#include "platform/draw/Picture.h"

namespace ui_kit {

class CardSpriteData {
 public:
  static CardSpriteData& I();

  // Of the chosen skin.
  Picture Get(Card card);  // none for a face that the skin lacks
  Picture Back();
  // A name from the server becomes part of a path: one that is no skin of ours gives the first.
  void SetSkin(const std::string& name);

  // Of any skin, as the shop shows them; its back for no card.
  static Picture Of(std::string_view skin, Card card);
  static Picture Trump(Suit suit);

 private:
  void Load();
  std::string currentSkin = "Skin_01", loadedSkin;
  std::array<Picture, kCardCount> faces;
  Picture back;
};

}  // namespace ui_kit
