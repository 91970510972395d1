// The packs of stickers: static ones for chats and the table, animated ones for the table only.
#pragma once

#include "platform/draw/Picture.h"
#include "social/QuickChatDatabase.h"

namespace social {

struct StickerItem {
  int id = 0;
  std::string path;    // below the assets: a picture, or an animation
  int atlasIndex = 0;  // without a path: a static one's cell in `staticStickersAtlas`
};
struct StickerPack : QuickChatPack {
  std::vector<StickerItem> stickers;
};

namespace StickerDatabase {

// A sheet with static stickers, below the assets. Its cells are counted row by row from the upper left.
inline std::string staticStickersAtlas;
inline int atlasColumns = 4, atlasRows = 12;
platform::Rect CellOf(int index, int columns, int rows);  // as a part of such a sheet

const std::vector<StickerPack>& staticPacks();
const std::vector<StickerPack>& packs();  // the animated ones

// None if no pack has the id.
const StickerPack* PackOf(int stickerId);
const StickerItem* Find(int stickerId);
bool IsStaticSticker(int stickerId);
platform::Picture PictureOf(int stickerId);  // only of static ones
platform::Picture PictureOf(const StickerItem& staticSticker);

}  // namespace StickerDatabase
}  // namespace social
