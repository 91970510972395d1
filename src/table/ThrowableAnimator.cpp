#include "table/ThrowableAnimator.h"

#include "platform/motion/Tween.h"
#include "table/DoviAudioManager.h"

namespace table {
namespace {

constexpr float kSize = 170;
constexpr float kMarkSeconds = 1;  // what is left stays so long

}  // namespace

float ThrowableAnimator::GetResponsiveArcHeight() const {
  Vec2 canvas = throwableParent->RectSize();
  return baseArcHeight *
         (scaleByHeight ? canvas.y / referenceResolution.y : canvas.x / referenceResolution.x);
}

void ThrowableAnimator::PlayThrowAnimation(int senderSeat, int targetSeat, const ThrowableItem& item,
                                           Callback<> onHit) {
  auto anchor = [&](int seat) -> Node* {
    return seat >= 0 && seat < static_cast<int>(profileAnchors.size())
               ? profileAnchors[static_cast<size_t>(seat)].Get()
               : nullptr;
  };
  Node *sender = anchor(senderSeat), *target = anchor(targetSeat);
  if (!sender || !target) return;

  Node& thing = throwableParent->AddChild("Thrown").SetSize({kSize, kSize});
  Image& picture = thing.Add<Image>([&](Image& image) {
    image.SetPicture(item.Icon());
    image.takesTouches = false;
  });
  Vec2 start = sender->WorldPosition(), end = target->WorldPosition();
  thing.SetScale(0);
  thing.SetWorldPosition(start);
  thing.SetActive(true);

  Vec2 quarter = (end - start) * 0.25f, rise{0, GetResponsiveArcHeight()};
  Tween(thing).Scale(1, 0.15f).Ease(Ease::OutBack);
  // The control points cross, so that it swings out and hangs for a moment.
  Tween(thing)
      .Along({start, end - quarter + rise, start + quarter + rise, end}, flightDuration)
      .Ease(Ease::InOutQuad)
      .Then([this, &picture, target = Ref<Node>(target), item, onHit] {
        HitTarget(picture, *target, item, onHit);
      });
  Tween(thing).Turn(360 * tumbleRotations * (start.x < end.x ? -1.f : 1.f), flightDuration).Unscaled();
}

void ThrowableAnimator::HitTarget(Image& picture, Node& target, const ThrowableItem& item,
                                  const Callback<>& onHit) {
  Node& thing = picture.node;
  if (auto* audio = DoviAudioManager::Instance.Get())
    item.isFriendly ? audio->PlayGift() : audio->PlayThrowHit();
  CancelTweens(thing);
  thing.SetTurn(0).SetScale(1.5f);
  picture.SetPicture(item.Hit());
  Tween(thing).Scale(1.3f, 0.2f).Ease(Ease::OutBack);
  Tween(target).Shake(15, 0.3f);
  Tween(thing).Delay(kMarkSeconds).Fade(0, 0.3f).Ease(Ease::OutQuad).Then([&thing, onHit] {
    thing.Destroy();
    onHit();
  });
}

}  // namespace table
