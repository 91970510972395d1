#include "profile/AvatarSelectionPanel.h"
#include "profile/EditProfilePanelUI.h"
#include "profile/MonthlyPrizePanelUI.h"
#include "profile/ProfileManager.h"
#include "profile/ProfilePanelUI.h"
#include "profile/ProfileSocialMedia.h"
#include "profile/ReportReasonPopup.h"
#include "tests/economy/EconomyTest.h"
#include "tests/support/TestTabs.h"
#include "ui_kit/AutoPanelAnimator.h"
#include "ui_kit/Players.h"
#include "ui_kit/PopupTurns.h"
#include "ui_kit/Popups.h"

namespace profile {
namespace {

using economy::EconomyTest;
using namespace platform::Headless;
using testing::Contains;
using testing::ElementsAre;

class ProfilePanelTest : public EconomyTest {
 protected:
  void SetUp() override {
    for (const char* entity : {"Profile", "Avatar", "Leaderboard", "SocialMedia"}) HasEntity(entity);
    content["FriendMembers"] = ParseJson(R"([{"Info":{"AccountId":"f1","IsOnline":true}}])").value();
    stand.answers["Profile.Get"] = [this](const JsonObject&) { return clanReply; };
    GoOnline();
    Node& screen = Scenes::Root().AddChild("Screen").Stretch();
    ProfileLayout(screen);
    EditProfileLayout(screen);
    AvatarSelectionLayout(screen);
    MonthlyPrizeLayout(screen);
    screen.AddChild("Pages").Add<TestTabs>();
    screen.SetActive(true);
    Advance(0);
  }
  static ProfilePanelUI& Panel() { return *ProfilePanelUI::Instance; }
  void Open(const std::string& id) {
    Panel().OpenProfileFromNetwork(id);
    Settle();
    Advance(0.5);
  }
  static std::string User(const std::string& name, const std::string& more = "") {
    return R"({"success":true,"user":{"id":"77","nickname":")" + name + "\"" + more + "}}";
  }

  JsonObject clanReply = ParseJsonObject(R"({"ProfileData":{"IsOnline":true,"InGame":false,"FriendState":3,
      "ClanInfo":{"ClanId":"c1","Name":"آسمان","TotalResourceValue":5400}}})");
};

TEST_F(ProfilePanelTest, ShowsOnlyWhoWasOpenedLast) {
  IsSilent("Get");
  std::string asked;
  stand.answers["Profile.Get"] = [&](auto&) { return asked = stand.askedId, std::nullopt; };
  Panel().OpenProfileFromNetwork("a");
  Settle();
  EXPECT_TRUE(IsVisible("Loading"));
  Vec2 size = Panel().profilePanel->RectSize();
  Gives("Get", User("رضا"));
  stand.answers["Profile.Get"] = [this](auto&) { return clanReply; };
  Open("b");
  stand.Push(R"({"type":"Response","data":{"id":")" + asked + R"(","result":{"ProfileData":{"IsOnline":true,
      "InGame":false,"FriendState":3,"ClanInfo":{"ClanId":"c2","Name":"دیگری","TotalResourceValue":1}}}}})");
  Settle();
  EXPECT_EQ(Panel().profilePanel->RectSize(), size);  // no button has moved under the finger
  EXPECT_EQ(Panel().nicknameText->Text(), "رضا");
  EXPECT_EQ(Panel().uniqueIdText->Text(), "#77");
  EXPECT_EQ(Panel().clanNameText->Text(), "آسمان");
  EXPECT_TRUE(IsVisible("SendRequest"));
  Panel().OpenProfileFromNetwork("a");  // closed before the answer
  Panel().Close();
  Settle();
  Advance(0.5);
  EXPECT_FALSE(IsVisible("ProfilePanel"));
  Gives("Get", R"({"success":false})");
  Open("a");
  EXPECT_FALSE(IsVisible("ProfilePanel"));
}

TEST_F(ProfilePanelTest, SaysHowLongAPlayerIsThere) {
  for (auto [days, shown] : {std::pair{",\"x\":1", "1 ماه"},
                             {",\"day_old\":44", "1 ماه"},
                             {",\"day_old\":45", "2 ماه"},
                             {",\"day_old\":364", "13 ماه"},
                             {",\"day_old\":365", "1 سال"},
                             {",\"day_old\":731", "3 سال"}}) {
    Gives("Get", User("", days));
    Open("a");
    EXPECT_EQ(Panel().ageNumberText->Text() + " " + Panel().ageUnitText->Text(), shown);
  }
  EXPECT_EQ(Panel().nicknameText->Text(), "---");
}

TEST_F(ProfilePanelTest, LinksOpenOnePageOfWhoeverHasTheGoldenPass) {
  std::string links = R"("SocialMedia":{"Telegram":" @sara&x=1 ","Instagram":"a/../b","Rubika":""})";
  Gives("Get", User("س", ",\"profile\":{" + links + "}"));
  Open("a");
  EXPECT_FALSE(Panel().socialLinksBGPanel->IsActive());
  Gives("Get", User("س", ",\"profile\":{\"ZiviveRaru\":{\"IsPremium\":1}," + links + "}"));
  Open("a");
  EXPECT_FALSE(IsVisible("Rubika"));
  Tap("Telegram");
  Tap("Instagram");
  EXPECT_THAT(HandedOver(), ElementsAre("link tg://resolve?domain=sara%26x%3D1",
                                        "link https://www.instagram.com/a%2F..%2Fb"));
}

TEST_F(ProfilePanelTest, AFriendshipChangesOnlyForWhoIsShown) {
  Gives("Get", User("الف"));
  std::vector<std::string> asked;
  stand.answers["Friends.SendFriendRequest"] = [&](const JsonObject& input) -> std::optional<JsonObject> {
    asked.push_back(platform::TextOf(Find(input, "AccountId")));
    return JsonObject{{"Data", JsonObject{{"Status", 0}, {"Error", ""}}}};
  };
  Open("a");
  auto answers = std::exchange(stand.answers["Friends.SendFriendRequest"], [&](const JsonObject& input) {
    asked.push_back(platform::TextOf(Find(input, "AccountId")));
    return std::nullopt;
  });
  Tap("SendRequest");
  Panel().OpenProfileFromNetwork("b");
  Settle();
  stand.answers["Friends.SendFriendRequest"] = answers;
  EXPECT_THAT(asked, ElementsAre("a"));
  EXPECT_TRUE(Panel().btnSendRequest->node.IsActive());
  EXPECT_TRUE(Panel().btnSendRequest->IsInteractable());
  Advance(0.5);
  Tap("SendRequest");
  Settle();
  EXPECT_TRUE(IsVisible("RequestSent"));
  Open("f1");
  EXPECT_TRUE(IsVisible("RemoveFriend"));
  clanReply["ProfileData"].as_object()["FriendState"] = 4;
  Open("c");  // was asked another day
  EXPECT_TRUE(IsVisible("RequestSent"));
  clanReply["ProfileData"].as_object()["FriendState"] = 0;
  Open("d");  // has asked
  EXPECT_TRUE(HasText("پذیرش دوستی"));
  Open("acc-1001");
  EXPECT_TRUE(IsVisible("EditProfile"));
  EXPECT_FALSE(IsVisible("Options"));
}

TEST_F(ProfilePanelTest, AFaceCanBeTapped) {
  Node& face = *Portrait(Scenes::Root(), "Avatar02", 200).node.Parent();
  Tappable(face).SetTap(Bind(stand, [] { Panel().OpenProfileFromNetwork("a"); }));
  face.SetActive(true);
  Advance(0);
  ASSERT_TRUE(Tap(face));
  EXPECT_TRUE(IsVisible("ProfilePanel"));
}

TEST_F(ProfilePanelTest, BadgesThatWereWonStandFirst) {
  std::vector<std::string> order;
  for (auto& [badge, count] : BadgesInOrder(
           FlexData::Parse(std::string_view(R"({"first_win":1,"daily_2":2,"weekly_3":1,"monthly_1":0})"))))
    order.push_back(badge->BadgeId);
  order.resize(4);
  EXPECT_THAT(order, ElementsAre("weekly_3", "daily_2", "first_win", "monthly_1"));
}

TEST_F(ProfilePanelTest, ANameIsTakenOnceItIsPaid) {
  PushClient(R"({"Meta":{"HasChangedName":true},"Resource":{"Coin":999}})");
  Settle();
  auto& editor = *EditProfilePanelUI::Instance;
  ui_kit::AutoPanelAnimator::OpenPopup(&editor.node);
  Advance(0.5);
  editor.usernameInput->SetText(" رستم ");
  EXPECT_FALSE(editor.btnSubmitUsername->IsInteractable());
  PushClient(R"({"Resource":{"Coin":1000}})");
  Settle();
  EXPECT_TRUE(editor.btnSubmitUsername->IsInteractable());
  for (const char* name : {"رس", "Sara"}) {  // too short, and the present one
    editor.usernameInput->SetText(name);
    EXPECT_FALSE(editor.btnSubmitUsername->IsInteractable());
  }
  editor.usernameInput->SetText("رستم");
  Gives("ChangeName", R"({"Status":"Error","Message":"no"})");
  Tap("SubmitUsername");
  editor.usernameInput->SetText("Sara");
  Settle();
  EXPECT_EQ(ProfileManager::Nickname(), "Sara");
  EXPECT_FALSE(editor.btnSubmitUsername->IsInteractable()) << "The old name would be paid for.";
  editor.usernameInput->SetText("رستم۲");
  EXPECT_TRUE(editor.btnSubmitUsername->IsInteractable());
  Gives("ChangeName", "FAILED",
        R"({"Meta":{"HasChangedName":false},"Resource":{"Coin":0}})");  // paid all the same
  Tap("SubmitUsername");
  Settle();
  EXPECT_TRUE(HasText("تأیید (رایگان)"));
  EXPECT_TRUE(editor.btnSubmitUsername->IsInteractable());
  editor.usernameInput->SetText("رستم");
  Gives("ChangeName", "", R"({"Resource":{"Coin":5000}})");  // paid, and pushed before the answer
  Tap("SubmitUsername");
  editor.usernameInput->SetText("رستم ");
  EXPECT_FALSE(editor.btnSubmitUsername->IsInteractable());
  Settle();
  EXPECT_EQ(ProfileManager::Nickname(), "رستم");
  EXPECT_TRUE(HasText("نام شما با موفقیت تغییر یافت"));
  EXPECT_TRUE(HasText("تأیید (۱۰۰۰ سکه)")) << "The server takes no second one, also before it has said so.";

  called.clear();
  Tap("SaveSocialIds");  // only with the golden pass
  EXPECT_TRUE(called.empty());
  PushProfile(R"({"ZiviveRaru":{"IsPremium":1}})");
  Settle();
  Tap("SaveSocialIds");
  Settle();
  EXPECT_EQ(called.size(), 3u);
  EXPECT_TRUE(HasText("ذخیره شدند"));
}

TEST_F(ProfilePanelTest, AnIdThatWasNotSavedIsNotShown) {
  Node& page = Scenes::Root().AddChild("Page").Stretch();
  ProfileSocialMedia& media = SocialMediaLayout(Column(page), page);
  page.SetActive(true);
  PushProfile(R"({"ZiviveRaru":{"IsPremium":1},"SocialMedia":{"Telegram":"sara"}})");
  Settle();
  media.SetupProfile(true, "sara", "", "");
  auto save = [&] {
    Tap(media.entries[0].edit->node);
    media.inputFieldId->SetText("rostam");
    Advance(0.5);
    Tap("SaveSocialId");
    Settle();
    Advance(0.5);
    return media.entries[0].name->Text();
  };
  Gives("SetSocialMedia", "FAILED");
  EXPECT_EQ(save(), "sara");
  stand.Push(R"({"type":"Entity.Update","Name":"SocialMedia","Group":"Manager","Data":null})");
  Settle();
  EXPECT_EQ(save(), "sara");
}

TEST_F(ProfilePanelTest, APortraitIsBoughtAndChosen) {
  PushClient(R"({"Inventory":{"Owned":"Avatar01"},"Resource":{"Cash":2000}})");
  Settle();
  auto& grid = *AvatarSelectionPanel::Instance;
  ui_kit::AutoPanelAnimator::OpenPopup(&grid.node);
  Settle();
  Advance(0.5);
  AvatarItem& item = *grid.avatarItems[0];
  EXPECT_EQ(item.AvatarKey, "Avatar21");  // new ones first
  Gives("BuyAvatar", "Success");
  Tap(item.BuyButton->node);
  Settle();
  Advance(0.5);
  Tap(item.ChooseImage->node);
  EXPECT_EQ(ProfileManager::CurrentAvatarKey(), "Avatar21");
  EXPECT_TRUE(item.AlreadyChosen->IsVisible());
}

// Other popups may go first, and the app may be closed or a match begin meanwhile.
TEST_F(ProfilePanelTest, ThePortraitsComeByThemselvesUntilTheyWereSeen) {
  Node& first = ui_kit::MakePopup(Scenes::Root(), "First", {.height = 500});
  ui_kit::AutoPanelAnimator::OpenPopup(&first);
  auto start = [] {
    Node& menu = Scenes::Root().AddChild("Menu");
    menu.Add<FirstTimeAvatarPopup>();
    menu.SetActive(true);
    Advance(2);
    return AvatarSelectionPanel::Instance->node.IsVisible();
  };
  EXPECT_FALSE(start());
  ui_kit::LeaveTurns(&AvatarSelectionPanel::Instance->node);  // the app is closed
  ui_kit::AutoPanelAnimator::ClosePopup(&first);
  EXPECT_TRUE(start());
  ui_kit::AutoPanelAnimator::ClosePopup(&AvatarSelectionPanel::Instance->node);
  EXPECT_FALSE(start());
}

TEST_F(ProfilePanelTest, AMonthsPrizeWaitsUntilItIsCollected) {
  Gives("CheckAndClaimBadges", R"({"Status":"Success","Badges":{"daily_1":2},
      "MonthlyPrizes":[{"Cash":500,"Rank":2,"Board":"monthly-1404-7"}]})");
  Node& claims = Scenes::Root().AddChild("Claims");
  claims.Add<BadgeManager>();
  claims.SetActive(true);
  Settle();
  Advance(0.5);
  EXPECT_THAT(called, Contains(R"(CheckAndClaimBadges {"PrizePanel":true})"));
  EXPECT_EQ(BadgeManager::Instance->MyBadges["daily_1"], 2);
  EXPECT_TRUE(HasText("شما نفر دوم رقابت ماه مهر شدید!"));
  Gives("CollectMonthlyPrizes", "FAILED");
  Tap("Claim");
  Settle();
  EXPECT_TRUE(HasText("تلاش دوباره"));
  Gives("CollectMonthlyPrizes", R"({"Status":"Success","MonthlyPrizes":[]})");
  Tap("Claim");
  Settle();
  Advance(0.5);
  EXPECT_FALSE(IsVisible("MonthlyPrizePanel"));

  auto message = [](const char* prize) {
    return MonthlyPrizePanelUI::BuildMessage(ParseJson(prize).value().as_array());
  };
  EXPECT_EQ(message(R"([{"Rank":15,"Board":"monthly"}])"), "شما نفر 15 رقابت ماه  شدید!");
}

// A way to another page closes every window. The dark behind this one would lock the whole menu.
TEST_F(ProfilePanelTest, AReportLeavesNoDarkBehind) {
  ReportReasonPopup::Show("", Bind(stand, [](const std::string&, Callback<bool>) {}));
  Advance(0.5);
  ASSERT_TRUE(IsVisible("ReportReasonPopup/Background"));
  AutoPanelAnimator::ClosePopup(Scenes::Root().GetInChildren<ReportReasonPopup>()->Window);
  Advance(0.5);
  EXPECT_FALSE(IsVisible("ReportReasonPopup/Background"));
}

}  // namespace
}  // namespace profile
