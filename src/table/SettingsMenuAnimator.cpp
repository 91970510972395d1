#include "table/SettingsMenuAnimator.h"

#include "platform/device/Preferences.h"
#include "platform/input/Input.h"
#include "ui_kit/AutoPanelAnimator.h"

namespace table {

void SettingsMenuAnimator::OnStart() {
  isMusicMuted = Preferences::GetInt(GameMusicPref) == 1;
  isSfxMuted = Preferences::GetInt(GameSFXPref) == 1;
  Apply();
  Listen(settingsButton->onTap, [this] { OpenSettingsPanel(); });
  for (auto& button : {musicOnButton, musicOffButton}) Listen(button->onTap, [this] { ToggleMusic(); });
  for (auto& button : {sfxOnButton, sfxOffButton}) Listen(button->onTap, [this] { ToggleSFX(); });
  Listen(giveUpButton->onTap, [this] { CloseSettingsPanel(); });  // others do the giving up
  ShowButtons();
  settingsPanel->SetActive(false);
}

void SettingsMenuAnimator::OpenSettingsPanel() { AutoPanelAnimator::OpenPopup(settingsPanel); }
void SettingsMenuAnimator::CloseSettingsPanel() { AutoPanelAnimator::ClosePopup(settingsPanel); }

void SettingsMenuAnimator::ToggleMusic() { Toggle(isMusicMuted, GameMusicPref); }
void SettingsMenuAnimator::ToggleSFX() { Toggle(isSfxMuted, GameSFXPref); }

void SettingsMenuAnimator::Toggle(bool& isMuted, const char* preference) {
  isMuted = !isMuted;
  Apply();
  Preferences::SetInt(preference, isMuted);
  Preferences::Save();
  ShowButtons();
  Input::WelcomeNextTap(*settingsPanel);  // the button that leads back has come
}

void SettingsMenuAnimator::Apply() {
  auto& audio = ITableAudio::Instance;
  if (!audio) return;
  if (audio->IsMusicMuted() != isMusicMuted) audio->ToggleMusic();
  if (audio->IsSFXMuted() != isSfxMuted) audio->ToggleSFX();
}

void SettingsMenuAnimator::ShowButtons() {
  musicOnButton->node.SetActive(!isMusicMuted);
  musicOffButton->node.SetActive(isMusicMuted);
  sfxOnButton->node.SetActive(!isSfxMuted);
  sfxOffButton->node.SetActive(isSfxMuted);
}

}  // namespace table
