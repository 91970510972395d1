// Bids, kitty and trump: the order in which the table hears of them, and what every client refuses.
#include "match/AuctionSnapshot.h"
#include "tests/match/MatchTest.h"

namespace match {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;

class DealTest : public MatchTest {
 protected:
  DealTest() {
    prepare = [this](DoviGameSession& s) {
      if (s.node.name != "Seat0") return;
      auto note = [this, &s](std::string what) { story.push_back({s.SimulateTime(), std::move(what)}); };
      s.OnPhaseChanged.Add(Bind(s, [=](GamePhase phase) { note(std::string(NameOf(phase))); }));
      s.OnBidPlaced.Add(Bind(s, [=](int seat, int bid) { note(fmt::format("bid {} {}", seat, bid)); }));
      s.OnTurnChanged.Add(Bind(s, [=](int seat) { note(fmt::format("turn {}", seat)); }));
      s.OnHakemMustChooseTrump.Add(Bind(s, [=](int seat, const CardList& cards) {
        note(fmt::format("hakem {} of {}", seat, cards.size()));
      }));
      s.OnTrumpChosen.Add(Bind(s, [=](Suit) { note("trump"); }));
      s.OnKittyDiscarded.Add(Bind(s, [=](int) { note("discarded"); }));
      s.OnDealBatch.Add(Bind(s, [=](int seat, const CardList& cards, bool visible) {
        note(fmt::format("{} to {}{}", cards.size(), seat, visible ? " seen" : ""));
      }));
    };
  }
  std::vector<std::string> StorySince(size_t begin, size_t count = 99) const {
    std::vector<std::string> texts;
    for (size_t i = begin; i < story.size() && texts.size() < count; ++i) texts.push_back(story[i].second);
    return texts;
  }
  size_t Find(std::string_view what) const {
    return static_cast<size_t>(std::find_if(story.begin(), story.end(),
                                            [&](auto& entry) { return entry.second.starts_with(what); }) -
                               story.begin());
  }
  std::vector<std::pair<double, std::string>> story;
};

TEST_F(DealTest, WithoutAnAuctionTheHakemChoosesFromFiveCards) {
  Sit("Table_1");
  ASSERT_TRUE(UntilAll(GamePhase::Playing));
  int hakem = At(0).HakemIndex();
  std::string seen = hakem == 0 ? " seen" : "";
  EXPECT_THAT(StorySince(0, 3),
              ElementsAre("DealingFirstFive", fmt::format("5 to {}{}", hakem, seen), "ChoosingTrump"));
  size_t trump = Find("trump");
  EXPECT_EQ(story[trump + 1].second, "DealingRemaining");
  EXPECT_THAT(story[trump + 2].second, HasSubstr(" to "));
  EXPECT_EQ(story[trump].first, story[trump + 2].first);  // the next cards in the same tick
  for (const Player& player : At(0).Players()) EXPECT_THAT(player.Hand, SizeIs(13));
}

TEST_F(DealTest, ABlindHakemDoesNotSeeTheFirstCards) {
  for (int seed = 1; seed < 30 && (story.empty() || At(0).HakemIndex() != 0); ++seed) {
    for (auto& session : sessions)
      if (session) session->node.Destroy();
    relay = Relay();
    story.clear();
    Sit(Table{.mode = "Upside", .seed = seed});
    plays = {};
    Advance(2);
  }
  ASSERT_EQ(At(0).HakemIndex(), 0);
  EXPECT_EQ(story[1].second, "5 to 0");
}

TEST_F(DealTest, TheLastBidLeadsToKittyThenTrump) {
  Sit("Shelem");
  ASSERT_TRUE(UntilAll(GamePhase::Playing, 200));
  size_t end = Find("turn -1");
  int hakem = At(0).HakemIndex();
  EXPECT_THAT(story[end - 1].second, HasSubstr("bid "));
  EXPECT_EQ(story[end + 1].second, "ExchangingKitty");
  EXPECT_THAT(story[end + 2].second, HasSubstr(fmt::format("4 to {}", hakem)));
  EXPECT_THAT(StorySince(end + 3, 3),
              ElementsAre("discarded", "ChoosingTrump", fmt::format("hakem {} of 12", hakem)));
}

TEST_F(DealTest, AnAuctionWithoutAKittyGoesStraightToTrump) {
  Sit("Tarneeb");
  ASSERT_TRUE(UntilAll(GamePhase::Playing, 200));
  EXPECT_THAT(StorySince(Find("turn -1") + 1, 2),
              ElementsAre("ChoosingTrump", fmt::format("hakem {} of 13", At(0).HakemIndex())));
}

TEST_F(DealTest, ABidOnItsWayCantBeRepeated) {
  Sit("Tarneeb");
  plays = {};
  ASSERT_TRUE(UntilAll(GamePhase::Bidding));
  int seat = At(0).CurrentTurnIndex();
  DoviGameSession& bidder = At(seat);
  int sent = 0;
  relay.swallow = [&](int, int32_t) { return ++sent; };
  ASSERT_TRUE(bidder.IsLocalBidTurn());
  bidder.RequestPlaceBid(bidder.CurrentAuction()->MaximumBid() + 1);
  EXPECT_TRUE(bidder.IsLocalBidTurn());
  bidder.RequestPlaceBid(bidder.CurrentAuction()->MinimumBid());
  EXPECT_FALSE(bidder.IsLocalBidTurn());
  bidder.RequestPlaceBid(bidder.CurrentAuction()->MinimumBid());
  EXPECT_EQ(sent, 1);
}

TEST_F(DealTest, WhoeverIsOutbidMayBidAgain) {
  Sit("Tarneeb");
  plays = {};
  ASSERT_TRUE(UntilAll(GamePhase::Bidding));
  for (int bid = 7; bid <= 12; ++bid) {
    DoviGameSession& bidder = At(At(0).CurrentTurnIndex());
    ASSERT_TRUE(bidder.IsLocalBidTurn()) << bid;
    bidder.RequestPlaceBid(bid);
    Advance(0.5);
  }
}

// Every client must refuse the same texts.
TEST_F(DealTest, OnlyAPlainListOfOwnCardsIsADiscard) {
  Sit("Shelem");
  plays = {};
  ASSERT_TRUE(UntilAll(GamePhase::Bidding));
  const CardList& hand = Probe(0).Hand(1);
  auto ids = [&](std::vector<int> places) {
    std::string text;
    for (int place : places) text += (text.empty() ? "" : ",") + std::to_string(hand[place].Id());
    return text;
  };
  std::string three = ids({0, 1, 2}), fourth = std::to_string(hand[3].Id());
  int foreign = Probe(0).Hand(2)[0].Id();
  EXPECT_TRUE(Probe(0).Discards(three + "," + fourth, 1));
  for (const std::string& bad :
       {std::string(), three, ids({0, 1, 2, 3, 4}), ids({0, 1, 2, 2}), three + ",+" + fourth,
        three + ", " + fourth, three + "," + fourth + ",", three + ",,", three + ",52", three + ",-1",
        three + ",99999999999999999999", fmt::format("{},{}", three, foreign)})
    EXPECT_FALSE(Probe(0).Discards(bad, 1)) << bad;
}

// Whoever isn't meant, or comes at the wrong time, moves nothing.
TEST_F(DealTest, CallsThatDontFitChangeNothingAnywhere) {
  Sit("Shelem");
  plays = {};
  ASSERT_TRUE(UntilAll(GamePhase::Bidding));
  Advance(1);
  int seat = At(0).CurrentTurnIndex(), other = (seat + 1) % 4;
  uint32_t before = At(0).ComputeRoundStateHash();
  size_t told = story.size();
  relay.Forge(other + 1, "Net_PlaceBid", {seat, 100});   // in another's name
  relay.Forge(other + 1, "Net_PlaceBid", {other, 100});  // out of turn
  relay.Forge(seat + 1, "Net_PlaceBid", {seat, 101});    // no such bid
  relay.Forge(seat + 1, "Net_PlaceBid", {seat + 4, 100});
  relay.Forge(seat + 1, "Net_PlaceBid", {-1, 100});
  relay.Forge(seat + 1, "Net_PlaceBid", {std::string("x"), 100});
  relay.Forge(seat + 1, "Net_DiscardKitty", {seat, "1,2,3,4"});
  relay.Forge(seat + 1, "Net_ChooseTrump", {2});
  relay.Forge(seat + 1, "Net_PlayCard", {seat, Probe(0).Hand(seat)[0].Id()});
  relay.Forge(seat + 1, "Net_ReDeal", {});
  Advance(1);
  for (int i = 0; i < 4; ++i) {
    EXPECT_EQ(At(i).ComputeRoundStateHash(), before);
    EXPECT_EQ(At(i).CurrentTurnIndex(), seat);
    EXPECT_EQ(At(i).CurrentAuction()->MinimumBid(), At(i).CurrentAuction()->FirstBid());
  }
  EXPECT_EQ(story.size(), told);
}

TEST(AuctionSnapshot, JudgesLikeTheAuctionAndNeverChanges) {
  struct Auction : IAuction {
    bool canPass = true, isComplete = false;
    int step = 5;
    int CurrentBidder() const override { return 2; }
    int FirstBid() const override { return 100; }
    int BidStep() const override { return step; }
    int MinimumBid() const override { return 110; }
    int MaximumBid() const override { return 165; }
    bool CanPass() const override { return canPass; }
    bool IsComplete() const override { return isComplete; }
    int WinnerIndex() const override { return -1; }
    int WinningBid() const override { return 0; }
    bool IsLegalBid(int) const override { return false; }
    bool TryApply(int, int) override { return true; }
  } live;
  AuctionSnapshot copy(live);
  live.canPass = false;
  EXPECT_TRUE(copy.IsLegalBid(0) && copy.IsLegalBid(110) && copy.IsLegalBid(165));
  EXPECT_FALSE(copy.IsLegalBid(105) || copy.IsLegalBid(112) || copy.IsLegalBid(170) || copy.TryApply(2, 110));
  EXPECT_FALSE(AuctionSnapshot(live).IsLegalBid(0));
  live.step = 0;
  EXPECT_FALSE(AuctionSnapshot(live).IsLegalBid(110));
  live.isComplete = true;
  EXPECT_FALSE(AuctionSnapshot(live).IsLegalBid(110));
}

}  // namespace
}  // namespace match
