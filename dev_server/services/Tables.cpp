#include "dev_server/services/Tables.h"

#include "card_core/rules/DoviMatchConfig.h"
#include "card_core/rules/GameModes.h"
#include "dev_server/services/Entities.h"

namespace dev_server {
namespace {

std::string_view MatchName(std::string_view modeName) {
  const card_core::GameMode* mode = card_core::GameModes::Find(modeName);
  return mode ? mode->MatchName : "main";
}

Price InCurrency(int64_t type, int64_t amount) { return type == 1 ? Price{0, amount} : Price{amount, 0}; }

}  // namespace

// A key that a definition leaves out has the value that clients assume.
Price Table::Fee() const {
  return isFriendly ? Price{} : InCurrency(Number("entryType", 0), Number("entryCost", 100));
}
Price Table::Reward() const {
  return isFriendly ? Price{} : InCurrency(Number("rewardType", 0), Number("rewardAmount", 250));
}

bool Table::IsForSingles() const {
  const card_core::GameMode* mode = card_core::GameModes::Find(modeName);
  return mode && mode->ForSingles;
}

JsonObject Table::Config() const {
  return {{"Name", matchName},
          {"Teams", IsForSingles() ? 4 : 2},
          {"TeamMembers", IsForSingles() ? 1 : 2},
          {"NetworkMode", 1}};
}

JsonObject Table::Declared() const {
  int hands = static_cast<int>(
      Number("handsPerRound", isFriendly ? card_core::DoviMatchConfig::UsualFriendlyHands : 3));
  if (isFriendly) return {{"ModeName", modeName}, {"WinsNeeded", hands}, {"HandsCount", hands}};
  JsonObject declared{{"ModeName", modeName}};
  const card_core::GameMode* mode = card_core::GameModes::Find(modeName);
  if (!mode) return declared;
  for (std::string key : mode->Settings) {
    std::string inTable = key;  // "CoupOnCut" is the table's "coupOnCut"
    inTable[0] = static_cast<char>(std::tolower(static_cast<unsigned char>(key[0])));
    if (const Json* settled = Find(definition, inTable)) declared[key] = *settled;
  }
  auto own = card_core::DoviMatchConfig::TryGetWinsNeededForMode(modeName);
  declared["WinsNeeded"] = own ? card_core::GameModes::ResolveWinsNeeded(modeName, hands, *own) : hands;
  return declared;
}

std::optional<Table> FindTable(Server& server, const std::string& matchName, const std::string& modeName) {
  if (matchName == "FriendlyMatch") return Table{matchName, "Friendly", {}, true};
  Json tables =
      ParseJson(server.Get<Entities>().Property("Manager", "TablesConfig", "TablesData")).value_or(nullptr);
  if (tables.is_array())
    for (const Json& definition : tables.get_array()) {
      std::string mode = TextOf(Find(definition, "modeName"));
      // "main" holds several tables: there the mode's name decides.
      if (definition.is_object() && MatchName(mode) == matchName && (matchName != "main" || mode == modeName))
        return Table{matchName, mode, definition.get_object(), false};
    }
  return std::nullopt;
}

}  // namespace dev_server
