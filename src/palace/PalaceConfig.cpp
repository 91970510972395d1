#include "palace/PalaceConfig.h"

#include "platform/Json.h"
#include "platform/device/Files.h"
#include "platform/device/Folders.h"

namespace palace {
namespace {

Picture Art(const Json* name) { return Picture::Load("Pictures/Palace/" + TextOf(name)); }

Vec2 PairOf(const Json* value) {
  if (!value || !value->is_array() || value->get_array().size() != 2) return {};
  const JsonArray& pair = value->get_array();
  return {static_cast<float>(NumberOf(&pair[0])), static_cast<float>(NumberOf(&pair[1]))};
}

const JsonArray& ListOf(const JsonObject& object, std::string_view key) {
  static const JsonArray kNone;
  const Json* list = Find(object, key);
  return list && list->is_array() ? list->get_array() : kNone;
}

PalaceItemDefinition ReadPiece(const Json& piece) {
  PalaceItemDefinition def;
  def.id = TextOf(Find(piece, "id"));
  def.displayName = TextOf(Find(piece, "name"));
  def.rarity = TextOf(Find(piece, "rarity"), "Common");
  def.sprite = Art(Find(piece, "picture"));
  def.width = Int32Of(Find(piece, "width"), 1);
  def.height = Int32Of(Find(piece, "height"), 1);
  def.isFloorItem = BoolOf(Find(piece, "floor"));
  def.spriteSize = PairOf(Find(piece, "size"));
  def.spriteOffset = PairOf(Find(piece, "offset"));
  for (const Json& frame : ListOf(piece.as_object(), "frames")) def.flipbookFrames.push_back(Art(&frame));
  def.flipbookFps = static_cast<float>(NumberOf(Find(piece, "fps"), 12));
  for (const Json& level : ListOf(piece.as_object(), "levels")) def.levels.push_back(Art(&level));
  return def;
}

}  // namespace

const PalaceConfig& PalaceConfig::Shipped() {
  static const PalaceConfig kShipped = [] {
    PalaceConfig config;
    config.roomSprite = Picture::Load("Pictures/Palace/Room");
    JsonObject file = ParseJsonObject(
        Files::Read(Folders::Assets() / "Pictures/Palace/Palace.json").value_or(std::string()));
    for (const Json& piece : ListOf(file, "pieces")) config.catalog.push_back(ReadPiece(piece));
    for (const Json& item : ListOf(file, "first"))
      config.defaultLayout.items.push_back({.uid = TextOf(platform::Find(item, "uid")),
                                            .defId = TextOf(platform::Find(item, "id")),
                                            .x = Int32Of(platform::Find(item, "x")),
                                            .y = Int32Of(platform::Find(item, "y")),
                                            .flip = BoolOf(platform::Find(item, "flip"))});
    return config;
  }();
  return kShipped;
}

void PalaceItemDefinition::AutoFitSprite(float cellSize) {
  Vec2 natural = sprite.Size();
  float across = cellSize * static_cast<float>(width);
  spriteSize = {across, natural.x > 0 ? across * natural.y / natural.x : across};
  spriteOffset = {0, cellSize * static_cast<float>(height) - spriteSize.y};
}

const PalaceItemDefinition* PalaceConfig::GetItem(std::string_view id) const {
  auto found = std::find_if(catalog.rbegin(), catalog.rend(), [&](auto& def) { return def.id == id; });
  return found == catalog.rend() || id.empty() ? nullptr : &*found;
}

PalaceFootprint PalaceConfig::FootprintOf(std::string_view id) const {
  const PalaceItemDefinition* def = GetItem(id);
  return def ? def->Footprint() : PalaceFootprint();
}

RoomRect PalaceConfig::SpriteRect(const PalaceItemDefinition& def, int x, int y, bool flip) const {
  float inset = def.spriteOffset.x;
  if (flip) inset = cellSize * static_cast<float>(def.width) - inset - def.spriteSize.x;
  RoomRect foot = FootprintRect(def, x, y);
  return {foot.x + inset, foot.y + def.spriteOffset.y, def.spriteSize.x, def.spriteSize.y};
}

RoomRect PalaceConfig::SpriteRect(const PalacePlacedItem& item) const {
  return SpriteRect(*GetItem(item.defId), item.x, item.y, item.flip);
}

RoomRect PalaceConfig::FootprintRect(const PalaceItemDefinition& def, int x, int y) const {
  return {gridOrigin.x + cellSize * static_cast<float>(x), gridOrigin.y + cellSize * static_cast<float>(y),
          cellSize * static_cast<float>(def.width), cellSize * static_cast<float>(def.height)};
}

}  // namespace palace
