#include "card_core/zodar/ZodarSettings.h"

#include <algorithm>

namespace card_core {
namespace {
constexpr int kRankCount = 3;
constexpr int kSeats = 4;
constexpr float kMinTurnSeconds = 5.0f;
constexpr float kMaxTurnSeconds = 120.0f;
}  // namespace

ZodarSettings::ZodarSettings(bool devilCard, int jokerCount, int handSize, int chamberCount,
                             float turnSeconds)
    : DevilCard(devilCard),
      JokerCount(Clamp(jokerCount, 0, MaxJokers)),
      DeckSize(kRankCount * CopiesPerRank + JokerCount + (devilCard ? 1 : 0)),
      HandSize(Clamp(handSize, 1, DeckSize / kSeats)),
      ChamberCount(Clamp(chamberCount, MinChambers, MaxChambers)),
      // Not a number is out of range too.
      TurnSeconds(turnSeconds >= kMinTurnSeconds && turnSeconds <= kMaxTurnSeconds ? turnSeconds
                                                                                   : DefaultTurnSeconds) {}

}  // namespace card_core
