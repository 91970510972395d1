// Keeps what is being written in sight while the on-screen keyboard is up.
#pragma once

#include "platform/objects/Node.h"

namespace ui_kit {

// Its page or popup rises until the field that has the focus stands above the keyboard, no further, and sinks
// back with it. Every popup of MakePopup has one.
class UltimateKeyboardOffset : public Component {
 public:
  float extraPadding = 15;
  float moveSpeed = 12;  // the share of the way that it goes in a second, while it is far

  void OnFrame() override;
  void OnDisable() override { Rise(0); }

 private:
  float Needed() const;
  void Rise(float to);
  Vec2 home;  // while it has risen
  float risen = 0;
};

}  // namespace ui_kit
