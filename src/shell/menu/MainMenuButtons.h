// The home page's buttons, which slide one of three sub-panels over its main panel and back.
#pragma once

#include "platform/ui/Controls.h"

namespace shell {

class MainMenuButtons : public Component {
 public:
  Ref<Node> mainMenuPanel, gameTablesPanel, dorhamiPanel, privateTablePanel;
  Ref<Button> playButton, dorhamiButton, privateTableButton;
  std::vector<Ref<Button>> backButtons;
  float slideDuration = 0.3f;

  void OnPlayClicked() { Open(gameTablesPanel); }
  void OnDorhamiClicked() { Open(dorhamiPanel); }
  void OnPrivateTableClicked() { Open(privateTablePanel); }
  void OnBackClicked();
  void CloseAllSubPanels();  // at once, without a sound
  bool IsSubPanelOpen() const;

  void OnStart() override;
  void OnResize() override;

 private:
  std::array<Ref<Node>, 3> SubPanels() const { return {gameTablesPanel, dorhamiPanel, privateTablePanel}; }
  void Open(Node* panel);
  float ScreenWidth() const { return node.RectSize().x; }
};

}  // namespace shell
