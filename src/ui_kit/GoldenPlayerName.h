// The name of somebody with the golden pass: in gold, and now and then a gleam runs over it.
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
  float animationDuration = 1, repeatInterval = 5;  // of a gleam, and between two of them

  void OnFrame() override;

 private:
  bool isGoldenPlayer = false;
  float timer = 0;
};

}  // namespace ui_kit
