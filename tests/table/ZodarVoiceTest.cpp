#include "table/GameScene.h"
#include "tests/social/VoiceStand.h"

namespace table {
namespace {

using namespace platform::Headless;
using social::VoiceTest;
using testing::ElementsAre;
using testing::IsEmpty;

// At the bluffing table people hear each other while they play; nobody is let in for bots.
TEST_F(VoiceTest, TheBluffingTableTalks) {
  Node& root = Scenes::Root().AddChild("Match").Stretch();
  auto& match = root.AddChild("Session").Add<match::DoviGameSession>();
  match.PlayAgainstBots({.mode = "Zodar"});
  MatchScreen(root, match);
  root.SetActive(true);
  Advance(0.2);
  match.ClientFlexData["MatchInfo"].Set("ChatRoomId", "r1");
  match.OnCatchupCompletedEvent();
  Settle();
  EXPECT_THAT(Told(), IsEmpty());
  EXPECT_FALSE(IsVisible("Mute"));

  match.Members[1].Type = MemberType::Player;
  match.Members[1].AccountId = "acc-7";
  match.OnCatchupCompletedEvent();
  Settle();
  EXPECT_EQ(Voice().CurrentRoomName(), "voice_match_r1");
  EXPECT_THAT(Told(), ElementsAre("join token at ws://127.0.0.1:9000"));
  Tell("onConnected");
  Advance(0.3);
  EXPECT_TRUE(IsVisible("Seat1/Speaking"));
  EXPECT_FALSE(IsVisible("ZodarSeat2/Mute"));
  Told();
  EXPECT_TRUE(Tap("ZodarSeat1/Mute"));
  Advance(0.1);
  EXPECT_FALSE(IsVisible("Seat1/Speaking"));
  EXPECT_THAT(Told(), ElementsAre("mute acc-7"));
  Advance(1.1);
  EXPECT_THAT(Told(), ElementsAre("mute acc-7"));  // whoever came back meanwhile stays muted
  root.Destroy();
  EXPECT_THAT(Told(), ElementsAre("mic off", "leave"));
  EXPECT_FALSE(Voice().IsGameplayVoice);
}

}  // namespace
}  // namespace table
