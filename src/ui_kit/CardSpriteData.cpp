#include "ui_kit/CardSpriteData.h"

#include <filesystem>

#include "platform/device/Folders.h"
#include "platform/objects/Global.h"

namespace ui_kit {
namespace {

constexpr const char* kSuits[] = {"Clubs", "Diamonds", "Hearts", "Spades"};

}  // namespace

CardSpriteData& CardSpriteData::I() {
  static Global<CardSpriteData> shared;
  return *shared;
}

Picture CardSpriteData::Of(std::string_view skin, Card card) {
  std::string name = "Back";
  if (card) {
    std::string rank = card.ToShortString();
    rank.pop_back();
    name = std::string(kSuits[ToIndex(card.Suit())]) + "_" + rank;
  }
  return Picture::Load(I().basePath + "/" + std::string(skin) + "/" + name);
}

Picture CardSpriteData::Trump(Suit suit) {
  if (const Picture& own = I().trumpSprites[ToIndex(suit)]) return own;
  return Picture::Load(std::string("Pictures/Table/Trump") + kSuits[ToIndex(suit)]);
}

void CardSpriteData::SetSkin(const std::string& name) {
  std::error_code ignored;
  bool isPlain = !name.empty() && name.find_first_of("/\\") == name.npos && name.find("..") == name.npos &&
                 name.find('\0') == name.npos;
  bool isOurs = isPlain && std::filesystem::is_directory(Folders::Assets() / basePath / name, ignored);
  currentSkin = isOurs ? name : "Skin_01";
  loadedSkin.clear();
}

void CardSpriteData::Load() {
  if (loadedSkin == currentSkin) return;
  loadedSkin = currentSkin;
  for (int id = 0; id < kCardCount; ++id) faces[static_cast<size_t>(id)] = Of(currentSkin, Card::FromId(id));
  back = Of(currentSkin, {});
}

Picture CardSpriteData::Get(Card card) {
  Load();
  return card ? faces[static_cast<size_t>(card.Id())] : Picture();
}

Picture CardSpriteData::Back() {
  Load();
  return back;
}

}  // namespace ui_kit
