#include "card_core/rules/GameModes.h"

#include <gtest/gtest.h>

#include <map>

#include "card_core/bots/DoviBotPolicy.h"
#include "card_core/bots/SpecialCardBots.h"
#include "card_core/rules/CoupRules.h"
#include "card_core/rules/DoviMatchConfig.h"
#include "card_core/rules/TreasureRules.h"
#include "tests/card_core/Cards.h"

namespace card_core {
namespace {

template <class T>
bool IsExactly(const auto& object) {
  return typeid(object) == typeid(T);
}

TEST(GameModes, UnknownNamesPlayPlainDovi) {
  for (const char* name : {"coup", "Zodar", "", "Table_3", "Shelem "}) {
    auto rules = GameModes::CreateRules(name);
    EXPECT_TRUE(IsExactly<DoviRules>(*rules)) << name;
    auto bot = GameModes::CreateBotPolicy(name, std::move(rules));
    EXPECT_TRUE(IsExactly<DoviBotPolicy>(*bot)) << name;
  }
  EXPECT_TRUE(IsExactly<CoupRules>(*GameModes::CreateRules("Coup")));
}

TEST(GameModes, EveryModeIsWhole) {
  for (const GameMode& mode : GameModes::All()) {
    std::shared_ptr<const IGameRules> rules = GameModes::CreateRules(mode.Name);
    ASSERT_TRUE(rules) << mode.Name;
    EXPECT_TRUE(GameModes::CreateBotPolicy(mode.Name, rules)) << mode.Name;
  }
  std::vector<std::string> asked;
  GameModes::CreateRules("Upside", [&](const char* key) { return asked.emplace_back(key), true; });
  EXPECT_EQ(asked, (std::vector<std::string>{"UpsideRevolution", "UpsideBlindHakem", "UpsideFlame"}));
}

TEST(GameModes, BotsReadTheMatchsOwnRules) {
  auto rules = std::make_shared<TreasureRules>(true, true, true);
  auto bot = GameModes::CreateBotPolicy("Treasure", rules);
  // Drawn after the bot was made: only the same object can tell it of the bomb.
  rules->OverrideRoundState({}, C("4H"), 0);
  BotContext context;
  context.Hand = context.Playable = Cards("3H 4H");
  context.Trick = Trick(*rules, Suit::Spades, "AH");
  context.PlayedCards = Cards("AH");
  context.BotIndex = 1;
  context.TrumpSuit = Suit::Spades;
  EXPECT_EQ(bot->ChooseCard(context), C("4H"));
  // Rules of another mode are replaced.
  EXPECT_NE(GameModes::CreateBotPolicy("Thunder", rules), nullptr);
  EXPECT_NE(GameModes::CreateBotPolicy("Upside", nullptr), nullptr);
}

TEST(GameModes, SomeModesFollowTheTablesWins) {
  EXPECT_EQ(GameModes::ResolveWinsNeeded("Thunder", 5, 3), 5);
  EXPECT_EQ(GameModes::ResolveWinsNeeded("Thunder", 0, 3), 3);
  EXPECT_EQ(GameModes::ResolveWinsNeeded("Coup", 5, 3), 3);
  EXPECT_EQ(DoviMatchConfig::TryGetWinsNeededForMode("Shelem"), 1165);
  EXPECT_EQ(DoviMatchConfig::TryGetWinsNeededForMode("Tarneeb"), 31);
  EXPECT_EQ(DoviMatchConfig::TryGetWinsNeededForMode("Friendly"), std::nullopt);
}

struct Store : IPreferenceStore {
  void SetString(const std::string& key, const std::string& value) override { entries[key] = value; }
  void SetInt(const std::string& key, int value) override { entries[key] = std::to_string(value); }
  void Save() override { saved = entries; }
  std::map<std::string, std::string> entries, saved;
};

TEST(DoviMatchConfig, KeepsOnlyWhatIsGiven) {
  Store store;
  DoviMatchConfig config;
  config.Preferences = &store;
  config.ApplyRules("Shelem", 0, true);
  EXPECT_EQ(config.WinsNeeded, 3);
  EXPECT_TRUE(store.entries.empty());
  config.ApplyRules("Coup", 7, false);
  EXPECT_EQ(config.WinsNeeded, 7);
  EXPECT_TRUE(store.entries.empty());
  config.ApplyRules("", 5, true);
  EXPECT_EQ(store.saved, (std::map<std::string, std::string>{{"ActiveMatchWinsNeeded", "5"}}));
  config.ApplyRules("Friendly", 5, true);
  EXPECT_EQ(store.saved["ActiveTableModeName"], "Friendly");
}

}  // namespace
}  // namespace card_core
