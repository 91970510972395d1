#include "shell/menu/GameTables.h"

#include "shell/menu/GameTablesLayout.h"
#include "shell/tutorials/ModeTutorialPanel.h"
#include "ui_kit/AutoPanelAnimator.h"

namespace shell {

using match::TableConfigManager::LoadedModes;

void TableUIItem::UpdateTableData() {
  auto& tables = LoadedModes();
  if (tableIndex >= static_cast<int>(tables.size())) return;
  const match::GameModeConfig& config = tables[static_cast<size_t>(tableIndex)];
  titleText->SetText(config.titleFa);
  handsCountText->SetText(std::to_string(config.handsPerRound));
  trophyText->SetText(std::to_string(config.winTrophy));
  xpText->SetText(std::to_string(config.xpReward));
  rewardText->SetText(std::to_string(config.rewardAmount));
  entryCostText->SetText(std::to_string(config.entryCost));
  playButton->SetTap(Bind(this, [this, config] { OnPlayClicked(config); }));
  infoButton->node.SetActive(ModeTutorialPanel::Instance && ModeTutorialData::Exists(config.modeName));
  infoButton->SetTap(Bind(this, [mode = config.modeName] {
    if (auto& tutorial = ModeTutorialPanel::Instance) tutorial->Open(ModeTutorialData::Of(mode));
  }));
}

void TableUIItem::OnPlayClicked(const match::GameModeConfig& config) {
  if (matchManager) matchManager->StartMatchmaking(config);
}

void GameTablesPage::OnCreate() {
  Listen(match::TableConfigManager::OnTablesLoaded(), [this] { Show(); });
}

void GameTablesPage::OnEnable() {
  Show();
  waiting->SetActive(shown.empty());
  nothingText->node.SetActive(false);
  match::TableConfigManager::FetchTablesConfig(Bind(this, [this](bool) { Show(); }));
}

void GameTablesPage::Show() {
  auto& tables = LoadedModes();
  waiting->SetActive(false);
  nothingText->node.SetActive(tables.empty());
  if (!IsActiveAndEnabled() || shown == tables) return;
  shown = tables;
  if (cards) {
    cards->Destroy();
    HoldTouches(node, kRowGone);  // another table, or price, may stand under the finger
  }
  cards = BuildTableCards(*content, tables);
  cards->SetActive(true);
}

}  // namespace shell
