// Rows, columns and grids that place their children by themselves, from right to left.
#pragma once

#include <optional>

#include "platform/objects/Node.h"

namespace platform {

struct Insets {
  float left = 0, bottom = 0, right = 0, top = 0;
  static Insets All(float value) { return {value, value, value, value}; }
  static Insets Sides(float horizontal, float vertical) {
    return {horizontal, vertical, horizontal, vertical};
  }
  Vec2 Sum() const { return {left + right, bottom + top}; }
};

// Start is the right edge and the top. Stretch fills the room there is, along the group in equal parts;
// Spread leaves it between the children, but keeps texts that follow each other together.
enum class Align { Start, Center, End, Stretch, Spread };

// What knows its own natural size: texts, and groups from their children.
class Measured {
 public:
  virtual ~Measured() = default;
  // Where it may be as wide as `width`; 0: as wide as it wants.
  virtual Vec2 WishedSize(float width) = 0;
};

// What a child asks of the group that it stands in. Without one it gets its natural size, or the one it has.
class LayoutItem : public Component {
 public:
  float width = -1, height = -1;  // below 0: natural
  float maxWidth = 0;             // 0: none
  float minHeight = 0;
  float grow = 0;  // its share of the room that is left; it also gives way when there is too little
  std::optional<Align> across;  // in place of the group's own
  bool ignored = false;         // stands where it was put
};

class LayoutGroup : public Component, public Measured {
 public:
  Insets padding;
  float gap = 0;
  bool fitWidth = false, fitHeight = false;  // the node itself takes the size of its content

  void OnEnable() override;
  virtual void Place() = 0;  // puts every child in its place, once

 protected:
  std::vector<Node*> Items() const;
  void PutChild(Node& child, const Rect& place) const;  // in the node's own coordinates
  Vec2 FitOwnSize();                                    // the size that there is for padding and children

 private:
  friend struct LayoutPass;
  std::optional<Vec2> placedSize;
};

// One beside the other: the first stands right, or at the top.
class LinearGroup : public LayoutGroup {
 public:
  bool vertical = false;
  bool leftToRight = false;
  Align along = Align::Center;  // where they stand when there is room left
  Align across = Align::Center;

  void Place() override;
  Vec2 WishedSize(float width) override;

 private:
  std::vector<Vec2> Measure(const std::vector<Node*>& items, Vec2 room, bool fills) const;
};

// Cells of one size, filled row by row.
class GridGroup : public LayoutGroup {
 public:
  int columns = 0;      // 0: as many as fit
  Vec2 cell{100, 100};  // a width of 0 shares out the node's width; a height of 0 makes them square
  float rowGap = -1;    // below 0: the same gap
  bool leftToRight = false;
  Align along = Align::Center;  // of the columns
  bool lastRowCentred = false;  // when it is not full

  void Place() override;
  Vec2 WishedSize(float width) override;
  Vec2 CellSize(float width) const;

 private:
  int Columns(float width) const;
};

// Keeps its node within the part of the screen that no notch or rounded corner covers.
class SafeArea : public Component {
 public:
  void OnEnable() override { OnFrame(); }
  void OnFrame() override;
};

// Layout happens once a frame, before drawing. Whoever needs places or sizes earlier asks for them: when this
// returns, those of everything below the node are final.
void LayoutNow(Node& node);

// The natural size of a node as a group would see it.
Vec2 WishedSize(const Node& node, float width = 0);

}  // namespace platform
