// Shows which suit has become trump: large in the middle of the table, then in its place for the round.
#pragma once

#include "platform/ui/Controls.h"
#include "platform/ui/Image.h"

namespace table {

class TrumpAnimatorController : public Component {
 public:
  enum class TrumpAnimationStyle { CardFlip3D, LuxuriousPop, SnapIntoPlace, SmoothSlide, TornadoSpin };

  TrumpAnimationStyle currentStyle = TrumpAnimationStyle::LuxuriousPop;
  Ref<Image> trumpImage;  // stands in its place for the round
  Ref<Node> startPoint;
  float animationDuration = 1;
  float startScaleMultiplier = 2.5f;
  Ref<Button> testButton;  // for whoever tunes the above
  Picture testTrumpSprite;

  // In its place for the round it hides no card.
  void PlayTrumpAnimation(const Picture& trumpSprite, bool inPlace = false);
  void ShowTrump(const Picture& trumpSprite);  // at once
  void Hide();
  void TestAnimationDirectly();  // with the test picture, or what is shown last

  void OnStart() override;

 private:
  Node& Reset(const Picture& trumpSprite);
};

}  // namespace table
