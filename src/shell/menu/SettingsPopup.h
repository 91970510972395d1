// The menu's settings: music and sounds outside the match table, and support.
#pragma once

#include "platform/ui/Controls.h"

namespace shell {

class SettingsPopup : public Component {
 public:
  Ref<Node> panel, supportPanel;
  Ref<Button> openButton, closeButton, openSupportButton, closeSupportButton, newsButton;
  Ref<Switch> musicSwitch, sfxSwitch;

  void ToggleMusic();
  void ToggleSFX();
  static void ClosePanelWithAnimation(Node* targetPanel);

  void OnStart() override;

 private:
  void Changed(const char* key, bool on);
  bool isMusicOn = true;
  bool isSfxOn = true;
};

}  // namespace shell
