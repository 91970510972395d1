// Small things that the menu's pages put on their own objects.
#pragma once

#include "platform/input/Pointer.h"
#include "platform/ui/Layout.h"

namespace shell {

// A tap opens a bubble with an explanation; the next one, wherever it falls, closes it.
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

// Explains the node in a bubble above it.
ButtonInfoBox& Explained(Node& node, std::string_view text);

// Cells of one shape that share the grid's width, with gaps that grow along.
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
