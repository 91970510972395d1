// The sheet of the free competition, which slides up over the menu.
#pragma once

#include "platform/ui/Controls.h"
#include "profile/FreeCompetitionConfig.h"

namespace profile {

class FreeCompetitionPanel : public Component {
 public:
  static inline Ref<FreeCompetitionPanel> Instance;

  void OpenFromMenu();  // opens the sheet, or says why not
  void Open();
  void Close();

  int requiredLevel = 2;  // when the server names none
  Ref<Node> sheet, dimBackground;
  std::vector<Ref<Button>> closeButtons;
  float openDuration = 0.35f, closeDuration = 0.25f;

  void OnCreate() override;

 private:
  void HandleAccess(const FreeCompetitionConfig* config);

  Vec2 rest;  // the open sheet's position
  bool isClosing = false;
  bool isWaitingForConfig = false;
};

FreeCompetitionPanel& FreeCompetitionLayout(Node& screen);

}  // namespace profile
