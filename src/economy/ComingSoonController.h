// A popup for features that need a higher level or don't exist yet.
#pragma once

#include "platform/ui/Label.h"
#include "ui_kit/AutoPanelAnimator.h"

namespace economy {

class ComingSoonController : public Component {
 public:
  static inline Ref<ComingSoonController> Instance;

  Ref<Node> comingSoonPanel;
  Ref<Label> dynamicTitleText, dynamicStatusText;
  ui_kit::AutoPanelAnimator::AnimType preferredAnimation = ui_kit::AutoPanelAnimator::AnimType::PopBounce;

  void CheckFeatureAccess(int requiredLevel);  // for a feature that doesn't exist yet: always opens the popup
  bool CanAccess(int requiredLevel);           // for donations: opens the popup when the level is too low
  void ShowComingSoon();
  void ShowMessage(std::string_view title, std::string_view body);

  void OnCreate() override { Instance = *this; }
};

ComingSoonController& ComingSoonLayout(Node& screen);

}  // namespace economy
