#include "shell/menu/MainMenuButtons.h"

#include "platform/motion/Tween.h"
#include "ui_kit/UIAudioManager.h"

namespace shell {
namespace {

void Click() {
  if (UIAudioManager::Instance) UIAudioManager::Instance->PlaySound("Click");
}

}  // namespace

void MainMenuButtons::OnStart() {
  CloseAllSubPanels();
  Listen(playButton->onTap, [this] { OnPlayClicked(); });
  Listen(dorhamiButton->onTap, [this] { OnDorhamiClicked(); });
  Listen(privateTableButton->onTap, [this] { OnPrivateTableClicked(); });
  for (auto& button : backButtons) Listen(button->onTap, [this] { OnBackClicked(); });
}

bool MainMenuButtons::IsSubPanelOpen() const {
  auto panels = SubPanels();
  return std::any_of(panels.begin(), panels.end(), [](auto& panel) { return panel && panel->IsActive(); });
}

// What is open stays open, at the new width.
void MainMenuButtons::OnResize() {
  bool open = IsSubPanelOpen();
  CancelTweens(*mainMenuPanel);
  mainMenuPanel->SetPosition({open ? -ScreenWidth() : 0, 0});
  for (auto& panel : SubPanels()) {
    CancelTweens(*panel);
    panel->SetPosition({panel->IsActive() ? 0 : ScreenWidth(), 0});
  }
}

void MainMenuButtons::Open(Node* panel) {
  // A slide that still runs from "back" would hide what is being opened.
  CancelTweens(*mainMenuPanel);
  for (auto& other : SubPanels()) {
    CancelTweens(*other);
    if (other != panel) other->SetActive(false);
  }
  panel->GetOrAdd<FadeGroup>().interactable = true;
  panel->SetActive(true);
  // Beside the main panel, wherever that is: a second tap, or one while "back" still runs, makes no jump.
  panel->SetPosition({mainMenuPanel->Position().x + ScreenWidth(), 0});
  Tween(*mainMenuPanel).Move({-ScreenWidth(), 0}, slideDuration).Ease(Ease::InOutQuad);
  Tween(*panel).Move({0, 0}, slideDuration).Ease(Ease::InOutQuad);
  Click();
}

void MainMenuButtons::OnBackClicked() {
  CancelTweens(*mainMenuPanel);
  Tween(*mainMenuPanel).Move({0, 0}, slideDuration).Ease(Ease::InOutQuad);
  for (auto& panel : SubPanels()) {
    if (!panel->IsActive()) continue;
    CancelTweens(*panel);
    panel->GetOrAdd<FadeGroup>().interactable = false;  // as it goes it does nothing any more
    Tween(*panel).Move({ScreenWidth(), 0}, slideDuration).Ease(Ease::InOutQuad).Then([panel] {
      panel->SetActive(false);
    });
  }
  Click();
}

void MainMenuButtons::CloseAllSubPanels() {
  CancelTweens(*mainMenuPanel);
  mainMenuPanel->SetPosition({0, 0});
  for (auto& panel : SubPanels()) {
    CancelTweens(*panel);
    panel->SetPosition({ScreenWidth(), 0});
    panel->SetActive(false);
  }
}

}  // namespace shell
