// The announcement that greets players once a run.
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
  static inline bool IsLoadingPanel = false;

  bool IsPanelVisible() const { return newsPanel && newsPanel->IsVisible(); }
  void ClosePanel() { AutoPanelAnimator::ClosePopup(newsPanel); }
};

AnnouncementUI& AnnouncementLayout(Node& screen);

}  // namespace shell
