#include "card_core/zodar/ZodarBotPolicy.h"

#include <algorithm>

#include "card_core/bots/BotContext.h"

namespace card_core::ZodarBotPolicy {
namespace {

using RandomRange = std::function<int(int, int)>;

bool ShouldCall(const ZodarGame& game, int bot, BotDifficulty difficulty, const RandomRange& randomRange) {
  const ZodarSettings& settings = game.Settings();
  int playedCount = static_cast<int>(game.LastPlay().size());
  // Cards of the whole deck that could make such a play true, and how many of them the bot holds itself. The
  // Devil lies alone, so it is none of them where more cards were played.
  bool isSingle = playedCount == 1;
  int possible = ZodarSettings::CopiesPerRank + settings.JokerCount + (settings.DevilCard && isSingle);
  int own = 0, ownDevils = 0;
  for (int card : game.GetHand(bot)) {
    own += game.IsTruthfulCard(card);
    ownDevils += game.GetCardType(card) == ZodarCardType::Devil;
  }
  if (playedCount > possible - (isSingle ? own : own - ownDevils)) return true;

  float probability = 0.25f;
  if (difficulty != BotDifficulty::Easy) {
    probability = static_cast<float>(playedCount - 1) * 0.18f + 0.12f;
    if (game.GetHand(game.LastPlayer()).empty()) probability += 0.2f;
    if (own == 0) probability += 0.3f;
    probability += static_cast<float>(own) * 0.25f / static_cast<float>(std::max(1, possible));
    if (game.ChambersLeft(bot) <= 2) probability -= 0.1f;
  }
  return randomRange(0, 100) < static_cast<int>(std::clamp(probability, 0.05f, 0.9f) * 100.0f);
}

// Takes a random card out of `cards`.
int Draw(std::vector<int>& cards, const RandomRange& randomRange) {
  auto place = cards.begin() + randomRange(0, static_cast<int>(cards.size()));
  int card = *place;
  cards.erase(place);
  return card;
}

std::vector<int> ChoosePlay(const ZodarGame& game, int bot, const RandomRange& randomRange) {
  std::vector<int> devil, truthful, others;
  for (int card : game.GetHand(bot)) {
    bool isDevil = game.GetCardType(card) == ZodarCardType::Devil;
    (isDevil ? devil : game.IsTruthfulCard(card) ? truthful : others).push_back(card);
  }
  if (!devil.empty() && (truthful.empty() || randomRange(0, 100) <= 34)) return devil;

  if (!truthful.empty()) {
    int most = std::min(ZodarSettings::MaxCardsPerPlay, static_cast<int>(truthful.size()));
    truthful.resize(randomRange(0, most) + 1);
    bool hasRoom = truthful.size() < ZodarSettings::MaxCardsPerPlay;
    if (!others.empty() && hasRoom && randomRange(0, 100) <= 14)
      truthful.push_back(Draw(others, randomRange));
    return truthful;
  }
  if (others.empty()) return game.GetFallbackPlay(bot);

  int count = others.size() >= 2 && randomRange(0, 100) < 30 ? 2 : 1;
  std::vector<int> bluff;
  while (static_cast<int>(bluff.size()) < count) bluff.push_back(Draw(others, randomRange));
  return bluff;
}

}  // namespace

ZodarBotDecision Decide(const ZodarGame& game, int bot, BotDifficulty difficulty,
                        const RandomRange& randomRange) {
  if (game.IsForcedCall()) return {.CallLiar = true, .Cards = {}};
  if (game.CanCallLiar(bot) && ShouldCall(game, bot, difficulty, randomRange))
    return {.CallLiar = true, .Cards = {}};
  return {.CallLiar = false, .Cards = ChoosePlay(game, bot, randomRange)};
}

}  // namespace card_core::ZodarBotPolicy
