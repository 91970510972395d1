// Which picture a sticker message shows.
#pragma once

#include <charconv>
#include <string>

#include "platform/draw/Picture.h"

namespace social {

struct StickerPack {
  const char *packId, *packName;
  const char* pictures;  // the beginning of their names: "Pik" of "Pik01"
  int firstId;
  bool isPremium;
  int costCash;
};
inline constexpr int kPackSize = 8;
inline constexpr StickerPack kStickerPacks[] = {{"Anar", "انارخانم", "Anar", 101, false, 0},
                                                {"Pik", "آقای پیک", "Pik", 201, true, 40},
                                                {"Shah", "شاه‌سبیل", "Shah", 301, true, 60}};

struct ChatStickerCatalog {
  static platform::Picture SpriteOf(int id) {
    for (const StickerPack& pack : kStickerPacks)
      if (id >= pack.firstId && id < pack.firstId + kPackSize)
        return platform::Picture::Load("Pictures/Stickers/" + std::string(pack.pictures) + "0" +
                                       std::to_string(id - pack.firstId + 1));
    return {};
  }
  // None unless the body is that of a known sticker.
  static platform::Picture Sprite(std::string_view body) {
    constexpr std::string_view kPrefix = "[STICKER]:";
    if (!body.starts_with(kPrefix)) return {};
    int id = 0;
    std::from_chars(body.data() + kPrefix.size(), body.data() + body.size(), id);
    return SpriteOf(id);
  }
};

}  // namespace social
