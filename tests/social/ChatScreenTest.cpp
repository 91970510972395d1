#include "platform/input/Input.h"
#include "platform/input/OnScreenKeyboard.h"
#include "profile/ProfilePanelUI.h"
#include "social/ChatEmojiKeyboard.h"
#include "social/MessageContextMenuUI.h"
#include "social/QuickChatPanelUI.h"
#include "social/RecentItems.h"
#include "social/SocialFooterUI.h"
#include "tests/social/SocialTest.h"
#include "ui_kit/Popups.h"
#include "ui_kit/Say.h"

namespace social {
namespace {

class ChatScreenTest : public SocialTest {
 protected:
  void SetUp() override {
    for (int i = 0; i < 40; ++i)
      history["global_chat"].push_back(
          Said("m" + std::to_string(i), "acc-7", "پیام " + std::to_string(i), "01:00:00"));
    HasEntity("Profile");
    SocialTest::SetUp();
    Node& screen = Scenes::Root().AddChild("Screen").Stretch();
    SocialTabLayout(screen.AddChild("Social").Stretch());
    MenuChatsLayout(screen);
    MessageMenuLayout(screen);
    profile::ProfileLayout(screen);
    SayLayout(screen);
    screen.SetActive(true);
    ASSERT_TRUE(WaitFor([] { return HasText("پیام 39"); }));
    Advance(0.5);
  }
  static Label& Row(const char* text) {
    for (auto& label : Scenes::Root().GetAllInChildren<Label>(false))
      if (label->Text() == text) return *label;
    ADD_FAILURE() << text << "\n" << VisibleTree();
    return Scenes::Root().Add<Label>();
  }
  static float PlaceOf(const char* text) { return Row(text).node.WorldPosition().y; }
  static std::string Written() { return Field().Text(); }
  static TextField& Field() { return *Find("MessageInput")->Get<TextField>(); }
  void Write(const char* text) {
    Tap("MessageInput");
    Type(text);
    Tap("Send");
  }
};

TEST_F(ChatScreenTest, ARefusedTextComesBackBeforeWhatIsWrittenSince) {
  stand.answers["ChatRoom.SendMessage"] = [](auto&) { return JsonObject{{"Status", 1}, {"Error", "No"}}; };
  Write(" سلام ");
  EXPECT_EQ(Written(), "");
  Settle();
  Type("بعدی");
  Advance(2.7);  // the device waits for news of a ban first
  EXPECT_EQ(Written(), " سلام \nبعدی");
  EXPECT_TRUE(HasText("پیام فرستاده نشد."));
  EXPECT_THAT(stand.Inputs("ChatRoom.SendMessage"),
              testing::ElementsAre(R"({"RoomId":"global_chat","Type":"normal","Body":"سلام"})"));

  // Where there is no room for both, it waits until what was typed last has gone.
  std::string first(150, 'a'), second(100, 'b');
  Field().SetText(first);
  Tap("Send");
  Type(second);
  Advance(4);
  EXPECT_EQ(Written(), second);
  Field().SetText("");
  Advance(0.5);
  EXPECT_EQ(Written(), first);

  stand.answers["ChatRoom.SendMessage"] = [](auto&) {
    return JsonObject{{"Status", 1}, {"Error", "NotFriend"}};
  };
  Tap("Send");
  Settle();
  EXPECT_EQ(Written(), first) << "at once";
}

TEST_F(ChatScreenTest, ASecondTextWithinASecondStaysInTheField) {
  Write("یک");
  Settle();
  Write("دو");
  EXPECT_EQ(Written(), "دو");
  Advance(1);
  Tap("Send");
  Settle();
  EXPECT_EQ(Written(), "");
  EXPECT_EQ(stand.Inputs("ChatRoom.SendMessage").size(), 2u);
  Tap("Emoji");
  Advance(1);
  Tap("StickerTab");
  Field().SetText("سه");
  Tap("Send");
  Settle();
  ChatEmojiKeyboard::Instance->StickerPicker->Send(101);
  Settle();
  EXPECT_FALSE(HasText("استیکر ارسال نشد")) << "That isn't the link's fault.";
}

// The session ends for good before the server has answered.
TEST_F(ChatScreenTest, ATextIsNeitherLostNorSentTwiceWhenItsAnswerIsLost) {
  stand.answers["ChatRoom.SendMessage"] = [](auto&) { return std::nullopt; };
  Write("رسیده");
  Advance(1.5);
  EXPECT_EQ(Field().placeholder, "در حال ارسال…");
  history["global_chat"].push_back(Said("m40", "acc-1001", "رسیده"));
  LogInAgain();
  Advance(1);
  EXPECT_EQ(Written(), "");
  EXPECT_EQ(Field().placeholder, ChatComposerView::kHint);
  EXPECT_TRUE(HasText("رسیده"));
  Write("نرسیده");
  Settle();
  LogInAgain();
  Advance(1);
  EXPECT_EQ(Written(), "نرسیده");
  EXPECT_TRUE(HasText("پیام فرستاده نشد."));
}

TEST_F(ChatScreenTest, AFaceLeadsToItsProfile) {
  auto* message = Row("پیام 39").node.GetInParents<ChatMessageUI>();
  ASSERT_TRUE(Tap(*message->avatarContainer));
  EXPECT_TRUE(IsVisible("ProfilePanel"));
}

TEST_F(ChatScreenTest, TheMenuOfAMessageStaysWhenItsRowIsUsedAnew) {
  Tap(*Row("پیام 39").node.Parent());
  Advance(0.5);
  ASSERT_TRUE(IsVisible("ViewProfile"));
  for (int i = 0; i < 30; ++i) Says("global_chat", "n" + std::to_string(i), "acc-7", "تازه");
  Advance(0.2);
  float top = Find("MessageMenu")->LocalRect().Top();
  EXPECT_GT(Find("ViewProfile")->WorldPosition().y, top * 0.7f) << "It went up with its message.";
}

TEST_F(ChatScreenTest, TheReaderIsNotDisturbed) {
  Drag("Messages", {0, -700});
  Advance(4);
  EXPECT_TRUE(IsVisible("ScrollToLatest"));
  float place = PlaceOf("پیام 25");
  for (int i = 0; i < 15; ++i)
    Says("global_chat", "n" + std::to_string(i), "acc-7", "تازه");  // the oldest go
  Advance(0.2);
  EXPECT_NEAR(PlaceOf("پیام 25"), place, 1);
  Tap("ScrollToLatest");
  Advance(0.2);
  EXPECT_FALSE(IsVisible("ScrollToLatest"));
  Says("global_chat", "own", "acc-1001", "مال من");
  Advance(0.5);
  EXPECT_GT(PlaceOf("مال من"), Find("Composer")->WorldPosition().y);
}

TEST_F(ChatScreenTest, TheChatStandsOnWhateverKeyboardIsUp) {
  auto composer = [] { return Find("Composer")->WorldPosition().y; };
  float rest = composer(), above = PlaceOf("پیام 39") - rest;
  Tap("Emoji");
  Advance(0.6);
  EXPECT_FLOAT_EQ(composer(), 720 + 20);
  EXPECT_NEAR(PlaceOf("پیام 39") - composer(), above, 1);
  Advance(3);
  EXPECT_FLOAT_EQ(composer(), 720 + 20);

  Field().SetText("خوب 👍🏽");
  Tap("Backspace");
  EXPECT_EQ(Written(), "خوب ");
  Tap(*Find("EmojiPage")->Find("Emoji"), {0.95f, 0.9f});
  EXPECT_NE(Written(), "خوب ");
  Tap("CloseKeyboard");
  Advance(0.6);
  EXPECT_FLOAT_EQ(composer(), rest);
}

TEST_F(ChatScreenTest, ARefusedStickerIsNoRecentOne) {
  Tap("Emoji");
  Advance(0.6);
  Tap("StickerTab");
  auto answer = std::exchange(stand.answers["ChatRoom.SendMessage"], [](auto&) {
    return JsonObject{{"Status", 1}, {"Error", "No"}};
  });
  auto send = [&](int id) {
    ChatEmojiKeyboard::Instance->StickerPicker->Send(id);
    Settle();
    Advance(3);
    return RecentItems::Ids(RecentItems::kStickers);
  };
  EXPECT_THAT(send(101), testing::IsEmpty());
  stand.answers["ChatRoom.SendMessage"] = answer;
  EXPECT_THAT(send(102), testing::ElementsAre(102));
}

// Whoever taps once more while the answer is on its way means the same button.
TEST_F(ChatScreenTest, NothingIsSaidByWhoeverBuysStickers) {
  QuickChatPanelUI& panel = QuickChatLayout(*Scenes::Root().Find("Screen"));
  auto buy = [&](const std::string& pack) {
    Advance(0.6);
    Gives("BuyChatPack",
          R"({"Status":"Success","PackId":")" + pack + R"(","ExpiryDate":"2100-01-31T10:00:00Z"})");
    Vec2 place = Find("BuyPack")->WorldPosition();
    ASSERT_TRUE(Tap("BuyPack"));
    ASSERT_TRUE(WaitFor([] { return !IsVisible("BuyPack"); }));
    Drag(place, place, 0);
    Advance(0.5);
  };
  panel.OpenPanel(1);
  panel.OpenTab("Pik");
  buy("Pik");
  EXPECT_TRUE(IsVisible("QuickChatPanel"));
  panel.ClosePanel();

  Tap("Emoji");
  Advance(0.6);
  Tap("StickerTab");
  Tap("StickerPacksBar/Shah");
  buy("Shah");
  EXPECT_THAT(stand.Inputs("ChatRoom.SendMessage"), testing::IsEmpty());
}

TEST_F(ChatScreenTest, TheEmojiKeyboardIsThereAgainAfterAPopup) {
  Node& screen = *Scenes::Root().Find("Screen");
  screen.Find("Social")->Add<TouchSurface>();
  Node& popup = ui_kit::MakePopup(screen, "Popup", {.title = "a"});
  Tap("Emoji");
  Advance(0.5);
  AutoPanelAnimator::OpenPopup(&popup);
  Advance(0.5);
  EXPECT_FALSE(Tap("StickerTab"));
  AutoPanelAnimator::ClosePopup(&popup);
  Advance(0.5);
  EXPECT_TRUE(Tap("StickerTab"));
}

TEST_F(ChatScreenTest, TheWayBackClosesWhatRoseFromTheComposer) {
  for (auto [button, opened] : {std::pair{"Plus", "ActionsPanel"}, {"Emoji", "EmojiPage"}}) {
    Tap(button);
    Advance(0.6);
    EXPECT_TRUE(IsVisible(opened));
    Press(Key::Escape);
    Advance(0.6);
    EXPECT_FALSE(IsVisible(opened)) << opened;
  }
}

TEST_F(ChatScreenTest, WhatIsReadStaysWhereverTheKeyboardGoes) {
  RecycledList& list = *Find("Messages")->Get<RecycledList>();
  list.ShowRow(20, 1, 1);
  Advance(0.1);
  auto above = [] { return PlaceOf("پیام 18") - Find("Composer")->WorldPosition().y; };
  float rest = above();
  OnScreenKeyboard::SimulateHeight(800);
  Tap("MessageInput");
  Advance(0.5);
  EXPECT_NEAR(above(), rest, 1);
  Drag(list.node, {0, 60});  // which puts the keyboard away
  Advance(3);
  float withKeyboard = above();
  list.ShowRow(20, 1, 1);
  Advance(0.1);
  Drag(list.node, {0, 60});
  Advance(3);
  EXPECT_NEAR(withKeyboard, above(), 2);
}

// A chat over another screen takes more of it meanwhile.
TEST_F(ChatScreenTest, ASheetRisesWithItsKeyboard) {
  ChatRoomUI::Instance->OpenChatWithInvite("K7PX");
  Settle();
  Tap("DropInvitation");
  Advance(0.6);
  const Node& panel = *Find("GlobalChatMenu/Panel");
  const RecycledList& list = *ChatRoomUI::Instance->overlay->Adapter->scroller;
  float height = panel.RectSize().y;
  Tap("GlobalChatMenu/Emoji");
  Advance(2);
  EXPECT_GT(panel.RectSize().y, height);
  EXPECT_NEAR(list.HiddenBelow(), 0, 1);
  Tap("CloseKeyboard");
  Advance(2);
  EXPECT_FLOAT_EQ(panel.RectSize().y, height);
  EXPECT_NEAR(list.HiddenBelow(), 0, 1);

  Tap("GlobalChatMenu/Emoji");
  Advance(0.6);
  ChatRoomUI::Instance->CloseChatUI();
  Advance(0.2);
  EXPECT_TRUE(panel.IsVisible());
  EXPECT_NEAR(panel.RectSize().y, height, 20) << "and takes it along when it leaves";
}

TEST_F(ChatScreenTest, AnUnsentTextWaitsInItsRoom) {
  auto open = [](const char* who) {
    ChatRoomUI::Instance->OpenPrivateChat(who, QuarnServer::Person(who));
    Advance(0.5);
  };
  open("acc-7");
  Tap("MessageInput");
  Type("نیمه‌کاره");
  open("acc-8");
  EXPECT_EQ(Written(), "");
  open("acc-7");
  EXPECT_EQ(Written(), "نیمه‌کاره");

  // Hidden for a friendly room, and opened again with an invitation to it in the field's place.
  ChatRoomUI::Instance->HideForFriendlyRoom();
  for (const char* way : {"DropInvitation", "Send"}) {
    ChatRoomUI::Instance->OpenPrivateChatWithInvite("acc-7", QuarnServer::Person("acc-7"), "K7PX");
    Advance(0.5);
    EXPECT_TRUE(IsVisible("PrivateChatPanel"));
    EXPECT_THAT(TextOf("Invitation"), testing::HasSubstr("K7PX"));
    EXPECT_FALSE(IsVisible("PrivateChatPanel/MessageInput"));
    Settle();
    Tap(way);
    Settle();
    EXPECT_EQ(Written(), "نیمه‌کاره");
  }
  EXPECT_THAT(stand.Inputs("ChatRoom.SendMessage"),
              testing::Contains(testing::HasSubstr(R"("Body":"[INVITE]:K7PX")")).Times(1));
}

TEST_F(ChatScreenTest, AnEmptyChatLooksTheSameOnItsWayOut) {
  auto& chats = *ChatRoomUI::Instance;
  chats.OpenPrivateChat("acc-7", QuarnServer::Person("Ali"));
  ASSERT_TRUE(WaitFor([] { return HasText("هنوز کسی چیزی ننوشته است"); }));
  Advance(1);
  chats.CloseChatUI();
  ASSERT_TRUE(WaitFor([] { return !ChatRoomManager::Instance->CurrentRoom; }));
  Advance(0);
  EXPECT_TRUE(HasText("هنوز کسی چیزی ننوشته است"));
}

TEST_F(ChatScreenTest, AReusedBubbleKeepsNothingOfTheLast) {
  Node& place = Scenes::Root().AddChild("Place").Stretch();
  ChatMessageUI& bubble = ChatMessageLayout(place);
  place.SetActive(true);
  auto show = [&](const char* body, const char* avatar, bool mine = false) {
    RoomMessage message;
    message.Id = body;
    message.Body = body;
    message.User = {.AccountId = "acc-7", .Avatar = avatar, .Nickname = "نگار"};
    bubble.Setup(std::make_shared<RoomMessage>(message), mine);
  };
  show("[INVITE]:K7PX", R"({"Appearance":{"Selected":"Avatar12"}})");
  Picture face = bubble.avatarImage->Shown();
  EXPECT_TRUE(bubble.joinInviteButton->IsInteractable());
  show("[STICKER]:101", "{}");
  EXPECT_NE(bubble.avatarImage->Shown(), face);
  EXPECT_FALSE(bubble.joinInviteButton->node.IsActive());
  EXPECT_TRUE(bubble.stickerImage->node.IsActive());
  show("[STICKER]:999", "../../Icons/Ban");
  EXPECT_EQ(bubble.messageText->Text(), "[STICKER]:999");
  EXPECT_TRUE(bubble.avatarImage->Shown());
  show("[INVITE]:K7PX", "", true);
  EXPECT_FALSE(bubble.joinInviteButton->IsInteractable());
}

TEST_F(ChatScreenTest, RelativeTimesAreWholeUnits) {
  struct Case {
    double minutes;
    const char* text;
  };
  for (auto [minutes, text] :
       {Case{0.99, "همین الان"}, Case{59.9, "59 دقیقه پیش"}, Case{60, "1 ساعت پیش"},
        Case{24 * 60 - 1, "23 ساعت پیش"}, Case{24 * 60, "1 روز پیش"}, Case{7 * 24 * 60 - 1, "6 روز پیش"},
        Case{7 * 24 * 60, "خیلی وقت پیش"}, Case{-61, "1 ساعت پیش"}})
    EXPECT_EQ(ChatMessageUI::GetRelativeTime(TimeSpan::FromSeconds(minutes * 60)), text);
}

}  // namespace
}  // namespace social
