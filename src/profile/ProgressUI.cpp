#include "profile/ProgressUI.h"

#include <fmt/format.h>

#include "economy/ProgressManager.h"

namespace profile {

using namespace economy::ProgressManager;

void ProgressUI::OnCreate() {
  xp->show = [this](int total) { RenderXp(total); };
  xp->rolls = false;  // only what a match has brought is counted up
  Listen(OnXpChanged(), [this](int32_t total) { xp->Set(total); });
  Listen(OnTrophyChanged(), [this](int32_t count) { trophies->Set(count); });
}

void ProgressUI::OnEnable() {
  Init();
  xp->Set(XP());
  trophies->Set(Trophy());
  Refresh();
}

void ProgressUI::RenderXp(int32_t totalXP) {
  int32_t level = GetLevelFromTotalXP(totalXP);
  int32_t start = GetTotalXpRequiredForLevel(level), next = GetTotalXpRequiredForLevel(level + 1);
  levelText->SetText(std::to_string(level));
  xpText->SetText(fmt::format("{} / {}", totalXP - start, next - start));
  xpSlider->maximum = static_cast<float>(next - start);
  xpSlider->SetValue(static_cast<float>(totalXP - start));
}

}  // namespace profile
