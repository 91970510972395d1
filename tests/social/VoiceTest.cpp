#include "social/ChatRoomUI.h"
#include "social/MatchVoiceController.h"
#include "social/SocialFooterUI.h"
#include "social/VoiceParticipants.h"
#include "tests/social/VoiceStand.h"
#include "ui_kit/AutoPanelAnimator.h"
#include "ui_kit/Goods.h"
#include "ui_kit/Popups.h"
#include "ui_kit/Say.h"

namespace social {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

TEST_F(VoiceTest, TheMicrophoneIsOnWhileThereIsARoom) {
  Voice().ToggleMicrophone(false);
  Voice().ConnectToRoom("room_1");
  Voice().ConnectToRoom("room_2");  // one after the other
  Settle();
  EXPECT_THAT(Told(), ElementsAre("join token at ws://127.0.0.1:9000"));
  Tell("onConnected");
  EXPECT_TRUE(Voice().IsConnected());
  EXPECT_FALSE(Voice().IsMuted());
  EXPECT_TRUE(VoiceParticipants::IsSpeaking("acc-7"));
  VoiceParticipants::SetListening("acc-7", false);
  Voice().Disconnect();
  EXPECT_THAT(Told(), ElementsAre("mic on", "mute acc-7", "mic off", "leave"));
  Tell("onDisconnected");
  EXPECT_FALSE(VoiceParticipants::IsSpeaking("acc-7"));
}

TEST_F(VoiceTest, ALeftJoinNeverOpensTheMicrophone) {
  Voice().ConnectToRoom("room_1");
  Settle();
  Voice().Disconnect();
  EXPECT_EQ(Voice().CurrentState(), VoiceConnectionState::Disconnected);
  Tell("onConnected");
  EXPECT_THAT(Told(), ElementsAre(testing::StartsWith("join"), "mic off", "leave"));
  EXPECT_EQ(Voice().CurrentState(), VoiceConnectionState::Disconnected);
}

TEST_F(VoiceTest, OnlyTheLastRoomIsEntered) {
  IsSilent("GetToken");
  Voice().ConnectToRoom("a");
  Settle();
  Voice().Disconnect();
  Gives("GetToken", "token-b");
  Voice().ConnectToRoom("b");
  Settle();
  EXPECT_THAT(Told(), ElementsAre("join token-b at ws://127.0.0.1:9000"));

  // Given up while the service still joins: the next room waits for that one to end.
  Voice().Disconnect();
  Gives("GetToken", "token-c");
  Voice().ConnectToRoom("c");
  Settle();
  EXPECT_THAT(Told(), IsEmpty());
  Tell("onConnected");
  EXPECT_THAT(Told(), ElementsAre("mic off", "leave"));
  Tell("onDisconnected");
  EXPECT_THAT(Told(), ElementsAre("join token-c at ws://127.0.0.1:9000"));
  Tell("onConnected");
  EXPECT_TRUE(Voice().IsConnected());
  EXPECT_EQ(Voice().CurrentRoomName(), "c");
}

TEST_F(VoiceTest, AFailureCanBeTriedAgain) {
  Gives("GetToken", "FAILED");
  Voice().ConnectToRoom("a");
  Settle();
  EXPECT_EQ(Voice().CurrentState(), VoiceConnectionState::Error);
  Gives("GetToken", "token");
  Voice().ConnectToRoom("a");
  Settle();
  Tell("onConnectionFailed");
  EXPECT_EQ(Voice().CurrentState(), VoiceConnectionState::Error);
  Voice().ConnectToRoom("a");
  Settle();
  Tell("onConnected");
  Tell("onDisconnected");  // the service has dropped the room
  EXPECT_EQ(Voice().CurrentState(), VoiceConnectionState::Disconnected);
}

TEST_F(VoiceTest, AJoinCanBeGivenUp) {
  Gives("GetActiveRooms",
        R"([{"RoomId":"room_1","CreatorName":"Ali","CurrentPlayers":2,"MaxPlayers":8},{"RoomId":"room_2"}])");
  IsSilent("GetToken");
  Node& page = Scenes::Root().AddChild("Page").Stretch();
  SocialTabLayout(page);
  page.SetActive(true);
  Settle();
  Tap("OpenVoice");
  Settle();
  EXPECT_EQ(page.GetAllInChildren<VoiceRoomItem>(false).size(), 1u) << "What is damaged ends the list.";
  Tap("Join");
  Advance(0.1);
  ASSERT_TRUE(Tap("CancelVoice"));
  EXPECT_EQ(Voice().CurrentState(), VoiceConnectionState::Disconnected);
  Gives("GetToken", "token");
  Advance(0.1);
  ASSERT_TRUE(Tap("Join"));
  Settle();
  Tell("onConnected");
  EXPECT_TRUE(Voice().IsConnected());
}

TEST_F(VoiceTest, WhoLeavesThePageLeavesTheRoom) {
  Gives("GetActiveRooms", R"([{"RoomId":"room_1","CreatorName":"Ali","CurrentPlayers":2,"MaxPlayers":8}])");
  Node& screen = Scenes::Root().AddChild("Menu").Stretch();
  SocialFooterUI& social = SocialTabLayout(screen.AddChild("Page").Stretch());
  ui_kit::SayLayout(screen);
  screen.SetActive(true);
  Settle();
  Tap("OpenVoice");
  Settle();
  Tap("Join");
  Settle();
  Tell("onConnected");

  // Ali goes, and leaves it to the others.
  EXPECT_EQ(TextOf("ActiveCount"), "2");
  Gives("GetRoomPlayerCount", "1");
  Gives("GetActiveRooms", R"([{"RoomId":"room_1","CreatorName":"Sara","CurrentPlayers":1,"MaxPlayers":8}])");
  Advance(3.2);
  Settle();
  EXPECT_EQ(TextOf("ActiveCount"), "1");
  EXPECT_EQ(social.voicePage->GetInChildren<VoiceRoomItem>()->txtCreatorName->Text(), "Sara");
  EXPECT_EQ(social.voicePage->GetInChildren<VoiceRoomItem>()->txtOnlineCount->Text(), "1");
  EXPECT_TRUE(Voice().IsConnected());

  social.OpenGlobalChat();
  Advance(0.1);
  EXPECT_FALSE(Voice().IsConnected());
  EXPECT_FALSE(HasText("گفت‌وگو قطع شد")) << "that was wanted";
  Tell("onDisconnected");
  social.OpenVoice();
  Settle();
  Tap("Join");
  Settle();
  Tell("onConnected");
  Tell("onDisconnected");
  Advance(5);
  EXPECT_TRUE(HasText("گفت‌وگو قطع شد"));
}

TEST_F(VoiceTest, AnOwnRoomIsOpenedFromSomebodyElses) {
  Gives("CreateVoiceRoom", "room_2");
  Node& page = Scenes::Root().AddChild("Page").Stretch();
  SocialTabLayout(page);
  page.SetActive(true);
  PushProfile(R"({"ZiviveRaru":{"IsPremium":1}})");
  Tap("OpenVoice");
  Voice().ConnectToRoom("room_1");
  Settle();
  Tell("onConnected");
  ASSERT_TRUE(IsVisible("LeaveVoice"));
  ASSERT_TRUE(Tap("CreateVoiceRoom"));
  Settle();
  Tell("onDisconnected");
  Tell("onConnected");
  EXPECT_TRUE(Voice().IsConnected());
  EXPECT_EQ(Voice().CurrentRoomName(), "room_2");
  EXPECT_FALSE(IsVisible("گفت‌وگو قطع شد. می‌توانید دوباره وارد شوید."));
}

// The answer comes when the player has gone elsewhere.
TEST_F(VoiceTest, ALateRoomTakesNobodyAlong) {
  Node& screen = Scenes::Root().AddChild("Menu").Stretch();
  SocialFooterUI& social = SocialTabLayout(screen.AddChild("Page").Stretch());
  ui_kit::SayLayout(screen);
  screen.SetActive(true);
  PushProfile(R"({"ZiviveRaru":{"IsPremium":1}})");
  Gives("CreateVoiceRoom", "room_2");
  auto create = [&](auto leave) {
    social.OpenVoice();
    Settle();
    isSlow = true;
    ASSERT_TRUE(Tap("CreateVoiceRoom"));
    Settle();
    leave();
    SendLate();
  };
  create([&] { social.OpenGlobalChat(); });
  EXPECT_THAT(Told(), IsEmpty());
  EXPECT_FALSE(HasText("بیرون آمدید"));
  create([&] { Voice().ConnectToRoom("room_1"); });
  EXPECT_EQ(Voice().CurrentRoomName(), "room_1");
}

// Looked for every few seconds: a tap that has begun on a row must not end with it.
TEST_F(VoiceTest, RowsOfUnchangedRoomsStay) {
  const std::string ali = R"({"RoomId":"room_1","CreatorName":"Ali","CurrentPlayers":2,"MaxPlayers":8})",
                    sara = R"({"RoomId":"room_2","CreatorName":"Sara","CurrentPlayers":1,"MaxPlayers":8})";
  Gives("GetActiveRooms", "[" + ali + "]");
  Node& page = Scenes::Root().AddChild("Page").Stretch();
  SocialTabLayout(page);
  page.SetActive(true);
  Settle();
  Tap("OpenVoice");
  Settle();
  Ref<Node> row = page.GetInChildren<VoiceRoomItem>(false)->node;
  Gives("GetActiveRooms", "[" + sara + "," + ali + "]");
  Advance(3.2);
  Settle();
  ASSERT_TRUE(row);
  EXPECT_EQ(page.GetAllInChildren<VoiceRoomItem>(false).size(), 2u);
  Gives("GetActiveRooms", "[" + sara + "]");
  Advance(3.2);
  Settle();
  EXPECT_FALSE(row);
}

TEST_F(VoiceTest, NobodyWaitsForeverForARoom) {
  IsSilent("GetToken");
  Voice().ConnectToRoom("a");
  Settle();
  Advance(11);
  EXPECT_EQ(Voice().CurrentState(), VoiceConnectionState::Error);
  Gives("GetToken", "token");
  Voice().ConnectToRoom("a");
  Settle();
  Advance(21);  // the plug-in says nothing
  EXPECT_EQ(Voice().CurrentState(), VoiceConnectionState::Error);
}

class MatchVoiceTest : public VoiceTest {
 protected:
  void SetUp() override {
    HasEntity("MatchEconomy");
    VoiceTest::SetUp();
    Node& screen = Scenes::Root().AddChild("Screen").Stretch();
    Node& result = ui_kit::MakePopup(screen, "Result", {});
    auto& chats = MatchChatLayout(screen);
    ResultTalkLayout(result, chats);
    ui_kit::SayLayout(screen);
    screen.SetActive(true);
    MatchVoiceController::Instance->SetupMatchVoice("match_m-7");
    ui_kit::AutoPanelAnimator::OpenPopup(&result);
    chats.PrepareMatchChat("match_m-7");
    chat = chats.matchChatPanel;
    ui_kit::AutoPanelAnimator::OpenPopup(chat);
    Advance(0.6);
    Tap("JoinMatchVoice");
    Settle();
    Tell("onConnected");
    ASSERT_EQ(Voice().CurrentRoomName(), "voice_match_m-7");
  }
  static int SecondsLeft() {
    std::string text = Find("VoiceTimer")->GetInChildren<Label>()->Text();
    return std::stoi(text) * 60 + std::stoi(text.substr(3));
  }
  Ref<Node> chat;
};

TEST_F(MatchVoiceTest, TheTalkGoesOnForCoins) {
  Advance(40);
  EXPECT_FALSE(IsVisible("VoicePaywall"));
  Advance(6);
  ASSERT_TRUE(IsVisible("VoicePaywall"));
  Gives("PayForVoiceChat", R"({"Status":"Success"})");
  Tap("PayVoice");
  Settle();
  Advance(1);
  EXPECT_FALSE(IsVisible("VoicePaywall"));
  EXPECT_NEAR(SecondsLeft(), 298, 2);
  Advance(285);
  EXPECT_TRUE(HasText("تا چند لحظهٔ دیگر تمام می‌شود"));
}

TEST_F(MatchVoiceTest, NobodyIsCutOffWhileThePaymentIsOnItsWay) {
  Advance(46);
  IsSilent("PayForVoiceChat");
  Tap("PayVoice");
  Advance(20);
  EXPECT_EQ(SecondsLeft(), 0);
  EXPECT_TRUE(Voice().IsConnected());
  Advance(8);
  EXPECT_FALSE(Voice().IsConnected());
}

TEST_F(MatchVoiceTest, WhoHasLeftIsNotBroughtBackByAPayment) {
  Advance(46);
  Gives("PayForVoiceChat", R"({"Status":"Success"})");
  isSlow = true;
  Tap("PayVoice");
  Settle();
  ASSERT_TRUE(Tap("CancelPayVoice"));
  SendLate();
  EXPECT_FALSE(Voice().IsInUse());
}

TEST_F(MatchVoiceTest, TheTalkGoesOnWithTheChatClosed) {
  Tap("CloseChat");
  Advance(0.6);
  ASSERT_FALSE(chat->IsVisible());
  MatchVoiceController::Instance->JoinFromChatInvite("m-8");
  EXPECT_TRUE(Voice().IsConnected());
  EXPECT_TRUE(IsVisible("VoiceTimer")) << VisibleTree();
  Tap("ToggleMic");
  EXPECT_TRUE(Voice().IsMuted());
  Tap("LeaveMatchVoice");
  Advance(0.1);
  EXPECT_FALSE(Voice().IsConnected());
  EXPECT_TRUE(IsVisible("OpenMatchChat")) << VisibleTree();
}

TEST_F(MatchVoiceTest, EachMatchsChatHasItsOwnTalk) {
  ChatRoomUI::Instance->OpenMatchChat("m-8");
  EXPECT_FALSE(Voice().IsInUse());
  Tell("onDisconnected");
  auto join = [&](auto invitation) {
    invitation();
    Settle();
    Tell("onConnected");
    EXPECT_TRUE(Voice().IsConnected());
    std::string room = Voice().CurrentRoomName();
    Voice().Disconnect();
    Tell("onDisconnected");
    return room;
  };
  EXPECT_EQ(join([] { Tap("JoinMatchVoice"); }), "voice_match_m-8");
  Node& row = ui_kit::MakePopup(*Scenes::Root().Find("Screen"), "Row", {});
  Button& button = ui_kit::ActionButton(row, "a", "JoinHere");
  MatchVoiceController::Instance->RegisterChatInviteUI(row, button, "m-9");
  Advance(0.6);
  EXPECT_EQ(join([] { Tap("JoinHere"); }), "voice_match_m-9");
  EXPECT_EQ(join([] { MatchVoiceController::Instance->JoinFromChatInvite("match_m-7"); }), "voice_match_m-7");
}

TEST_F(MatchVoiceTest, WhoComesAfterTheFirstPaysNothingAndReadsWhoDid) {
  Advance(46);
  Gives("PayForVoiceChat", R"({"Status":"Success","PaidBy":"Mina"})");
  Tap("PayVoice");
  Settle();
  Advance(0.3);
  EXPECT_TRUE(HasText("Mina")) << VisibleTree();
  EXPECT_NEAR(SecondsLeft(), 298, 3);
  Tap("LeaveMatchVoice");
  Settle();
  EXPECT_TRUE(HasText("مهمان")) << "and that it is still on";
}

}  // namespace
}  // namespace social
