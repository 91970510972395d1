// Four bots at a table in memory, for tests and benchmarks: deals from a seed, bids, plays and scores as a
// match does.
#pragma once

#include <algorithm>
#include <array>
#include <climits>
#include <memory>
#include <optional>
#include <string>

#include "card_core/bots/RoundSimulator.h"
#include "card_core/bots/SearchBotPolicy.h"
#include "card_core/rules/GameModes.h"
#include "platform/Random.h"

namespace card_core {

struct BotSeat {
  BotDifficulty difficulty = BotDifficulty::Hard;
  std::optional<SearchSettings> search = std::nullopt;
  IBotPolicy* policy = nullptr;  // in place of the mode's own
};

struct RoundRecord {
  int hakem = 0;
  Suit trump = Suit::Clubs;
  int winningBid = 0;
  CardList discards;
  PlayHistory plays;
  RoundScore score;
  int pointsTotal = 0;
  std::string error;  // the first thing that went against the rules
  friend bool operator==(const RoundRecord&, const RoundRecord&) = default;
};

// A round dealt and bid, ready for the first card.
struct DealtRound {
  std::unique_ptr<IGameRules> rules;
  Seats seats = MakeSeats();
  RoundRecord record;
};

class BotTable {
 public:
  BotTable(std::string mode, std::array<BotSeat, kSeatCount> bots, int32_t botSeed)
      : mode(std::move(mode)), rules(GameModes::CreateRules(this->mode)), bots(bots), random(botSeed) {}

  int winsNeeded = 3;
  std::array<int, 2> matchScore = {};

  RoundRecord PlayRound(int dealer, int32_t seed);
  // The round up to its first card.
  DealtRound DealRound(int dealer, int32_t seed);
  // The winning team; rounds are seeded from `seed` on.
  int PlayMatch(int32_t seed);
  const IGameRules& Rules() const { return *rules; }

 private:
  // Asks the seat's bot, over copies as a search needs them.
  template <class Ask>
  auto Decide(BotContext& context, Ask ask);
  BotContext MakeContext(int seat, const CardList& hand, const RoundRecord& record);

  std::string mode;
  std::shared_ptr<IGameRules> rules;
  std::array<BotSeat, kSeatCount> bots;
  KnuthRandom random;
  std::string searchError;
};

template <class Ask>
auto BotTable::Decide(BotContext& context, Ask ask) {
  const BotSeat& bot = bots[context.BotIndex];
  context.Difficulty = bot.difficulty;
  if (!bot.search) {
    context.RandomRange = [this](int from, int to) { return random.Between(from, to); };
    return ask(bot.policy ? *bot.policy : *GameModes::CreateBotPolicy(mode, rules), context);
  }
  std::shared_ptr<const IGameRules> own = rules->Clone();
  auto generic = std::make_shared<GenericBotPolicy>(own, GameModes::CreateBotPolicy(mode, own));
  SearchBotPolicy policy(own, generic, *bot.search);
  BotContext copy = context.CopyOnto(*own);
  copy.RandomRange = [generator = KnuthRandom(random.Below(INT_MAX))](int from, int to) mutable {
    return generator.Between(from, to);
  };
  auto answer = ask(policy, copy);
  if (!policy.Error().empty()) searchError = policy.Error();
  return answer;
}

inline BotContext BotTable::MakeContext(int seat, const CardList& hand, const RoundRecord& record) {
  BotContext context;
  context.BotIndex = seat;
  context.HakemIndex = record.hakem;
  context.Hand = hand;
  context.TrumpSuit = context.RoundTrump = record.trump;
  context.WinningBid = record.winningBid;
  if (seat == record.hakem) context.OwnDiscards = record.discards;
  context.Team0MatchScore = matchScore[0];
  context.Team1MatchScore = matchScore[1];
  context.WinsNeeded = winsNeeded;
  return context;
}

inline DealtRound BotTable::DealRound(int dealer, int32_t seed) {
  DealtRound round;
  Seats& seats = round.seats;
  RoundRecord& record = round.record;
  rules->BeginRound(seed);
  Deck deck = rules->CreateDeck(seed);
  auto auction = rules->CreateAuction(dealer, kSeatCount);
  record.hakem = dealer;
  seats[dealer].AddCards(deck.Deal(rules->InitialDealCount()));
  auto dealRest = [&] {
    for (const DealStep& step : rules->RemainingDealSteps())
      seats[(dealer + step.SeatOffsetFromHakem) % kSeatCount].AddCards(deck.Deal(step.CardCount));
    for (Player& seat : seats) seat.SortHand();
  };
  if (auction) {
    dealRest();
    while (!auction->IsComplete()) {
      int bidder = auction->CurrentBidder();
      BotContext context = MakeContext(bidder, seats[bidder].Hand, record);
      int bid = Decide(context, [&](auto&& policy, auto& view) { return policy.ChooseBid(view, *auction); });
      if (!auction->TryApply(bidder, bid)) {
        record.error = "Refused bid " + std::to_string(bid);
        return round;
      }
    }
    record.hakem = auction->WinnerIndex();
    record.winningBid = auction->WinningBid();
  }
  Player& hakem = seats[record.hakem];
  if (int kittySize = rules->KittySize()) {
    hakem.AddCards(deck.Deal(kittySize));
    hakem.SortHand();
    BotContext context = MakeContext(record.hakem, hakem.Hand, record);
    record.discards =
        Decide(context, [&](auto&& policy, auto& view) { return policy.ChooseDiscards(view, kittySize); });
    bool allHeld = std::ranges::all_of(record.discards, [&](Card card) { return hakem.PlayCard(card); });
    if (record.discards.size() != kittySize || !allHeld) record.error = "Refused discards";
  }
  BotContext context = MakeContext(record.hakem, hakem.Hand, record);
  record.trump = Decide(context, [](auto&& policy, auto& view) { return policy.ChooseTrump(view); });
  if (!auction) dealRest();
  if (deck.Remaining() != 0) record.error = "Cards left in the deck";
  round.rules = rules->Clone();
  return round;
}

inline RoundRecord BotTable::PlayRound(int dealer, int32_t seed) {
  DealtRound round = DealRound(dealer, seed);
  RoundRecord& record = round.record;
  if (!record.error.empty()) return record;
  RoundSimulator table(std::move(round.rules), round.seats, record.hakem, record.trump, record.winningBid,
                       rules->GetDiscardPoints(record.discards), seed);
  while (!table.IsRoundOver()) {
    int seat = table.CurrentTurn();
    BotContext context = MakeContext(seat, table.GetHand(seat), record);
    context.TrumpSuit = table.TrumpSuit();
    context.Playable = table.GetPlayableCards();
    context.Trick = table.CurrentTrick();
    context.PlayedCards = table.PlayedCards();
    context.PlayHistory = table.PlayHistory();
    context.TrickNumber = table.TrickNumber();
    context.Team0Tricks = table.Team0Tricks();
    context.Team1Tricks = table.Team1Tricks();
    context.Team0RoundPoints = table.Team0Points();
    context.Team1RoundPoints = table.Team1Points();
    // Bots read the round's bonus cards from the rules they were made with.
    rules = table.Rules()->Clone();
    Card card = Decide(context, [](auto&& policy, auto& view) { return policy.ChooseCard(view); });
    if (!table.PlayCard(card)) {
      record.error = table.Error();
      return record;
    }
  }
  record.plays = table.PlayHistory();
  record.score = *table.GetRoundScore();
  record.error = searchError;
  record.pointsTotal = table.GetFinalPointsTotal();
  return record;
}

inline int BotTable::PlayMatch(int32_t seed) {
  matchScore = {};
  for (int dealer = 0;; ++seed) {
    RoundRecord record = PlayRound(dealer, seed);
    if (!record.error.empty()) return -1;
    matchScore[0] += record.score.Team0Delta;
    matchScore[1] += record.score.Team1Delta;
    if (auto winner = rules->TryGetMatchWinner(matchScore[0], matchScore[1], winsNeeded)) return *winner;
    dealer = rules->GetNextHakem(dealer, TeamOfSeat(record.hakem), record.score.WinningTeam, kSeatCount);
  }
}

}  // namespace card_core
