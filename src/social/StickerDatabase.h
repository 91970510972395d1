// The packs of stickers: static ones for chats and the table, animated ones for the table only.
#pragma once

#include "platform/draw/Picture.h"
#include "social/QuickChatDatabase.h"

namespace social {

struct StickerItem {
  int id = 0;
  std::string path;  // below the assets: a picture, or an animation
};
struct StickerPack : QuickChatPack {
  std::vector<StickerItem> stickers;
};

namespace StickerDatabase {

const std::vector<StickerPack>& staticPacks();
const std::vector<StickerPack>& packs();  // the animated ones

// None if no pack has the id.
const StickerPack* PackOf(int stickerId);
const StickerItem* Find(int stickerId);
bool IsStaticSticker(int stickerId);
platform::Picture PictureOf(int stickerId);  // only of static ones

}  // namespace StickerDatabase
}  // namespace social
