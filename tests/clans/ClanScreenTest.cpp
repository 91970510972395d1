// The clan tab as a player meets it, against a server that answers as the test says.
#include "clans/ClanMenuController.h"
#include "clans/ClanPortraitLayout.h"
#include "economy/NotEnoughCurrencyManager.h"
#include "profile/ChatPhoneAccess.h"
#include "server_client/core/News.h"
#include "tests/clans/ClanStand.h"
#include "tests/support/TestTabs.h"
#include "ui_kit/Goods.h"
#include "ui_kit/Say.h"

namespace clans {
namespace {

constexpr const char* kClan = R"({
  "Name":"شیران پارس","ClanId":"c1","UniqueId":"SHIR7","ClanType":1,"AvatarFlexData":"{}","ProfileFlexData":"{}",
  "TotalResourceValue":9,"MinClanResourceValue":0,
  "BanTime":"2000-01-01T00:00:00Z","CreateDateTime":"2026-01-01T00:00:00Z",
  "Users":[{"AccountId":"acc-1001","Nickname":"Sara","Avatar":"{}","IsOnline":true,"InGame":false,"Access":2,
            "Resource":{}},
           {"AccountId":"a2","Nickname":"علی","Avatar":"{}","IsOnline":true,"InGame":false,"Access":0,
            "Resource":{}}],
  "Messages":[],"ClientFlexData":{}})";

class ClanScreenTest : public economy::EconomyTest {
 protected:
  int access = 2;  // the player's own
  void Open(bool hasClan) {
    HasEntity("ClanAccess");
    HasEntity("Settings", "ChatAccess");
    Gives("GetStatus", R"({"Status":"Success","Allowed":true,"CreateCostCoin":2000})");
    Gives("Prepare", R"({"Status":"Success"})");
    Gives("Get", R"({"require_verified_phone":false,"has_verified_phone":false})");  // whoever is asked
    stand.answers["Clan.Search"] = [](auto&) {
      return ParseJsonObject(R"({"Data":{"Status":0,"Items":[]}})");
    };
    JsonObject clan = ParseJsonObject(kClan);
    clan["Users"].as_array()[0].as_object()["Access"] = access;
    if (hasClan) content["Clan"] = JsonObject{{"Exist", true}, {"Data", clan}};
    profile::ChatPhoneAccess::Bootstrap();
    GoOnline();
    Scenes::Register("Clans", [](Node& root) {
      root.Add<TestTabs>().tab = TabBar::kClan;
      Node& page = root.AddChild("Page").Stretch();
      economy::NotEnoughCurrencyLayout(root);
      ClanMenuLayout(page, root);
      ui_kit::SayLayout(root);
    });
    Scenes::Load("Clans");
    ASSERT_TRUE(WaitFor([] { return ClanAccessClient::Allowed() && profile::ChatPhoneAccess::IsReady(); }));
    Settle();
    Advance(1);
  }
  void SaysYes() {
    Settle();
    Advance(0.6);
    ASSERT_TRUE(Tap("Confirm"));
    Settle();
    Advance(0.6);
  }
};

TEST_F(ClanScreenTest, WhoeverLeavesIsToldSoAndFindsOtherClans) {
  stand.answers["Clan.Leave"] = [](auto&) { return ParseJsonObject(R"({"Data":{"Status":0}})"); };
  Open(true);
  ASSERT_TRUE(Tap("ClanBanner"));
  Advance(0.6);
  EXPECT_TRUE(IsVisible("ClanInformation"));
  EXPECT_FALSE(IsVisible("ClanSettingsTab")) << "for those who lead";
  ASSERT_TRUE(Tap("Leave"));
  SaysYes();
  stand.Push(R"({"type":"Clan.UnSet"})");
  Settle();
  Advance(0.6);
  EXPECT_FALSE(IsVisible("ClanInformation"));
  EXPECT_TRUE(HasText("دیگر عضو «\u2068شیران پارس\u2069» نیستید."));
  EXPECT_TRUE(IsVisible("SearchInput"));
  EXPECT_EQ(stand.Inputs("Clan.Search").size(), 2u) << "the one that was left may be gone";
}

TEST_F(ClanScreenTest, WhoeverIsThrownOutDuringAMatchIsToldAfterIt) {
  Open(true);
  Scenes::Load("Clans");
  Settle();
  Advance(1);
  EXPECT_FALSE(HasText("دیگر عضو")) << "still a member";
  Scenes::Register("Match", [](Node&) {});
  Scenes::Load("Match");
  Settle();
  stand.Push(R"({"type":"Clan.UnSet"})");
  Settle();
  Scenes::Load("Clans");
  Settle();
  Advance(1);
  EXPECT_TRUE(HasText("دیگر عضو «\u2068شیران پارس\u2069» نیستید."));
  Advance(5);
  EXPECT_FALSE(HasText("دیگر عضو")) << "once";
}

TEST_F(ClanScreenTest, HastyTapsAnswerOneRequest) {
  access = 0;
  Open(true);
  auto tell = [this](const char* type, const std::string& id) {
    stand.Push(WriteJson(JsonObject{{"type", "Clan"},
                                    {"Data",
                                     {{"Type", type},
                                      {"Data",
                                       {{"AccountId", id},
                                        {"Nickname", id},
                                        {"Avatar", "{}"},
                                        {"IsOnline", true},
                                        {"InGame", false},
                                        {"Access", 3},
                                        {"Resource", JsonObject()}}}}}}));
  };
  for (int i = 0; i < 12; ++i) tell("User.Add", "p" + std::to_string(i));
  stand.answers["Clan.ClanDetails"] = [](auto&) { return ParseJsonObject(R"({"Data":{"Status":1}})"); };
  stand.answers["Clan.RemoveMember"] = [&](const JsonObject& input) {
    tell("User.Left", TextOf(Find(input, "TargetAccountId")));
    return ParseJsonObject(R"({"Data":{"Status":0}})");
  };
  Settle();
  ASSERT_TRUE(Tap("ClanBanner"));
  Advance(0.6);
  ASSERT_TRUE(Tap("Requests"));
  Advance(0.6);
  auto& rows = *Scenes::Root().GetInChildren<ClanMenuView>()->requests.Rows;
  auto reject = [&](int row) {
    Node& button = rows.list->RowAt(row)->Get<ClanRequestRow>()->Reject->node;
    return button.LocalToWorld(button.LocalRect().Center());
  };
  for (Vec2 finger : {reject(2), reject(3)}) {  // where somebody else stands by then
    Drag(finger, finger, 0);
    Settle();
    Advance(0.15);
  }
  EXPECT_EQ(stand.Inputs("Clan.RemoveMember").size(), 1u);
}

// A long talk is left, and the next clan is only asked: its page has nothing of the old one.
TEST_F(ClanScreenTest, AskingAnotherClanLeavesNoRowsOfTheOldOne) {
  Open(true);
  for (int i = 0; i < 20; ++i)
    stand.Push(
        R"({"type":"Clan","Data":{"Type":"NewMessage","Data":{"Id":"m)" + std::to_string(i) +
        R"(","FromUser":"a2","Nickname":"علی","Type":"","Message":"سلام","FlexData":"{}","Seen":false,"DateTime":"2026-01-01T00:00:00Z"}}})");
  Settle();
  Advance(1);
  EXPECT_TRUE(HasText("سلام"));
  stand.Push(R"({"type":"Clan.UnSet"})");
  Settle();
  Advance(1);
  JsonObject asked = ParseJsonObject(kClan);
  asked["ClanId"] = "c2";
  asked["Users"].as_array()[0].as_object()["Access"] = 3;
  stand.Push(WriteJson(JsonObject{{"type", "Clan.Set"}, {"Data", asked}}));
  Settle();
  Advance(1);
  EXPECT_TRUE(HasText("درخواست عضویت شما فرستاده شد"));
  EXPECT_FALSE(HasText("سلام"));
  TabBar::Current->OpenTab(TabBar::kHome);
  stand.Push(R"({"type":"Clan.UnSet"})");
  Settle();
  Advance(5);  // after what was said of the old clan
  EXPECT_TRUE(HasText("درخواست عضویت شما در «\u2068شیران پارس\u2069» کنار گذاشته شد."));
}

TEST_F(ClanScreenTest, TheOwnClanIsReadAgainWhileItIsLookedAt) {
  int reads = 0;
  stand.answers["Clan.ClanDetails"] = [&](auto&) {
    ++reads;
    return ParseJsonObject(R"({"Data":{"Status":0,"ClanId":"c1","ClanName":"انارستان","Users":[]}})");
  };
  Open(true);
  Advance(65);
  EXPECT_EQ(reads, 3);
  EXPECT_TRUE(HasText("انارستان"));
  TabBar::Current->OpenTab(TabBar::kHome);
  Advance(65);
  EXPECT_EQ(reads, 3);
  EXPECT_EQ(stand.Inputs("Clan.Search").size(), 1u) << "others are searched once for each login";
}

TEST_F(ClanScreenTest, WhoeverIsLetInMeanwhileWithdrawsNoRequest) {
  access = 3;
  Open(true);
  ASSERT_TRUE(Tap("CancelMembershipRequest"));
  stand.Push(
      R"({"type":"Clan","Data":{"Type":"User.Update","Data":{"AccountId":"acc-1001","Nickname":"Sara","Access":2,"IsOnline":true,"InGame":false}}})");
  SaysYes();
  EXPECT_THAT(stand.Inputs("Clan.Leave"), IsEmpty());
}

TEST_F(ClanScreenTest, SettingsCloseOnceSavedAndTheTypedNameIsSavedWithThem) {
  access = 0;
  Open(true);
  std::vector<JsonObject> saved;
  stand.answers["Clan.ChangeSetting"] = [&](const JsonObject& input) {
    saved.push_back(input);
    stand.Push(WriteJson(JsonObject{
        {"type", "Clan"}, {"Data", {{"Type", "Clan.UpdateInfo"}, {"Data", ParseJsonObject(kClan)}}}}));
    return ParseJsonObject(R"({"Data":{"Status":0}})");
  };
  ASSERT_TRUE(Tap("ClanBanner"));
  Settle();
  auto& form = Scenes::Root().GetInChildren<ClanMenuView>()->settingsForm;
  for (auto save : {"ChangeName", "SettingsSave"}) {
    Advance(0.6);
    ASSERT_TRUE(Tap("ClanSettingsTab"));
    Advance(0.6);
    form.NameInput->SetText("انارستان");
    form.DescriptionInput->SetText("هر شب ساعت ۹");
    ASSERT_TRUE(Tap(save));
    SaysYes();
    EXPECT_FALSE(IsVisible("ClanSettings")) << save;
  }
  ASSERT_EQ(saved.size(), 2u);
  for (const JsonObject& input : saved) EXPECT_EQ(TextOf(Find(input, "Name")), "انارستان");
  auto description = [](const JsonObject& input) {
    return TextOf(Find(*Find(input, "ProfileFlexData"), "Description"));
  };
  EXPECT_EQ(description(saved[0]), "") << "only the name was to be saved";
  EXPECT_EQ(description(saved[1]), "هر شب ساعت ۹");

  // What another leader has changed meanwhile stays.
  for (auto save : {"ChangeName", "SettingsSave"}) {
    ASSERT_TRUE(Tap("ClanSettingsTab"));
    JsonObject clan = ParseJsonObject(kClan);
    clan["Name"] = "بوستان", clan["MinClanResourceValue"] = 500;
    stand.Push(WriteJson(
        JsonObject{{"type", "Clan"}, {"Data", {{"Type", "Clan.UpdateInfo"}, {"Data", std::move(clan)}}}}));
    Settle();
    Advance(0.6);
    ASSERT_TRUE(Tap(save));
    SaysYes();
    EXPECT_EQ(TextOf(Find(saved.back(), "Name")), "بوستان") << save;
    EXPECT_EQ(NumberOf(Find(saved.back(), "MinClanResourceValue")), 500) << save;
    Advance(0.6);
  }
}

TEST_F(ClanScreenTest, WhatIsNotSentStaysOrComesBack) {
  Open(true);
  auto& composer = *Scenes::Root().GetInChildren<ClanMenuView>()->chat.Composer;
  composer.Input->SetText("سلام به همه!");
  ASSERT_TRUE(Tap(composer.Send->node));
  EXPECT_EQ(composer.Input->Text(), "");
  composer.Input->SetText("کجایید؟");
  ASSERT_TRUE(Tap(composer.Send->node));
  EXPECT_TRUE(HasText("لطفاً کمی برای ارسال پیام قبلی صبر کنید."));
  EXPECT_EQ(composer.Input->Text(), "کجایید؟");
  Advance(12.5);
  // Nothing is cut off where there is no room for both texts.
  for (const std::string& since : {std::string(190, 'a'), std::string("کجایید؟")}) {
    composer.Input->SetText(since);
    Advance(0.6);
    ASSERT_TRUE(Tap("Bubble"));
    Advance(0.6);
    ASSERT_TRUE(Tap("بازگردانی متن"));
    EXPECT_THAT(composer.Input->Text(), testing::EndsWith(since));
    Advance(0.6);
  }
  EXPECT_EQ(composer.Input->Text(), "سلام به همه!\nکجایید؟");
  Advance(0.6);
  EXPECT_FALSE(IsVisible("Bubble"));

  std::string text =
      "سلام به همه، من همین حالا رسیدم. کی میز باز می‌کند؟ منتظرم!\nزود باشید.";
  composer.Input->SetText(text);
  Advance(0.1);
  float height = composer.Input->node.RectSize().y;
  EXPECT_GT(height, 180);
  Scenes::Load("Clans");  // after a match
  Settle();
  Advance(0.6);
  auto& again = *Scenes::Root().GetInChildren<ClanMenuView>()->chat.Composer->Input;
  EXPECT_EQ(again.Text(), text);
  EXPECT_EQ(again.node.RectSize().y, height);
}

TEST_F(ClanScreenTest, AFaceOpensItsProfileWithoutAMenu) {
  access = 0;
  Open(true);
  stand.Push(
      R"({"type":"Clan","Data":{"Type":"NewMessage","Data":{"Id":"m1","FromUser":"a2","Nickname":"علی","Type":"","Message":"سلام","FlexData":"{}","Seen":false,"DateTime":"2026-01-01T00:00:00Z"}}})");
  Settle();
  Advance(1);
  ASSERT_TRUE(Tap(Scenes::Root().GetInChildren<social::ChatMessageUI>()->avatarButton->node));
  Advance(0.6);
  EXPECT_FALSE(HasText("حذف"));
  ASSERT_TRUE(Tap("Bubble"));
  Advance(0.6);
  EXPECT_TRUE(HasText("حذف"));
}

TEST_F(ClanScreenTest, AnEventOfTheClanIsCalledThatInItsMenu) {
  access = 0;
  Open(true);
  stand.Push(
      R"({"type":"Clan","Data":{"Type":"NewMessage","Data":{"SysMessageType":"Event","Id":"m1","FromUser":"a2","Nickname":"علی","Type":"","Message":"علی آمد","FlexData":"{}","Seen":false,"DateTime":"2026-01-01T00:00:00Z"}}})");
  Settle();
  Advance(1);
  ASSERT_TRUE(Tap("علی آمد"));
  Advance(0.6);
  EXPECT_TRUE(HasText("رویداد اتحاد"));
}

TEST_F(ClanScreenTest, ALayoutMayListThoseWhoAreOnlineApart) {
  Open(true);
  ClanDetailsWindow& details = Scenes::Root().GetInChildren<ClanMenuView>()->details;
  ClanRows& online = AddClanRows(Scenes::Root(), 0, "Online");
  online.kinds = details.Members->kinds;
  details.OnlineRows = online;
  details.OnlineEmptyLabel = Note(online.node, "");
  ASSERT_TRUE(Tap("ClanBanner"));
  EXPECT_EQ(online.RowCount(), 2);
  for (const char* id : {"acc-1001", "a2"}) {
    stand.Push(WriteJson(
        JsonObject{{"type", "Clan"},
                   {"Data", {{"Type", "User.Change"}, {"Data", {{"AccountId", id}, {"IsOnline", false}}}}}}));
    Settle();
  }
  EXPECT_EQ(online.RowCount(), 0);
  EXPECT_TRUE(details.OnlineEmptyLabel->node.IsActive());
}

TEST_F(ClanScreenTest, WithoutItsServiceThePageIsEmptyUntilThereIsAnother) {
  Open(true);
  stand.Push(
      R"({"type":"Clan","Data":{"Type":"NewMessage","Data":{"Id":"m1","FromUser":"a2","Nickname":"علی","Type":"","Message":"سلام","FlexData":"{}","Seen":false,"DateTime":"2026-01-01T00:00:00Z"}}})");
  Settle();
  auto& controller = *Scenes::Root().GetInChildren<ClanMenuController>();
  controller.view->Unbind();
  server_client::Tell(server_client::News::People);
  Advance(0.6);
  EXPECT_FALSE(HasText("سلام"));
  Tap("ClanBanner");
  Advance(0.6);
  EXPECT_FALSE(IsVisible("ClanInformation"));
  controller.view->SetService(controller.Service());
  Advance(0.6);
  EXPECT_TRUE(HasText("سلام"));
}

TEST_F(ClanScreenTest, ActionsCanStandOnTheirRow) {
  Node& place = Column(Scenes::Root());
  auto& row = place.Add<ClanListItemView>([&](ClanListItemView& item) {
    item.Heading = Note(place, "");
    item.Actions = Row(place);
    item.ActionTemplate = [](Node& parent) -> Button& { return ui_kit::ActionButton(parent, "", "Action"); };
  });
  place.SetActive(true);
  std::string done;
  auto fill = [&](std::initializer_list<const char*> names) {
    row.Set("", "");
    for (const char* name : names) row.AddAction(name, Bind(row, [&done, name] { done += name; }));
    Advance(0.5);
  };
  fill({"a", "b"});
  ASSERT_TRUE(Tap("b"));
  fill({"c"});
  EXPECT_FALSE(HasText("b"));
  ASSERT_TRUE(Tap("c"));
  EXPECT_EQ(done, "bc");
}

TEST_F(ClanScreenTest, APageForOneWidthFillsAnother) {
  Node& place = Scenes::Root().AddChild("Place").SetSize({540, 960});
  Node& page = place.AddChild("Page").SetSize({7, 7});
  place.Add<ClanPortraitLayout>().DesignRoot = page;
  place.SetActive(true);
  EXPECT_EQ(page.Scale(), (Vec2{0.5f, 0.5f}));
  EXPECT_EQ(page.Size(), (Vec2{1080, 1920}));
  place.SetSize({0, 960});
  Advance(0.1);
  EXPECT_EQ(page.Size(), (Vec2{1080, 1920}));
}

TEST_F(ClanScreenTest, AMistakeIsExplainedEachTimeAlsoWhileSomethingElseIsUnderWay) {
  Open(true);
  IsSilent("Prepare");
  ASSERT_TRUE(Tap("ClanBanner"));  // which reads the members anew
  Advance(0.6);
  ASSERT_TRUE(Tap("ClanInformation/CloseButton"));
  Advance(0.6);
  constexpr const char* kWhy = "پیام باید بین ۱ تا ۲۰۰ کاراکتر باشد.";
  for (int i = 0; i < 2; ++i) {
    EXPECT_FALSE(HasText(kWhy));
    ASSERT_TRUE(Tap("Chat/Send"));
    EXPECT_TRUE(HasText(kWhy)) << i;
    Advance(5);
  }
}

TEST_F(ClanScreenTest, WithoutEnoughCoinsTheServerIsNotAsked) {
  content["FlexData.Client"] = ParseJsonObject(R"({"Resource":{"Coin":1500,"Cash":50}})");
  Open(false);
  ASSERT_TRUE(Tap("CreateTab"));
  Scenes::Root().GetInChildren<ClanMenuView>()->createForm.NameInput->SetText("انارستان");
  ASSERT_TRUE(Tap("SaveButton"));
  SaysYes();
  EXPECT_TRUE(HasText("500 سکه کم داری!")) << VisibleTree();
  EXPECT_EQ(std::ranges::count_if(called, [](auto& call) { return call.starts_with("Create"); }), 0);
}

}  // namespace
}  // namespace clans
