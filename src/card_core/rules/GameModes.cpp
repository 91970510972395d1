#include "card_core/rules/GameModes.h"

#include "card_core/bots/BiddingBots.h"
#include "card_core/bots/DoviBotPolicy.h"
#include "card_core/bots/SpecialCardBots.h"
#include "card_core/rules/CoupRules.h"
#include "card_core/rules/ShelemRules.h"
#include "card_core/rules/TarneebRules.h"
#include "card_core/rules/ThunderRules.h"
#include "card_core/rules/TreasureRules.h"
#include "card_core/rules/UpsideRules.h"

namespace card_core::GameModes {
namespace {

template <class Bot, class Rules, class... Switches>
std::unique_ptr<IBotPolicy> BotOver(const std::shared_ptr<const IGameRules>& rules, Switches... allOn) {
  auto own = std::dynamic_pointer_cast<const Rules>(rules);
  return std::make_unique<Bot>(own ? own : std::make_shared<const Rules>(allOn...));
}

}  // namespace

std::unique_ptr<IGameRules> CreateRules(std::string_view modeName) {
  if (modeName == TarneebRules::ModeName) return std::make_unique<TarneebRules>();
  if (modeName == ShelemRules::ModeName) return std::make_unique<ShelemRules>();
  if (modeName == CoupRules::ModeName) return std::make_unique<CoupRules>(true, true);
  if (modeName == UpsideRules::ModeName) return std::make_unique<UpsideRules>(true, true, true);
  if (modeName == TreasureRules::ModeName) return std::make_unique<TreasureRules>(true, true, true);
  if (modeName == ThunderRules::ModeName) return std::make_unique<ThunderRules>(true, true);
  return std::make_unique<DoviRules>();
}

std::unique_ptr<IBotPolicy> CreateBotPolicy(std::string_view modeName,
                                            std::shared_ptr<const IGameRules> rules) {
  if (modeName == UpsideRules::ModeName)
    return BotOver<UpsideBotPolicy, UpsideRules>(rules, true, true, true);
  if (modeName == TreasureRules::ModeName)
    return BotOver<TreasureBotPolicy, TreasureRules>(rules, true, true, true);
  if (modeName == ThunderRules::ModeName) return BotOver<ThunderBotPolicy, ThunderRules>(rules, true, true);
  if (modeName == TarneebRules::ModeName) return std::make_unique<TarneebBotPolicy>();
  if (modeName == ShelemRules::ModeName) return std::make_unique<ShelemBotPolicy>();
  return std::make_unique<DoviBotPolicy>();
}

int ResolveWinsNeeded(std::string_view modeName, int serverValue, int clientValue) {
  bool followsTable = modeName == ShelemRules::ModeName || modeName == UpsideRules::ModeName ||
                      modeName == TreasureRules::ModeName || modeName == ThunderRules::ModeName;
  return followsTable && serverValue > 0 ? serverValue : clientValue;
}

}  // namespace card_core::GameModes
