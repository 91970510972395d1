#include <gtest/gtest.h>

#include "tests/card_core/Modes.h"
#include "tests/card_core/bots/BotTable.h"

namespace card_core {
namespace {

class CompactRoundTest : public testing::TestWithParam<std::string> {};

// Every card chosen, every trick, and the result, against the ordinary simulator and heuristic, from the
// first card and from a point in the middle as a bot sees it.
TEST_P(CompactRoundTest, PlaysLikeTheOrdinarySimulator) {
  KnuthRandom random(7);
  for (int32_t seed = 1; seed <= 400; ++seed) {
    BotTable table(GetParam(), {}, seed);
    DealtRound dealt = table.DealRound(seed % kSeatCount, seed);
    const RoundRecord& record = dealt.record;
    ASSERT_EQ(record.error, "");
    // Unsorted hands: where cards are equal, their order in the hand decides.
    for (Player& player : dealt.seats)
      for (int n = player.Hand.size(); n > 1; --n)
        std::swap(player.Hand[random.Below(n)], player.Hand[n - 1]);
    int discarded = dealt.rules->GetDiscardPoints(record.discards);
    auto shared = dealt.rules->Clone();
    CompactRules compact(*shared);

    RoundSimulator ordinary(dealt.rules->Clone(), dealt.seats, record.hakem, record.trump, record.winningBid,
                            discarded, seed);
    GenericBotPolicy generic(ordinary.Rules(), nullptr);
    CompactRound fast(compact, dealt.seats, record.hakem, record.trump, seed);
    int switchAt = random.Below(40);
    // Now and then somebody plays as the heuristic never would.
    bool playsOddly = seed % 2 == 0;
    std::optional<CompactRules> laterRules;
    std::unique_ptr<IGameRules> laterShared;
    while (!ordinary.IsRoundOver()) {
      BotContext context;
      context.BotIndex = ordinary.CurrentTurn();
      context.HakemIndex = record.hakem;
      context.Hand = ordinary.GetHand(context.BotIndex);
      context.Playable = ordinary.GetPlayableCards();
      context.Trick = ordinary.CurrentTrick();
      context.PlayedCards = ordinary.PlayedCards();
      context.PlayHistory = ordinary.PlayHistory();
      context.TrickNumber = ordinary.TrickNumber();
      context.Team0Tricks = ordinary.Team0Tricks();
      context.Team1Tricks = ordinary.Team1Tricks();
      context.Team0RoundPoints = ordinary.Team0Points();
      context.Team1RoundPoints = ordinary.Team1Points();
      if (ordinary.PlayedCards().size() == switchAt) {
        Seats seats = MakeSeats();
        for (int seat = 0; seat < kSeatCount; ++seat) seats[seat].Hand = ordinary.GetHand(seat);
        laterShared = ordinary.Rules()->Clone();
        laterRules.emplace(*laterShared);
        fast = CompactRound(*laterRules, seats, context, seed);
      }
      ASSERT_EQ(fast.CurrentTurn(), ordinary.CurrentTurn());
      Card card = generic.ChooseCard(context);
      ASSERT_EQ(fast.ChooseCard().ToShortString(), card.ToShortString())
          << "seed " << seed << ", card " << context.PlayedCards.size() << ": "
          << ordinary.GetHand(context.BotIndex).size();
      if (playsOddly && random.Below(4) == 0) card = context.Playable[random.Below(context.Playable.size())];
      ASSERT_TRUE(ordinary.PlayCard(card)) << ordinary.Error();
      fast.PlayLegalCard(card);
      ASSERT_EQ(fast.IsRoundOver(), ordinary.IsRoundOver());
      ASSERT_EQ(fast.TrumpSuit(), ordinary.TrumpSuit());
      ASSERT_EQ(fast.RulesStateHash(), ordinary.RulesStateHash());
      ASSERT_EQ(std::pair(fast.Team0Points(), fast.Team1Points()),
                std::pair(ordinary.Team0Points(), ordinary.Team1Points()));
      ASSERT_EQ(std::pair(fast.Team0Tricks(), fast.Team1Tricks()),
                std::pair(ordinary.Team0Tricks(), ordinary.Team1Tricks()));
    }
    ASSERT_EQ(fast.GetRoundScore(record.winningBid, discarded), ordinary.GetRoundScore());
  }
}

INSTANTIATE_TEST_SUITE_P(EveryMode, CompactRoundTest, testing::ValuesIn(TrickModes()),
                         [](const auto& info) { return info.param; });

}  // namespace
}  // namespace card_core
