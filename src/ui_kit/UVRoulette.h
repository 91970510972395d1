// Avatars that scroll through a window until one stays: an opponent was found.
#pragma once

#include "platform/ui/Image.h"

namespace ui_kit {

class UVRoulette : public Component {
 public:
  Ref<RawImage> spinningStrip;
  Ref<Image> finalAvatarImage;
  float maxSpeed = 3;  // heights of the strip's picture a second
  float brakeDuration = 1.5f;
  float currentSpeed = 0;
  bool isSpinning = false;

  void StartSpinning();
  void StopAtAvatar(Picture finalSprite);
  void ResetSlot(Picture defaultSprite);

  void OnFrame() override;

 private:
  void Show(Picture finalSprite);
  Routine Brake(Picture finalSprite);
  RoutineHandle brake;
};

}  // namespace ui_kit
