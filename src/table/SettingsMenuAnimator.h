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

// Two switches for the table's sounds, kept apart from the menu's and the other way round (1 is muted), and
// giving up.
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
  void Apply();
  void ShowButtons();
  bool isMusicMuted = false;
  bool isSfxMuted = false;
};

}  // namespace table
