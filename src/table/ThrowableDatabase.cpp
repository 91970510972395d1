#include "table/ThrowableDatabase.h"

#include <algorithm>

namespace table {
namespace {

constexpr ThrowableItem kItems[] = {{"tomato", "Tomato"},   {"egg", "Egg"},
                                    {"slipper", "Slipper"}, {"snowball", "Snowball"},
                                    {"pie", "Pie"},         {"tea", "TeaGlass", true},
                                    {"rose", "Rose", true}, {"heart", "Heart", true}};

}  // namespace

Picture ThrowableItem::Icon() const { return Picture::Load("Pictures/Throw/" + std::string(picture)); }
Picture ThrowableItem::Hit() const { return Picture::Load("Pictures/Throw/" + std::string(picture) + "Hit"); }

std::span<const ThrowableItem> ThrowableDatabase::Items() { return kItems; }

const ThrowableItem* ThrowableDatabase::GetItem(std::string_view id) {
  auto found =
      std::find_if(std::begin(kItems), std::end(kItems), [&](auto& item) { return item.itemId == id; });
  return found == std::end(kItems) ? nullptr : found;
}

}  // namespace table
