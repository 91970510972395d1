// Draws and animates one item in the palace's room.
#pragma once

#include "palace/PalaceConfig.h"
#include "platform/motion/Ease.h"
#include "platform/ui/Image.h"

namespace palace {

// Its node stands at the middle of the picture's lower edge. Below it, one node each scales and raises the
// item (Juice), shakes it (Shaker) and mirrors it (Flip), so that these animations can run at the same time.
class PalaceItemView : public Component {
 public:
  const PalaceItemDefinition* Definition = nullptr;
  const PalaceConfig* config = nullptr;
  Ref<Node> juice, shaker, flipNode;
  Ref<Image> visual, shadow, highlight;

  static PalaceItemView& Create(Node& parent, const PalaceItemDefinition& def, const std::string& uid,
                                const PalaceConfig& config);

  // Each starts from the item's present place and ends the animation before it.
  void MoveTo(Vec2 target, float seconds, Ease ease, std::function<void()> done = {});
  void StopMoving();
  void ApplyFlipInstant(bool flip);
  void AnimateFlip(bool flip);
  void PressAnticipate();  // sinks a little while the finger holds it
  void PressRelease();
  void Lift();
  void Land(std::function<void()> done = {});  // after a drag, with a bounce
  void Settle();                               // the same without the bounce
  void Pulse();
  void Shake();
  void SetSelected(bool on);

  // Whether the picture is opaque there: touches go through its transparent parts.
  bool HitTest(const RoomRect& picture, Vec2 roomPoint, float threshold) const;

  void OnLateFrame() override;

 private:
  void TweenJuice(float scale, float height, float seconds, Ease ease, std::function<void()> done = {});
  void TweenShadow(Vec2 offset, Color color);

  bool isLanding = false;  // gliding to its place after a drag
  bool flipped = false, selected = false;
  float highlightPulse = 0;
  double framesShown = 0;  // of the animation; copies of one item start at different frames
};

// A picture that takes no touches and fills its node.
Image& NewImage(Node& node, Picture picture, Color color = {});

}  // namespace palace
