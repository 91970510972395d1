// Shakes parts of the screen, for instance when a card is cut.
#pragma once

#include <random>

#include "platform/ui/Controls.h"

namespace ui_kit {

// The targets always return to their place, also when another shake begins before the end.
class UIShakeTest : public Component {
 public:
  enum class ShakeStyle {
    StandardRandom,
    HorizontalOnly,
    VerticalSlam,
    ExplosiveDecay,
    SmoothSineWave,
    SharpDiagonal,
    RotationalWiggle,
    OrbitalCircle,
    DoubleThump,
    JerkAndReturn
  };
  static inline Ref<UIShakeTest> Instance;  // one in a scene

  std::vector<Ref<Node>> targetUIs;
  Ref<Button> testButton;  // for whoever tunes the following
  ShakeStyle shakeStyle = ShakeStyle::VerticalSlam;
  float duration = 0.25f, magnitude = 15, speed = 30;

  void PlayShake(float intensityMultiplier = 1);
  void TriggerShake() { PlayShake(); }

  void OnCreate() override { TakePlace(Instance, *this); }
  void OnStart() override {
    if (testButton) Listen(testButton->onTap, [this] { TriggerShake(); });
  }
  void OnDisable() override { Rest(); }

 private:
  struct Pose {
    Vec2 position;
    float turn = 0;
  };
  Pose Offset(float elapsed, float strength);
  Routine Shake(float strength);
  void Rest();

  struct Shaken {
    Ref<Node> node;
    Pose rest;
  };
  std::vector<Shaken> shaken;
  RoutineHandle running;
  std::minstd_rand chance{1};
};

}  // namespace ui_kit
