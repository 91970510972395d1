// Draws the palace's room with its items, the grid, and the marks around an item that is being moved.
#pragma once

#include <map>

#include "palace/PalaceController.h"
#include "palace/PalaceItemView.h"

namespace palace {

class PalaceBoardView : public Component {
 public:
  Ref<PalaceController> controller;
  Ref<Node> stage;  // the room is fitted into it
  Ref<Image> room;
  Ref<FadeGroup> gridGroup;
  Ref<Node> itemsLayer;
  Ref<Node> marks;  // the marked cells; drawn above the rugs and below the furniture
  Ref<Node> occupiedLayer;
  Ref<Image> selectRect, ghost;
  Ref<Image> ghostEdge;  // its rim, visible on every rug
  Picture cellSprite;

  static constexpr Color kGhostOk{0.26f, 0.83f, 0.48f, 0.42f}, kGhostBad{1, 0.30f, 0.37f, 0.45f};
  static constexpr Color kSelectColor{0.94f, 0.76f, 0.42f, 0.28f}, kOccupiedColor{1, 0.30f, 0.37f, 0.20f};

  bool GridVisible() const { return gridVisible; }  // as the player has switched it; drawn only in edit mode
  void ToggleGrid();

  PalaceItemView* GetView(std::string_view uid) const;
  Vec2 ScreenToRoom(Vec2 canvasPoint) const;
  std::string Pick(Vec2 roomPoint) const;  // the item's uid, "" for none
  void ApplyDrawOrder();

  // --- While an item is dragged, the finger places it and the occupied cells are marked.
  void BeginDragVisuals(std::string_view uid);
  void UpdateGhost(int x, int y, bool ok);
  void EndDragVisuals();

  static void Place(Node& node, const RoomRect& room);
  static Vec2 RootPosition(const RoomRect& picture);  // where the node of an item with that picture stands
  static Picture CreateGridTexture();

  void OnStart() override;
  void OnFrame() override { Fit(); }

 private:
  void Fit();
  void SyncItems(bool animate);
  void RefreshSelection();
  void RefreshGrid();
  void ShowOccupied(const PalaceItemDefinition& dragged);

  std::map<std::string, Ref<PalaceItemView>, std::less<>> views;
  std::vector<Ref<Image>> occupiedPool;
  Vec2 lastStageSize;
  std::string draggedUid;
  bool ghostIsPlaced = false;
  bool gridVisible = true;
};

}  // namespace palace
