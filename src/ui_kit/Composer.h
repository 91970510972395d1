// Lets popups and sounds recognise where chat messages are written.
#pragma once

#include "platform/objects/Node.h"

namespace ui_kit {

// Marks the part of a screen in which messages are written: its taps make no sound, and popups put its
// keyboard away. The chat composer and the emoji keyboard derive from it.
class ComposerArea : public Component {
 public:
  virtual void CloseKeyboard() {}
};

}  // namespace ui_kit
