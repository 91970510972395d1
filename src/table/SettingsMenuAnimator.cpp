#include "table/SettingsMenuAnimator.h"

#include "platform/device/Preferences.h"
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

void SettingsMenuAnimator::ToggleMusic() {
  isMusicMuted = !isMusicMuted;
  Apply();
  Preferences::SetInt(GameMusicPref, isMusicMuted);
  Preferences::Save();
  ShowButtons();
}

void SettingsMenuAnimator::ToggleSFX() {
  isSfxMuted = !isSfxMuted;
  Apply();
  Preferences::SetInt(GameSFXPref, isSfxMuted);
  Preferences::Save();
  ShowButtons();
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
