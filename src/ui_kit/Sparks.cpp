#include "ui_kit/Sparks.h"

#include "platform/draw/Graphic.h"
#include "platform/motion/Tween.h"
#include "ui_kit/CurrencyVFXManager.h"
#include "ui_kit/Goods.h"
#include "ui_kit/UIAudioManager.h"

namespace ui_kit {
namespace {

// Flies off in a bow, turning, and is gone.
void ThrowSpark(Node& stage, const Picture& picture, Vec2 from, Vec2 speed, float size, float delay) {
  constexpr float kSeconds = 1.1f, kFall = 1700;
  Node& spark = Icon(stage, picture, {size, size}, "Spark").node;
  spark.SetPosition(from);
  auto& fade = spark.GetOrAdd<FadeGroup>();
  fade.SetAlpha(0);
  spark.SetActive(true);
  Tween(spark)
      .Number(0, kSeconds, kSeconds,
              [&spark, &fade, from, speed](float t) {
                spark.SetPosition(from + Vec2{speed.x * t, speed.y * t - kFall / 2 * t * t});
                spark.SetTurn(speed.x * t / 3);
                fade.SetAlpha(std::min(1.f, 3 * (1 - t / kSeconds)));
              })
      .Delay(delay)
      .Unscaled()
      .Then([&spark] { spark.Destroy(); });
}

}  // namespace

void ThrowSparks(Node& stage, const Picture& picture, Vec2 from, int count, float speed, float size,
                 float delay, bool onlyUp) {
  for (int i = 0; i < count; ++i) {
    auto number = static_cast<float>(i);
    float part = static_cast<float>(i % 4) / 4;  // of the difference between the slowest and the fastest
    // The golden angle spreads any number of them evenly.
    Vec2 way = Affine::Turn(137.5f * number).Apply({speed * (0.45f + 0.55f * part), 0});
    if (onlyUp) way = {way.x * 0.7f, std::abs(way.y) + speed * 0.3f};
    ThrowSpark(stage, picture, from, way + Vec2{0, speed * 0.45f}, size * (1.2f - 0.6f * part), delay);
  }
}

void Celebrate(Node& node) {
  if (!CurrencyVFXManager::Instance || !node.IsVisible()) return;  // the player may have gone elsewhere
  Node& sky = CurrencyVFXManager::Instance->node;
  Vec2 middle = sky.WorldToLocal(MiddleOf(node));
  Node& light = Halo(sky, Rgb(0xFFF0CC, 0.7f), 1600).node;  // as large as a backdrop's: it is drawn already
  light.Add<FadeGroup>();
  light.SetPosition(middle).SetScale(0.35f).SetActive(true);
  Tween(light).Scale(0.85f, 0.6f).Ease(Ease::OutCubic);
  Tween(light).Fade(0, 0.6f).Then([&light] { light.Destroy(); });
  ThrowSparks(sky, Picture::Load("Pictures/Rewards/Sparkle"), middle, 20, 1000, 84);
  if (!IsTweening(node)) {
    float leap = 1 + 40 / std::max(node.RectSize().x, 40.f);  // as far for large ones as for small ones
    Tween(node).Scale(leap * node.Scale().x, 0.12f).Ease(Ease::OutQuad).ThereAndBack(1);
  }
  if (auto& audio = UIAudioManager::Instance) audio->PlaySound("XPBurst");
}

}  // namespace ui_kit
