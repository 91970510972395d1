#include <gtest/gtest.h>

#include "card_core/model/Deck.h"
#include "card_core/model/Player.h"
#include "tests/card_core/Cards.h"

namespace card_core {
namespace {

TEST(Card, NumbersAndTextsNameTheSameCard) {
  struct Case {
    Suit suit;
    Rank rank;
    int id;
    const char* shortText;
    const char* emojiText;
  };
  for (const Case& c :
       {Case{Suit::Clubs, Rank::Two, 0, "2C", "2♣"}, Case{Suit::Clubs, Rank::Ace, 12, "AC", "A♣"},
        Case{Suit::Diamonds, Rank::Two, 13, "2D", "2♦"}, Case{Suit::Hearts, Rank::Ten, 34, "10H", "10♥"},
        Case{Suit::Spades, Rank::Ace, 51, "AS", "A♠"}}) {
    Card card = Card::FromId(c.id);
    EXPECT_EQ(card, Card(c.suit, c.rank));
    EXPECT_EQ(card.Id(), c.id);
    EXPECT_EQ(card.ToShortString(), c.shortText);
    EXPECT_EQ(card.ToString(), c.emojiText);
  }
}

TEST(Card, NothingOutsideTheDeckIsACard) {
  for (int id : {-1, 52, 255, 256, INT_MIN, INT_MAX}) EXPECT_FALSE(Card::FromId(id)) << id;
  EXPECT_FALSE(Card(static_cast<Suit>(4), Rank::Two));
  EXPECT_FALSE(Card(Suit::Clubs, static_cast<Rank>(15)));
  EXPECT_EQ(Card().ToString(), "");
  EXPECT_LT(Card(), C("2C"));
  EXPECT_LT(C("AC"), C("2D"));
}

TEST(Deck, EveryClientShufflesASeedAlike) {
  EXPECT_EQ(Text(Deck(100000, 2).Deal(5)), "QC 9H 6H 10C 7D");
  EXPECT_EQ(Text(Deck(100000, 5).Deal(5)), "7H 8S 9D QC 9H");
  Deck deck(1, 5);
  EXPECT_EQ(deck.Remaining(), 40);
  deck.Reset(100000);
  EXPECT_EQ(Text(deck.Deal(2)), "7H 8S");
}

TEST(Deck, RunsOut) {
  Deck deck = Deck::FromOrder(Cards("AS 2C KH"), 2);
  EXPECT_EQ(Text(deck.Deal(5)), "AS 2C KH");
  EXPECT_FALSE(deck.DealOne());
  EXPECT_EQ(deck.Remaining(), 0);
}

TEST(Player, SortsSpadesHeartsClubsDiamondsAceFirst) {
  Player player = Seat(0, "3D AC 2S KH AS");
  player.SortHand();
  EXPECT_EQ(Text(player.Hand), "AS 2S KH AC 3D");
}

TEST(Player, FollowsSuitAndGivesUpOnlyItsOwnCards) {
  Player player = Seat(3, "3D AC 2S KD");
  EXPECT_EQ(Text(player.GetPlayableCards(Suit::Diamonds)), "3D KD");
  EXPECT_EQ(Text(player.GetPlayableCards(Suit::Hearts)), "3D AC 2S KD");
  EXPECT_EQ(Text(player.GetPlayableCards(std::nullopt)), "3D AC 2S KD");
  EXPECT_FALSE(player.PlayCard(C("4D")));
  EXPECT_FALSE(player.PlayCard(Card()));
  EXPECT_TRUE(player.PlayCard(C("AC")));
  EXPECT_EQ(player.DebugHand(), "[Player 3] (Team 1) Hand(3): 3♦, 2♠, K♦");
}

}  // namespace
}  // namespace card_core
