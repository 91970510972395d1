#include "economy/ComingSoonController.h"

#include <fmt/format.h>

#include "economy/ProgressManager.h"
#include "ui_kit/Popups.h"

namespace economy {
namespace {

constexpr char kHigherLevel[] = "نیازمند سطح بیشتر", kSoon[] = "به‌زودی ...";

bool HasReached(int level) { return ProgressManager::CurrentLevel() >= level; }

}  // namespace

void ComingSoonController::CheckFeatureAccess(int requiredLevel) {
  if (HasReached(requiredLevel))
    ShowMessage(kSoon,
                "این بخش به‌زودی در آپدیت‌های بعدی فعال خواهد شد!");
  else
    ShowMessage(kHigherLevel,
                fmt::format("این بخش در سطح {} باز می‌شود.", requiredLevel));
}

bool ComingSoonController::CanAccess(int requiredLevel) {
  if (HasReached(requiredLevel)) return true;
  ShowMessage(kHigherLevel, fmt::format("برای اهدای سکه باید به سطح {} برسید.", requiredLevel));
  return false;
}

void ComingSoonController::ShowComingSoon() { ShowMessage(kSoon, "این بخش به‌زودی اضافه خواهد شد!"); }

void ComingSoonController::ShowMessage(std::string_view title, std::string_view body) {
  comingSoonPanel->Get<AutoPanelAnimator>()->animType = preferredAnimation;
  dynamicTitleText->SetText(title);
  dynamicStatusText->SetText(body);
  AutoPanelAnimator::OpenPopup(comingSoonPanel);
}

ComingSoonController& ComingSoonLayout(Node& screen) {
  Node& panel = MakePopup(screen, "ComingSoonPanel", {.title = kSoon, .crown = "Icons/Lock"});
  Label& status = PopupText(panel, "", "Status");
  Closable(panel);
  return screen.Add<ComingSoonController>([&](ComingSoonController& gate) {
    gate.comingSoonPanel = panel;
    gate.dynamicTitleText = panel.Need("Title").Get<Label>();
    gate.dynamicStatusText = status;
  });
}

}  // namespace economy
