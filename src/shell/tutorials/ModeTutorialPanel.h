// How a mode is played, in slides, and the way into its playable tutorial.
#pragma once

#include "platform/input/Pointer.h"
#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"
#include "shell/tutorials/ModeTutorialData.h"
#include "table/TableWarmUp.h"

namespace shell {

class ModeTutorialPanel : public Component {
 public:
  static inline Ref<ModeTutorialPanel> Instance;

  // --- Set by the layout
  Ref<Node> popup;
  Ref<Label> titleText, slideText;
  Ref<Image> slideImage;
  Ref<Node> slideGroup;  // fades when the page turns
  Ref<Node> dotsParent;
  Template<Button> dotTemplate;
  Ref<Button> nextButton, previousButton, tutorialGameButton;
  Ref<table::TableWarmUp> tableWarmUp;  // loads the table's pictures while the slides are read
  Color activeDotColor{1, 1, 1}, inactiveDotColor{1, 1, 1, 0.3f};
  float activeDotScale = 1.35f;
  float swipeThreshold = 80;
  std::string tutorialGameText = "بازی آموزشی", comingSoonText = "به‌زودی";  // on the button

  void Open(ModeTutorialData tutorial);  // does nothing without slides
  void Close();
  void Next() { Show(currentSlide + 1, true); }
  void Previous() { Show(currentSlide - 1, true); }
  bool IsOpen() const { return popup->IsActive(); }
  // After a drag of this length to the right (negative: to the left).
  void Swipe(float distance);

  void OnCreate() override;
  void OnFrame() override;

 private:
  void StartGame();
  void Show(int slide, bool animate);
  void ShowDots();

  ModeTutorialData data;
  int currentSlide = 0;
  std::vector<Ref<Button>> dots;
};

// Passes drags on the slide to the panel.
class SlideSwipe : public Component, public DragHandler {
 public:
  Ref<ModeTutorialPanel> panel;
  void OnDrag(Pointer&) override {}
  void OnEndDrag(Pointer& pointer) override {
    if (!pointer.isCancelled) panel->Swipe(pointer.position.x - pointer.pressPosition.x);
  }
};

void ModeTutorialLayout(Node& screen);

}  // namespace shell
