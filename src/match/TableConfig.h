// The tables that the menu offers, and the one that is being played.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "framework/data/FlexData.h"
#include "platform/Json.h"
#include "platform/objects/Event.h"
#include "platform/objects/Global.h"

namespace match {

enum class CurrencyType : int32_t { Coin = 0, Cash = 1 };

// One table: a mode with its price, its rewards, its bots and its switches.
struct GameModeConfig {
  std::string tableBackgroundSprite;  // a packaged picture in place of the mode's; the server names none
  std::string titleFa;
  std::string modeName = "Table_1";
  int entryCost = 100;
  int rewardAmount = 250;
  CurrencyType entryType = CurrencyType::Coin;
  CurrencyType rewardType = CurrencyType::Coin;
  int handsPerRound = 3;  // that win the match
  int xpReward = 50;
  int winTrophy = 30;
  int loseTrophyPenalty = 10;
  int easyBotCount = 0;
  int mediumBotCount = 0;
  int hardBotCount = 0;
  int botSearchWorlds = 0;  // that a hard bot tries for a decision; 0 for no search

  bool coupOnCut = true;
  bool coupOnJack = true;
  bool upsideRevolution = true;
  bool upsideBlindHakem = true;
  bool upsideFlame = true;
  bool treasureStars = true;
  bool treasureBomb = true;
  bool treasureGolden = true;
  bool thunderTenCard = true;
  bool thunderSpeedRumble = true;
  bool zodarDevilCard = false;
  int zodarJokerCount = 2;
  int zodarHandSize = 5;
  int zodarChamberCount = 6;
  int zodarTurnSeconds = 20;

  // Keys match in any letter case; what is missing keeps its default. None where a value is of another kind.
  static std::optional<GameModeConfig> Parse(const JsonObject& json);
  // Writes what players declare of the table's mode, such as its switches.
  void DeclareSettings(const FlexData& input) const;
  bool operator==(const GameModeConfig&) const = default;
};

namespace TableConfigManager {

// The last list that the server gave, in the order of the menu's cards.
std::vector<GameModeConfig>& LoadedModes();
// Asks for it anew. The callback hears whether one came that could be read; the old one stays otherwise.
void FetchTablesConfig(Callback<bool> onComplete = {});
Event<>& OnTablesLoaded();

// Remembers what the table pays and how well its bots play, for a match that outlives this run of the app.
void SaveActiveMode(const GameModeConfig& mode);
// The table being played; none in friendly matches.
std::optional<GameModeConfig> GetActiveMode();

}  // namespace TableConfigManager

// What the menu hands over to the match's scene when it asks for a match.
struct ChosenTable {
  bool IsFriendlyMatch = false;               // no price, no reward
  std::optional<GameModeConfig> CurrentMode;  // of the last match at a table; a friendly one leaves it
};
inline Global<ChosenTable> CurrentTable;

// Whether the match being played is a friendly one, also after the app was started anew.
bool IsFriendlyMatch();

}  // namespace match
