// The announcement, which opens by itself once in a run of the app, and the news behind a button.
#pragma once

#include "platform/ui/Label.h"
#include "ui_kit/AutoPanelAnimator.h"

namespace shell {

class AnnouncementUI : public Component {
 public:
  Ref<Node> newsPanel;
  Ref<Label> titleText, subtitleText, messageText;
  Ref<Image> bannerImage;
  Ref<Button> actionButton;
  Ref<Label> actionButtonText;

  bool IsPanelVisible() const { return newsPanel && newsPanel->IsVisible(); }
  void ClosePanel() { AutoPanelAnimator::ClosePopup(newsPanel); }

  void OnStart() override;

 private:
  Routine ShowOnce();
  bool Fill();
};

// What is new in this version.
class NewsPanelUI : public Component {
 public:
  static inline Ref<NewsPanelUI> Instance;
  Ref<Node> newsPanel;

  void Open() { AutoPanelAnimator::OpenPopup(newsPanel); }
  void Close() { AutoPanelAnimator::ClosePopup(newsPanel); }

  void OnCreate() override { Instance = *this; }
};

AnnouncementUI& AnnouncementLayout(Node& screen);
NewsPanelUI& NewsLayout(Node& screen);

}  // namespace shell
