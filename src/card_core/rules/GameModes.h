// The modes that can be played, in one table: a new one is a row of it. The match, the server, the search and
// the tests of every mode take it from here. What a row can't say:
//
// - Rules: a class beside DoviRules, which overrides what differs. Within a suit, who wins a trick follows
//   from GetCardPower alone.
// - Bots: DoviBotPolicy assumes that high cards are strong. A mode in which they aren't needs a policy of its
//   own, such as UpsideBotPolicy; a mode with an auction needs one that bids. Where cards gain power within a
//   round, bots/CompactRound must do the same.
// - A table in the menu: "TablesData" in assets/SampleContent.json.
// - Looks and explanation: a picture in GameTablesLayout.cpp, a cloth in TableBackgroundManager.cpp, a line
//   for its points in ModeUILogic.cpp, slides in assets/Tutorials.json.
#pragma once

#include <functional>
#include <memory>
#include <string_view>
#include <vector>

#include "card_core/rules/IGameRules.h"

namespace card_core {

class IBotPolicy;

// Tells whether a switch is on, by its key in DoviMatchConfig.
using ModeSwitches = std::function<bool(const char* key)>;

// What is played under a name. Several tables may play the same rules.
struct GameMode {
  const char* Name;
  const char* MatchName;  // of the search for such a match
  // Round wins, or points, that end a match; 0 where the players agree on them.
  int WinsNeeded = 0;
  bool FollowsTable = false;          // the table's definition may ask for another number
  bool ForSingles = false;            // each plays alone
  std::vector<const char*> Settings;  // what players declare of it, by the keys in DoviMatchConfig

  std::unique_ptr<IGameRules> (*CreateRules)(const ModeSwitches& isOn);
  // Rules of another class are replaced by new ones with all switches on.
  std::unique_ptr<IBotPolicy> (*CreateBotPolicy)(std::shared_ptr<const IGameRules> rules);
};

namespace GameModes {

const std::vector<GameMode>& All();
// None for an unknown name; names compare exactly.
const GameMode* Find(std::string_view modeName);

// An unknown name gives plain Dovi; callers that take names from outside log that. Without `isOn` all
// switches are on.
std::unique_ptr<IGameRules> CreateRules(std::string_view modeName, const ModeSwitches& isOn = {});

// The mode's bot, which reads the special cards of the round from these very rules.
std::unique_ptr<IBotPolicy> CreateBotPolicy(std::string_view modeName,
                                            std::shared_ptr<const IGameRules> rules);

// The wins that end a match, from the table's definition or from the number built into the client.
int ResolveWinsNeeded(std::string_view modeName, int serverValue, int clientValue);

}  // namespace GameModes
}  // namespace card_core
