// Small components for the menu's pages.
#pragma once

#include "platform/input/Pointer.h"
#include "platform/ui/Layout.h"

namespace shell {

// A tap opens a bubble with an explanation; the next tap anywhere closes it.
class ButtonInfoBox : public Component, public TapHandler, public SelectHandler {
 public:
  Ref<Node> infoBox;

  void OnStart() override;
  void OnTap(Pointer& pointer) override;
  void OnDeselect() override { Close(); }

 private:
  void Open();
  void Close();
};

// Puts such a bubble above the node.
ButtonInfoBox& Explained(Node& node, std::string_view text);

// Tabs that lie over each other like cards.
class TabController : public Component {
 public:
  int tabCount = 0;

  void SetTabFront(Node& tabObject) { tabObject.SetSiblingIndex(tabCount); }
};

// Sizes a grid's cells and gaps to the width of the grid.
class ResponsiveGridWidth : public Component {
 public:
  int columns = 2;
  float cellAspectRatio = 1;               // width by height
  float horizontalSpacingPercent = 0.02f;  // of the grid's width
  float verticalSpacingPercent = 0.05f;    // of a cell's height

  void OnEnable() override { OnResize(); }
  void OnResize() override;
};

}  // namespace shell
