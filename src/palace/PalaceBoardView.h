// The room with everything that stands in it.
#pragma once

#include <map>

#include "palace/PalaceController.h"
#include "platform/ui/Image.h"

namespace palace {

// A piece of furniture: Juice scales and raises it, Shaker shakes it, Flip mirrors it.
class PalaceItemView : public Component {
 public:
  std::string Uid;
  const PalaceItemDefinition* Definition = nullptr;
  const PalaceConfig* config = nullptr;
  Ref<Node> juice, shaker, flipNode, shadowRect;
  Ref<Image> visual, shadow, highlight;
  bool animated = false, flipped = false, selected = false;
  float highlightPulse = 0;

  static constexpr Color ShadowRest{0.20f, 0.09f, 0.03f, 0.30f}, ShadowLift{0, 0, 0, 0.30f};
  static constexpr Vec2 ShadowRestOffset{0, -3}, ShadowLiftOffset{0, -22};

  static PalaceItemView& Create(Node& parent, const PalaceItemDefinition& def, const std::string& uid,
                                const PalaceConfig& config);
  void SetSelected(bool on);
  void ApplyFlipInstant(bool flip);
  void Lift();  // at once; its tweens belong here

  void OnLateFrame() override;
};

class PalaceBoardView : public Component {
 public:
  Ref<PalaceController> controller;
  Ref<Node> stage;  // the room is fitted into it
  Ref<Image> room;
  Ref<RawImage> grid;
  Ref<FadeGroup> gridGroup;
  Ref<Node> occupiedLayer, itemsLayer;
  Ref<Node> marks;  // of cells; among the items, on the rugs and under the furniture
  Ref<Image> selectRect, ghost;
  Ref<Image> ghostEdge;  // beyond the Part: its rim, for rugs as colourful as the ghost
  Picture cellSprite;
  std::map<std::string, Ref<PalaceItemView>, std::less<>> views;
  std::vector<Ref<Image>> occupiedPool;
  std::string draggedUid;
  bool GridVisible = true;

  static constexpr Color GhostOk{0.26f, 0.83f, 0.48f, 0.42f}, GhostBad{1, 0.30f, 0.37f, 0.45f};
  static constexpr Color SelectColor{0.94f, 0.76f, 0.42f, 0.28f}, OccupiedColor{1, 0.30f, 0.37f, 0.20f};

  void Fit();
  void SyncItems();
  void ApplyDrawOrder();
  void RefreshSelection();
  void RefreshGrid();
  void BeginDragVisuals(std::string_view uid);
  void UpdateGhost(std::string_view uid, int x, int y, bool ok);
  void ShowOccupied(const PalaceItemDefinition& dragged);
  PalaceItemView* GetView(std::string_view uid) const;

  static void Place(Node& node, const RoomRect& room);
  static Vec2 RootPosition(const RoomRect& picture);
  static Picture CreateGridTexture();

  void OnEnable() override { Fit(); }
  void OnFrame() override { Fit(); }

 private:
  Vec2 lastStageSize;
};

// A picture that takes no touches and fills its node.
Image& NewImage(Node& node, Picture picture, Color color = {});

}  // namespace palace
