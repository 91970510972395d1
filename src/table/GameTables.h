// A table on the menu's page of tables.
#pragma once

#include "match/TableConfig.h"
#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"
#include "shell/menu/MatchmakingManager.h"

namespace table {

class TableUIItem : public Component {
 public:
  int tableIndex = 0;  // its place in the server's list
  Ref<shell::MatchmakingManager> matchManager;
  Ref<Label> titleText, handsCountText, trophyText, xpText, rewardText, entryCostText;
  Ref<Button> playButton, infoButton;
  Ref<Node> tutorialPanel;
  std::string tutorialData;

  void UpdateTableData();
  void OnPlayClicked(const match::GameModeConfig&) {}
  void OnInfoClicked() {}

  void OnEnable() override { UpdateTableData(); }
};

void GameTablesLayout(Node& place);  // the page that slides in over the menu's home

}  // namespace table
