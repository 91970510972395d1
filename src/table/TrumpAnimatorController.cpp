#include "table/TrumpAnimatorController.h"

#include "platform/motion/Tween.h"

namespace table {

void TrumpAnimatorController::OnStart() {
  if (testButton) Listen(testButton->onTap, [this] { TestAnimationDirectly(); });
}

void TrumpAnimatorController::TestAnimationDirectly() {
  if (Picture picture = testTrumpSprite ? testTrumpSprite : trumpImage->Shown()) PlayTrumpAnimation(picture);
}

Node& TrumpAnimatorController::Reset(const Picture& trumpSprite) {
  Node& medallion = trumpImage->node;
  CancelTweens(medallion);
  trumpImage->SetPicture(trumpSprite);
  medallion.SetActive(true);
  return medallion.SetTurn(0).SetTurnY(0).SetScale(1).SetPosition({0, 0});
}

void TrumpAnimatorController::ShowTrump(const Picture& trumpSprite) { Reset(trumpSprite); }

void TrumpAnimatorController::Hide() {
  CancelTweens(trumpImage->node);
  trumpImage->node.SetActive(false);
}

void TrumpAnimatorController::PlayTrumpAnimation(const Picture& trumpSprite, bool inPlace) {
  Node& medallion = Reset(trumpSprite);
  if (!inPlace) medallion.SetWorldPosition(startPoint->WorldPosition());
  float d = animationDuration, large = inPlace ? 1.7f : startScaleMultiplier;
  auto settle = [&](float seconds, Ease ease, float delay = 0) {
    Tween(medallion).Move({0, 0}, seconds).Ease(ease).Delay(delay);
    Tween(medallion).Scale(1, seconds).Ease(ease).Delay(delay);
  };
  switch (currentStyle) {
    case TrumpAnimationStyle::CardFlip3D:
      medallion.SetScale(large).SetTurnY(90);
      settle(d, Ease::InOutCubic);
      Tween(medallion).TurnY(540, d).Ease(Ease::InOutCubic).Then([&medallion] { medallion.SetTurnY(0); });
      break;
    case TrumpAnimationStyle::LuxuriousPop:
      medallion.SetScale(0);
      Tween(medallion).Scale(large, 0.3f).Ease(Ease::OutBack);
      settle(0.4f, Ease::InOutQuint, 0.5f);
      break;
    case TrumpAnimationStyle::SnapIntoPlace:
      medallion.SetScale(large);
      settle(0.7f * d, Ease::OutBack);
      break;
    case TrumpAnimationStyle::SmoothSlide:
      medallion.SetScale(large);
      settle(std::max(d - 0.3f, 0.1f), Ease::OutQuint, 0.3f);
      break;
    case TrumpAnimationStyle::TornadoSpin:
      medallion.SetScale(large).SetTurn(-720);
      settle(d, Ease::InOutCubic);
      Tween(medallion).Turn(0, d).Ease(Ease::InOutCubic);
      break;
  }
}

}  // namespace table
