// The flight of a thrown thing, from one player's face to another's.
#pragma once

#include <array>

#include "platform/ui/Image.h"
#include "table/ThrowableDatabase.h"

namespace table {

class ThrowableAnimator : public Component {
 public:
  Ref<Node> throwableParent;                // over everything that it flies past
  std::array<Ref<Node>, 4> profileAnchors;  // by place; nothing else moves them
  float flightDuration = 0.6f;
  float baseArcHeight = 300;
  float tumbleRotations = 2;
  Vec2 referenceResolution{1920, 1080};
  bool scaleByHeight = true;

  // `onHit` is called once what is left of it is gone.
  void PlayThrowAnimation(int senderSeat, int targetSeat, const ThrowableItem& item, Callback<> onHit = {});
  float GetResponsiveArcHeight() const;

 private:
  void HitTarget(Image& thing, Node& target, const ThrowableItem& item, const Callback<>& onHit);
};

}  // namespace table
