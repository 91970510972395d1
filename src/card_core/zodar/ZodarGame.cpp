#include "card_core/zodar/ZodarGame.h"

#include <algorithm>
#include <numeric>
#include <utility>

#include "card_core/zodar/ZodarRandom.h"

namespace card_core {
namespace {
constexpr int kFirstJoker = 3 * ZodarSettings::CopiesPerRank;
}

void ZodarGame::StartMatch(int32_t seed) {
  ZodarRandom random(seed);
  for (int seat = 0; seat < PlayerCount; ++seat) {
    alive[seat] = true;
    shotsTaken[seat] = 0;
    bulletChamber[seat] = random.Next(settings.ChamberCount);
    hands[seat].clear();
  }
  lastPlay.clear();
  lastShowdown.reset();
  phase = ZodarPhase::NotStarted;
  currentTurn = lastPlayer = winner = -1;
  pileCount = roundNumber = 0;
}

void ZodarGame::StartRound(int32_t seed, int starter) {
  if (phase == ZodarPhase::MatchOver) return;
  ZodarRandom random(seed);
  std::vector<int> deck(settings.DeckSize);
  std::iota(deck.begin(), deck.end(), 0);
  for (int i = settings.DeckSize - 1; i > 0; --i) std::swap(deck[i], deck[random.Next(i + 1)]);
  target = static_cast<ZodarCardType>(random.Next(3));

  if (!IsSeat(starter)) starter = 0;
  int first = alive[starter] ? starter : NextAlive(starter);
  auto next = deck.begin();
  for (auto& hand : hands) hand.clear();
  for (int i = 0; i < PlayerCount; ++i) {
    int seat = (std::max(first, 0) + i) % PlayerCount;
    if (!alive[seat]) continue;
    hands[seat].assign(next, next + settings.HandSize);
    std::sort(hands[seat].begin(), hands[seat].end());
    next += settings.HandSize;
  }
  lastPlay.clear();
  lastShowdown.reset();
  lastPlayer = -1;
  pileCount = 0;
  currentTurn = first;
  phase = ZodarPhase::Playing;
  ++roundNumber;
}

bool ZodarGame::TryPlay(int seat, std::span<const int> cards) {
  if (!IsLegalPlay(seat, cards)) return false;
  std::vector<int> played(cards.begin(), cards.end());  // `cards` may be a view of the hand itself
  for (int card : played) std::erase(hands[seat], card);
  lastPlay = std::move(played);
  lastPlayer = seat;
  pileCount += static_cast<int>(lastPlay.size());
  currentTurn = NextAlive(seat);
  for (int i = 1; i < PlayerCount; ++i) {
    int other = (seat + i) % PlayerCount;
    if (!alive[other] || hands[other].empty()) continue;
    currentTurn = other;
    break;
  }
  return true;
}

std::optional<ZodarShowdown> ZodarGame::CallLiar(int challenger) {
  if (!CanCallLiar(challenger)) return std::nullopt;
  ZodarShowdown showdown{.ChallengerIndex = challenger,
                         .AccusedIndex = lastPlayer,
                         .Forced = IsForcedCall(),
                         .RevealedCards = lastPlay};
  showdown.DevilTriggered = lastPlay.size() == 1 && GetCardType(lastPlay[0]) == ZodarCardType::Devil;
  showdown.WasLie =
      !std::all_of(lastPlay.begin(), lastPlay.end(), [this](int card) { return IsTruthfulCard(card); });

  int loser = showdown.WasLie ? lastPlayer : challenger;
  if (showdown.DevilTriggered) {
    for (int i = 0; i < PlayerCount; ++i) {
      int seat = (challenger + i) % PlayerCount;
      if (alive[seat] && seat != lastPlayer) PullTrigger(seat, showdown);
    }
  } else {
    PullTrigger(loser, showdown);
  }

  currentTurn = -1;
  if (AliveCount() < 2) {
    phase = ZodarPhase::MatchOver;
    auto survivor = std::find(alive.begin(), alive.end(), true);
    winner = survivor != alive.end() ? static_cast<int>(survivor - alive.begin()) : lastPlayer;
  } else {
    phase = ZodarPhase::Showdown;
    showdown.NextStarter = alive[loser] ? loser : NextAlive(loser);
  }
  lastShowdown = showdown;
  return showdown;
}

void ZodarGame::ForceWinner(int seat) {
  if (!IsSeat(seat)) return;
  winner = seat;
  phase = ZodarPhase::MatchOver;
  currentTurn = -1;
}

std::vector<int> ZodarGame::GetFallbackPlay(int seat) const {
  if (!CanPlay(seat)) return {};
  auto isDevil = [this](int card) { return GetCardType(card) == ZodarCardType::Devil; };
  for (int card : hands[seat])
    if (IsTruthfulCard(card) && !isDevil(card)) return {card};
  for (int card : hands[seat])
    if (!isDevil(card)) return {card};
  return {hands[seat].front()};
}

bool ZodarGame::IsForcedCall() const {
  if (phase != ZodarPhase::Playing || lastPlayer < 0 || !IsSeat(currentTurn)) return false;
  if (hands[currentTurn].empty()) return true;
  for (int seat = 0; seat < PlayerCount; ++seat)
    if (seat != currentTurn && alive[seat] && !hands[seat].empty()) return false;
  return true;
}

bool ZodarGame::CanPlay(int seat) const {
  return phase == ZodarPhase::Playing && IsSeat(seat) && seat == currentTurn && !hands[seat].empty() &&
         !IsForcedCall();
}

bool ZodarGame::CanCallLiar(int seat) const {
  return phase == ZodarPhase::Playing && IsSeat(seat) && seat == currentTurn && lastPlayer >= 0 &&
         lastPlayer != seat;
}

bool ZodarGame::IsLegalPlay(int seat, std::span<const int> cards) const {
  if (!CanPlay(seat) || cards.empty() || cards.size() > ZodarSettings::MaxCardsPerPlay) return false;
  for (size_t i = 0; i < cards.size(); ++i) {
    auto isCard = [&](int other) { return other == cards[i]; };
    if (std::none_of(hands[seat].begin(), hands[seat].end(), isCard)) return false;
    if (std::any_of(cards.begin(), cards.begin() + i, isCard)) return false;
    if (cards.size() > 1 && GetCardType(cards[i]) == ZodarCardType::Devil) return false;
  }
  return true;
}

std::span<const int> ZodarGame::GetHand(int seat) const {
  return IsSeat(seat) ? std::span<const int>(hands[seat]) : std::span<const int>();
}

int ZodarGame::AliveCount() const { return static_cast<int>(std::count(alive.begin(), alive.end(), true)); }

ZodarCardType ZodarGame::GetCardType(int cardId, const ZodarSettings& settings) {
  if (cardId < kFirstJoker)
    return static_cast<ZodarCardType>(std::max(cardId, 0) / ZodarSettings::CopiesPerRank);
  return cardId < kFirstJoker + settings.JokerCount ? ZodarCardType::Joker : ZodarCardType::Devil;
}

bool ZodarGame::IsTruthfulCard(int cardId) const {
  ZodarCardType type = GetCardType(cardId);
  return type == target || type == ZodarCardType::Joker || type == ZodarCardType::Devil;
}

int32_t ZodarGame::GetStateHash() const {
  uint32_t hash = 17;
  auto mix = [&hash](int value) { hash = hash * 31 + static_cast<uint32_t>(value); };
  mix(static_cast<int>(phase));
  mix(static_cast<int>(target));
  for (int value : {currentTurn, lastPlayer, pileCount, roundNumber, winner}) mix(value);
  for (int seat = 0; seat < PlayerCount; ++seat) {
    mix(alive[seat] ? 1 : 0);
    mix(shotsTaken[seat]);
    mix(bulletChamber[seat]);
    for (int card : hands[seat]) mix(card);
  }
  for (int card : lastPlay) mix(card);
  return static_cast<int32_t>(hash);
}

// The next living seat after this one, the seat itself if no other lives, −1 if none does.
int ZodarGame::NextAlive(int seat) const {
  for (int i = 1; i <= PlayerCount; ++i)
    if (alive[(seat + i) % PlayerCount]) return (seat + i) % PlayerCount;
  return -1;
}

void ZodarGame::PullTrigger(int seat, ZodarShowdown& showdown) {
  bool died = shotsTaken[seat] >= bulletChamber[seat];
  showdown.Shots.push_back({.PlayerIndex = seat, .ShotsBefore = shotsTaken[seat], .Died = died});
  if (died)
    alive[seat] = false;
  else
    ++shotsTaken[seat];
}

}  // namespace card_core
