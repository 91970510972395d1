#include "palace/PalaceLayout.h"

#include <limits>

#include "platform/Json.h"
#include "platform/device/Preferences.h"

namespace palace {
namespace {

int Int32Of(const Json* value, int fallback = 0) {
  constexpr int64_t kLeast = std::numeric_limits<int>::min(), kMost = std::numeric_limits<int>::max();
  return static_cast<int>(std::clamp(static_cast<int64_t>(IntOf(value, fallback)), kLeast, kMost));
}

const JsonArray& ListIn(const Json* object, std::string_view key) {
  static const JsonArray kNone;
  const Json* list = object && object->is_object() ? Find(object->get_object(), key) : nullptr;
  return list && list->is_array() ? list->get_array() : kNone;
}

JsonObject Written(const PalaceLayout& layout) {
  JsonArray items;
  for (const PalacePlacedItem& item : layout.items)
    items.push_back(
        {{"uid", item.uid}, {"defId", item.defId}, {"x", item.x}, {"y", item.y}, {"flip", item.flip}});
  return {{"items", std::move(items)}};
}

PalaceLayout ReadLayout(const Json* json) {
  PalaceLayout layout;
  for (const Json& item : ListIn(json, "items"))
    if (item.is_object())
      layout.items.push_back({.uid = TextOf(Find(item, "uid")),
                              .defId = TextOf(Find(item, "defId")),
                              .x = Int32Of(Find(item, "x")),
                              .y = Int32Of(Find(item, "y")),
                              .flip = BoolOf(Find(item, "flip"))});
  return layout;
}

}  // namespace

const PalacePlacedItem* PalaceLayout::Find(std::string_view uid) const {
  int index = IndexOf(uid);
  return index < 0 ? nullptr : &items[static_cast<size_t>(index)];
}

PalacePlacedItem* PalaceLayout::Find(std::string_view uid) {
  return const_cast<PalacePlacedItem*>(std::as_const(*this).Find(uid));
}

int PalaceLayout::IndexOf(std::string_view uid) const {
  for (size_t i = 0; i < items.size(); ++i)
    if (items[i].uid == uid) return static_cast<int>(i);
  return -1;
}

std::string PalaceSaveData::ToJson() const {
  JsonArray written;
  for (const PalaceSlot& slot : slots)
    written.push_back(
        {{"used", slot.used}, {"savedAtTicks", slot.savedAtTicks}, {"layout", Written(slot.layout)}});
  return WriteJson(
      JsonObject{{"current", Written(current)}, {"slots", std::move(written)}, {"activeSlot", activeSlot}});
}

std::optional<PalaceSaveData> PalaceSaveData::Parse(std::string_view text) {
  auto json = ParseJson(text);
  if (!json || !json->is_object()) return {};
  PalaceSaveData data;
  data.current = ReadLayout(platform::Find(*json, "current"));
  for (const Json& slot : ListIn(&*json, "slots")) {
    PalaceSlot& read = data.slots.emplace_back();
    if (!slot.is_object()) continue;
    read.used = BoolOf(platform::Find(slot, "used"));
    read.savedAtTicks = IntOf(platform::Find(slot, "savedAtTicks"));
    read.layout = ReadLayout(platform::Find(slot, "layout"));
  }
  data.activeSlot = Int32Of(platform::Find(*json, "activeSlot"), -1);
  return data;
}

std::optional<PalaceSaveData> PreferencePalaceStorage::Load() {
  return PalaceSaveData::Parse(Preferences::GetText(key));
}

void PreferencePalaceStorage::Save(const PalaceSaveData& data) {
  Preferences::SetText(key, data.ToJson());
  Preferences::Save();
}

}  // namespace palace
