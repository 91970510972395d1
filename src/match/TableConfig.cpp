#include "match/TableConfig.h"

#include <fmt/format.h>

#include <variant>

#include "card_core/rules/DoviMatchConfig.h"
#include "card_core/rules/GameModes.h"
#include "platform/Log.h"
#include "platform/device/Preferences.h"
#include "platform/text/Utf.h"
#include "server_client/core/Entity.h"

namespace match {
namespace {

using card_core::DoviMatchConfig;

constexpr const char* kRewardKey = "ActiveTableRewardConfig";
constexpr const char* kBotsKey = "ActiveTableBots";

// The rules' settings last in the device's preferences, which are on disk within a second by themselves: no
// frame of a match waits for the disk.
class DevicePreferences final : public card_core::IPreferenceStore {
 public:
  void SetString(const std::string& key, const std::string& value) override {
    Preferences::SetText(key, value);
  }
  void SetInt(const std::string& key, int value) override { Preferences::SetInt(key, value); }
  void Save() override {}
};
[[maybe_unused]] const bool isInstalled = [] {
  static DevicePreferences store;
  DoviMatchConfig::I().Preferences = &store;
  return true;
}();

using Member = std::variant<std::string GameModeConfig::*, int GameModeConfig::*, bool GameModeConfig::*,
                            CurrencyType GameModeConfig::*>;
const std::pair<std::string_view, Member> kMembers[] = {
    {"titleFa", &GameModeConfig::titleFa},
    {"modeName", &GameModeConfig::modeName},
    {"entryCost", &GameModeConfig::entryCost},
    {"rewardAmount", &GameModeConfig::rewardAmount},
    {"entryType", &GameModeConfig::entryType},
    {"rewardType", &GameModeConfig::rewardType},
    {"handsPerRound", &GameModeConfig::handsPerRound},
    {"xpReward", &GameModeConfig::xpReward},
    {"winTrophy", &GameModeConfig::winTrophy},
    {"loseTrophyPenalty", &GameModeConfig::loseTrophyPenalty},
    {"easyBotCount", &GameModeConfig::easyBotCount},
    {"mediumBotCount", &GameModeConfig::mediumBotCount},
    {"hardBotCount", &GameModeConfig::hardBotCount},
    {"botSearchWorlds", &GameModeConfig::botSearchWorlds},
    {"coupOnCut", &GameModeConfig::coupOnCut},
    {"coupOnJack", &GameModeConfig::coupOnJack},
    {"upsideRevolution", &GameModeConfig::upsideRevolution},
    {"upsideBlindHakem", &GameModeConfig::upsideBlindHakem},
    {"upsideFlame", &GameModeConfig::upsideFlame},
    {"treasureStars", &GameModeConfig::treasureStars},
    {"treasureBomb", &GameModeConfig::treasureBomb},
    {"treasureGolden", &GameModeConfig::treasureGolden},
    {"thunderTenCard", &GameModeConfig::thunderTenCard},
    {"thunderSpeedRumble", &GameModeConfig::thunderSpeedRumble},
    {"zodarDevilCard", &GameModeConfig::zodarDevilCard},
    {"zodarJokerCount", &GameModeConfig::zodarJokerCount},
    {"zodarHandSize", &GameModeConfig::zodarHandSize},
    {"zodarChamberCount", &GameModeConfig::zodarChamberCount},
    {"zodarTurnSeconds", &GameModeConfig::zodarTurnSeconds},
};

bool Assign(std::string& to, const Json& from) {
  auto text = TryText(&from);
  to = text.value_or("");
  return text || from.is_null();
}
bool Assign(int& to, const Json& from) {
  auto number = TryInt(&from);
  if (number) to = static_cast<int>(*number);
  return number && *number == to;
}
bool Assign(bool& to, const Json& from) {
  auto flag = TryBool(&from);
  if (flag) to = *flag;
  return flag.has_value();
}
bool Assign(CurrencyType& to, const Json& from) {
  int number = 0;
  if (!Assign(number, from)) return false;
  to = static_cast<CurrencyType>(number);
  return true;
}

struct Tables {
  std::vector<GameModeConfig> modes;
  Event<> onLoaded;
};
Global<Tables> tables;

// "" or what went wrong.
std::string ReadTables(std::string_view text) {
  auto json = ParseJson(text);
  if (!json || !(json->is_array() || json->is_null())) return "it is no JSON array.";
  std::vector<GameModeConfig> modes;
  if (json->is_array())
    for (const Json& element : json->get_array()) {
      auto mode = element.is_object() ? GameModeConfig::Parse(element.get_object()) : std::nullopt;
      if (!mode) return fmt::format("table {} can't be read.", modes.size());
      modes.push_back(*std::move(mode));
    }
  tables->modes = std::move(modes);
  return "";
}

}  // namespace

std::optional<GameModeConfig> GameModeConfig::Parse(const JsonObject& json) {
  GameModeConfig config;
  for (const auto& [key, value] : json) {
    auto member = std::find_if(std::begin(kMembers), std::end(kMembers),
                               [&](auto& entry) { return EqualIgnoringAsciiCase(entry.first, key); });
    if (member == std::end(kMembers)) continue;
    if (!std::visit([&](auto place) { return Assign(config.*place, value); }, member->second))
      return std::nullopt;
  }
  return config;
}

void GameModeConfig::DeclareSettings(const FlexData& input) const {
  const card_core::GameMode* mode = card_core::GameModes::Find(modeName);
  if (!mode) return;
  for (const char* key : mode->Settings) {
    auto member = std::find_if(std::begin(kMembers), std::end(kMembers),
                               [&](auto& entry) { return EqualIgnoringAsciiCase(entry.first, key); });
    std::visit(
        [&](auto place) {
          if constexpr (!std::is_same_v<decltype(place), CurrencyType GameModeConfig::*>)
            input.Set(key, this->*place);
        },
        member->second);
  }
}

std::vector<GameModeConfig>& TableConfigManager::LoadedModes() { return tables->modes; }
Event<>& TableConfigManager::OnTablesLoaded() { return tables->onLoaded; }

void TableConfigManager::FetchTablesConfig(Callback<bool> onComplete) {
  server_client::EntityRef entity =
      server_client::QuarnServer::EntityManager::GetEntity("TablesConfig", "Manager");
  if (!entity) {
    Log::Error("[TableConfig] Entity not found.");
    return onComplete(false);
  }
  entity->Update(Bind(tables, [entity, onComplete] {
    std::string text = (*entity)["TablesData"].AsString();
    if (IsBlank(text)) return onComplete(false);
    std::string failure = ReadTables(text);
    if (!failure.empty()) Log::Error(fmt::format("[TableConfig] Error parsing table data: {}", failure));
    if (failure.empty()) tables->onLoaded();
    onComplete(failure.empty());
  }));
}

void TableConfigManager::SaveActiveMode(const GameModeConfig& mode) {
  if (mode.modeName.empty()) return;
  JsonObject rewards{{"modeName", mode.modeName},
                     {"rewardAmount", mode.rewardAmount},
                     {"xpReward", mode.xpReward},
                     {"winTrophy", mode.winTrophy},
                     {"loseTrophyPenalty", mode.loseTrophyPenalty},
                     {"rewardType", static_cast<int>(mode.rewardType)}};
  JsonObject bots{{"easyBotCount", mode.easyBotCount},
                  {"mediumBotCount", mode.mediumBotCount},
                  {"hardBotCount", mode.hardBotCount},
                  {"botSearchWorlds", mode.botSearchWorlds}};
  Preferences::SetText(kRewardKey, WriteJson(rewards));
  Preferences::SetText(kBotsKey, WriteJson(bots));
  Preferences::Save();
}

// The menu's choice; after a restart within a match what was remembered of it; else the list.
std::optional<GameModeConfig> TableConfigManager::GetActiveMode() {
  std::string name = Preferences::GetText(DoviMatchConfig::ActiveModePrefKey);
  if (name.empty() || name == "Friendly") return std::nullopt;
  if (const auto& chosen = CurrentTable->CurrentMode; chosen && chosen->modeName == name) return chosen;
  JsonObject kept = ParseJsonObject(Preferences::GetText(kRewardKey));
  for (auto& [key, value] : ParseJsonObject(Preferences::GetText(kBotsKey))) kept[key] = value;
  if (TextOf(Find(kept, "modeName")) == name)
    if (auto saved = GameModeConfig::Parse(kept)) return saved;
  for (const GameModeConfig& mode : tables->modes)
    if (mode.modeName == name) return mode;
  return std::nullopt;
}

bool IsFriendlyMatch() {
  return CurrentTable->IsFriendlyMatch ||
         Preferences::GetText(DoviMatchConfig::ActiveModePrefKey) == "Friendly";
}

}  // namespace match
