// The clan tab as a player meets it, against a server that answers as the test says.
#include "clans/ClanMenuController.h"
#include "economy/NotEnoughCurrencyManager.h"
#include "profile/ChatPhoneAccess.h"
#include "tests/clans/ClanStand.h"
#include "tests/support/TestTabs.h"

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
  bool isOwner = false;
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
    if (isOwner) clan["Users"].as_array()[0].as_object()["Access"] = 0;
    if (hasClan) content["Clan"] = JsonObject{{"Exist", true}, {"Data", clan}};
    profile::ChatPhoneAccess::Bootstrap();
    GoOnline();
    Scenes::Register("Clans", [](Node& root) {
      root.Add<TestTabs>().tab = TabBar::kClan;
      Node& page = root.AddChild("Page").Stretch();
      economy::NotEnoughCurrencyLayout(root);
      ClanMenuLayout(page, root);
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

TEST_F(ClanScreenTest, WhoeverIsThrownOutIsToldSoAndFindsOtherClans) {
  Open(true);
  ASSERT_TRUE(Tap("ClanBanner"));
  Advance(0.6);
  EXPECT_TRUE(IsVisible("ClanInformation"));
  EXPECT_FALSE(IsVisible("ClanSettingsTab")) << "for those who lead";
  stand.Push(R"({"type":"Clan.UnSet"})");
  Settle();
  Advance(0.6);
  EXPECT_FALSE(IsVisible("ClanInformation"));
  EXPECT_TRUE(HasText("دیگر عضو این اتحاد نیستید"));
  EXPECT_TRUE(IsVisible("SearchInput"));
}

TEST_F(ClanScreenTest, WhoeverIsThrownOutWhileAwayIsToldSoOnce) {
  Open(true);
  auto comesBack = [] {
    Scenes::Load("Clans");
    Advance(1);
    return HasText("دیگر عضو این اتحاد نیستید");
  };
  EXPECT_FALSE(comesBack());
  Scenes::Register("Table", [](Node&) {});
  Scenes::Load("Table");
  Advance(0.1);
  stand.Push(R"({"type":"Clan.UnSet"})");
  Settle();
  EXPECT_TRUE(comesBack());
  EXPECT_FALSE(comesBack());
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
}

// Thrown out while they look elsewhere, and in another clan by the time they look here.
TEST_F(ClanScreenTest, NobodyIsToldOfAClanThatAnotherOneHasReplaced) {
  Open(true);
  auto& tabs = *TabBar::Current;
  tabs.OpenTab(TabBar::kHome);
  Advance(0.1);
  stand.Push(R"({"type":"Clan.UnSet"})");
  Settle();
  JsonObject other = ParseJsonObject(kClan);
  other["ClanId"] = "c2";
  stand.Push(WriteJson(JsonObject{{"type", "Clan.Set"}, {"Data", other}}));
  Settle();
  tabs.OpenTab(TabBar::kClan);
  Advance(0.6);
  EXPECT_FALSE(HasText("دیگر عضو این اتحاد نیستید"));
}

TEST_F(ClanScreenTest, NothingTypedInTheSettingsIsLost) {
  isOwner = true;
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
  Advance(0.6);
  ASSERT_TRUE(Tap("ClanSettingsTab"));
  Advance(0.6);
  auto& form = Scenes::Root().GetInChildren<ClanMenuView>()->settingsForm;
  form.NameInput->SetText("انارستان");
  form.DescriptionInput->SetText("هر شب ساعت ۹");
  ASSERT_TRUE(Tap("ChangeName"));
  SaysYes();
  EXPECT_TRUE(IsVisible("ClanSettings")) << "the description isn't saved yet";
  EXPECT_EQ(form.DescriptionInput->Text(), "هر شب ساعت ۹");
  ASSERT_TRUE(Tap("SettingsSave"));
  SaysYes();
  ASSERT_EQ(saved.size(), 2u);
  EXPECT_EQ(TextOf(Find(saved[1], "Name")), "انارستان");
  EXPECT_EQ(TextOf(Find(*Find(saved[1], "ProfileFlexData"), "Description")), "هر شب ساعت ۹");
}

// Several lead a clan. What one of them is about to do ends, with a word, when it can't be done any more.
TEST_F(ClanScreenTest, WhatIsAskedOrOfferedEndsWithWhatItIsAbout) {
  isOwner = true;
  Open(true);
  auto comes = [&](const char* type, const std::string& who, int access) {
    JsonObject user{{"AccountId", who},
                    {"Nickname", who == "a2" ? "علی" : "Sara"},
                    {"Access", access},
                    {"IsOnline", true},
                    {"InGame", false}};
    stand.Push(WriteJson(
        JsonObject{{"type", "Clan"}, {"Data", JsonObject{{"Type", type}, {"Data", std::move(user)}}}}));
    Settle();
    Advance(0.6);
  };
  struct Case {
    const char *opens, *type, *who;
    int access;
    const char* word;
  };
  for (auto [opens, type, who, access, word] :
       {Case{"", "User.Left", "a2", 2, "علی⁩ دیگر عضو این اتحاد نیست."},
        Case{"اخراج", "User.Left", "a2", 2, "علی⁩ دیگر عضو این اتحاد نیست."},
        Case{"اخراج", "User.Update", "a2", 1, "علی⁩ حالا مدیر است."},
        Case{"", "User.Update", "acc-1001", 2, "دیگر مدیر این اتحاد نیستید."},
        Case{"ارتقا به مدیریت", "User.Update", "acc-1001", 2, "دیگر مدیر این اتحاد نیستید."}}) {
    comes("User.Update", "acc-1001", 0);
    comes("User.Left", "a2", 2);
    comes("User.Add", "a2", 2);
    Advance(4);
    ASSERT_TRUE(Tap("ClanBanner"));
    Advance(0.6);
    ASSERT_TRUE(Tap("علی"));
    Advance(0.6);
    if (*opens) {
      ASSERT_TRUE(Tap(opens));
      Advance(0.6);
    }
    EXPECT_FALSE(HasText(word));
    comes(type, who, access);
    EXPECT_TRUE(HasText(word)) << word << opens;
    EXPECT_FALSE(IsVisible("ContextMenu"));
    EXPECT_FALSE(IsVisible("Confirmation/Confirm"));
    Scenes::Root().GetInChildren<ClanMenuView>()->ShowPage(ClanMenuView::kChat);
    Advance(0.6);
  }
}

TEST_F(ClanScreenTest, SettingsFollowTheOtherLeadersButForWhatIsBeingChanged) {
  isOwner = true;
  Open(true);
  ASSERT_TRUE(Tap("ClanBanner"));
  Advance(0.6);
  ASSERT_TRUE(Tap("ClanSettingsTab"));
  Advance(0.6);
  auto& form = Scenes::Root().GetInChildren<ClanMenuView>()->settingsForm;
  form.DescriptionInput->SetText("هر شب ساعت ۹");
  JsonObject info = ParseJsonObject(kClan);
  info["Name"] = "انارستان";
  info["ProfileFlexData"] = R"({"Description":"جمعه‌ها"})";
  stand.Push(WriteJson(
      JsonObject{{"type", "Clan"}, {"Data", {{"Type", "Clan.UpdateInfo"}, {"Data", std::move(info)}}}}));
  Settle();
  Advance(0.1);
  EXPECT_EQ(form.NameInput->Text(), "انارستان");
  EXPECT_EQ(form.DescriptionInput->Text(), "هر شب ساعت ۹");
  EXPECT_TRUE(HasText("مدیر دیگری"));
}

TEST_F(ClanScreenTest, WhoeverLeavesIsNotToldSoAlsoWhenTheAnswerIsLate) {
  Open(true);
  stand.answers["Clan.Leave"] = [this](auto&) {
    stand.Push(R"({"type":"Clan.UnSet"})");
    return ParseJsonObject(R"({"Data":{"Status":0}})");
  };
  ASSERT_TRUE(Tap("ClanBanner"));
  Settle();
  Advance(0.6);
  ASSERT_TRUE(Tap("Leave"));
  SaysYes();
  EXPECT_TRUE(IsVisible("SearchInput"));
  EXPECT_FALSE(HasText("دیگر عضو این اتحاد نیستید"));
}

TEST_F(ClanScreenTest, AMessageThatNobodyConfirmedCanBeTakenBack) {
  Open(true);
  auto& view = *Scenes::Root().GetInChildren<ClanMenuView>();
  view.chat.Composer->Input->SetText("سلام به همه");
  ASSERT_TRUE(Tap(view.chat.Composer->Send->node));
  EXPECT_EQ(view.chat.Composer->Input->Text(), "");
  Advance(12.5);
  ASSERT_TRUE(Tap("Bubble"));
  Advance(0.6);
  ASSERT_TRUE(Tap("بازگردانی متن"));
  EXPECT_EQ(view.chat.Composer->Input->Text(), "سلام به همه");
  Advance(0.6);
  EXPECT_FALSE(IsVisible("Bubble"));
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

TEST_F(ClanScreenTest, AHalfFilledFormOutlivesALostSession) {
  Open(false);
  ASSERT_TRUE(Tap("CreateTab"));
  ASSERT_TRUE(Tap("NameInput"));
  Type("انارستان");
  ASSERT_TRUE(Tap("Emblem3"));
  ASSERT_TRUE(Tap("Visibility1"));
  Scenes::Load("Clans");
  Advance(0.1);
  ASSERT_TRUE(WaitFor([] { return IsVisible("CreateTab"); }));
  Advance(0.6);
  ASSERT_TRUE(Tap("CreateTab"));
  auto& view = *Scenes::Root().GetInChildren<ClanMenuView>();
  EXPECT_EQ(view.createForm.NameInput->Text(), "انارستان");
  EXPECT_TRUE(view.createForm.EmblemToggles[3]->IsOn());
  EXPECT_TRUE(view.createForm.VisibilityToggles[1]->IsOn());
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
