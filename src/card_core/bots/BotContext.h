// What a bot may know when it decides.
#pragma once

#include <functional>
#include <optional>

#include "card_core/model/Card.h"
#include "card_core/rules/TrickManager.h"

namespace card_core {

// The Dovi bot plays by it, and Zodar's where it is Easy; the bots of the other modes have one strength.
enum class BotDifficulty : int32_t { Easy = 0, Medium = 1, Hard = 2 };

// One seat's view of the table, filled by the caller afresh for each decision. Everything in it is a copy, so
// a search may take it to another thread (see `CopyOnto`).
struct BotContext {
  BotDifficulty Difficulty = BotDifficulty::Hard;
  int BotIndex = 0;
  int HakemIndex = 0;            // in bidding modes the auction's winner, once known
  Suit TrumpSuit = Suit::Clubs;  // in force for this trick
  CardList Hand;
  CardList Playable;  // the legal cards, in hand order; only for card play
  // The trick in progress, empty when the bot leads; none before play.
  std::optional<TrickManager> Trick;
  CardList PlayedCards;  // of the whole round, the trick in progress included
  card_core::PlayHistory PlayHistory;
  CardList OwnDiscards;           // what this bot set aside from the kitty
  Suit RoundTrump = Suit::Clubs;  // as named for the round; a mode may change it during play
  int TrickNumber = 0;            // tricks completed
  int WinningBid = 0;             // 0 without an auction
  int Team0Tricks = 0;
  int Team1Tricks = 0;
  int Team0RoundPoints = 0;  // without the cards set aside
  int Team1RoundPoints = 0;
  int Team0MatchScore = 0;  // before this round
  int Team1MatchScore = 0;
  int WinsNeeded = 3;
  // A number from the first to below the second. Every random choice of a bot goes through it.
  std::function<int(int, int)> RandomRange = [](int from, int) { return from; };

  // A copy whose trick stands on other rules, for a search that must touch nothing of the table's.
  BotContext CopyOnto(const IGameRules& rules) const {
    BotContext copy = *this;
    if (Trick) copy.Trick = Trick->On(rules);
    return copy;
  }
};

}  // namespace card_core
