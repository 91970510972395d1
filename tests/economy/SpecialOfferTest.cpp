// When an offer shows, which of several, and how its panel behaves.
#include "economy/ShopUIManager.h"
#include "economy/SpecialOfferManager.h"
#include "economy/SpecialOfferUI.h"
#include "tests/economy/ShopTest.h"
#include "tests/support/TestTabs.h"
#include "ui_kit/AutoPanelAnimator.h"
#include "ui_kit/PopupTurns.h"
#include "ui_kit/Popups.h"

namespace economy {
namespace {

using testing::HasSubstr;

const SpecialOfferCampaign kCycle{
    .OfferId = "a", .SKU = "gem1", .Image = "HTTPS://pictures/a.png", .StartTime = "01/01/2025 00:00:00"};

std::string Shows(const SpecialOfferCampaign& campaign, DateTime now) {
  DateTime start, end;
  std::string reason;
  return campaign.TryGetWindow(now, start, end, &reason)
             ? start.Iso().substr(0, 13) + " " + end.Iso().substr(0, 13)
             : reason;
}

TEST(SpecialOfferCampaign, ReadsTimesWithAZoneOnly) {
  for (auto [text, hour] : {std::pair{"03/15/2025 20:30:00", 20},
                            {" 3/15/2025 9:30:00 ", 9},
                            {"2025-03-15T20:30:00Z", 20},
                            {"2025-03-15T20:30:00+03:30", 17},
                            {"2025-03-15T20:30:00", -1},
                            {"2025-03-15", -1},
                            {"03/15/2025", -1},
                            {"3/15/2025 8:30:00 PM", -1},
                            {"13/15/2025 20:30:00", -1},
                            {"", -1}}) {
    DateTime utc;
    bool isRead = SpecialOfferCampaign::TryUtc(text, utc);
    EXPECT_EQ(isRead ? utc.Split().hour : -1, hour) << text;
  }
}

TEST(SpecialOfferCampaign, ShowsInItsWindows) {
  auto day = [](int d, int hour = 0) { return DateTime::Of(2025, 1, d, hour); };
  EXPECT_EQ(Shows(kCycle, day(2)), "2025-01-01T00 2025-01-03T00");
  EXPECT_THAT(Shows(kCycle, day(3)), HasSubstr("inactive part"));
  EXPECT_EQ(Shows(kCycle, day(5)), "2025-01-05T00 2025-01-07T00");
  EXPECT_THAT(Shows(kCycle, DateTime{day(5).ticks - 1}), HasSubstr("inactive part"));

  SpecialOfferCampaign twice = kCycle;
  twice.RepeatCount = 2;
  EXPECT_EQ(Shows(twice, day(9)), "RepeatCount exhausted");
  SpecialOfferCampaign ends = kCycle;
  ends.EndTime = "01/02/2025 12:00:00";
  EXPECT_EQ(Shows(ends, day(2)), "2025-01-01T00 2025-01-02T12");
  EXPECT_THAT(Shows(ends, day(2, 12)), HasSubstr("EndTime reached: "));
  SpecialOfferCampaign fixed = kCycle;
  fixed.ScheduleMode = "fixed";
  EXPECT_EQ(Shows(fixed, day(2)), "Fixed schedule requires EndTime");
  fixed.EndTime = "01/10/2025 00:00:00";
  EXPECT_EQ(Shows(fixed, day(9, 23)), "2025-01-01T00 2025-01-10T00");
  SpecialOfferCampaign without = kCycle;
  without.ScheduleMode = "";
  EXPECT_EQ(Shows(without, day(2)),
            "Invalid schedule: Mode=[] ActiveHours=48 InactiveHours=48 RepeatCount=0");
}

TEST(SpecialOfferCampaign, TheFirstOfTheHighestPriorityWins) {
  auto offer = [](const char* id, int priority, const char* sku = "gem1",
                  const char* image = "https://p/a.png") {
    SpecialOfferCampaign campaign = kCycle;
    campaign.OfferId = id, campaign.Priority = priority, campaign.SKU = sku, campaign.Image = image;
    return campaign;
  };
  const SpecialOfferCampaign offers[] = {offer("low", 1),
                                         offer("first", 5),
                                         offer("second", 5),
                                         offer("bought", 6),
                                         offer("owned", 7, "pass"),
                                         offer("unknown", 8, "nothing"),
                                         offer("plain", 9, "gem1", "http://p/a.png"),
                                         offer("low", 10)};
  std::vector<std::string> passed;
  auto found = SpecialOfferCampaign::Select(
      offers, DateTime::Of(2025, 1, 2), [](auto& id) { return id == "bought"; },
      [](auto& sku) { return sku == "pass"; }, [](auto& sku) { return sku != "nothing"; },
      [&](auto& line) { passed.push_back(line); });
  ASSERT_TRUE(found);
  EXPECT_EQ(found->offerId, "first");
  EXPECT_THAT(passed,
              testing::ElementsAre("bought already purchased",
                                   "owned SKU already owned or ownership unavailable: pass",
                                   "unknown SKU missing from shop: nothing", "plain invalid HTTPS image URL",
                                   "Missing or duplicate OfferId: low"));
}

// --- With a server

class SpecialOfferTest : public ShopTest {
 protected:
  SpecialOfferTest() {
    content["FlexData.Profile"] = ParseJsonObject(R"({"ZiviveRaru":{"IsPremium":0}})");
    stand.answers["Entity.Update"] = [this](const JsonObject& input) -> std::optional<JsonObject> {
      auto found = entities.find(TextOf(Find(input, "Name")));
      if (found == entities.end()) return JsonObject{{"Success", false}};
      JsonArray properties;
      for (auto& [name, value] : found->second)
        properties.push_back(JsonObject{{"name", name}, {"type", "String"}, {"data", value}});
      Json data = JsonObject{{"name", found->first}, {"group", "any"}, {"properties", properties}};
      return JsonObject{{"Success", true}, {"Data", WriteJson(data)}};
    };
    SpecialOfferManager::SetDownload([this](const std::string& address, Callback<const Picture&> done) {
      downloads.emplace_back(address, done);
    });
    Offers("A");
    Offer("A", "gem1");
    Scenes::Register("Offers", [](Node& root) {
      Node& pages = root.AddChild("Pages").Stretch();
      pages.Add<TestTabs>();
      ShopLayout(pages);
      SpecialOfferLayout(root);
      ShopOverlaysLayout(root);
    });
  }

  void Offers(const std::string& names) {
    entities["SpecialOffersV2"] = {{"IsPanelActive", "True"}, {"OfferEntities", names}};
  }
  void Offer(const std::string& name, const std::string& sku, const std::string& priority = "0") {
    entities[name] = {{"OfferId", "offer-" + name},
                      {"sku", sku},
                      {"Image", "https://pictures/" + name},
                      {"btnText", R"({"Fa":"بخر","En":"Buy"})"},
                      {"IsPanleActive", "true"},
                      {"Priority", priority},
                      {"ScheduleMode", "Cycle"},
                      {"StartTime", "12/31/2026 00:00:00"}};
  }
  void Preload() {
    SpecialOfferManager::PreloadSpecialOffer(Bind(stand, [this] { ++loaded; }));
    Settle();
  }
  void Deliver(size_t index) {
    downloads[index].second(Picture::FromPixels(1, 1, {0xFFFFFFFF}));
    Settle();
  }

  std::map<std::string, std::map<std::string, std::string>> entities;
  std::vector<std::pair<std::string, Callback<const Picture&>>> downloads;
  int loaded = 0;
};

TEST_F(SpecialOfferTest, TheLatestPreloadDecides) {
  GoOnline();
  Preload();
  Offers(" B,,A;B\n");
  Offer("B", "bundle1", "1");
  Preload();
  Deliver(0);
  EXPECT_FALSE(SpecialOfferManager::CanPurchase());
  Deliver(1);
  EXPECT_EQ(loaded, 2);
  EXPECT_EQ(SpecialOfferManager::OfferId(), "offer-B");
  EXPECT_TRUE(SpecialOfferManager::CanPurchase());
  Preload();  // the same picture is at hand
  EXPECT_EQ(downloads.size(), 2u);
  EXPECT_TRUE(SpecialOfferManager::CanPurchase());

  std::string many;
  for (int i = 0; i < 33; ++i) many += "E" + std::to_string(i) + ",";
  Offers(many);
  Preload();
  EXPECT_FALSE(SpecialOfferManager::CachedData());
}

TEST_F(SpecialOfferTest, TheGoldenPassIsOfferedOnlyToThoseKnownNotToHaveIt) {
  Offer("A", "ziviveraru2");
  content["StoreProducts"] =
      R"([{"ProductId":"ziviveraru2","IRR_Price":1,"Dullers_Price":1,"KeyEntitys":[]}])";
  for (auto [profile, isOffered] : {std::pair{"{}", false},
                                    {R"({"ZiviveRaru":{"IsPremium":1}})", false},
                                    {R"({"ZiviveRaru":{"IsPremium":0}})", true}}) {
    content["FlexData.Profile"] = ParseJsonObject(profile);
    if (QuarnServer::IsOnline())
      LogInAgain();
    else
      GoOnline();
    Preload();
    EXPECT_EQ(!downloads.empty(), isOffered) << profile;
  }
}

TEST_F(SpecialOfferTest, ThePanelComesOnce) {
  GoOnline();
  Scenes::Load("Offers");
  Advance(0.1);
  Settle();
  Deliver(0);
  Advance(2.5);
  ASSERT_TRUE(IsVisible("SpecialOfferPanel"));
  EXPECT_TRUE(HasText("بخر"));
  EXPECT_TRUE(HasText("01 روز"));

  Store().purchaseAnswers = {TestStore::Answer::Failure};
  ASSERT_TRUE(Tap("SpecialOfferPanel/Buy"));
  EXPECT_TRUE(HasText("در حال اتصال..."));
  Settle();
  EXPECT_TRUE(HasText("بخر"));
  Advance(0.5);
  ASSERT_TRUE(Tap("ShopError/CloseError"));
  Advance(0.5);
  ASSERT_TRUE(Tap("SpecialOfferPanel/Buy"));
  Settle();
  Advance(1);
  EXPECT_FALSE(IsVisible("SpecialOfferPanel"));
  EXPECT_FALSE(SpecialOfferManager::CanPurchase());

  Offers("B");
  Offer("B", "bundle1");
  Scenes::Load("Offers");
  Advance(0.1);
  Settle();
  EXPECT_FALSE(IsVisible("SpecialOfferPanel"));

  SpecialOfferUI::ResetSession();
  Scenes::Load("Offers");
  Advance(0.1);
  Settle();
  Deliver(1);
  Advance(2.5);
  ASSERT_TRUE(IsVisible("SpecialOfferPanel"));
  SpecialOfferUI::ResetSession();
  AutoPanelAnimator::ClosePopup(Find("SpecialOfferPanel"));
  for (int i = 0; i < 4; ++i) Advance(10), Settle();
  EXPECT_FALSE(IsVisible("SpecialOfferPanel"));  // it was seen in this menu
}

TEST_F(SpecialOfferTest, OneThatNobodySawComesAgainAndGoesWithItsTime) {
  GoOnline();
  entities["A"]["EndTime"] = (SpecialOfferManager::ServerUtcNow() + TimeSpan::FromSeconds(60)).Iso();
  auto enter = [&] {
    Scenes::Load("Offers");
    Advance(0.1);
    Settle();
    if (downloads.size() == 1) Deliver(0);
    Advance(0.5);
  };
  Scenes::Register("Offers", [](Node& root) {
    root.AddChild("Pages").Stretch().Add<TestTabs>();
    SpecialOfferLayout(root);
    OpenInTurn(MakePopup(root, "Other", {}));
  });
  enter();
  EXPECT_TRUE(IsVisible("Other"));
  EXPECT_FALSE(IsVisible("SpecialOfferPanel"));

  enter();  // the player left before its turn came
  AutoPanelAnimator::ClosePopup(Find("Other"));
  Advance(1.5);
  EXPECT_TRUE(IsVisible("SpecialOfferPanel"));
  Advance(60);
  EXPECT_FALSE(IsVisible("SpecialOfferPanel"));
}

TEST_F(SpecialOfferTest, RoundsTheRestUpToMinutes) {
  Scenes::Load("Offers");
  Advance(0.1);
  auto& panel = *Scenes::Root().GetInChildren<SpecialOfferUI>();
  panel.RefreshCountdown(TimeSpan::FromSeconds(((2 * 24 + 3) * 60 + 4) * 60 + 10));
  EXPECT_EQ(panel.countdownText->Text(), "02 روز  03 ساعت  05 دقیقه");
  panel.RefreshCountdown(TimeSpan::FromSeconds(-5));
  EXPECT_EQ(panel.countdownText->Text(), "00 روز  00 ساعت  00 دقیقه");
}

}  // namespace
}  // namespace economy
