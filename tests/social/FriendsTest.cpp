#include "server_client/core/News.h"
#include "social/ChatRoomUI.h"
#include "social/FriendsPanelUI.h"
#include "tests/social/SocialTest.h"
#include "tests/support/TestTabs.h"
#include "ui_kit/Doors.h"
#include "ui_kit/Goods.h"
#include "ui_kit/Popups.h"

namespace social {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class FriendsTest : public SocialTest {
 protected:
  void SetUp() override {
    content["FriendMembers"] = JsonArray{Player("acc-7", "Ali", "ALI7")};
    for (const char* name : {"SendFriendRequest", "AcceptFriendRequest", "RemoveFriend"})
      stand.answers["Friends." + std::string(name)] = [](auto&) { return Taken(0); };
    SocialTest::SetUp();
    Node& page = Scenes::Root().AddChild("Friends").Stretch();
    FriendsPanelLayout(page);
    page.SetActive(true);
    Advance(0.1);
  }
  static JsonObject Taken(int status) { return {{"Data", {{"Status", status}, {"Error", ""}}}}; }
  static JsonObject Player(const std::string& id, const std::string& name, const std::string& uniqueId,
                           const char* state = "NotRelate") {
    return {{"Info",
             {{"AccountId", id},
              {"Nickname", name},
              {"UniqueId", uniqueId},
              {"IsOnline", true},
              {"Avatar", R"({"Stats":{"XP":100}})"}}},
            {"ClanInfo", JsonObject()},
            {"State", state}};
  }
  void BecomesFriend(const char* name, bool isOnline = true) {
    JsonObject data = Player(name, name, "");
    data["Info"].as_object()["IsOnline"] = isOnline;
    stand.Push(WriteJson(
        JsonObject{{"type", "Friends"}, {"Data", {{"Type", "OnAddFriend"}, {"Data", std::move(data)}}}}));
    Settle();
    Advance(0.5);
  }
  void TapTwice(Button& button) {
    Vec2 finger = button.node.LocalToWorld(button.node.LocalRect().Center());
    for (int i = 0; i < 2; ++i) {
      Drag(finger, finger, 0);
      Settle();
    }
  }
  static JsonObject Found(JsonArray people) {
    return {{"Data", {{"Status", 0}, {"Items", std::move(people)}}}};
  }
  void Search(const char* text) {
    ASSERT_TRUE(IsVisible("SearchInput")) << VisibleTree();
    Tap("SearchInput");
    Field().SetText("");
    Type(text);
    Tap("SearchButton");
  }
  static TextField& Field() { return *Find("SearchInput")->Get<TextField>(); }
  // Those shown, and what can be done with each.
  static std::vector<std::string> Rows() {
    std::vector<std::string> rows;
    for (auto& item : Scenes::Root().GetAllInChildren<SearchResultItemUI>(false))
      rows.push_back(item->nameText->Text() + ": " + ui_kit::TextOf(*item->addButton).Text());
    return rows;
  }
};

TEST_F(FriendsTest, TheSearchShowsWhoWasLookedForLast) {
  Tap("SearchTabButton");
  stand.answers["Friends.Search"] = [](const JsonObject& input) -> std::optional<JsonObject> {
    if (WriteJson(input).find("old") != std::string::npos) return std::nullopt;
    return Found({Player("a", "Sahar", "S1"), Player("a", "Sahar", "S1"), Player("b", "Bahram", "xSAHx"),
                  Player("c", "Nobody", "N1"), Player("d", "sahand", "", "Requested"),
                  Player("e", "SAHBA", "", "Accepted")});
  };
  Search("old");
  Type("er");  // its answer is of no use any more, and another search can begin
  Search(" sah ");
  Settle();
  EXPECT_THAT(Rows(),
              ElementsAre("Sahar: افزودن", "Bahram: افزودن", "sahand: پذیرش درخواست", "SAHBA: دوست است"));
  Tap("افزودن");
  Tap("پذیرش درخواست");
  Settle();
  EXPECT_THAT(stand.Inputs("Friends.SendFriendRequest"), ElementsAre(R"({"AccountId":"a"})"));
  EXPECT_THAT(stand.Inputs("Friends.AcceptFriendRequest"), ElementsAre(R"({"AccountId":"d"})"));
  EXPECT_THAT(Rows(), ElementsAre("Sahar: درخواست ارسال شده", "Bahram: افزودن", "sahand: دوست است",
                                  "SAHBA: دوست است"));
  Search("   ");
  EXPECT_THAT(Rows(), IsEmpty());
}

// Each other at once: there is nothing left to answer.
TEST_F(FriendsTest, WhoAsksSomebodyWhoHasAskedIsAFriend) {
  Tap("SearchTabButton");
  stand.answers["Friends.Search"] = [](auto&) { return Found({Player("a", "Sahar", "S1")}); };
  stand.answers["Friends.SendFriendRequest"] = [this](auto&) {
    stand.Push(WriteJson(JsonObject{
        {"type", "Friends"}, {"Data", {{"Type", "OnAddFriend"}, {"Data", Player("a", "Sahar", "S1")}}}}));
    return Taken(0);
  };
  Search("sah");
  Settle();
  Tap("افزودن");
  Settle();
  EXPECT_THAT(Rows(), ElementsAre("Sahar: دوست است"));
}

TEST_F(FriendsTest, ASearchShowsWhoHasAcceptedWhileAnotherTabWasOpen) {
  Tap("SearchTabButton");
  stand.answers["Friends.Search"] = [](auto&) {
    return Found({Player("a", "Sahar", "S1", "RequestPending")});
  };
  Search("sah");
  Settle();
  EXPECT_THAT(Rows(), ElementsAre("Sahar: درخواست ارسال شده"));
  Tap("RequestsTabButton");
  stand.Push(WriteJson(JsonObject{
      {"type", "Friends"}, {"Data", {{"Type", "OnAddFriend"}, {"Data", Player("a", "Sahar", "S1")}}}}));
  Settle();
  Tap("SearchTabButton");
  EXPECT_THAT(Rows(), ElementsAre("Sahar: دوست است"));
}

class OwnRoom : public ui_kit::FriendlyRooms {
 public:
  std::string code = "K7PX";
  std::string RoomCode() const override { return code; }
  void JoinFromInvite(const std::string&) override {}
  void CreateRoomFromChat(Callback<const std::string&>, Callback<>) override {}
  void ShowChatActionNotice(std::string_view) override {}
};

TEST_F(FriendsTest, AnInvitationStandsInTheFieldOfThePrivateChat) {
  EXPECT_FALSE(IsVisible("Invite")) << "in the list of the social tab there is nowhere to invite to";
  Find("Friends")->SetActive(false);
  Node& screen = Scenes::Root().AddChild("Room").Stretch();
  auto& room = screen.Add<OwnRoom>();
  FriendsPopupLayout(screen);
  MenuChatsLayout(screen);
  screen.SetActive(true);
  FriendsButtonUI::OnFriendsButtonClicked(true);
  Advance(0.6);
  room.code = "";
  Tap("Invite");
  EXPECT_FALSE(IsVisible("PrivateChatPanel")) << "into no room";
  room.code = "K7PX";
  stand.Push(R"({"type":"Lobby.Set","Data":{"Id":"l","Members":[{"AccountId":"acc-7","IsOnline":true}]}})");
  Settle();
  EXPECT_FALSE(IsVisible("Invite")) << "to the table at which that friend sits";
  stand.Push(R"({"type":"Lobby.UnSet"})");
  Settle();
  EXPECT_EQ(TextOf("Invite"), "دعوت");
  ASSERT_TRUE(Tap("Invite")) << VisibleTree();
  Advance(0.6);
  Settle();
  EXPECT_THAT(TextOf("PrivateChatPanel/Invitation"), testing::HasSubstr("K7PX"));
  EXPECT_THAT(stand.Inputs("ChatRoom.SendMessage"), IsEmpty());
  Tap("PrivateChatPanel/Send");
  Settle();
  EXPECT_THAT(stand.Inputs("ChatRoom.SendMessage"),
              testing::Contains(R"({"RoomId":"pv_acc-1001_acc-7","Type":"normal","Body":"[INVITE]:K7PX"})"));
}

TEST_F(FriendsTest, WithoutASocialTabTheButtonOpensAndClosesAPopup) {
  Node& popup = ui_kit::MakePopup(Scenes::Root(), "Popup", {});
  FriendsButtonUI::friendsPanel = popup;
  for (bool isOpen : {true, false, true}) {
    FriendsButtonUI::OnFriendsButtonClicked(false);
    Advance(0.6);
    EXPECT_EQ(popup.IsVisible(), isOpen);
  }
}

TEST_F(FriendsTest, WhoHasWrittenIsADotAndWhoAsksIsCounted) {
  Node& tab = Scenes::Root().AddChild("Tab").Stretch();
  PeopleWaiting& people = AddPeopleWaiting(tab);
  tab.SetActive(true);
  Says("notif_acc-1001", "n1", "acc-7", "new_pv_msg");
  Advance(0.1);
  EXPECT_TRUE(people.dot->IsActive());
  EXPECT_FALSE(people.badge->node.IsActive());
  Rooms().MarkAsRead("acc-7");
  Advance(0.1);
  EXPECT_FALSE(people.dot->IsActive());
}

TEST_F(FriendsTest, FirstComeThoseWhoHadWrittenWhenThePageWasOpenedThenThoseWhoWereOnline) {
  auto names = [] {
    std::vector<std::pair<float, std::string>> rows;
    for (auto& item : Scenes::Root().GetAllInChildren<FriendItemUI>(false))
      rows.emplace_back(-item->node.LocalToWorld({}).y, item->nameText->Text());
    std::ranges::sort(rows);
    std::string all;
    for (auto& [place, name] : rows) all += name + " ";
    return all;
  };
  auto openAgain = [] {
    for (const char* tab : {"SearchTabButton", "FriendsTabButton"}) Tap(tab);
    Advance(0.1);
  };
  auto& menu = Scenes::Root().Add<ui_kit::TestTabs>();
  BecomesFriend("Babak", false);
  BecomesFriend("Cyrus");
  EXPECT_EQ(names(), "Ali Babak Cyrus ");
  openAgain();
  EXPECT_EQ(names(), "Ali Cyrus Babak ");
  Says("notif_acc-1001", "n1", "Babak", "new_pv_msg");
  Advance(0.5);
  EXPECT_EQ(names(), "Ali Cyrus Babak ");
  openAgain();
  EXPECT_EQ(names(), "Babak Ali Cyrus ");
  Rooms().MarkAsRead("Babak");
  menu.OpenTab(ui_kit::TabBar::kHome);
  Advance(0.1);
  EXPECT_EQ(names(), "Babak Ali Cyrus ") << "it is still seen on its way out";
  menu.OpenTab(ui_kit::TabBar::kSocial);
  Advance(0.1);
  EXPECT_EQ(names(), "Ali Cyrus Babak ");
}

TEST_F(FriendsTest, WhatIsNeverAnsweredCanBeAskedAgain) {
  stand.answers["Friends.Search"] =
      stand.answers["Friends.RemoveFriend"] = [](auto&) { return std::nullopt; };
  Tap("Remove");
  Advance(0.5);
  Tap("SearchTabButton");
  Search("ali");
  Settle();
  EXPECT_TRUE(HasText("در حال جستجو…"));
  Advance(11);
  EXPECT_TRUE(HasText("خطا در جستجو"));
  stand.answers["Friends.Search"] = [](auto&) { return Found({Player("a", "Ali", "A1")}); };
  stand.answers["Friends.RemoveFriend"] = [](auto&) { return Taken(0); };
  Tap("SearchButton");
  Settle();
  EXPECT_THAT(Rows(), ElementsAre("Ali: افزودن"));
  Tap("FriendsTabButton");
  Tap("Remove");
  Settle();
  EXPECT_FALSE(HasText("Ali"));
}

TEST_F(FriendsTest, RequestsThatNeverCameAreAskedForAgain) {
  stand.answers["Friends.GetInBoxFriendRequests"] = [](auto&) { return std::nullopt; };
  Tap("RequestsTabButton");
  Settle();
  Advance(11);
  EXPECT_FALSE(HasText("درخواستی وجود ندارد"));
  stand.answers["Friends.GetInBoxFriendRequests"] = [](auto&) { return Found({Player("d", "Dara", "D1")}); };
  Tap("Retry");
  Settle();
  EXPECT_TRUE(HasText("Dara"));
  EXPECT_FALSE(IsVisible("Retry"));
}

TEST_F(FriendsTest, ASearchGoesOnAfterAPauseInTheBackground) {
  stand.answers["Friends.Search"] = [](auto&) { return Found({Player("a", "Ali", "A1")}); };
  Tap("SearchTabButton");
  Search("ali");
  Frame::Run(60);
  Settle();
  EXPECT_THAT(Rows(), ElementsAre("Ali: افزودن"));
}

TEST_F(FriendsTest, ASearchIsNeitherLeftNorShownWithoutEnd) {
  stand.answers["Friends.Search"] = [](auto&) { return std::nullopt; };
  Tap("SearchTabButton");
  Search("ali");
  EXPECT_TRUE(HasText("در حال جستجو"));
  Tap("SearchTab/SearchInput");
  Type("b");
  EXPECT_FALSE(HasText("در حال جستجو"));
  Search("ali");
  Tap("FriendsTabButton");
  Advance(0.1);
  stand.answers["Friends.Search"] = [](auto&) { return Found({Player("a", "Ali", "A1")}); };
  Tap("SearchTabButton");
  Settle();
  EXPECT_THAT(Rows(), ElementsAre("Ali: افزودن"));
}

TEST_F(FriendsTest, ARequestStaysUntilItIsAnswered) {
  JsonArray waiting = {Player("d", "Dara", "D1")};
  stand.answers["Friends.GetInBoxFriendRequests"] = [&](auto&) { return Found(waiting); };
  stand.answers["Friends.AcceptFriendRequest"] = [](auto&) { return Taken(1); };
  Tap("RequestsTabButton");
  Settle();
  ASSERT_TRUE(HasText("Dara")) << VisibleTree();
  Tap("پذیرش");
  Settle();
  EXPECT_TRUE(HasText("Dara"));  // refused: it can be tried again
  waiting.push_back(Player("f", "Farid", "F1"));
  stand.answers["Friends.AcceptFriendRequest"] = [&](auto&) {
    waiting.erase(waiting.begin());
    server_client::Tell(server_client::News::FriendRequests);
    return Taken(0);
  };
  Advance(1);
  TapTwice(*Scenes::Root().GetInChildren<RequestItemUI>(false)->acceptButton);
  EXPECT_FALSE(HasText("Dara"));
  EXPECT_TRUE(HasText("Farid")) << "has come under the finger";

  // Answered elsewhere: on the player's profile, or in the search.
  waiting = {Player("e", "Elahe", "E1")};
  server_client::Tell(server_client::News::FriendRequests);
  Settle();
  ASSERT_TRUE(HasText("Elahe"));
  waiting.clear();
  server_client::Tell(server_client::News::FriendRequests);
  Settle();
  EXPECT_FALSE(HasText("Elahe"));
}

TEST_F(FriendsTest, AFriendWhoCouldNotBeRemovedStays) {
  stand.answers["Friends.RemoveFriend"] = [](auto&) { return Taken(1); };
  Tap("Remove");
  Settle();
  EXPECT_TRUE(HasText("Ali"));
  Advance(1);
  stand.answers["Friends.RemoveFriend"] = [](auto&) { return Taken(0); };
  Tap("Remove");
  Settle();
  EXPECT_FALSE(HasText("Ali"));
  BecomesFriend("Babak");  // in the same row
  EXPECT_TRUE(Find("Remove")->Get<Button>()->IsInteractable());
}

TEST_F(FriendsTest, ADoubleTapRemovesOneFriend) {
  for (int i = 0; i < 12; ++i) BecomesFriend(("F" + std::to_string(i)).c_str());
  stand.answers["Friends.RemoveFriend"] = [](auto&) { return Taken(0); };
  TapTwice(*Find("List")->Get<RecycledList>()->RowAt(2)->Get<FriendItemUI>()->removeButton);
  EXPECT_EQ(stand.Inputs("Friends.RemoveFriend").size(), 1u) << "The next one has come under the finger.";
}

}  // namespace
}  // namespace social
