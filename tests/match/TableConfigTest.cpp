#include "match/TableConfig.h"

#include "card_core/rules/GameModes.h"
#include "platform/device/Preferences.h"
#include "tests/server_client/core/ServerStand.h"
#include "tests/support/TestHost.h"

namespace match {
namespace {

class TableConfigTest : public TestHost {
 protected:
  GameModeConfig Mode(std::string name, int reward) {
    GameModeConfig mode;
    mode.modeName = std::move(name);
    mode.rewardAmount = reward;
    return mode;
  }
};

TEST_F(TableConfigTest, MissingKeysKeepTheirDefaultsAndLetterCaseDoesNotMatter) {
  auto mode = GameModeConfig::Parse(ParseJsonObject(
      R"({"titleFa":"میز","ModeName":"Coup","ENTRYTYPE":1,"zodarDevilCard":true,"coupOnCut":false,"new":[1]})"));
  ASSERT_TRUE(mode);
  EXPECT_EQ(mode->modeName, "Coup");
  EXPECT_EQ(mode->entryType, CurrencyType::Cash);
  EXPECT_TRUE(mode->zodarDevilCard && !mode->coupOnCut && mode->coupOnJack);
  EXPECT_EQ(mode->entryCost, 100);
  EXPECT_EQ(mode->zodarTurnSeconds, 20);
  EXPECT_FALSE(GameModeConfig::Parse(ParseJsonObject(R"({"entryCost":"much"})")));
  EXPECT_FALSE(GameModeConfig::Parse(ParseJsonObject(R"({"entryCost":99999999999})")));
}

TEST_F(TableConfigTest, PlayersDeclareWhatBelongsToTheMode) {
  for (const GameMode& mode : GameModes::All()) {
    GameModeConfig table = Mode(mode.Name, 1);
    table.coupOnJack = false;
    table.zodarHandSize = 7;
    FlexData input;
    table.DeclareSettings(input);
    EXPECT_EQ(input.GetProperties().size(), mode.Settings.size()) << mode.Name;
    if (table.modeName == "Coup")
      EXPECT_EQ(WriteJson(input.ToJObject()), R"({"CoupOnCut":true,"CoupOnJack":false})");
    if (table.modeName == "Zodar") EXPECT_EQ(input["ZodarHandSize"].asInt(), 7);
  }
}

TEST_F(TableConfigTest, TheActiveTableIsFoundAlsoAfterARestart) {
  using TableConfigManager::GetActiveMode;
  auto reward = [] { return GetActiveMode() ? GetActiveMode()->rewardAmount : -1; };
  TableConfigManager::LoadedModes() = {Mode("Table_2", 3), Mode("Coup", 4)};
  EXPECT_EQ(reward(), -1);
  Preferences::SetText("ActiveTableModeName", "Coup");
  EXPECT_EQ(reward(), 4);
  TableConfigManager::SaveActiveMode(Mode("Coup", 2));
  TableConfigManager::SaveActiveMode(Mode("", 9));
  EXPECT_EQ(
      Preferences::GetText("ActiveTableRewardConfig"),
      R"({"modeName":"Coup","rewardAmount":2,"xpReward":50,"winTrophy":30,"loseTrophyPenalty":10,"rewardType":0})");
  EXPECT_EQ(reward(), 2);
  GameModeConfig strong = Mode("Coup", 2);
  strong.hardBotCount = 3;
  strong.botSearchWorlds = 20;
  TableConfigManager::SaveActiveMode(strong);
  EXPECT_EQ(GetActiveMode(), strong);  // its bots too
  CurrentTable->CurrentMode = Mode("Coup", 1);
  EXPECT_EQ(reward(), 1);
  CurrentTable->CurrentMode = Mode("Table_2", 7);
  EXPECT_EQ(reward(), 2);
  Preferences::SetText("ActiveTableRewardConfig", "{broken");
  EXPECT_EQ(reward(), 4);
  Preferences::SetText("ActiveTableModeName", "Table_1");  // what a table without a name would be
  EXPECT_EQ(reward(), -1);
  Preferences::SetText("ActiveTableModeName", "Friendly");
  CurrentTable->CurrentMode = Mode("Friendly", 1);
  EXPECT_EQ(reward(), -1);
  EXPECT_TRUE(IsFriendlyMatch());
}

class TableListTest : public server_client::ServerClientTest {};

TEST_F(TableListTest, OnlyAListThatCanBeReadReplacesTheOldOne) {
  stand->answers["Content"] = [](auto&) {
    JsonObject content = server_client::SmallContent();
    content["Entities"] = R"([{"name":"TablesConfig","group":"Manager","properties":[]}])";
    return content;
  };
  std::string data;
  stand->answers["Entity.Update"] = [&](auto&) {
    JsonObject property{{"name", "TablesData"}, {"type", "String"}, {"data", data}};
    JsonObject entity{{"name", "TablesConfig"}, {"group", "Manager"}, {"properties", JsonArray{property}}};
    return JsonObject{{"Success", true}, {"Data", WriteJson(entity)}};
  };
  Tracked here;
  std::optional<bool> loaded;
  auto fetch = [&](std::string_view text) {
    data = text;
    loaded.reset();
    TableConfigManager::FetchTablesConfig(Bind(here, [&](bool success) { loaded = success; }));
    EXPECT_TRUE(Until([&] { return loaded.has_value(); }));
    return *loaded;
  };
  EXPECT_FALSE(fetch("[]"));  // not even the entity is known yet
  GoOnline();
  EXPECT_TRUE(fetch(R"([{"modeName":"Coup"},{"modeName":"Table_2","entryCost":7}])"));
  for (const char* bad : {"", " \n", "[", "{}", "[1]", R"([{"entryCost":"x"}])"}) {
    EXPECT_FALSE(fetch(bad)) << bad;
    ASSERT_EQ(TableConfigManager::LoadedModes().size(), 2u);
  }
  EXPECT_EQ(TableConfigManager::LoadedModes()[1].entryCost, 7);
  EXPECT_TRUE(fetch("[]"));
  EXPECT_TRUE(TableConfigManager::LoadedModes().empty());
}

}  // namespace
}  // namespace match
