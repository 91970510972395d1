#include "palace/PalaceItemView.h"

#include "platform/motion/Animator.h"
#include "platform/motion/Tween.h"
#include "platform/time/Clock.h"
#include "ui_kit/Looks.h"

namespace palace {
namespace {

constexpr Color kShadowRest{0.20f, 0.09f, 0.03f, 0.30f}, kShadowLift{0, 0, 0, 0.30f};
constexpr Vec2 kShadowRestOffset{0, -3}, kShadowLiftOffset{0, -22};
constexpr float kPi = 3.14159265f;

}  // namespace

Image& NewImage(Node& node, Picture picture, Color color) {
  return node.Add<Image>([&](Image& image) {
    image.SetPicture(std::move(picture));
    image.keepAspect = false;
    image.takesTouches = false;
    image.color = color;
  });
}

PalaceItemView& PalaceItemView::Create(Node& parent, const PalaceItemDefinition& def, const std::string& uid,
                                       const PalaceConfig& config) {
  Node& root = parent.AddChild("Item_" + uid).SetAnchor({0, 1}).SetPivot({0.5f, 0}).SetSize(def.spriteSize);
  return root.Add<PalaceItemView>([&](PalaceItemView& view) {
    view.Definition = &def;
    view.config = &config;
    view.juice = root.AddChild("Juice").SetPivot({0.5f, 0}).Stretch();
    view.shaker = view.juice->AddChild("Shaker").SetPivot({0.5f, 0}).Stretch();
    view.flipNode = view.shaker->AddChild("Flip").Stretch();
    auto layer = [&](const char* name, Color color) -> Image& {
      return NewImage(view.flipNode->AddChild(name).Stretch(), def.sprite, color);
    };
    view.shadow = layer("Shadow", kShadowRest);
    view.shadow->node.SetPosition(kShadowRestOffset);
    view.highlight = layer("Highlight", {1, 0.82f, 0.35f, 0.7f});
    view.highlight->node.SetScale(Vec2{1.06f, 1.05f}).SetActive(false);
    view.highlight->SetOutline(Image::Outline{Rgb(0xFFD36A), {2.5f, 2.5f}});
    view.visual = layer("Visual", {});
    if (def.animatorController) def.animatorController(view.visual->node.Add<Animator>());
    view.framesShown = static_cast<double>(std::hash<std::string>()(uid) % 100);
  });
}

void PalaceItemView::MoveTo(Vec2 target, float seconds, Ease ease, std::function<void()> done) {
  StopMoving();
  Vec2 way = target - node.Position();
  if (seconds <= 0 || way.x * way.x + way.y * way.y < 0.01f) {
    node.SetPosition(target);
    if (done) done();
    return;
  }
  isLanding = static_cast<bool>(done);
  Tween(node).Move(target, seconds).Ease(ease).Then([this, done] {
    isLanding = false;
    if (done) done();
  });
}

void PalaceItemView::StopMoving() {
  CancelTweens(node);
  if (std::exchange(isLanding, false)) Settle();
}

void PalaceItemView::ApplyFlipInstant(bool flip) {
  CancelTweens(*flipNode);
  flipped = flip;
  flipNode->SetScale(Vec2{flip ? -1.f : 1.f, 1});
}

void PalaceItemView::AnimateFlip(bool flip) {
  if (std::exchange(flipped, flip) == flip) return;
  CancelTweens(*flipNode);
  Tween(*flipNode).Scale(Vec2{flip ? -1.f : 1.f, 1}, 0.28f).Ease(Ease::OutBack);
}

void PalaceItemView::TweenJuice(float scale, float height, float seconds, Ease ease,
                                std::function<void()> done) {
  CancelTweens(*juice);
  Tween(*juice).Scale(scale, seconds).Ease(ease);
  Tween move(*juice);
  move.Move({0, height}, seconds).Ease(ease);
  if (done) move.Then(std::move(done));
}

void PalaceItemView::TweenShadow(Vec2 offset, Color color) {
  CancelTweens(shadow->node);
  Tween(shadow->node).Move(offset, 0.2f).Ease(Ease::OutQuad);
  Tween(shadow->node).Tint(color, 0.2f).Ease(Ease::OutQuad);
}

void PalaceItemView::PressAnticipate() {
  TweenJuice(0.965f, 0, std::max(config->holdSeconds, 0.08f), Ease::OutQuad);
}
void PalaceItemView::PressRelease() { TweenJuice(1, 0, 0.18f, Ease::OutBack); }

void PalaceItemView::Lift() {
  TweenJuice(config->liftScale, config->liftHeight, 0.2f, Ease::OutBack);
  TweenShadow(kShadowLiftOffset, kShadowLift);
}

void PalaceItemView::Land(std::function<void()> done) {
  TweenShadow(kShadowRestOffset, kShadowRest);
  TweenJuice(0.93f, 0, 0.1f, Ease::InQuad, [this, done] { TweenJuice(1, 0, 0.26f, Ease::OutElastic, done); });
}

void PalaceItemView::Settle() {
  TweenShadow(kShadowRestOffset, kShadowRest);
  TweenJuice(1, 0, 0.2f, Ease::OutBack);
}

void PalaceItemView::Pulse() {
  juice->SetScale(1).SetPosition({0, 0});
  TweenJuice(1.08f, 0, 0.1f, Ease::OutQuad, [this] { TweenJuice(1, 0, 0.22f, Ease::OutBack); });
}

void PalaceItemView::Shake() {
  CancelTweens(*shaker);
  Tween(*shaker).Number(0, 1, config->shakeSeconds, [this](float t) {
    shaker->SetPosition({(1 - t) * std::sin(6 * kPi * t) * config->shakeAmount, 0});
    shaker->SetTurn((1 - t) * std::sin(4 * kPi * t) * 1.6f);
  });
}

void PalaceItemView::SetSelected(bool on) {
  if (std::exchange(selected, on) == on) return;
  highlightPulse = 0;
  highlight->node.SetActive(on);
}

bool PalaceItemView::HitTest(const RoomRect& picture, Vec2 roomPoint, float threshold) const {
  if (!picture.Contains(roomPoint)) return false;
  float across = (roomPoint.x - picture.x) / picture.width;
  float up = 1 - (roomPoint.y - picture.y) / picture.height;
  return visual->Shown().AlphaAt({flipped ? 1 - across : across, up}) >= threshold;
}

void PalaceItemView::OnLateFrame() {
  if (selected) {
    highlightPulse += 4 * Clock::UnscaledDeltaTime();
    highlight->SetColor(highlight->color.WithAlpha(0.45f + 0.3f * std::sin(highlightPulse)));
  }
  if (auto& frames = Definition->flipbookFrames; !frames.empty()) {
    framesShown += Clock::DeltaTime() * Definition->flipbookFps;
    visual->SetPicture(frames[static_cast<size_t>(framesShown) % frames.size()]);
  }
  for (auto& image : {shadow, highlight}) image->SetPicture(visual->Shown());
}

}  // namespace palace
