// Small motions of single things on a screen, which run by themselves while they are seen.
#pragma once

#include <random>

#include "platform/draw/Graphic.h"
#include "platform/objects/Node.h"

namespace ui_kit {

class SpinEffect : public Component {
 public:
  float spinSpeed = 50;  // degrees a second
  void OnFrame() override;
};

// Pops up now and then, wiggles to be noticed, and hides again.
class UIElementPromoter : public Component {
 public:
  float initialDelay = 2, hiddenDuration = 5, transitionDuration = 0.3f;
  int sequenceLoops = 2;
  float ringingDuration = 2, staticDuration = 1.5f;
  float ringSpeed = 20, ringAngle = 8;  // radians a second, degrees

  void OnCreate() override;
  void OnEnable() override;
  void OnDisable() override;

 private:
  Routine Promote();
  Routine Grow(float from, float to);
  Vec2 restScale{1, 1};
  float restTurn = 0;
};

// A shine that sweeps over its parent from right to left.
class UIReflectionSweeper : public Component {
 public:
  Ref<Node> reflectionObject;
  float startPositionX = 200, endPositionX = -200, speed = 300;
  bool loop = true;
  float delayBetweenLoops = 1.5f;

  void OnStart() override;
  void OnFrame() override;

 private:
  void MoveTo(float x);
  float wait = 0;
};

// Its children drift upwards, sway and twinkle, each in its own time.
class UIDotParticles : public Component {
 public:
  enum class RespawnMode { BottomEdge, CustomPosition, RandomInsideRect };
  struct Range {
    float from, to;
  };
  RespawnMode respawnMode = RespawnMode::BottomEdge;
  float respawnMargin = 10;
  Range respawnXRange{-100, 100};
  float respawnY = -200;
  Range speedRange{12, 35};
  float horizontalSway = 18;
  Range lifetimeRange{3, 7};
  float opacity = 0.8f;
  Range sizeRange{0.7f, 1.2f}, rotationSpeedRange{-25, 25};
  float twinkleSpeed = 4;

  void OnCreate() override;
  void OnFrame() override;
  void OnDisable() override;

 private:
  struct Dot {
    Ref<Node> rect;
    Ref<Graphic> image;
    Color originalColor;
    Vec2 originalScale;
    float originalRotation = 0;
    float age = 0, lifetime = 1;
    Vec2 start;
    float speed = 0, sway = 0, phase = 0, size = 1, rotationSpeed = 0;
  };
  float Any(Range range);
  void Spawn(Dot& dot, bool isFirst);
  void Show(Dot& dot);
  std::vector<Dot> dots;
  std::minstd_rand chance{1};
};

}  // namespace ui_kit
