#include "ui_kit/Softness.h"

#include "platform/draw/Graphic.h"
#include "platform/input/Pointer.h"
#include "platform/motion/Tween.h"
#include "platform/objects/Frame.h"
#include "platform/time/Clock.h"
#include "platform/ui/Theme.h"

namespace ui_kit {
namespace {

constexpr float kSmall = 0.9f;  // where an arriving node begins
constexpr float kPressed = 0.96f;

// Moves by itself rather than by tweens: who cancels the node's tweens meanwhile must not leave it half seen.
class Arrival : public Component {
 public:
  float delay = 0;

  void OnEnable() override {
    frames = 0;
    time = -delay;
    Show();
  }
  void SetLeaving(bool isLeaving) {
    if (std::exchange(leaves, isLeaving) == isLeaving) return;
    node.Get<FadeGroup>()->takesTouches = !isLeaving;
    time = kSeconds;
    if (!isLeaving) Show();
  }
  void OnFrame() override {
    if (leaves) {
      auto& fader = *node.Get<FadeGroup>();
      fader.SetAlpha(fader.Alpha() - Clock::UnscaledDeltaTime() / kLeavingSeconds);
      if (fader.Alpha() <= 0) node.SetActive(false);
      return;
    }
    // The first frames of a screen are long: a motion that began with them would be over before it is seen.
    if (time >= kSeconds || ++frames <= 2) return;
    time += Clock::UnscaledDeltaTime();
    Show();
  }
  void OnDisable() override {
    SetLeaving(false);
    time = kSeconds;
    Show();
  }

 private:
  static constexpr float kSeconds = 0.34f, kLeavingSeconds = 0.14f;
  void Show() {
    float part = std::clamp(time / kSeconds, 0.f, 1.f);
    node.GetOrAdd<FadeGroup>().SetAlpha(Eased(Ease::OutCubic, part));
    node.SetScale(Lerp(kSmall, 1.f, Eased(Ease::OutBack, part, 0.8f)));
  }
  int frames = 0;
  float time = 0;
  bool leaves = false;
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

class Idle : public Component {
 public:
  std::function<void(Node&, float)> move;
  void OnEnable() override { OnFrame(); }
  void OnFrame() override {
    if (IsInSight()) move(node, static_cast<float>(std::fmod(Clock::UnscaledTime(), 3600)));
  }

 private:
  // What moves on a page beside the screen would have the whole screen drawn anew for nothing.
  bool IsInSight() const {
    Vec2 at = node.WorldPosition(), room = Scenes::Root().RectSize(), size = node.RectSize();
    float reach = std::max(size.x, size.y);
    return at.x > -reach && at.y > -reach && at.x < room.x + reach && at.y < room.y + reach;
  }
};

}  // namespace

Node& Arrives(Node& node, float delay) {
  node.Add<Arrival>([&](Arrival& arrival) { arrival.delay = delay; });
  return node;
}

void ShowSoftly(Node& node, bool isShown) {
  auto* arrival = node.IsVisible() ? node.Get<Arrival>() : nullptr;
  if (arrival) arrival->SetLeaving(!isShown);
  if (!arrival || isShown) node.SetActive(isShown);
}

void Springy(Node& touched, Node& moved) {
  touched.Add<Spring>([&](Spring& spring) { spring.moved = moved; });
}

Node& Idles(Node& node, std::function<void(Node&, float)> move) {
  node.Add<Idle>([&](Idle& idle) { idle.move = std::move(move); });
  return node;
}

Node& Floats(Node& node, float distance) {
  return Idles(node, [distance, rest = node.Position()](Node& floating, float seconds) {
    floating.SetPosition(rest + Vec2{0, distance * std::sin(seconds * 2.4f)});
  });
}

void Gleams(Node& parent, Vec2 place, float size) {
  Node& gleam = Icon(parent, Picture::Load("Pictures/Rewards/Sparkle"), {size, size}, "Gleam").node;
  gleam.GetOrAdd<LayoutItem>().ignored = true;
  gleam.SetPosition(place);
  gleam.Add<FadeGroup>().takesTouches = false;
  // Neighbours don't flash together.
  Idles(gleam, [phase = place.x * 0.013f + place.y * 0.029f](Node& node, float seconds) {
    float wave = std::sin(seconds * 1.7f + phase);
    node.Get<FadeGroup>()->SetAlpha(wave > 0 ? std::pow(wave, 6.f) : 0);
  });
}

}  // namespace ui_kit
