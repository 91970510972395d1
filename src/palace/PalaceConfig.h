// The palace's room, what can stand in it, and how an arrangement is kept.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/draw/Picture.h"

namespace palace {

// Room units: x from the room's left edge, y downwards from its top.
using RoomRect = Rect;

struct PalaceFootprint {
  int w = 1, h = 1;
  bool isFloor = false;
};

enum class PalaceAnimationType { None, Flipbook, Animator };

struct PalaceItemDefinition {
  std::string id, displayName;
  Picture sprite;
  int width = 1, height = 1;  // cells
  bool isFloorItem = false;
  Vec2 spriteSize{52, 52}, spriteOffset;
  PalaceAnimationType animationType = PalaceAnimationType::None;
  std::vector<Picture> flipbookFrames;
  float flipbookFps = 12;

  std::string rarity;  // beyond the Part: the ground that it stands on in the inventory

  PalaceFootprint Footprint() const { return {width, height, isFloorItem}; }
};

struct PalacePlacedItem {
  std::string uid, defId;
  int x = 0, y = 0;
  bool flip = false;
};

struct PalaceLayout {
  std::vector<PalacePlacedItem> items;  // the first is drawn first
  const PalacePlacedItem* Find(std::string_view uid) const;
  int IndexOf(std::string_view uid) const;
};

struct PalaceSlot {
  bool used = false;
  int64_t savedAtTicks = 0;
  PalaceLayout layout;
};

struct PalaceSaveData {
  PalaceLayout current;
  std::vector<PalaceSlot> slots;
  int activeSlot = -1;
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

  static const PalaceConfig& Shipped();  // Pictures/Palace/Palace.json

  const PalaceItemDefinition* GetItem(std::string_view id) const;
  RoomRect SpriteRect(const PalaceItemDefinition& def, int x, int y, bool flip) const;
  RoomRect SpriteRect(const PalacePlacedItem& item) const;
  RoomRect FootprintRect(const PalaceItemDefinition& def, int x, int y) const;
};

}  // namespace palace
