#include "table/GameTables.h"

namespace table {

void TableUIItem::UpdateTableData() {
  auto& tables = match::TableConfigManager::LoadedModes();
  if (tableIndex >= static_cast<int>(tables.size())) return;
  const match::GameModeConfig& config = tables[static_cast<size_t>(tableIndex)];
  titleText->SetText(config.titleFa);
  handsCountText->SetText(std::to_string(config.handsPerRound));
  trophyText->SetText(std::to_string(config.winTrophy));
  xpText->SetText(std::to_string(config.xpReward));
  rewardText->SetText(std::to_string(config.rewardAmount));
  entryCostText->SetText(std::to_string(config.entryCost));
  playButton->SetTap(Bind(this, [this, config] { OnPlayClicked(config); }));
}

}  // namespace table
