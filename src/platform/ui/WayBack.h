#pragma once

#include "platform/objects/Component.h"

namespace platform {

class Button;

// Beside the button that closes a popup or leads back from a page: Escape, the phone's way back, taps it
// wherever a finger could. Of several the front-most is tapped.
class WayBack : public Component {
 public:
  void OnLateFrame() override;

 private:
  bool IsOpen() const;
};

Button& LeadsBack(Button& button);  // gives it one

}  // namespace platform
