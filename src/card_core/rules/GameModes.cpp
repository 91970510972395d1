#include "card_core/rules/GameModes.h"

#include "card_core/bots/BiddingBots.h"
#include "card_core/bots/DoviBotPolicy.h"
#include "card_core/bots/SpecialCardBots.h"
#include "card_core/rules/CoupRules.h"
#include "card_core/rules/DoviMatchConfig.h"
#include "card_core/rules/ShelemRules.h"
#include "card_core/rules/TarneebRules.h"
#include "card_core/rules/ThunderRules.h"
#include "card_core/rules/TreasureRules.h"
#include "card_core/rules/UpsideRules.h"
#include "card_core/zodar/ZodarGame.h"

namespace card_core::GameModes {
namespace {

using Config = DoviMatchConfig;
using RulesPtr = std::shared_ptr<const IGameRules>;

template <class Rules>
std::unique_ptr<IGameRules> Plain(const ModeSwitches&) {
  return std::make_unique<Rules>();
}

template <class Policy>
std::unique_ptr<IBotPolicy> Bot(RulesPtr) {
  return std::make_unique<Policy>();
}

template <class Bot, class Rules, class... Switches>
std::unique_ptr<IBotPolicy> BotOver(const RulesPtr& rules, Switches... allOn) {
  auto own = std::dynamic_pointer_cast<const Rules>(rules);
  return std::make_unique<Bot>(own ? own : std::make_shared<const Rules>(allOn...));
}

GameMode Table(const char* name, const char* matchName, int wins) {
  return {.Name = name,
          .MatchName = matchName,
          .WinsNeeded = wins,
          .CreateRules = Plain<DoviRules>,
          .CreateBotPolicy = Bot<DoviBotPolicy>};
}

}  // namespace

const std::vector<GameMode>& All() {
  static const std::vector<GameMode> modes = {
      Table("Table_1", "main", 1),
      Table("Table_1_v2", "match_table_1_v2", 1),
      Table("Table_2", "main", 3),
      Table("Table_2_v2", "match_table_2_v2", 3),
      Table("Table_3", "match_table_3", 5),
      Table("Table_4", "match_table_4", 7),
      Table("Friendly", "FriendlyMatch", 0),
      {.Name = CoupRules::ModeName,
       .MatchName = "match_coup",
       .WinsNeeded = CoupRules::MatchWinsNeeded,
       .Settings = {Config::CoupOnCutInputKey, Config::CoupOnJackInputKey},
       .CreateRules = [](const ModeSwitches& isOn) -> std::unique_ptr<IGameRules> {
         return std::make_unique<CoupRules>(isOn(Config::CoupOnCutInputKey),
                                            isOn(Config::CoupOnJackInputKey));
       },
       .CreateBotPolicy = Bot<DoviBotPolicy>},
      {.Name = UpsideRules::ModeName,
       .MatchName = "match_upside",
       .WinsNeeded = UpsideRules::DefaultMatchWinsNeeded,
       .FollowsTable = true,
       .Settings = {Config::UpsideRevolutionInputKey, Config::UpsideBlindHakemInputKey,
                    Config::UpsideFlameInputKey},
       .CreateRules = [](const ModeSwitches& isOn) -> std::unique_ptr<IGameRules> {
         return std::make_unique<UpsideRules>(isOn(Config::UpsideRevolutionInputKey),
                                              isOn(Config::UpsideBlindHakemInputKey),
                                              isOn(Config::UpsideFlameInputKey));
       },
       .CreateBotPolicy =
           [](RulesPtr rules) { return BotOver<UpsideBotPolicy, UpsideRules>(rules, true, true, true); }},
      {.Name = TreasureRules::ModeName,
       .MatchName = "match_treasure",
       .WinsNeeded = TreasureRules::DefaultMatchWinsNeeded,
       .FollowsTable = true,
       .Settings = {Config::TreasureStarsInputKey, Config::TreasureBombInputKey,
                    Config::TreasureGoldenInputKey},
       .CreateRules = [](const ModeSwitches& isOn) -> std::unique_ptr<IGameRules> {
         return std::make_unique<TreasureRules>(isOn(Config::TreasureStarsInputKey),
                                                isOn(Config::TreasureBombInputKey),
                                                isOn(Config::TreasureGoldenInputKey));
       },
       .CreateBotPolicy =
           [](RulesPtr rules) { return BotOver<TreasureBotPolicy, TreasureRules>(rules, true, true, true); }},
      {.Name = ThunderRules::ModeName,
       .MatchName = "match_thunder",
       .WinsNeeded = ThunderRules::DefaultMatchWinsNeeded,
       .FollowsTable = true,
       .Settings = {Config::ThunderTenCardInputKey, Config::ThunderSpeedRumbleInputKey},
       .CreateRules = [](const ModeSwitches& isOn) -> std::unique_ptr<IGameRules> {
         return std::make_unique<ThunderRules>(isOn(Config::ThunderTenCardInputKey),
                                               isOn(Config::ThunderSpeedRumbleInputKey));
       },
       .CreateBotPolicy =
           [](RulesPtr rules) { return BotOver<ThunderBotPolicy, ThunderRules>(rules, true, true); }},
      {.Name = ShelemRules::ModeName,
       .MatchName = "match_shelem",
       .WinsNeeded = ShelemRules::MatchTargetScore,
       .FollowsTable = true,
       .CreateRules = Plain<ShelemRules>,
       .CreateBotPolicy = Bot<ShelemBotPolicy>},
      {.Name = TarneebRules::ModeName,
       .MatchName = "match_tarneeb",
       .WinsNeeded = TarneebRules::MatchTargetScore,
       .CreateRules = Plain<TarneebRules>,
       .CreateBotPolicy = Bot<TarneebBotPolicy>},
      // Zodar is no game of tricks: its matches run on a ZodarGame, and these two stand idle.
      {.Name = ZodarGame::ModeName,
       .MatchName = "match_zodar",
       .WinsNeeded = 1,
       .ForSingles = true,
       .Settings = {Config::ZodarDevilCardInputKey, Config::ZodarJokerCountInputKey,
                    Config::ZodarHandSizeInputKey, Config::ZodarChamberCountInputKey,
                    Config::ZodarTurnSecondsInputKey},
       .CreateRules = Plain<DoviRules>,
       .CreateBotPolicy = Bot<DoviBotPolicy>},
  };
  return modes;
}

const GameMode* Find(std::string_view modeName) {
  for (const GameMode& mode : All())
    if (mode.Name == modeName) return &mode;
  return nullptr;
}

std::unique_ptr<IGameRules> CreateRules(std::string_view modeName, const ModeSwitches& isOn) {
  const GameMode* mode = Find(modeName);
  if (!mode) return std::make_unique<DoviRules>();
  return mode->CreateRules(isOn ? isOn : [](const char*) { return true; });
}

std::unique_ptr<IBotPolicy> CreateBotPolicy(std::string_view modeName, RulesPtr rules) {
  const GameMode* mode = Find(modeName);
  return mode ? mode->CreateBotPolicy(std::move(rules)) : std::make_unique<DoviBotPolicy>();
}

int ResolveWinsNeeded(std::string_view modeName, int serverValue, int clientValue) {
  const GameMode* mode = Find(modeName);
  return mode && mode->FollowsTable && serverValue > 0 ? serverValue : clientValue;
}

}  // namespace card_core::GameModes
