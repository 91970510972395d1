// The own page, and the palace's drawer over it.
#include "platform/input/Input.h"
#include "profile/ProfileManager.h"
#include "shell/menu/ProfilePalaceDrawer.h"
#include "tests/app/AppTest.h"

namespace app {
namespace {

class ProfileTest : public AppTest {
 protected:
  void SetUp() override {
    stand.answers["Content"] = [](auto&) {
      JsonObject content = server_client::SmallContent();
      content["FlexData.Client"].as_object()["Inventory"] = {{"Owned", "Avatar01,Avatar04"}};
      return content;
    };
    GoToMenu();
    ASSERT_TRUE(Tap("Player"));
    Advance(1);
  }
  static shell::ProfilePalaceDrawer& Drawer() {
    return *Scenes::Root().GetInChildren<shell::ProfilePalaceDrawer>();
  }
  // Up by a share of the way.
  static void Pull(float share, double seconds) {
    Node& area = *Drawer().node.Parent();
    Vec2 head = Drawer().node.LocalToWorld({0, -40});
    Drag(head, head + Vec2{0, share * 0.7f * area.RectSize().y}, seconds);
  }
};

TEST_F(ProfileTest, FollowsWhatIsChangedInFrontOfIt) {
  stand.Push(
      R"({"type":"FlexData.Update","DomainName":"Profile","Diff":{"SocialMedia":{"Telegram":"sara_t"}}})");
  EXPECT_TRUE(WaitFor([] { return TextOf("ProfilePage/Telegram/Name") == "sara_t"; }));
  Picture before = Find("ProfilePage/Banner")->Get<Image>()->Shown();
  stand.Push(R"({"type":"FlexData.Update","DomainName":"Profile","Diff":{"ZiviveRaru":{"IsPremium":1}}})");
  EXPECT_TRUE(WaitFor([&] { return !(Find("ProfilePage/Banner")->Get<Image>()->Shown() == before); }));
}

TEST_F(ProfileTest, ChangesNameAndPortrait) {
  Tap("NicknameInput");
  Type("  ");
  Tap("ConfirmNickname");
  EXPECT_EQ(profile::ProfileManager::Nickname(), "Sara");
  Tap("NicknameInput");
  Type("مینا ");
  Tap("ConfirmNickname");
  EXPECT_EQ(TextOf("ProfilePage/Nickname"), "مینا");
  // Once a name has been changed, the way leads to where the next one is paid for.
  ASSERT_TRUE(Shows("Rename"));
  EXPECT_FALSE(IsVisible("NicknameInput"));
  Advance(0.5);
  ASSERT_TRUE(Tap("Rename"));
  EXPECT_TRUE(HasText("تأیید (۱۰۰۰ سکه)"));
  Advance(0.5);
  ASSERT_TRUE(Tap("EditProfilePanel/CloseButton"));
  Advance(0.5);
  // One that isn't owned leads to where it is sold.
  ASSERT_TRUE(Tap("Avatars/Avatar03"));
  EXPECT_EQ(profile::ProfileManager::CurrentAvatarKey(), "Avatar01");
  Advance(0.5);
  ASSERT_TRUE(Tap("AvatarSelectionPanel/CloseButton"));
  Advance(0.5);
  ASSERT_TRUE(Tap("Avatars/Avatar04"));
  EXPECT_EQ(profile::ProfileManager::CurrentAvatarKey(), "Avatar04");
}

TEST_F(ProfileTest, WhereElseToFindAPlayerIsKeptForTheGoldenPass) {
  Drag("ProfileScroll", {0, 400});
  Advance(1);
  ASSERT_TRUE(Tap("Telegram/Edit"));
  Advance(0.5);
  Tap("SocialId");
  Type("sara");
  Tap("ذخیره");
  EXPECT_TRUE(Shows("BuyPassPopup"));
  EXPECT_EQ(TextOf("Telegram/Name"), "ثبت نشده");
}

TEST_F(ProfileTest, TheDrawerOpensByPullsAndFlicks) {
  struct Case {
    float share;
    double seconds;
    bool isOpen;
  };
  for (auto [share, seconds, isOpen] : {Case{0.1f, 1, false}, Case{0.14f, 1, true}, Case{-0.1f, 1, true},
                                        Case{-0.1f, 0.05, false}, Case{0.1f, 0.05, true}}) {
    Pull(share, seconds);
    EXPECT_EQ(Drawer().IsOpen(), isOpen) << share << " in " << seconds;
    Advance(0.5);
    EXPECT_FLOAT_EQ(Drawer().OpenFraction(), isOpen ? 1.f : 0.f);
  }
  // It can be pulled by the room too, unless that is being furnished; closing it ends that, also with a piece
  // in the hand.
  ASSERT_TRUE(Tap("Arrange"));
  Advance(0.5);
  Drag({540, 900}, {540, 300}, 0.1);
  EXPECT_TRUE(Drawer().IsOpen());
  Drag({540, 900}, {540, 900}, 0.5);
  EXPECT_TRUE(Drag("ToolsPopup", {0, -300}, 0.1));
  EXPECT_TRUE(Drawer().IsOpen());
  Input::PointerDown(0, {540, 900});
  Advance(0.5);
  for (int quickly = 0; quickly < 2; ++quickly) Press(Key::Escape);
  EXPECT_FALSE(Drawer().IsOpen());
  Advance(0.5);
  Drag({540, 300}, {540, 900}, 0.1);
  Advance(0.5);
  EXPECT_TRUE(Drawer().IsOpen());
  EXPECT_TRUE(IsVisible("Arrange"));
  // The page below takes nothing while the drawer is open ever so little.
  auto& input = *Drawer().profileInput;
  Drawer().Apply(0.01f);
  EXPECT_FALSE(input.interactable || input.takesTouches);
  Drawer().node.SetActive(false);
  EXPECT_TRUE(input.interactable && input.takesTouches);
}

}  // namespace
}  // namespace app
