// From a mode's name to its rules and its bot.
#pragma once

#include <memory>
#include <string_view>

#include "card_core/rules/IGameRules.h"

namespace card_core {

class IBotPolicy;

namespace GameModes {

// Names compare exactly; every name that isn't a mode's own, the tables' among them, plays plain Dovi. The
// modes with switches come with all of them on.
std::unique_ptr<IGameRules> CreateRules(std::string_view modeName);

// The mode's bot, which reads the special cards of the round from these very rules. Rules of another mode's
// class are replaced by new ones with all switches on.
std::unique_ptr<IBotPolicy> CreateBotPolicy(std::string_view modeName,
                                            std::shared_ptr<const IGameRules> rules);

// The wins that end a match, from the table's definition or from the number built into the client.
int ResolveWinsNeeded(std::string_view modeName, int serverValue, int clientValue);

}  // namespace GameModes
}  // namespace card_core
