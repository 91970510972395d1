// The stickers, in packs: pictures for chats and the table alike, and moving ones for the table alone.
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
const std::vector<StickerPack>& packs();  // the moving ones

// Of the first pack that holds the id; none where no pack does.
const StickerPack* PackOf(int stickerId);
const StickerItem* Find(int stickerId);
bool IsStaticSticker(int stickerId);
platform::Picture PictureOf(int stickerId);  // none unless it is such a one

}  // namespace StickerDatabase
}  // namespace social
