#include "profile/FreeCompetitionPanel.h"

#include "economy/ComingSoonController.h"
#include "economy/ProgressManager.h"
#include "platform/draw/Graphic.h"
#include "platform/motion/Tween.h"
#include "platform/text/Utf.h"
#include "server_client/core/QuarnServer.h"
#include "ui_kit/PopupTurns.h"
#include "ui_kit/UIAudioManager.h"

namespace profile {
namespace {

std::string WithLevel(std::string text, int level) {
  constexpr std::string_view kPlace = "{level}";
  std::string number = std::to_string(level);
  for (size_t at = 0; (at = text.find(kPlace, at)) != std::string::npos; at += number.size())
    text.replace(at, kPlace.size(), number);
  return text;
}

void Sound(const char* name) {
  if (UIAudioManager::Instance) UIAudioManager::Instance->PlaySound(name);
}

}  // namespace

void FreeCompetitionPanel::OnCreate() {
  Instance = *this;
  rest = sheet->Position();
  for (auto& button : closeButtons) Listen(button->onTap, [this] { Close(); });
}

void FreeCompetitionPanel::OpenFromMenu() {
  if (isWaitingForConfig) return;
  if (auto& cached = FreeCompetitionConfig::Cached()) {
    HandleAccess(&*cached);
    return FreeCompetitionConfig::Fetch();  // for the next time
  }
  isWaitingForConfig = true;
  FreeCompetitionConfig::Fetch(Bind(this, [this](const FreeCompetitionConfig* config) {
    isWaitingForConfig = false;
    if (IsPlayerFree()) HandleAccess(config);  // else something else was opened meanwhile
  }));
}

void FreeCompetitionPanel::HandleAccess(const FreeCompetitionConfig* config) {
  int level = config && config->requiredLevel > 0 ? config->requiredLevel : requiredLevel;
  bool isOn = !config || config->isActive || config->IsAllowedUser(QuarnServer::UniqueId());
  if (isOn && economy::ProgressManager::CurrentLevel() >= level) return Open();
  auto& notice = economy::ComingSoonController::Instance;
  if (!notice) return;
  std::string title, message;
  if (config) title = isOn ? config->lockedTitle : config->disabledTitle;
  if (config) message = isOn ? config->lockedMessage : config->disabledMessage;
  if (!IsBlank(title) || !IsBlank(message))
    notice->ShowMessage(WithLevel(title, level), WithLevel(message, level));
  else if (isOn)
    notice->CheckFeatureAccess(level);
  else
    notice->ShowComingSoon();
}

void FreeCompetitionPanel::Open() {
  isClosing = false;
  sheet->SetActive(true);
  dimBackground->SetActive(true);
  CancelTweens(*sheet);
  CancelTweens(*dimBackground);
  sheet->SetPosition(rest - Vec2{0, sheet->RectSize().y});
  dimBackground->GetOrAdd<FadeGroup>().SetAlpha(0);
  Tween(*sheet).Move(rest, openDuration).Ease(Ease::OutCubic);
  Tween(*dimBackground).Fade(1, openDuration).Ease(Ease::OutCubic);
  Sound("PanelOpen");
}

void FreeCompetitionPanel::Close() {
  if (isClosing || !sheet->IsActive()) return;
  isClosing = true;
  CancelTweens(*sheet);
  CancelTweens(*dimBackground);
  Tween(*dimBackground).Fade(0, closeDuration).Ease(Ease::InCubic);
  Tween(*sheet).Move(rest - Vec2{0, sheet->RectSize().y}, closeDuration).Ease(Ease::InCubic).Then([this] {
    sheet->SetActive(false);
    dimBackground->SetActive(false);
    isClosing = false;
  });
  Sound("PanelClose");
}

}  // namespace profile
