// The menu's page of tables.
#pragma once

#include "match/TableConfig.h"
#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"
#include "shell/menu/MatchmakingManager.h"

namespace shell {

// A table's card.
class TableUIItem : public Component {
 public:
  int tableIndex = 0;  // its place in the server's list
  Ref<MatchmakingManager> matchManager;
  Ref<Label> titleText, handsCountText, trophyText, xpText, rewardText, entryCostText;
  Ref<Button> playButton, infoButton;

  void UpdateTableData();
  void OnPlayClicked(const match::GameModeConfig& config);

  void OnEnable() override { UpdateTableData(); }
};

// A card for each table of the server's list, rebuilt when the list changes.
class GameTablesPage : public Component {
 public:
  Ref<Node> content, waiting;
  Ref<Label> nothingText;

  void OnCreate() override;
  void OnEnable() override;

 private:
  void Show();
  std::vector<match::GameModeConfig> shown;
  Ref<Node> cards;
};

void GameTablesLayout(Node& place);

// The picture of a mode, on every screen that names it.
const char* PictureOfMode(std::string_view modeName);

}  // namespace shell
