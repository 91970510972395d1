#include "economy/ZiviveRaruManager.h"
#include "economy/ZiviveRaruUI.h"
#include "tests/economy/EconomyTest.h"

namespace economy {
namespace {

using testing::ElementsAre;

class GoldenPathTest : public EconomyTest {
 protected:
  GoldenPathTest() { HasEntity("ZiviveRaru"); }
  void Start(int hands, const char* claimed, int premium = 0) {
    content["FlexData.Client"] = {{"ZiviveRaru", {{"HandsWon", hands}, {"ClaimedFree", claimed}}}};
    content["FlexData.Profile"] = {{"ZiviveRaru", {{"IsPremium", premium}}}};
    GoOnline();
    Node& screen = Scenes::Root().AddChild("Screen").Stretch();
    ZiviveRaruLayout(screen);
    screen.SetActive(true);
    Advance(0);
    ZiviveRaruUI::Instance->OpenZiviveRaruMenu();
    Settle();
    Advance(0.5);
  }
  static ZiviveRaruSlotUI& Slot(int level) {
    return *ZiviveRaruUI::Instance->contentParent->Child(static_cast<size_t>(level - 1))
                ->Get<ZiviveRaruSlotUI>();
  }
};

TEST_F(GoldenPathTest, KnowsWhatCanBeTaken) {
  struct Case {
    int hands;
    const char *free, *golden;
    int premium, level, progress;
    bool any;
  };
  GoOnline();
  for (auto& [hands, free, golden, premium, level, progress, any] :
       {Case{1, ",", ",", 0, 0, 1, false}, Case{7, ",1,2,", ",", 0, 3, 1, true},
        Case{7, ",1,2,3,", ",", 0, 3, 1, false}, Case{7, ",1,2,3,", ",1,3,", 1, 3, 1, true},
        Case{2, ",11,", ",", 0, 1, 0, true}, Case{2, ",1,", ",", 2, 1, 0, false},
        Case{75, ",", ",", 0, 30, 2, true}, Case{-7, ",", ",", 1, 0, 0, false}}) {
    PushClient(WriteJson(JsonObject{
        {"ZiviveRaru", {{"HandsWon", hands}, {"ClaimedFree", free}, {"ClaimedPremium", golden}}}}));
    PushProfile(WriteJson(JsonObject{{"ZiviveRaru", {{"IsPremium", premium}}}}));
    Settle();
    EXPECT_EQ(ZiviveRaruManager::CurrentLevel(), level) << hands;
    EXPECT_EQ(ZiviveRaruManager::ProgressToNextLevel(), progress) << hands;
    EXPECT_EQ(ZiviveRaruManager::HasAnyUnclaimedReward(), any) << hands << free;
  }
}

TEST_F(GoldenPathTest, APresentIsTakenOnce) {
  Start(5, ",1,");
  EXPECT_TRUE(Slot(1).freeCheckmark->IsActive());
  EXPECT_TRUE(Slot(2).highlightLine->IsActive());
  EXPECT_TRUE(Slot(3).darkOverlay->IsActive());
  IsSilent("ClaimZiviveRaruReward");
  Tap(Slot(2).freeRewardButton->node);
  EXPECT_FALSE(Slot(2).freeLight->IsActive()) << "A tap is answered before the server has.";
  Tap(Slot(2).freeRewardButton->node);
  ZiviveRaruManager::ClaimReward(1, false, {}, {});
  ZiviveRaruManager::ClaimReward(5, false, {}, {});
  Settle();
  EXPECT_THAT(called, ElementsAre(R"(ClaimZiviveRaruReward {"Level":2,"IsPremium":false})"));

  LogInAgain();  // the answer is lost for good, and the page stays open
  Gives("ClaimZiviveRaruReward", "No");
  Tap(Slot(2).freeRewardButton->node);
  Settle();
  EXPECT_TRUE(Slot(2).freeRewardButton->IsInteractable() && Slot(2).freeLight->IsActive());
  Gives("ClaimZiviveRaruReward", "Success", R"({"ZiviveRaru":{"ClaimedFree":",1,2,"}})");
  Tap(Slot(2).freeRewardButton->node);
  Settle();
  EXPECT_TRUE(Slot(2).freeCheckmark->IsActive());
}

TEST_F(GoldenPathTest, APresentWhoseAnswerIsLostStaysTaken) {
  Start(5, ",");
  IsSilent("ClaimZiviveRaruReward");
  Tap(Slot(2).freeRewardButton->node);
  PushClient(R"({"ZiviveRaru":{"ClaimedFree":",2,"}})");
  Settle();
  Advance(11);
  EXPECT_FALSE(Slot(2).freeRewardButton->IsInteractable());
  EXPECT_FALSE(ZiviveRaruManager::IsBusy());  // with the next one
}

TEST_F(GoldenPathTest, AGoldenPresentLeadsToThePass) {
  Start(5, ",");
  Tap(Slot(2).premiumRewardButton->node);
  Advance(0.5);
  EXPECT_TRUE(IsVisible("BuyPassPopup"));
  ZiviveRaruUI::Instance->CloseBuyPassPopup();
  Advance(0.1);
  ZiviveRaruUI::Instance->OpenBuyPassPopup();
  Advance(1);
  EXPECT_TRUE(IsVisible("BuyPassPopup"));

  PushProfile(R"({"ZiviveRaru":{"IsPremium":1}})");  // paid earlier
  Settle();
  Advance(0.5);
  EXPECT_FALSE(IsVisible("BuyPassPopup"));
  EXPECT_TRUE(HasText("اشتراک فعال است"));
}

TEST_F(GoldenPathTest, ASeasonIsAPersianMonth) {
  auto left = [](DateTime now) { return ZiviveRaruUI::GetSeasonTimeRemaining(now).Seconds(); };
  // Farvardin 1405 ends with the 20th of April 2026; Esfand 1403 had thirty days.
  EXPECT_EQ(left(DateTime::Of(2026, 4, 20, 19, 29)), 60);
  EXPECT_EQ(left(DateTime::Of(2026, 4, 20, 19, 30)), 31 * 86400);
  EXPECT_EQ(left(DateTime::Of(2026, 4, 20, 23, 0)), 31 * 86400 - 3.5 * 3600);
  EXPECT_EQ(left(DateTime::Of(2025, 3, 20, 19, 29)), 60);
}

}  // namespace
}  // namespace economy
