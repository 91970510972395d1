#include "economy/BoosterStatusUI.h"
#include "economy/ComingSoonController.h"
#include "economy/DonationPanelUI.h"
#include "economy/NotEnoughCurrencyManager.h"
#include "economy/PromoCodePanel.h"
#include "economy/ShopUIManager.h"
#include "platform/device/Preferences.h"
#include "platform/input/Input.h"
#include "profile/LeaderboardUI.h"
#include "shell/menu/FooterMenu.h"
#include "shell/menu/MainMenuButtons.h"
#include "table/RewardTransitionData.h"
#include "table/SettingsMenuAnimator.h"
#include "tests/app/AppTest.h"
#include "ui_kit/Doors.h"
#include "ui_kit/PopupTurns.h"
#include "ui_kit/Popups.h"
#include "ui_kit/UIAudioManager.h"

namespace app {
namespace {

using shell::FooterMenu;

class MenuTest : public AppTest {
 protected:
  void SetUp() override { GoToMenu(); }
  static FooterMenu& Menu() { return *FooterMenu::Instance; }
  // Where a page or bar stands, in widths of the screen.
  static float Place(const char* name) {
    Node* node = Scenes::Root().Find(name);
    return node->Position().x / Scenes::Root().RectSize().x;
  }
  static void Swipe(float by, double seconds) { Drag({540, 1300}, {540 + by, 1300}, seconds); }
  static float HeaderY() { return Scenes::Root().Find("Header")->Position().y; }
};

TEST_F(MenuTest, ChangesTabsByTapAndBySwipe) {
  EXPECT_EQ(Menu().CurrentTab(), FooterMenu::kHome);
  Tap("ShopTab");
  Advance(0.5);
  EXPECT_EQ(Menu().CurrentTab(), FooterMenu::kShop);
  EXPECT_FLOAT_EQ(Place("ShopPage"), 0);
  EXPECT_FLOAT_EQ(Place("HomePage"), 2);

  struct Case {
    float by;
    double seconds;
    int tab;
  };
  // From the shop: beyond the edge, far enough, too short, short but fast.
  for (auto [by, seconds, tab] :
       {Case{500, 0.5, 0}, Case{-300, 0.8, 1}, Case{-150, 0.8, 1}, Case{-150, 0.1, 2}, Case{150, 0.1, 1}}) {
    Swipe(by, seconds);
    EXPECT_EQ(Menu().CurrentTab(), tab) << by << " in " << seconds;
    Advance(0.5);
    EXPECT_FLOAT_EQ(Place("ShopPage"), static_cast<float>(-tab));
  }
  // Nor is there anything beyond the other end.
  Menu().OpenTab(FooterMenu::kClan);
  Advance(0.5);
  Swipe(-500, 0.1);
  EXPECT_EQ(Menu().CurrentTab(), FooterMenu::kClan);
  Menu().OpenTab(1);
  Advance(0.5);

  // Within a single frame there is no speed.
  Input::PointerDown(0, {540, 1300});
  Advance(0);
  Input::PointerUp(0, {390, 1300});
  Advance(0.5);
  EXPECT_EQ(Menu().CurrentTab(), 1);
}

TEST_F(MenuTest, SendsASubPanelBackByASwipe) {
  Tap("Play");
  Advance(0.6);
  EXPECT_FLOAT_EQ(Place("GameTables"), 0);
  EXPECT_FLOAT_EQ(Place("MainPanel"), -1);
  EXPECT_FLOAT_EQ(Scenes::Root().Find("Footer")->Position().y, -300);
  Swipe(-500, 0.3);
  EXPECT_EQ(Menu().CurrentTab(), FooterMenu::kHome);
  Advance(0.6);
  EXPECT_FALSE(IsVisible("GameTables"));
  EXPECT_FLOAT_EQ(Place("MainPanel"), 0);
  EXPECT_FLOAT_EQ(Scenes::Root().Find("Footer")->Position().y, 0);
}

TEST_F(MenuTest, OpensAPanelAgainWhileItStillLeaves) {
  auto& home = *Menu().mainMenuButtons;
  home.OnPlayClicked();
  Advance(0.5);
  home.OnBackClicked();
  Advance(0.1);
  home.OnPlayClicked();
  Advance(1);
  EXPECT_TRUE(IsVisible("GameTables"));
  EXPECT_FLOAT_EQ(Place("GameTables"), 0);
}

TEST_F(MenuTest, NothingJumpsUnderHastyFingers) {
  Swipe(-500, 0.1);
  ASSERT_EQ(Menu().CurrentTab(), FooterMenu::kSocial);
  float onItsWay = Place("SocialPage");
  Input::PointerDown(0, {540, 1300});
  Input::PointerMove(0, {500, 1300});
  Advance(0);
  EXPECT_GT(onItsWay, 0.3f);
  EXPECT_NEAR(Place("SocialPage"), onItsWay, 0.15f);
  // A second finger opens another page, and the first lets go.
  Tap("HomeTab");
  Input::PointerMove(0, {900, 1300});
  Advance(0.5);
  EXPECT_FLOAT_EQ(Place("HomePage"), 0);
  Input::PointerUp(0, {900, 1300});
  Advance(0.5);
  EXPECT_FLOAT_EQ(Place("HomePage"), 0);

  Input::PointerDown(0, {540, 1300});
  Input::PointerMove(0, {700, 1300});
  Advance(0.1);
  Menu().mainMenuButtons->OnPlayClicked();
  Advance(0.1);
  float place = Place("GameTables");
  Menu().mainMenuButtons->OnPlayClicked();
  EXPECT_FLOAT_EQ(Place("GameTables"), place);
  Advance(0.5);
  Input::PointerUp(0, {700, 1300});
  Advance(0.5);
  EXPECT_FLOAT_EQ(Place("GameTables"), 0);
  EXPECT_FLOAT_EQ(Place("HomePage"), 0);
}

TEST_F(MenuTest, AFriendWhoComesOnlineIsNotWrittenToByMistake) {
  auto comes = [&](const char* id) {
    JsonObject info{{"AccountId", id}, {"Nickname", id},        {"UniqueId", id},
                    {"Avatar", "{}"},  {"OfflineDateTime", ""}, {"IsOnline", true}};
    stand.Push(WriteJson(JsonObject{
        {"type", "Friends"},
        {"Data",
         JsonObject{{"Type", "OnAddFriend"}, {"Data", JsonObject{{"Info", info}, {"State", "Accepted"}}}}}}));
    return WaitFor([&] { return HasText(id); });
  };
  Menu().mainMenuButtons->OnDorhamiClicked();
  Advance(1);
  ASSERT_TRUE(comes("Sahar"));
  ASSERT_TRUE(comes("Babak"));  // the newest first
  Node& first = *Find("OnlineFriends/Friend")->Parent()->Child(1);
  Vec2 place = first.LocalToWorld(first.LocalRect().Center());
  Drag(place, place, 0);
  Advance(1);
  EXPECT_FALSE(IsVisible("PrivateChatPanel"));
  Drag(place, place, 0);
  EXPECT_TRUE(Shows("PrivateChatPanel"));
}

// The way back stands where the way to the player's own page lies behind it.
TEST_F(MenuTest, ASecondTapOnTheWayBackLeadsNowhere) {
  struct Case {
    const char *opens, *page, *back;
  };
  for (auto [opens, page, way] : {Case{"OpenLeaderboard", "LeaderboardPanel", "Close"},
                                  Case{"OpenZiviveRaru", "ZiviveRaruPanel", "CloseGoldenPath"},
                                  Case{"Player", "ProfilePage", "Back"}}) {
    ASSERT_TRUE(Tap(opens));
    Advance(1);
    Node& back = *Scenes::Root().Find(page)->Find(way);
    Vec2 place = back.LocalToWorld(back.LocalRect().Center());
    for (int i = 0; i < 2; ++i) {
      Drag(place, place, 0);
      Advance(0.1);
    }
    Advance(1);
    EXPECT_FALSE(IsVisible(page) || IsVisible("ProfilePage")) << opens;
  }
}

TEST_F(MenuTest, BringsTheHeaderBackToItsPlace) {
  float home = HeaderY();
  Tap("SocialTab");
  Advance(0.5);
  EXPECT_GT(HeaderY(), home + 190);
  for (int tab : {2, 3, 4, 2, 4, 1}) {
    Menu().OpenTab(tab);
    Advance(0.05);
  }
  Advance(1);
  EXPECT_FLOAT_EQ(HeaderY(), home);
  Menu().OpenTab(FooterMenu::kClan);
  Advance(0.1);
  Menu().OpenTab(FooterMenu::kHome);
  Menu().mainMenuButtons->OnDorhamiClicked();
  Advance(1);
  EXPECT_GT(HeaderY(), home + 190);
}

TEST_F(MenuTest, ShowsWhatTheServerPaysAndCountsUpWhatAMatchBrought) {
  EXPECT_EQ(TextOf("Coins"), "۵٬۰۰۰");
  auto pay = [this](const char* coins) {
    stand.Push(std::string(R"({"type":"FlexData.Update","DomainName":"Client","Diff":{"Resource":{"Coin":)") +
               coins + "}}}");
  };
  pay("4900");
  EXPECT_TRUE(WaitFor([] { return TextOf("Coins") == "۴٬۹۰۰"; }));
  ASSERT_TRUE(Tap("Coins"));
  EXPECT_EQ(Menu().CurrentTab(), FooterMenu::kShop);

  *table::RewardTransitionData = {
      .HasPendingRewards = true, .IsWin = true, .Coins = 900, .XP = 20, .Trophies = 5};
  Scenes::Load("Menu");
  Advance(0.3);
  EXPECT_EQ(TextOf("Coins"), "۴٬۰۰۰");
  Node& offer = ui_kit::MakePopup(Scenes::Root(), "Offer", {.title = "پیشنهاد"});
  ui_kit::OpenInTurn(offer);
  pay("6000");  // while they fly
  Live(1.5);
  EXPECT_FALSE(offer.IsActive());
  Live(2.5);
  EXPECT_EQ(TextOf("Coins"), "۶٬۰۰۰");
  EXPECT_TRUE(offer.IsActive());
  EXPECT_FALSE(table::RewardTransitionData->HasPendingRewards);
}

TEST_F(MenuTest, TheShopOpensWhereItIsWanted) {
  auto& shop = *economy::ShopUIManager::Instance;
  auto open = [](int tab) {
    Menu().OpenTab(tab);
    Advance(0.5);
  };
  open(FooterMenu::kShop);
  shop.list->SetVertical(0);
  Advance(0.1);
  ASSERT_TRUE(Tap("PromoCode/Code"));
  Type("OLD");
  open(FooterMenu::kHome);
  open(FooterMenu::kShop);
  EXPECT_EQ(shop.list->Normalized().y, 1);
  EXPECT_EQ(shop.promoCode->codeInputField->Text(), "");

  open(FooterMenu::kHome);
  economy::NotEnoughCurrencyManager::Instance->ShowGoToStorePanel({});
  Advance(0.5);
  ASSERT_TRUE(Tap("GoToStore/OpenStore"));
  Advance(0.5);
  EXPECT_TRUE(Tap("gem6/Buy"));
  Advance(0.5);
  ASSERT_TRUE(Tap("CloseError"));
  Advance(0.5);
  shop.list->SetVertical(0);
  ASSERT_TRUE(Tap("Header/Coins"));
  Advance(0.5);
  EXPECT_TRUE(Tap("Package1/Buy"));
  Advance(0.5);

  open(FooterMenu::kHome);
  profile::LeaderboardUI::Instance->OpenPanel();
  economy::BoosterStatusUI::Instance->OpenPopup();
  Advance(0.5);
  ASSERT_TRUE(Tap("GoToShop"));
  Advance(0.5);
  EXPECT_FALSE(profile::LeaderboardUI::Instance->rows->node.IsVisible());
  EXPECT_TRUE(Tap("booster_gold/Buy"));
}

TEST_F(MenuTest, HasAScreenBehindEachDoor) {
  EXPECT_TRUE(Scenes::Find<ui_kit::ProfileOpener>());
  EXPECT_TRUE(Scenes::Find<ui_kit::ClanPreviewOpener>());
  EXPECT_TRUE(Scenes::Find<ui_kit::FriendlyRooms>());
}

TEST_F(MenuTest, TellsTheOthersHowFarThePlayerHasCome) {
  stand.Push(R"({"type":"FlexData.Update","DomainName":"Profile","Diff":{"Progress":{"XP":1520}}})");
  EXPECT_TRUE(WaitFor([&] {
    auto told = stand.Inputs("Profile.ChangeAvatar");
    return !told.empty() && told.back().find("1520") != std::string::npos;
  }));
}

TEST_F(MenuTest, WaitsForNothingForEver) {
  auto never = [](auto&) { return std::nullopt; };
  JsonObject letter{{"id", "i1"},      {"fromId", "SERVER"},    {"subject", "سلام"},
                    {"body", ""},      {"flexData", "{}"},      {"dateTime", "0001-01-01T00:00:00Z"},
                    {"isRead", false}, {"fromAccount", nullptr}};
  JsonObject unreadable = letter;
  unreadable["dateTime"] = "yesterday";
  auto inbox = [&](const JsonArray& items) {
    stand.answers["Inbox.GetList"] = [items](auto&) { return JsonObject{{"Items", items}}; };
  };
  stand.answers["Inbox.GetList"] = never;
  ASSERT_TRUE(Tap("Inbox"));
  Live(11);
  inbox({unreadable});
  ASSERT_TRUE(Tap("InboxPanel/Retry"));
  Live(11);
  inbox({unreadable, letter});
  ASSERT_TRUE(Tap("InboxPanel/Retry"));
  EXPECT_TRUE(Shows("Message"));
  EXPECT_EQ(TextOf("Message/Time"), "");
  Advance(11);
  EXPECT_FALSE(IsVisible("InboxPanel/Retry"));
  ASSERT_TRUE(Tap("InboxPanel/CloseButton"));
  Advance(0.5);
  for (int i = 0; i < 30; ++i)
    stand.Push(WriteJson(
        JsonObject{{"type", "Inbox.RawData"},
                   {"Data", JsonObject{{"Type", "NewMessage"}, {"Data", JsonObject{{"message", letter}}}}}}));
  EXPECT_TRUE(WaitFor([] { return TextOf("Inbox/Unread") == "30"; }));

  // Closed before the letters came: they are still to be read.
  std::string asked;
  stand.answers["Inbox.GetList"] = [&](auto&) { return asked = stand.askedId, std::nullopt; };
  ASSERT_TRUE(Tap("Inbox"));
  ASSERT_TRUE(WaitFor([&] { return !asked.empty(); }));
  Advance(0.5);
  ASSERT_TRUE(Tap("InboxPanel/CloseButton"));
  Advance(0.5);
  stand.Push(WriteJson(
      JsonObject{{"type", "Response"},
                 {"data", JsonObject{{"id", asked}, {"result", JsonObject{{"Items", JsonArray{letter}}}}}}}));
  Live(0.5);
  EXPECT_EQ(TextOf("Inbox/Unread"), "30");

  server_client::QuarnServer::EntityManager::GetEntity("Economy", "Manager")->name = "TablesConfig";
  stand.answers["Entity.Update"] = never;
  ASSERT_TRUE(Tap("Play"));
  Advance(9);
  EXPECT_FALSE(HasText("میزی باز نیست"));
  Advance(2);
  EXPECT_TRUE(HasText("میزی باز نیست"));
}

TEST_F(MenuTest, SaysWhichLevelAFeatureNeeds) {
  auto& gate = *economy::ComingSoonController::Instance;
  EXPECT_TRUE(gate.CanAccess(1));
  EXPECT_FALSE(IsVisible("ComingSoonPanel"));
  EXPECT_FALSE(gate.CanAccess(3));
  EXPECT_EQ(TextOf("ComingSoonPanel/Status"), "برای اهدای سکه باید به سطح 3 برسید.");
  // At the table, players give coins from a profile.
  Scenes::Load("GameScene - Copy");
  ASSERT_TRUE(Comes("GameScene - Copy"));
  Advance(0.1);
  EXPECT_FALSE(economy::DonationPanelUI::Instance->OpenPanel("acc-2"));
  EXPECT_TRUE(IsVisible("ComingSoonPanel"));
}

TEST_F(MenuTest, EachTapSoundsOnce) {
  std::string heard;
  ui_kit::UIAudioManager::Instance->onSound.Add(
      Bind(stand, [&](const std::string& name) { heard += name + " "; }));
  for (auto [tap, sounds] : {std::pair{"Play", "Click "},
                             {"Back", "Click "},
                             {"ShopTab", "Swipe "},
                             {"Settings", "PanelOpen "},
                             {"SfxSwitch", ""},
                             {"SfxSwitch", ""},
                             {"CloseSettings", "PanelClose "}}) {
    ASSERT_TRUE(Tap(tap)) << tap;
    Advance(0.6);
    EXPECT_EQ(std::exchange(heard, ""), sounds) << tap;
  }
}

TEST_F(MenuTest, KeepsTheSettingsOfMenuAndTableApart) {
  Tap("Settings");
  Advance(0.5);
  Swipe(-500, 0.2);
  EXPECT_EQ(Menu().CurrentTab(), FooterMenu::kHome);
  ASSERT_TRUE(Tap("MusicSwitch"));
  EXPECT_EQ(Preferences::GetInt("MusicSetting", 1), 0);
  EXPECT_EQ(Preferences::GetInt("SFXSetting", 1), 1);
  EXPECT_FALSE(ui_kit::UIAudioManager::Instance->IsMusicPlaying());
  Tap("MusicSwitch");
  EXPECT_EQ(Preferences::GetInt("MusicSetting"), 1);
  EXPECT_TRUE(ui_kit::UIAudioManager::Instance->IsMusicPlaying());
  Tap("SfxSwitch");
  EXPECT_EQ(Preferences::GetInt("SFXSetting", 1), 0);
  EXPECT_EQ(Preferences::GetInt("MusicSetting"), 1);
  EXPECT_TRUE(ui_kit::UIAudioManager::Instance->IsMusicPlaying());
  Tap("SfxSwitch");
  ASSERT_TRUE(Tap("Support"));
  Advance(0.5);
  ASSERT_TRUE(Tap("CloseSupport"));
  Advance(0.5);
  ASSERT_TRUE(Tap("CloseSettings"));
  Advance(0.5);
  EXPECT_FALSE(IsVisible("SettingsPanel"));

  EXPECT_FALSE(Preferences::Has("GameScene_MusicMuted"));
  Scenes::Load("GameScene - Copy");
  Advance(0.1);
  Tap("TableSettings");
  Advance(0.5);
  ASSERT_TRUE(Tap("TableSfxOn"));
  EXPECT_EQ(Preferences::GetInt(table::SettingsMenuAnimator::GameSFXPref), 1);
  EXPECT_TRUE(IsVisible("TableMusicOn"));
  EXPECT_EQ(Preferences::GetInt("SFXSetting", 1), 1);
  EXPECT_TRUE(Tap("TableSfxOff"));  // however soon
  ASSERT_TRUE(Tap("CloseTableSettings"));
  Advance(0.5);
  EXPECT_FALSE(IsVisible("TableSettingsPanel"));
}

}  // namespace
}  // namespace app
