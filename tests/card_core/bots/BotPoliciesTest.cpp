// What each bot plays, names, bids and sets aside in positions where its rules of thumb could go wrong.
#include <gtest/gtest.h>

#include "card_core/bots/BiddingBots.h"
#include "card_core/bots/GenericBotPolicy.h"
#include "card_core/bots/SpecialCardBots.h"
#include "card_core/rules/ShelemRules.h"
#include "card_core/rules/TarneebRules.h"
#include "card_core/rules/ThunderRules.h"
#include "card_core/rules/TreasureRules.h"
#include "card_core/rules/UpsideRules.h"
#include "tests/card_core/Cards.h"

namespace card_core {
namespace {

// A position as seat 0 sees it. The trick ends with the card of seat 3; Spades are trump.
struct Position {
  const char* hand;
  const char* trick = "";
  const char* playedBefore = "";
  int hakem = 0;
};

BotContext MakeContext(const IGameRules& rules, const Position& position) {
  BotContext context;
  context.HakemIndex = position.hakem;
  context.TrumpSuit = context.RoundTrump = Suit::Spades;
  Player player(0, "");
  player.Hand = context.Hand = Cards(position.hand);
  context.Trick.emplace(rules, Suit::Spades);
  context.PlayedCards = Cards(position.playedBefore);
  CardList trick = Cards(position.trick);
  for (int i = 0; i < trick.size(); ++i) {
    context.Trick->AddCard(kSeatCount - trick.size() + i, trick[i]);
    context.PlayedCards.push_back(trick[i]);
  }
  context.Playable = rules.GetPlayableCards(player, &*context.Trick);
  return context;
}

struct PlayCase {
  const char* what;
  Position position;
  const char* card;
};

void ExpectPlays(IBotPolicy& bot, const IGameRules& rules, std::initializer_list<PlayCase> cases) {
  for (const PlayCase& play : cases) {
    BotContext context = MakeContext(rules, play.position);
    EXPECT_EQ(bot.ChooseCard(context).ToShortString(), play.card) << play.what;
    EXPECT_EQ(context.Hand, Cards(play.position.hand)) << play.what;
    EXPECT_EQ(context.Trick->PlayedCards().size(), Cards(play.position.trick).size()) << play.what;
  }
}

TEST(DoviBotTest, HardPlays) {
  DoviRules rules;
  DoviBotPolicy bot;
  ExpectPlays(bot, rules,
              {
                  {"partner wins, the bot could cut", {"AS 9D 8D 4C 9C 7C", "5H KH 3H"}, "8D"},
                  {"partner wins, follows low", {"AH 4H 9H 2C", "5H KH 3H"}, "4H"},
                  {"last, takes as low as it can", {"AH JH 4H", "5H 6H 10H"}, "JH"},
                  {"others still to play, takes as high as it can", {"JH AH QH", "5H 10H"}, "AH"},
                  {"can't take", {"4H 2H", "5H 6H 10H"}, "2H"},
                  {"leads trumps for the hakem's partner", {"AH 4S 9S", "", "", 2}, "9S"},
                  {"leads a side boss before a trump boss", {"AS KH 5C", "", "AH", 1}, "KH"},
                  {"no boss while a higher card is out", {"KH 5C 6C", "", "", 1}, "KH"},
                  {"no boss: lowest of the shortest suit", {"KH 9H 8D 5C 6C", "", "", 1}, "8D"},
              });
}

TEST(DoviBotTest, HardComparesRanksAcrossSuits) {
  DoviRules rules;
  DoviBotPolicy bot;
  BotContext context = MakeContext(rules, {"3S AH KS", "5H"});
  context.Playable = context.Hand;
  EXPECT_EQ(bot.ChooseCard(context).ToShortString(), "AH");
}

TEST(DoviBotTest, MediumAndEasyPlayGreedilyAndAtRandom) {
  DoviRules rules;
  DoviBotPolicy bot;
  BotContext context = MakeContext(rules, {"4C AH AS 9D"});
  context.Difficulty = BotDifficulty::Medium;
  EXPECT_EQ(bot.ChooseCard(context).ToShortString(), "AH");
  context.Difficulty = BotDifficulty::Easy;
  context.RandomRange = [](int, int to) { return to - 1; };
  EXPECT_EQ(bot.ChooseCard(context).ToShortString(), "9D");
  EXPECT_EQ(bot.ChooseTrump(context), Suit::Spades);
}

TEST(DoviBotTest, NamesTrump) {
  struct {
    const char* hand;
    BotDifficulty difficulty;
    Suit trump;
  } cases[] = {
      {"AC 5D 6D 7D 2S", BotDifficulty::Hard, Suit::Clubs},  // 3 against 3: the lower suit
      {"2C 3C AH KH 4D", BotDifficulty::Hard, Suit::Hearts},
      {"AS KS 4H 5H 2D", BotDifficulty::Medium, Suit::Hearts},
  };
  DoviBotPolicy bot;
  for (const auto& choice : cases) {
    BotContext context;
    context.Hand = Cards(choice.hand);
    context.Difficulty = choice.difficulty;
    EXPECT_EQ(bot.ChooseTrump(context), choice.trump) << choice.hand;
  }
}

TEST(BiddingBotsTest, BidTheMinimumOrPass) {
  ShelemBotPolicy shelem;
  TarneebBotPolicy tarneeb;
  BotContext strong, weak, tricks;
  strong.Hand = Cards("AS KS 4S 3S 2S AH 10D 6D 7D 8C 9C 6H");  // 67 points and 35 of the partner's
  weak.Hand = Cards("2S 3S 4S 6H 7H 8H 2D 3D 4D 6C 7C 8C");
  tricks.Hand = Cards("AS KS 5S 4S 3S 2S AH KH 2H AD 3D 4D 2C");
  ShelemAuction auction(3, kSeatCount);
  EXPECT_EQ(shelem.ChooseBid(strong, auction), 100);
  EXPECT_EQ(shelem.ChooseBid(weak, auction), Auction::PassBid);
  ASSERT_TRUE(auction.TryApply(0, 100));
  EXPECT_EQ(shelem.ChooseBid(strong, auction), Auction::PassBid);
  TarneebAuction forTricks(3, kSeatCount);
  EXPECT_EQ(tarneeb.ChooseBid(tricks, forTricks), 7);

  ShelemAuction forced(3, kSeatCount);
  for (int seat = 0; seat < 3; ++seat) ASSERT_TRUE(forced.TryApply(seat, Auction::PassBid));
  EXPECT_EQ(shelem.ChooseBid(weak, forced), 100);
}

TEST(BiddingBotsTest, SetAsidePointsOfShortSuitsFirst) {
  ShelemBotPolicy bot;
  BotContext context;
  context.Hand = Cards("7C KD AH 5C 10D KS 10S 5S 2S 3S 4S 6S 7S 8H 9H 6H");
  EXPECT_EQ(Text(bot.ChooseDiscards(context, 4)), "10D 5C 7C 6H");
  EXPECT_EQ(bot.ChooseDiscards(context, 99).size(), context.Hand.size());
}

TEST(SpecialCardBotsTest, ThunderKeepsTensFromOpponents) {
  auto rules = std::make_shared<ThunderRules>(false, true);
  ThunderBotPolicy bot(rules);
  ExpectPlays(bot, *rules,
              {
                  {"gives the Ten to the partner", {"AH 10H 4H", "5H KH 3H"}, "10H"},
                  {"sheds another card", {"10D 7C 5C", "5H 6H AH"}, "5C"},
                  {"has nothing but the Ten", {"10H 2C", "5H 6H AH"}, "10H"},
              });
}

TEST(SpecialCardBotsTest, TreasureGivesStarsToFriendsAndTheBombToFoes) {
  auto rules = std::make_shared<TreasureRules>(true, true, true);
  rules->OverrideRoundState(Cards("2H 9H"), Card(Suit::Hearts, Rank::Five), 0);
  TreasureBotPolicy bot(rules);
  ExpectPlays(bot, *rules,
              {
                  {"bomb for the opponents", {"2H 5H 3H", "4H 6H KH"}, "5H"},
                  {"star for the partner", {"3H 9H 5H", "4H KH 6H"}, "9H"},
                  {"no bomb for the partner", {"5H 7H", "4H KH 6H"}, "7H"},
                  {"no star for the opponents", {"2H 3H", "4H 6H KH"}, "3H"},
                  {"leaves them a trick with the bomb", {"2H 3H AH", "4H 5H KH"}, "3H"},
                  {"doesn't lead the bomb", {"5H 7D 8D"}, "7D"},
              });
}

TEST(SpecialCardBotsTest, UpsidePlaysByPower) {
  auto rules = std::make_shared<UpsideRules>(true, true, true);
  UpsideBotPolicy bot(rules);
  ExpectPlays(bot, *rules,
              {
                  {"throws an Ace off first", {"AD 3D 2C", "KH 4H 9H"}, "AD"},
                  {"leads a Two", {"AD 2D KC"}, "2D"},
                  {"last, takes as cheaply as it can", {"2H 6H 8H", "KH QH 9H"}, "8H"},
              });
  BotContext context;
  context.Hand = Cards("2C 3C");
  context.RandomRange = [](int from, int to) { return from + to - 1; };
  EXPECT_EQ(bot.ChooseTrump(context), Suit::Spades);  // blind
}

TEST(GenericBotTest, FindsTheLowestCardThatFaresTheSame) {
  auto rules = std::make_shared<DoviRules>();
  GenericBotPolicy bot(rules, nullptr);
  struct {
    Position position;
    const char* lowest;
  } cases[] = {
      {{"QH 10H", "9H"}, "QH"},            // the Jack is unseen
      {{"QH 10H", "9H", "JH"}, "10H"},     // played
      {{"QH 10H JH", "9H"}, "10H"},        // in hand
      {{"QH JH 8H", "9H", "10H"}, "JH"},   // the 8 would lose
      {{"QH 10H", "9H 2S", "JH"}, "10H"},  // lost to a cut either way
  };
  for (const auto& run : cases) {
    BotContext context = MakeContext(*rules, run.position);
    EXPECT_EQ(bot.GetLowestTouchingCard(context, Card(Suit::Hearts, Rank::Queen)).ToShortString(), run.lowest)
        << run.position.hand << " over " << run.position.trick;
  }
}

TEST(GenericBotTest, Plays) {
  auto dovi = std::make_shared<DoviRules>();
  GenericBotPolicy bot(dovi, nullptr);
  ExpectPlays(bot, *dovi,
              {
                  {"draws trumps with the top one", {"AS 2S AH 3D", ""}, "AS"},
                  {"leads a safe top card against the hakem", {"AS AH 3D 2D", "", "", 1}, "AH"},
                  {"second, with a card that may be beaten, sheds", {"QH 3H", "9H"}, "3H"},
                  {"second, cuts", {"5S 9S 3D", "9H"}, "5S"},
                  {"last, takes as low as it can", {"AH JH 3H", "5H 6H 10H"}, "JH"},
                  {"partner safe, throws off the weakest", {"AS 9D 3C 4C", "5H AH 3H"}, "3C"},
              });
  BotContext context;
  context.Hand = Cards("AS KS AH KH QH");
  EXPECT_EQ(bot.ChooseTrump(context), Suit::Hearts);
  context.Hand = Cards("AS AH");
  EXPECT_EQ(bot.ChooseTrump(context), Suit::Hearts);  // equal: the lower suit
}

}  // namespace
}  // namespace card_core
