// Zodar, the bluffing game: cards laid face down as the round's target rank, calls of "liar", and a revolver
// for whoever is proven wrong. The last seat alive wins the match.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "card_core/zodar/ZodarSettings.h"

namespace card_core {

enum class ZodarCardType : int32_t { King = 0, Queen = 1, Ace = 2, Joker = 3, Devil = 4 };
enum class ZodarPhase : int32_t { NotStarted = 0, Playing = 1, Showdown = 2, MatchOver = 3 };

// One pull of a trigger.
struct ZodarShot {
  int PlayerIndex = -1;
  int ShotsBefore = 0;  // pulls survived before this one
  bool Died = false;
};

// What a call revealed and did.
struct ZodarShowdown {
  int ChallengerIndex = -1;
  int AccusedIndex = -1;
  bool Forced = false;
  std::vector<int> RevealedCards;
  bool WasLie = false;
  bool DevilTriggered = false;
  std::vector<ZodarShot> Shots;  // in the order pulled
  int NextStarter = -1;          // −1 when the match ended
};

// The whole state of a match and all its moves. Cards are plain numbers: six Kings, six Queens, six Aces, the
// Jokers, the Devil. A move that isn't allowed changes nothing.
class ZodarGame {
 public:
  static constexpr const char* ModeName = "Zodar";
  static constexpr int PlayerCount = 4;

  explicit ZodarGame(const ZodarSettings& settings = {}) : settings(settings) {}

  // --- The match
  void StartMatch(int32_t seed);
  // Ignored once the match is over. A starter who is out leaves the start to the next living seat.
  void StartRound(int32_t seed, int starter);
  bool TryPlay(int seat, std::span<const int> cards);
  std::optional<ZodarShowdown> CallLiar(int challenger);
  // The seat wins at once: the others have left.
  void ForceWinner(int seat);
  // The play for a seat whose turn ran out; empty when it can't play.
  std::vector<int> GetFallbackPlay(int seat) const;

  // --- What may be done now
  // The seat to act has no cards, or nobody else has: it must call.
  bool IsForcedCall() const;
  bool CanPlay(int seat) const;
  bool CanCallLiar(int seat) const;
  bool IsLegalPlay(int seat, std::span<const int> cards) const;

  // --- What the table shows
  const ZodarSettings& Settings() const { return settings; }
  ZodarPhase Phase() const { return phase; }
  ZodarCardType Target() const { return target; }
  int CurrentTurn() const { return currentTurn; }  // −1 when nobody acts
  int LastPlayer() const { return lastPlayer; }    // −1 before the round's first play
  int PileCount() const { return pileCount; }
  int RoundNumber() const { return roundNumber; }
  int Winner() const { return winner; }  // −1 before the match ends
  const std::optional<ZodarShowdown>& LastShowdown() const { return lastShowdown; }
  std::span<const int> GetHand(int seat) const;
  std::span<const int> LastPlay() const { return lastPlay; }
  bool IsAlive(int seat) const { return IsSeat(seat) && alive[seat]; }
  int AliveCount() const;
  int ShotsTaken(int seat) const { return IsSeat(seat) ? shotsTaken[seat] : 0; }
  int ChambersLeft(int seat) const { return settings.ChamberCount - ShotsTaken(seat); }

  // Numbers above the deck read as the Devil; IsValidCardId tells them apart.
  static ZodarCardType GetCardType(int cardId, const ZodarSettings& settings);
  ZodarCardType GetCardType(int cardId) const { return GetCardType(cardId, settings); }
  bool IsValidCardId(int cardId) const { return cardId >= 0 && cardId < settings.DeckSize; }
  // Of the target rank, a Joker or the Devil.
  bool IsTruthfulCard(int cardId) const;
  static bool IsSeat(int seat) { return seat >= 0 && seat < PlayerCount; }

  // The same on every client of the match.
  int32_t GetStateHash() const;

 private:
  int NextAlive(int seat) const;
  void PullTrigger(int seat, ZodarShowdown& showdown);

  ZodarSettings settings;
  ZodarPhase phase = ZodarPhase::NotStarted;
  ZodarCardType target = ZodarCardType::King;
  int currentTurn = -1;
  int lastPlayer = -1;
  int pileCount = 0;
  int roundNumber = 0;
  int winner = -1;
  std::optional<ZodarShowdown> lastShowdown;
  std::array<bool, PlayerCount> alive = {};
  std::array<int, PlayerCount> bulletChamber = {};
  std::array<int, PlayerCount> shotsTaken = {};
  std::array<std::vector<int>, PlayerCount> hands;
  std::vector<int> lastPlay;
};

}  // namespace card_core
