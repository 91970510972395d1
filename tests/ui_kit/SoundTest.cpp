#include "platform/time/Clock.h"
#include "platform/ui/Theme.h"
#include "tests/support/TestHost.h"
#include "ui_kit/CurrencyVFXManager.h"
#include "ui_kit/UIAudioManager.h"

namespace ui_kit {
namespace {

class SoundTest : public TestHost {
 protected:
  void SetUp() override {
    Node& player = Scenes::Kept().AddChild("Sounds");
    player.Add<UIAudioManager>([](UIAudioManager& manager) {
      manager.menuMusicClip = AudioClip::Load("Sounds/MenuMusic");
      for (const char* name :
           {"CoinBurst", "CoinCollect", "XPBurst", "XPCollect", "TrophyBurst", "TrophyCollect"})
        manager.sounds.push_back({.name = name, .clip = AudioClip::Load(std::string("Sounds/") + name)});
    });
    player.SetActive(true);
  }
  static UIAudioManager& Sounds() { return *UIAudioManager::Instance; }
};

TEST_F(SoundTest, TwoPiecesOfMusicNeverPlayAtOnce) {
  Node& table = Scenes::Root().AddChild("Table");
  EXPECT_TRUE(Sounds().IsMusicPlaying());
  Sounds().GiveWayTo(table.GetOrAdd<FadeGroup>());
  Headless::Advance(2);
  EXPECT_FALSE(Sounds().IsMusicPlaying());
  Sounds().ApplySettings(true, false);
  Sounds().ApplySettings(true, true);
  EXPECT_FALSE(Sounds().IsMusicPlaying());
  table.Destroy();
  Headless::Advance(0.1);
  EXPECT_TRUE(Sounds().IsMusicPlaying());

  Frame::Pause(true);  // it rests in the background
  Headless::Advance(1);
  EXPECT_FALSE(Sounds().IsMusicPlaying());
  Frame::Pause(false);
  EXPECT_TRUE(Sounds().IsMusicPlaying());
}

TEST_F(SoundTest, AShowerOfRewardsIsHeardAsAFewTones) {
  Node& screen = Scenes::Root().AddChild("Screen").Stretch();
  for (Token kind : {Token::Coin, Token::XP, Token::Trophy}) FliesTo(Box(screen, "Counter", {60, 60}), kind);
  CurrencyVFXLayout(screen);
  screen.SetActive(true);
  struct Heard {
    std::string kind;
    double at;
  };
  std::vector<Heard> heard;
  Sounds().onSound.Add(Bind(Sounds(), [&](const std::string& name) {
    if (name.ends_with("Collect")) heard.push_back({name, Clock::Time()});
  }));
  for (Token kind : {Token::Trophy, Token::XP, Token::Coin}) LetFly(screen, 500, kind);
  Headless::Advance(3);
  ASSERT_GT(heard.size(), 6u);
  int changes = 0;
  for (size_t i = 1; i < heard.size(); ++i) {
    EXPECT_GE(heard[i].at - heard[i - 1].at, 0.07);
    changes += heard[i].kind != heard[i - 1].kind;
  }
  EXPECT_EQ(changes, 2) << "one kind after another";
}

}  // namespace
}  // namespace ui_kit
