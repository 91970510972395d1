// The name of a player with the golden pass: in gold, with a gleam that runs over it at intervals.
#pragma once

#include "platform/ui/Label.h"

namespace ui_kit {

class GoldenPlayerName : public Component {
 public:
  void SetGoldenStatus(bool status);
  bool IsGolden() const { return isGoldenPlayer; }

  Ref<Node> reflectionObject;  // the gleam, a child of the label
  Color normalColor{1, 1, 1};
  Label::Gradient goldenGradient;
  float animationDuration = 1, repeatInterval = 5;  // seconds: of a gleam, and between two

  void OnFrame() override;

 private:
  bool isGoldenPlayer = false;
  float timer = 0;
};

}  // namespace ui_kit
