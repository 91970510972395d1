#include "ui_kit/Softness.h"

#include "platform/draw/Graphic.h"
#include "platform/input/Pointer.h"
#include "platform/motion/Tween.h"
#include "platform/ui/Controls.h"

namespace ui_kit {
namespace {

constexpr float kSmall = 0.9f;    // where an arriving node begins
constexpr float kPressed = 0.96f;

class Arrival : public Component {
 public:
  float delay = 0;

  void OnEnable() override {
    frames = 0;
    node.GetOrAdd<FadeGroup>().SetAlpha(0);
    node.SetScale(kSmall);
  }
  // The first frames of a screen are long: a motion that began with them would be over before it is seen.
  void OnFrame() override {
    if (frames > 2 || ++frames <= 2) return;
    Tween(node).Fade(1, 0.22f).Ease(Ease::OutQuad).Delay(delay);
    Tween(node).Scale(1, 0.34f).Ease(Ease::OutBack, 0.8f).Delay(delay);
  }
  void OnDisable() override {
    CancelTweens(node);
    node.GetOrAdd<FadeGroup>().SetAlpha(1);
    node.SetScale(1);
  }

 private:
  int frames = 0;
};

class Spring : public Component, public PressHandler {
 public:
  Ref<Node> moved;

  void OnPress(Pointer&) override {
    auto* control = node.Get<Control>();
    if (!control || control->IsInteractable()) Go(kPressed, 0.07f, Ease::OutQuad);
  }
  void OnRelease(Pointer&) override { Go(1, 0.26f, Ease::OutBack); }
  void OnDisable() override {
    CancelTween(running);
    if (moved) moved->SetScale(1);
  }

 private:
  void Go(float scale, float seconds, Ease ease) {
    CancelTween(running);
    if (moved) running = Tween(*moved).Scale(scale, seconds).Ease(ease).Id();
  }
  uint64_t running = 0;
};

}  // namespace

Node& Arrives(Node& node, float delay) {
  node.Add<Arrival>([&](Arrival& arrival) { arrival.delay = delay; });
  return node;
}

void Springy(Node& touched, Node& moved) {
  touched.Add<Spring>([&](Spring& spring) { spring.moved = moved; });
}

}  // namespace ui_kit
