#include "shell/menu/SettingsPopup.h"

#include "platform/device/Preferences.h"
#include "shell/menu/AnnouncementUI.h"
#include "ui_kit/AutoPanelAnimator.h"
#include "ui_kit/UIAudioManager.h"

namespace shell {

void SettingsPopup::OnStart() {
  panel->SetActive(false);
  supportPanel->SetActive(false);
  isMusicOn = Preferences::GetInt("MusicSetting", 1) == 1;
  isSfxOn = Preferences::GetInt("SFXSetting", 1) == 1;
  musicSwitch->SetOn(isMusicOn, false);
  sfxSwitch->SetOn(isSfxOn, false);
  if (UIAudioManager::Instance) UIAudioManager::Instance->ApplySettings(isSfxOn, isMusicOn);

  Listen(openButton->onTap, [this] { AutoPanelAnimator::OpenPopup(panel); });
  Listen(closeButton->onTap, [this] { ClosePanelWithAnimation(panel); });
  // One of both at a time.
  Listen(openSupportButton->onTap, [this] {
    ClosePanelWithAnimation(panel);
    AutoPanelAnimator::OpenPopup(supportPanel);
  });
  Listen(closeSupportButton->onTap, [this] {
    ClosePanelWithAnimation(supportPanel);
    AutoPanelAnimator::OpenPopup(panel);
  });
  Listen(newsButton->onTap, [this] {
    ClosePanelWithAnimation(panel);
    if (auto& news = NewsPanelUI::Instance) news->Open();
  });
  Listen(musicSwitch->onChange, [this](bool) { ToggleMusic(); });
  Listen(sfxSwitch->onChange, [this](bool) { ToggleSFX(); });

  if (Preferences::GetInt("HasCompletedFirstGame") == 1) {
    Preferences::SetInt("HasCompletedFirstGame", 0);
    Preferences::Save();
  }
}

void SettingsPopup::ToggleMusic() {
  isMusicOn = !isMusicOn;
  Changed("MusicSetting", isMusicOn);
}

void SettingsPopup::ToggleSFX() {
  isSfxOn = !isSfxOn;
  Changed("SFXSetting", isSfxOn);
}

void SettingsPopup::Changed(const char* key, bool on) {
  Preferences::SetInt(key, on);
  Preferences::Save();
  musicSwitch->SetOn(isMusicOn, false);
  sfxSwitch->SetOn(isSfxOn, false);
  if (UIAudioManager::Instance) UIAudioManager::Instance->ApplySettings(isSfxOn, isMusicOn);
}

void SettingsPopup::ClosePanelWithAnimation(Node* targetPanel) { AutoPanelAnimator::ClosePopup(targetPanel); }

}  // namespace shell
