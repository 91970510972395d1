// The palace's room, and the catalogue of items for it.
#pragma once

#include <functional>

#include "palace/PalaceLayout.h"
#include "platform/draw/Picture.h"

namespace platform {
class Animator;
}

namespace palace {

// Room units: x from the room's left edge, y downwards from its top.
using RoomRect = Rect;

struct PalaceFootprint {
  int w = 1, h = 1;
  bool isFloor = false;  // a rug: collides only with other rugs
};

struct PalaceItemDefinition {
  std::string id, displayName, rarity;
  Picture sprite;
  int width = 1, height = 1;  // cells
  bool isFloorItem = false;
  Vec2 spriteSize{52, 52}, spriteOffset;  // the picture's upper left corner from that of its cells
  std::vector<Picture> flipbookFrames;    // for animated items
  float flipbookFps = 12;
  std::function<void(Animator&)> animatorController;  // gives the picture's animator its clips and plays one
  std::vector<Picture> levels;  // as the collection shows it, from its first level on; none: the sprite

  PalaceFootprint Footprint() const { return {width, height, isFloorItem}; }
  void AutoFitSprite(float cellSize);  // as wide as its cells, and standing on their lower edge
};

struct PalaceConfig {
  Picture roomSprite;
  Vec2 roomSize{587, 945}, gridOrigin{51, 201};
  float cellSize = 52.667f;
  int columns = 9, rows = 14;
  std::vector<PalaceItemDefinition> catalog;
  PalaceLayout defaultLayout;
  std::string saveKey = "palace_save_v1";
  int slotCount = 3, undoLimit = 60;
  float holdSeconds = 0.3f, dragThreshold = 18, alphaPickThreshold = 0.16f;
  bool pickFootprintFallback = false;
  float liftScale = 1.08f, liftHeight = 14, dragSmoothTime = 0.05f, moveTweenSeconds = 0.24f;
  float shakeSeconds = 0.35f, shakeAmount = 9;

  // From Pictures/Palace/Palace.json. Saved rooms refer to the placed items by "uid": never change one there.
  static const PalaceConfig& Shipped();

  const PalaceItemDefinition* GetItem(std::string_view id) const;  // the last one with that id
  PalaceFootprint FootprintOf(std::string_view id) const;          // one cell for an unknown id
  // Where the picture is drawn; `flip` mirrors it within the width of its cells.
  RoomRect SpriteRect(const PalaceItemDefinition& def, int x, int y, bool flip) const;
  RoomRect SpriteRect(const PalacePlacedItem& item) const;
  RoomRect FootprintRect(const PalaceItemDefinition& def, int x, int y) const;
};

}  // namespace palace
