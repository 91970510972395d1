#include "economy/DonationPanelUI.h"
#include "economy/GiftInboxPanelUI.h"
#include "economy/NotEnoughCurrencyManager.h"
#include "tests/economy/EconomyTest.h"

namespace economy {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

class GiftTest : public EconomyTest {
 protected:
  void SetUp() override {
    HasEntity("Donation");
    content["FlexData.Client"] = ParseJsonObject(R"({"Resource":{"Coin":5000,"Cash":9},"Donation":{"Inbox":{
        "g1":{"Amount":1200,"SenderId":"a2","SenderName":"سارا","SenderAvatar":"Avatar02"},
        "g2":{"Amount":"300","SenderName":"علی"},"g3":{"Amount":0},"g4":null,"g5":{"Amount":-4}}}})");
    Gives("GetDonationInfo", R"({"Status":"Success","CurrentCoin":5000,"RemainingQuota":500,
        "Pkg1_Amount":100,"Pkg2_Amount":500,"Pkg3_Amount":1000})");
    GoOnline();
    Node& screen = Scenes::Root().AddChild("Screen").Stretch();
    DonationLayout(screen);
    GiftInboxLayout(screen);
    NotEnoughCurrencyLayout(screen);
    Node& badge = screen.AddChild("Badge");
    badge.Add<GiftBadgeUI>([&](GiftBadgeUI& view) {
      view.badgeObject = badge.AddChild("Count");
      view.countText = view.badgeObject->Add<Label>();
    });
    screen.SetActive(true);
    Advance(0);
  }
  void Open(const char* whom) {
    Panel().OpenPanel(whom);
    Settle();
    Advance(0.5);
  }
  static DonationPanelUI& Panel() { return *DonationPanelUI::Instance; }
  // Which packages could be given.
  static std::string Possible() {
    std::string packages;
    for (int package : {1, 2, 3}) {
      Panel().SelectPackage(package);
      if (Panel().btnDonate->IsInteractable()) packages += std::to_string(package);
    }
    Panel().SelectPackage(1);
    return packages;
  }
};

TEST_F(GiftTest, GivesAPackage) {
  Panel().OpenPanel("");
  EXPECT_FALSE(IsVisible("DonationPanel"));
  Panel().OpenPanel("a2");
  EXPECT_EQ(Possible(), "");  // nothing is known yet
  Open("a2");
  EXPECT_EQ(Possible(), "12");
  Panel().SelectPackage(0);
  Tap("Donate");
  EXPECT_FALSE(Panel().btnDonate->IsInteractable() || Panel().darkOverlays[0]->IsActive());
  Panel().SelectPackage(1);
  Gives("SendCoin", R"({"Status":"Success","NewBalance":4900,"RemainingDailyQuota":400})");
  Tap("Donate");
  Tap("Donate");
  Settle();
  Advance(0.5);
  EXPECT_EQ(called.back(), R"(SendCoin {"TargetAccountId":"a2","PackageId":1})");
  EXPECT_EQ(std::ranges::count(called, called.back()), 1);
  EXPECT_TRUE(IsVisible("Successful"));
  EXPECT_EQ(Panel().successQuotaText->Text(), "۴۰۰");

  Panel().SelectPackage(3);
  Panel().OpenPanel("a2");
  EXPECT_FALSE(Panel().darkOverlays[0]->IsActive());  // what is seen is what would be given
  EXPECT_TRUE(Panel().darkOverlays[2]->IsActive());
  Open("a2");
  Gives("SendCoin",
        R"({"Status":"Error","ErrorCode":"RecipientDailyLimitReached","RemainingRecipientQuota":-20})");
  Tap("Donate");
  Settle();
  Advance(0.5);
  EXPECT_TRUE(IsVisible("NotSuccessful"));
  EXPECT_THAT(Panel().notSuccessfulText->Text(), HasSubstr("فقط می‌تواند ۰ سکه"));

  Gives("GetDonationInfo",
        R"({"Status":"Success","CurrentCoin":5000,"RemainingQuota":500,"Pkg1_Amount":100})");
  Open("a2");
  EXPECT_FALSE(IsVisible("DonationPanel"));
}

TEST_F(GiftTest, AGiftWhoseAnswerWasLostIsNotOfferedAgain) {
  Open("a2");
  Gives("SendCoin", "FAILED");
  for (bool wasGiven : {false, true}) {
    if (wasGiven)
      Gives("GetDonationInfo", R"({"Status":"Success","CurrentCoin":4900,"RemainingQuota":400,
          "Pkg1_Amount":100,"Pkg2_Amount":500,"Pkg3_Amount":1000})");
    Tap("Donate");
    Settle();
    Advance(0.5);
    EXPECT_EQ(IsVisible("DonationPanel"), !wasGiven);
    EXPECT_EQ(IsVisible("Successful"), wasGiven);
  }

  Open("a2");
  IsSilent("GetDonationInfo");
  Tap("Donate");
  Settle();
  EXPECT_EQ(Possible(), "") << "It isn't known yet.";
  Advance(11);
  EXPECT_FALSE(IsVisible("DonationPanel"));
}

TEST_F(GiftTest, MissingCoinsAreChangedForTheSameReceiver) {
  PushClient(R"({"Resource":{"Coin":0}})");
  Open("a2");
  Gives("ExchangeCashForCoin", R"({"Status":"Success"})", R"({"Resource":{"Coin":600,"Cash":8}})");
  Gives("SendCoin", R"({"Status":"Success"})");
  Tap("Donate");
  Advance(0.5);
  Tap("Confirm");
  EXPECT_FALSE(Panel().btnDonate->IsInteractable());
  Panel().OpenPanel("b3");  // meanwhile
  Settle();
  EXPECT_THAT(called, testing::Not(testing::Contains(HasSubstr("SendCoin"))));

  PushClient(R"({"Resource":{"Coin":0}})");
  Open("a2");
  auto exchange = [&](const char* answer, const char* diff) {
    Gives("ExchangeCashForCoin", answer, diff);
    Tap("Donate");
    Advance(0.5);
    Tap("Confirm");
    Settle();
    Advance(0.5);
  };
  exchange(R"({"Status":"Error"})", "");
  EXPECT_TRUE(Panel().btnDonate->IsInteractable());
  exchange(R"({"Status":"Success"})", R"({"Resource":{"Coin":600,"Cash":8}})");
  EXPECT_EQ(called.back(), R"(SendCoin {"TargetAccountId":"a2","PackageId":1})");
}

TEST_F(GiftTest, TakesWhatWaits) {
  EXPECT_EQ(GiftBadgeUI::Instance->countText->Text(), "2");
  auto& inbox = *GiftInboxPanelUI::Instance;
  inbox.OpenPanel();
  Advance(0.5);
  EXPECT_EQ(inbox.totalGiftsAmountText->Text(), "۱٬۵۰۰");
  ASSERT_EQ(inbox.contentContainer->ChildCount(), 2u);
  auto first = [&]() -> Button& { return *inbox.contentContainer->Child(0)->Get<GiftRowUI>()->btnCollect; };
  Gives("ClaimGift", R"({"Status":"Error"})");
  Tap(first().node);
  EXPECT_FALSE(first().IsInteractable());
  Settle();
  EXPECT_TRUE(first().IsInteractable());  // it can be tried again
  Gives("ClaimGift", R"({"Status":"Success","Amount":1200})",
        R"({"Donation":{"Inbox":{"g1":{"Amount":0}}}})");
  Tap(first().node);
  inbox.OpenPanel();  // rebuilt while the claim runs
  Settle();
  EXPECT_EQ(called.back(), R"(ClaimGift {"GiftId":"g1"})");
  EXPECT_EQ(inbox.contentContainer->ChildCount(), 1u);
  EXPECT_EQ(inbox.totalGiftsAmountText->Text(), "۳۰۰");
  EXPECT_EQ(GiftBadgeUI::Instance->countText->Text(), "1");
  EXPECT_TRUE(Tap(first().node));  // however soon
}

}  // namespace
}  // namespace economy
