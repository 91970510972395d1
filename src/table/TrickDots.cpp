#include "table/TrickDots.h"

#include "platform/motion/Tween.h"

namespace table {

Vec2 TrickDots::PlaceOfDot(int index, int count) const {
  // Counted from the right, as everything is read.
  float step = length / static_cast<float>(std::max(count, kSlots) - 1);
  return {length / 2 - step * static_cast<float>(index), 0};
}

void TrickDots::SetTricks(int count) {
  for (int i = 0; i < static_cast<int>(dots.size()); ++i) {
    Node& dot = *dots[static_cast<size_t>(i)];
    CancelTweens(dot);
    dot.SetPosition(PlaceOfDot(i, std::max(count, i + 1))).SetScale(1);
    dot.SetActive(i < count);
  }
}

Vec2 TrickDots::Expect(int count) {
  // From the newest back: the first one keeps its place.
  constexpr float kTrickIsSeen = 0.5f;
  float stagger = count > kSlots ? std::min(0.2f / static_cast<float>(count - 3), 0.05f) : 0;
  for (int i = count - 2; i > 0 && count > kSlots; --i) {
    Node& dot = *dots[static_cast<size_t>(i)];
    CancelTweens(dot);
    Tween(dot)
        .Move(PlaceOfDot(i, count), 0.2f)
        .Ease(Ease::InOutSine)
        .Delay(kTrickIsSeen + static_cast<float>(count - 2 - i) * stagger);
  }
  return node.LocalToWorld(PlaceOfDot(std::max(count - 1, 0), count));
}

void TrickDots::Pop(int count) {
  if (count < 1 || count > static_cast<int>(dots.size())) return;
  Node& dot = *dots[static_cast<size_t>(count - 1)];
  dot.SetActive(true);
  dot.SetScale(0);
  Tween(dot).Scale(1, 0.35f).Ease(Ease::OutBack, 1.5f);
}

}  // namespace table
