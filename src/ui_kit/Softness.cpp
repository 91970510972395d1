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
  bool isCalm = false;

  void OnEnable() override { Move(); }
  void OnFrame() override {
    // All calm ones move in the same frames: each costs a drawing of the whole screen.
    auto beat = static_cast<int64_t>(Clock::UnscaledTime() * kCalmBeats);
    if (!isCalm || std::exchange(lastBeat, beat) != beat) Move();
  }

 private:
  static constexpr double kCalmBeats = 20;  // a second
  int64_t lastBeat = -1;

  void Move() {
    if (IsInSight()) move(node, static_cast<float>(std::fmod(Clock::UnscaledTime(), 3600)));
  }
  // What moves on a page beside the screen, or behind a mask's edge, would have all drawn anew for nothing.
  bool IsInSight() const {
    Rect own = node.LocalRect();
    for (const Node* at = node.Parent(); at; at = at->Parent()) {
      if (at->Parent() && !at->Get<Mask>()) continue;
      Vec2 low{INFINITY, INFINITY}, high{-INFINITY, -INFINITY};
      for (Vec2 corner :
           {Vec2{own.x, own.y}, {own.Right(), own.y}, {own.x, own.Top()}, {own.Right(), own.Top()}}) {
        Vec2 place = at->WorldToLocal(node.LocalToWorld(corner));
        low = {std::min(low.x, place.x), std::min(low.y, place.y)};
        high = {std::max(high.x, place.x), std::max(high.y, place.y)};
      }
      constexpr float kEdge = 1;  // what only touches it isn't seen
      Rect frame = at->LocalRect();
      if (low.x > frame.Right() - kEdge || high.x < frame.x + kEdge || low.y > frame.Top() - kEdge ||
          high.y < frame.y + kEdge)
        return false;
    }
    return true;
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

Node& IdlesCalmly(Node& node, std::function<void(Node&, float)> move) {
  Idles(node, std::move(move)).Get<Idle>()->isCalm = true;
  return node;
}

Node& Floats(Node& node, float distance) {
  return IdlesCalmly(node, [distance, rest = node.Position()](Node& floating, float seconds) {
    floating.SetPosition(rest + Vec2{0, distance * std::sin(seconds * 2.4f)});
  });
}

void Gleams(Node& parent, Vec2 place, float size) {
  Node& gleam = Icon(parent, Picture::Load("Pictures/Rewards/Sparkle"), {size, size}, "Gleam").node;
  gleam.GetOrAdd<LayoutItem>().ignored = true;
  gleam.SetPosition(place);
  gleam.Add<FadeGroup>().takesTouches = false;
  // Neighbours don't flash together.
  IdlesCalmly(gleam, [phase = place.x * 0.013f + place.y * 0.029f](Node& node, float seconds) {
    float wave = std::sin(seconds * 1.7f + phase);
    node.Get<FadeGroup>()->SetAlpha(wave > 0.4f ? std::pow(wave, 6.f) : 0);  // fainter ones aren't seen
  });
}

}  // namespace ui_kit
