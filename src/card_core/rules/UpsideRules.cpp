#include "card_core/rules/UpsideRules.h"

#include <algorithm>

#include "platform/Random.h"

namespace card_core {

void UpsideRules::BeginRound(int32_t) {
  flameCardIds.reset();
  flameUsed = {};
}

CardList UpsideRules::GrantBonusCards(std::span<const Player> seats, int team0Tricks, int team1Tricks,
                                      int32_t seed) {
  CardList granted;
  if (!flame) return granted;
  const int deficits[] = {team1Tricks - team0Tricks, team0Tricks - team1Tricks};
  auto isDue = [&](int team) { return deficits[team] >= FlameTrickDeficit && !flameUsed[team]; };
  if (!isDue(0) && !isDue(1)) return granted;

  KnuthRandom random(seed);
  for (int team = 0; team < 2; ++team) {
    if (!isDue(team)) continue;
    flameUsed[team] = true;
    for (const Player& seat : seats) {
      if (seat.TeamIndex() != team) continue;
      CardList candidates;
      for (Card card : seat.Hand)
        if (!IsBonusCard(card)) candidates.push_back(card);
      if (candidates.empty()) continue;
      const Card* preferred = std::find_if(candidates.begin(), candidates.end(),
                                           [this](Card card) { return PreferredFlameCards[card.Id()]; });
      Card chosen = preferred != candidates.end() ? *preferred : candidates[random.Below(candidates.size())];
      flameCardIds.set(chosen.Id());
      granted.push_back(chosen);
    }
  }
  return granted;
}

int32_t UpsideRules::GetRoundStateHash() const {
  uint32_t hash = 17;
  for (int id = 0; id < kCardCount; ++id)
    if (flameCardIds[id]) hash = hash * 31 + static_cast<uint32_t>(id + 1);
  return static_cast<int32_t>(hash);
}

}  // namespace card_core
