#include "card_core/rules/DoviMatchConfig.h"

#include <utility>

#include "card_core/rules/CoupRules.h"
#include "card_core/rules/ShelemRules.h"
#include "card_core/rules/TarneebRules.h"
#include "card_core/rules/ThunderRules.h"
#include "card_core/rules/TreasureRules.h"
#include "card_core/rules/UpsideRules.h"
#include "card_core/zodar/ZodarGame.h"

namespace card_core {

DoviMatchConfig& DoviMatchConfig::I() {
  static DoviMatchConfig instance;
  return instance;
}

void DoviMatchConfig::ApplyRules(std::string_view modeName, int winsNeeded, bool persist) {
  if (winsNeeded <= 0) return;
  WinsNeeded = winsNeeded;
  if (!persist || !Preferences) return;
  if (!modeName.empty()) Preferences->SetString(ActiveModePrefKey, std::string(modeName));
  Preferences->SetInt(ActiveWinsNeededPrefKey, winsNeeded);
  Preferences->Save();
}

std::optional<int> DoviMatchConfig::TryGetWinsNeededForMode(std::string_view modeName) {
  static constexpr std::pair<std::string_view, int> kWinsByMode[] = {
      {"Table_1", 1},
      {"Table_1_v2", 1},
      {"Table_2", 3},
      {"Table_2_v2", 3},
      {"Table_3", 5},
      {"Table_4", 7},
      {CoupRules::ModeName, CoupRules::MatchWinsNeeded},
      {UpsideRules::ModeName, UpsideRules::DefaultMatchWinsNeeded},
      {TreasureRules::ModeName, TreasureRules::DefaultMatchWinsNeeded},
      {ThunderRules::ModeName, ThunderRules::DefaultMatchWinsNeeded},
      {ZodarGame::ModeName, 1},
      {ShelemRules::ModeName, ShelemRules::MatchTargetScore},
      {TarneebRules::ModeName, TarneebRules::MatchTargetScore},
  };
  for (const auto& [name, wins] : kWinsByMode)
    if (name == modeName) return wins;
  return std::nullopt;
}

}  // namespace card_core
