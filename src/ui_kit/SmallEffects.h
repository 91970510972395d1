// Small animations of single elements. They run by themselves while the element is visible.
#pragma once

#include <random>

#include "platform/motion/AnimationCurve.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"

namespace ui_kit {

// Plays `frames` once in the image on the same node; the last one stays for delayBeforeHide seconds, then the
// node is hidden.
class UIFlipbook : public Component {
 public:
  std::vector<Picture> frames;
  float fps = 10;
  bool playOnEnable = true;
  bool dontDestroy = false;  // the last picture stays for good
  bool loop = false;         // only together with that
  float delayBeforeHide = 0.5f;
  // From colorTransitionStartFrame on the image changes to targetColor.
  bool enableColorTransition = false;
  int colorTransitionStartFrame = 5;
  float colorTransitionDuration = 0.5f;
  Color targetColor;

  void PlayFromStart();

  void OnEnable() override;
  void OnFrame() override;

 private:
  void Step();
  int frame = 0;
  float frameTime = 0, colorTime = 0, hideTime = 0;
  Color startColor;
  bool playing = false, waitingToHide = false;
};

class SpinEffect : public Component {
 public:
  float spinSpeed = 50;    // degrees a second
  Vec3 spinAxis{0, 0, 1};  // the view axis; (0, 1, 0) is the vertical one
  void OnStart() override { height = node.Scale().y; }
  void OnFrame() override;

 private:
  float height = 1, turnX = 0;
};

// Moves to the target as soon as it becomes visible.
class CardFlySimple : public Component {
 public:
  Ref<Node> target;
  float duration = 1.5f;
  void OnStart() override;
};

// Appears at intervals, wiggles to be noticed, and hides again.
class UIElementPromoter : public Component {
 public:
  float initialDelay = 2, hiddenDuration = 5, transitionDuration = 0.3f;
  int sequenceLoops = 2;
  float ringingDuration = 2, staticDuration = 1.5f;
  float ringSpeed = 20, ringAngle = 8;  // radians a second, degrees
  // The size while it comes and goes, from 0 to 1.
  AnimationCurve appearanceCurve{{{0, 0}, {1, 1}}}, disappearanceCurve{{{0, 1}, {1, 0}}};

  void OnCreate() override;
  void OnEnable() override;
  void OnDisable() override;

 private:
  Routine Promote();
  Routine Grow(AnimationCurve curve, float end);
  Vec2 restScale{1, 1};
  float restTurn = 0;
};

// A text with a copy of it as its shadow.
class TextMeshShadow : public Component {
 public:
  Ref<Label> textmesh, shadow;
  const std::string& Text() const { return textmesh->Text(); }
  void SetText(const std::string& text) {
    for (auto& label : {textmesh, shadow}) label->SetText(text);
  }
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
