// Says that something needs a higher level, or will only come.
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

  void CheckFeatureAccess(int requiredLevel);  // of something that isn't there yet
  bool CanAccess(int requiredLevel);           // for giving coins away; says why not
  void ShowComingSoon();
  void ShowMessage(std::string_view title, std::string_view body);

  void OnCreate() override { Instance = *this; }
};

ComingSoonController& ComingSoonLayout(Node& screen);

}  // namespace economy
