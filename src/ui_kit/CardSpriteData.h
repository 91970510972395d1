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

  std::string basePath = "CardsSprites";  // in the assets, with a folder for each skin
  // Instead of those in "Pictures/Table".
  std::array<Picture, kSuitCount> trumpSprites;  // by suit

  // Of the chosen skin.
  Picture Get(Card card);  // none for a face that the skin lacks
  Picture Back();
  // An unknown name gives the first skin: a name from the server must not become part of a path unchecked.
  void SetSkin(const std::string& name);

  // Of any skin, for the shop; no card gives the back.
  static Picture Of(std::string_view skin, Card card);
  static Picture Trump(Suit suit);

 private:
  void Load();
  std::string currentSkin = "Skin_01", loadedSkin;
  std::array<Picture, kCardCount> faces;
  Picture back;
};

}  // namespace ui_kit
