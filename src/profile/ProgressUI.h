// The player's level, XP bar and trophies in the menu's header.
#pragma once

#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"
#include "ui_kit/RollingNumber.h"

namespace profile {

class ProgressUI : public Component {
 public:
  Ref<Label> levelText, xpText;
  Ref<ProgressBar> xpSlider;
  Ref<ui_kit::RollingNumber> xp;  // the total; each step redraws level, text and bar
  Ref<ui_kit::RollingNumber> trophies;

  void RenderXp(int32_t totalXP);

  void OnCreate() override;
  void OnEnable() override;
};

}  // namespace profile
