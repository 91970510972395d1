#include "shell/tutorials/ModeTutorialPanel.h"

#include "platform/motion/Tween.h"
#include "shell/tutorials/ModeTutorialLaunch.h"
#include "ui_kit/AutoPanelAnimator.h"
#include "ui_kit/Goods.h"
#include "ui_kit/UIAudioManager.h"

namespace shell {

void ModeTutorialPanel::OnCreate() {
  Instance = *this;
  Listen(nextButton->onTap, [this] { Next(); });
  Listen(previousButton->onTap, [this] { Previous(); });
  Listen(tutorialGameButton->onTap, [this] { StartGame(); });
}

void ModeTutorialPanel::OnFrame() {
  tableWarmUp->node.SetActive(popup->IsVisible() && !tableWarmUp->lesson.empty());
}

void ModeTutorialPanel::Open(ModeTutorialData tutorial) {
  if (tutorial.slides.empty()) return;
  data = std::move(tutorial);
  tableWarmUp->lesson = ModeTutorialLaunch::HasTutorial(data.modeName) ? data.modeName : "";
  titleText->SetText(data.titleFa);
  TextOf(*tutorialGameButton).SetText(tutorialGameText);
  ShowDots();
  Show(0, false);
  ui_kit::AutoPanelAnimator::OpenPopup(popup);
}

// A mode without a playable tutorial says so on the button for a moment.
void ModeTutorialPanel::StartGame() {
  if (ModeTutorialLaunch::HasTutorial(data.modeName)) return ModeTutorialLaunch::Start(data.modeName);
  Label& label = TextOf(*tutorialGameButton);
  label.SetText(comingSoonText);
  CancelTweens(label.node);
  Tween(label.node).Delay(1.5f).Then([this, &label] { label.SetText(tutorialGameText); });
}

void ModeTutorialPanel::Close() { ui_kit::AutoPanelAnimator::ClosePopup(popup); }

void ModeTutorialPanel::ShowDots() {
  for (auto& dot : std::exchange(dots, {})) dot->node.Destroy();
  dotsParent->SetActive(data.slides.size() > 1);
  for (int slide = 0; slide < static_cast<int>(data.slides.size()); ++slide) {
    Button& dot = dotTemplate(*dotsParent);
    dot.SetTap(Bind(this, [this, slide] { Show(slide, true); }));
    dot.node.SetActive(true);
    dots.emplace_back(dot);
  }
}

void ModeTutorialPanel::Show(int slide, bool animate) {
  auto count = static_cast<int>(data.slides.size());
  if (slide < 0 || slide >= count || (animate && slide == currentSlide)) return;
  currentSlide = slide;
  const ModeTutorialData::Slide& shown = data.slides[static_cast<size_t>(slide)];
  slideImage->SetPicture(shown.image);
  slideText->SetText(shown.text);
  for (int i = 0; i < count; ++i) {
    auto& dot = *dots[static_cast<size_t>(i)];
    bool isActive = i == slide;
    dot.target->color = isActive ? activeDotColor : inactiveDotColor;
    dot.target->node.SetScale(isActive ? activeDotScale : 1);
    dot.node.MarkChanged();
  }
  nextButton->SetInteractable(slide + 1 < count);
  previousButton->SetInteractable(slide > 0);

  auto& fading = slideGroup->GetOrAdd<FadeGroup>();
  CancelTweens(*slideGroup);
  fading.SetAlpha(animate ? 0 : 1);
  if (!animate) return;
  Tween(*slideGroup).Fade(1, 0.2f).Ease(Ease::OutCubic);
  if (auto& audio = ui_kit::UIAudioManager::Instance) audio->PlaySound("Swipe");
}

void ModeTutorialPanel::Swipe(float distance) {
  if (distance >= swipeThreshold) Next();
  if (distance <= -swipeThreshold) Previous();
}

}  // namespace shell
