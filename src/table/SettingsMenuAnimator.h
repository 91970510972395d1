// The settings of the match table.
#pragma once

#include "match/Surroundings.h"
#include "platform/ui/Controls.h"

namespace table {

// The switches of the table's own sounds. The table's audio derives from it.
class ITableAudio {
 public:
  static inline match::Behind<ITableAudio> Instance;
  virtual bool IsMusicMuted() const = 0;
  virtual bool IsSFXMuted() const = 0;
  virtual void ToggleMusic() = 0;
  virtual void ToggleSFX() = 0;

 protected:
  ~ITableAudio() = default;
};

// The table's settings popup: music, effects and giving up. Both switches have preferences of their own, in
// which 1 means muted; in the menu's 1 means on.
class SettingsMenuAnimator : public Component {
 public:
  static constexpr char GameMusicPref[] = "GameScene_MusicMuted";
  static constexpr char GameSFXPref[] = "GameScene_SFXMuted";

  Ref<Node> settingsPanel;
  Ref<Button> settingsButton, musicOnButton, musicOffButton, sfxOnButton, sfxOffButton, giveUpButton;

  void OpenSettingsPanel();
  void CloseSettingsPanel();
  void ToggleMusic();
  void ToggleSFX();

  void OnStart() override;

 private:
  void Toggle(bool& isMuted, const char* preference);
  void Apply();
  void ShowButtons();
  bool isMusicMuted = false;
  bool isSfxMuted = false;
};

}  // namespace table
