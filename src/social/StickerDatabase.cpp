#include "social/StickerDatabase.h"

#include <fmt/format.h>

#include <algorithm>

namespace social::StickerDatabase {
namespace {

StickerPack Pictures(QuickChatPack about, int firstId) {
  constexpr int kCount = 8;
  StickerPack pack{std::move(about), {}};
  for (int i = 0; i < kCount; ++i)
    pack.stickers.push_back({firstId + i, fmt::format("Pictures/Stickers/{}{:02}", pack.packId, i + 1)});
  return pack;
}

const StickerPack* In(const std::vector<StickerPack>& packs, int id) {
  for (const StickerPack& pack : packs)
    if (std::ranges::find(pack.stickers, id, &StickerItem::id) != pack.stickers.end()) return &pack;
  return nullptr;
}

}  // namespace

const std::vector<StickerPack>& staticPacks() {
  static const std::vector<StickerPack> all = {Pictures({"Anar", "انارخانم"}, 101),
                                               Pictures({"Pik", "آقای پیک", true, 0, 40}, 201),
                                               Pictures({"Shah", "شاه‌سبیل", true, 0, 60}, 301)};
  return all;
}

const std::vector<StickerPack>& packs() {
  static const std::vector<StickerPack> all = {{{"Animated", "زنده", true, 0, 30},
                                                {{401, "Pictures/Stickers/Animated/Dance"},
                                                 {402, "Pictures/Stickers/Animated/Heart"},
                                                 {403, "Pictures/Stickers/Animated/Cards"},
                                                 {404, "Pictures/Stickers/Animated/Fireworks"}}}};
  return all;
}

const StickerPack* PackOf(int stickerId) {
  const StickerPack* pack = In(staticPacks(), stickerId);
  return pack ? pack : In(packs(), stickerId);
}

const StickerItem* Find(int stickerId) {
  const StickerPack* pack = PackOf(stickerId);
  return pack ? &*std::ranges::find(pack->stickers, stickerId, &StickerItem::id) : nullptr;
}

bool IsStaticSticker(int stickerId) { return In(staticPacks(), stickerId) != nullptr; }

platform::Picture PictureOf(int stickerId) {
  return IsStaticSticker(stickerId) ? PictureOf(*Find(stickerId)) : platform::Picture();
}

platform::Picture PictureOf(const StickerItem& sticker) {
  if (!sticker.path.empty()) return platform::Picture::Load(sticker.path);
  return platform::Picture::Load(staticStickersAtlas)
      .Part(CellOf(sticker.atlasIndex, atlasColumns, atlasRows));
}

platform::Rect CellOf(int index, int columns, int rows) {
  float width = 1.f / static_cast<float>(columns), height = 1.f / static_cast<float>(rows);
  return {static_cast<float>(index % columns) * width,
          static_cast<float>(rows - 1 - index / columns) * height, width, height};
}

}  // namespace social::StickerDatabase
