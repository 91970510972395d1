// One piece of furniture as it is seen and moves.
#pragma once

#include "palace/PalaceConfig.h"
#include "platform/motion/Ease.h"
#include "platform/ui/Image.h"

namespace palace {

// Its node stands where the picture's foot is. Within it, Juice scales and raises the piece, Shaker shakes it
// and Flip mirrors it, so that all of them may run at once.
class PalaceItemView : public Component {
 public:
  const PalaceItemDefinition* Definition = nullptr;
  const PalaceConfig* config = nullptr;
  Ref<Node> juice, shaker, flipNode;
  Ref<Image> visual, shadow, highlight;

  static PalaceItemView& Create(Node& parent, const PalaceItemDefinition& def, const std::string& uid,
                                const PalaceConfig& config);

  // Each begins from wherever the piece is, in place of what it did before.
  void MoveTo(Vec2 target, float seconds, Ease ease, std::function<void()> done = {});
  void StopMoving();
  void ApplyFlipInstant(bool flip);
  void AnimateFlip(bool flip);
  void PressAnticipate();  // sinks a little while the finger holds it
  void PressRelease();
  void Lift();
  void Land();    // with its weight, after a glide
  void Settle();  // without
  void Pulse();
  void Shake();
  void SetSelected(bool on);

  // Whether there is something to see of it there: what shows through lets the finger through.
  bool HitTest(const RoomRect& picture, Vec2 roomPoint, float threshold) const;

  void OnLateFrame() override;

 private:
  void TweenJuice(float scale, float height, float seconds, Ease ease, std::function<void()> done = {});
  void TweenShadow(Vec2 offset, Color color);

  bool isLanding = false;  // on a glide whose end settles it
  bool flipped = false, selected = false;
  float highlightPulse = 0;
  double framesShown = 0;  // of those that make it move; copies of one piece begin apart
};

// A picture that takes no touches and fills its node.
Image& NewImage(Node& node, Picture picture, Color color = {});

}  // namespace palace
