// A bot's move in Zodar: call the last play a lie, or lay cards down. It never looks at another hand.
#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "card_core/zodar/ZodarGame.h"

namespace card_core {

enum class BotDifficulty : int32_t;

struct ZodarBotDecision {
  bool CallLiar = false;
  std::vector<int> Cards;  // empty when calling
};

namespace ZodarBotPolicy {

// `randomRange(min, max)` draws from min to max − 1. Only Easy differs from the other difficulties.
ZodarBotDecision Decide(const ZodarGame& game, int bot, BotDifficulty difficulty,
                        const std::function<int(int, int)>& randomRange);

}  // namespace ZodarBotPolicy
}  // namespace card_core
