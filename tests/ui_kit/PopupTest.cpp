#include "platform/draw/Screen.h"
#include "platform/input/Input.h"
#include "platform/input/OnScreenKeyboard.h"
#include "platform/motion/Tween.h"
#include "platform/ui/Theme.h"
#include "tests/support/TestHost.h"
#include "tests/support/TestTabs.h"
#include "ui_kit/AutoPanelAnimator.h"
#include "ui_kit/Composer.h"
#include "ui_kit/Popups.h"
#include "ui_kit/UIAudioManager.h"
#include "ui_kit/UltimateKeyboardOffset.h"

namespace ui_kit {
namespace {

using namespace platform::Headless;

// Some controls and popups, and every sound by its name.
class PopupTest : public TestHost {
 protected:
  void SetUp() override {
    Node& player = Scenes::Kept().AddChild("Sounds");
    player.Add<UIAudioManager>([](UIAudioManager& manager) {
      AudioClip clip = AudioClip::Load("Sounds/Click");
      for (const char* name : {"Click", "PanelOpen", "PanelClose", "Loop"})
        manager.sounds.push_back({.name = name, .clip = clip});
    });
    player.SetActive(true);
    Sounds().onSound.Add(Bind(Sounds(), [this](const std::string& name) { heard += name + " "; }));
    Scenes::Root().AddChild("Screen").Stretch();
  }
  static Node& Ground() { return *Scenes::Root().Find("Screen"); }
  static UIAudioManager& Sounds() { return *UIAudioManager::Instance; }
  // Awake, somewhere in the middle of the screen.
  Node& AddPopup(const char* name, bool suspends = false) {
    Node& popup = Popup(Scenes::Root(), name, {600, 500});
    popup.Add<AutoPanelAnimator>([&](auto& animator) { animator.suspendMobileInputs = suspends; });
    return popup;
  }
  std::string Heard() { return std::exchange(heard, ""); }
  static float Alpha(Node& node) { return node.Get<FadeGroup>()->Alpha(); }

  std::string heard;
};

TEST_F(PopupTest, SendsTheKeyboardAway) {
  Field(Ground(), "", "Behind");
  Ground().SetActive(true);
  Node& popup = AddPopup("Popup");
  ASSERT_TRUE(Tap("Behind"));
  AutoPanelAnimator::OpenPopup(&popup);
  EXPECT_FALSE(OnScreenKeyboard::IsVisible());
}

TEST_F(PopupTest, OneThatIsTooLargeShrinks) {
  Node& popup = MakePopup(Scenes::Root(), "Form", {.width = 1400, .height = 1000});
  AutoPanelAnimator::OpenPopup(&popup);
  Advance(1);
  EXPECT_LT(popup.Scale().x * 1400, 1080);
  EXPECT_GT(popup.Scale().x * 1400, 1000);
}

TEST_F(PopupTest, DimsTheWholeScreenWhileItIsStillSmall) {
  Ground().Add<Surface>([](Surface& surface) { surface.look = {.color = {1, 1, 1}}; });
  Ground().SetActive(true);
  Node& popup = MakePopup(Scenes::Root(), "Form", {.width = 600, .height = 500});
  AutoPanelAnimator::OpenPopup(&popup);
  popup.Get<FadeGroup>()->SetAlpha(1);
  for (float scale : {popup.Scale().x, 0.0003f}) {
    popup.SetScale(scale);
    Pixels picture = Display::TakePicture();
    ASSERT_GT(picture.height, 0);
    for (int y : {0, picture.height - 1}) EXPECT_LT(picture.Row(y)[0] & 0xFF, 0x80u) << scale << " " << y;
  }
}

float BottomOf(const Node& node) { return node.LocalToWorld({0, node.LocalRect().y}).y; }

TEST_F(PopupTest, RisesAboveTheKeyboardWhileItIsWrittenIn) {
  Scenes::Kept().Add<UltimateKeyboardOffset>();
  OnScreenKeyboard::SimulateHeight(900);
  for (float height : {700, 1700}) {
    Node& popup = MakePopup(Scenes::Root(), "Form", {.height = height});
    Space(popup);
    Field(popup, "", "Name");
    bool isSaved = false;
    Button& save = ActionButton(popup, "", "Save");
    save.SetTap(Bind(popup, [&] { isSaved = true; }));
    AutoPanelAnimator::OpenPopup(&popup);
    Advance(1);
    Node& field = *popup.Find("Name");
    float home = BottomOf(field);
    ASSERT_TRUE(Tap(field));
    Advance(1);
    bool isWhole = height < 1000;  // there is room for all of it
    EXPECT_NEAR(BottomOf(isWhole ? popup : field), 915, 1);
    if (isWhole) {
      Hold("Save", 0.2);
      EXPECT_TRUE(isSaved) << "it sinks only when the finger has lifted";
    } else {
      Press(Key::Escape);
    }
    Advance(1);
    EXPECT_FLOAT_EQ(BottomOf(field), home);
    popup.Destroy();
  }
}

TEST_F(PopupTest, AListBringsTheFieldAtItsEndAboveTheKeyboard) {
  Scenes::Kept().Add<UltimateKeyboardOffset>();
  ScrollView& list = ScrollList(Ground());
  list.node.Stretch(0, 300, 0, 0);
  Box(*list.content, "Long", {100, 3000});
  Field(*list.content, "", "Name");
  Ground().SetActive(true);
  list.SetVertical(0);
  Node& field = *list.content->Find("Name");
  float home = BottomOf(field);
  OnScreenKeyboard::SimulateHeight(900);
  ASSERT_TRUE(Tap("Name"));
  Advance(0.03);
  EXPECT_LT(BottomOf(field), 800) << "it does not jump";
  Advance(1);
  EXPECT_NEAR(BottomOf(field), 915, 1);
  float before = BottomOf(field), most = 0;
  Input::PointerDown(0, {200, 1200});
  for (int i = 0; i < 30; ++i) {
    Input::PointerMove(0, {200, 1200 - 4.f * static_cast<float>(i)});
    Advance(0);
    most = std::max(most, before - BottomOf(field));
    before = BottomOf(field);
  }
  EXPECT_LT(most, 150) << "nor when a drag sends the keyboard away";
  Input::PointerUp(0, {200, 1084});
  Advance(1);
  EXPECT_NEAR(BottomOf(field), home, 1);
}

TEST_F(PopupTest, ALongListStandsAtItsTopInAPopupThatOpensOutOfNothing) {
  Node& popup = AddPopup("Popup");
  popup.Get<AutoPanelAnimator>()->animType = AutoPanelAnimator::AnimType::PopBounce;
  ScrollView& list = ScrollList(popup);
  Box(*list.content, "Long", {100, 3000});
  AutoPanelAnimator::OpenPopup(&popup);
  Advance(1);
  EXPECT_FLOAT_EQ(list.Vertical(), 1);
}

TEST_F(PopupTest, OpensAgainWhileItCloses) {
  Node& popup = AddPopup("Popup");
  AutoPanelAnimator::OpenPopup(&popup);
  Advance(0.5);
  AutoPanelAnimator::OpenPopup(&popup);  // stands already
  Advance(0.1);
  EXPECT_EQ(Heard(), "PanelOpen ");
  AutoPanelAnimator::ClosePopup(&popup);
  Advance(0.1);
  AutoPanelAnimator::ClosePopup(&popup);
  EXPECT_NE(popup.Scale().x, 1);
  AutoPanelAnimator::OpenPopup(&popup);
  Advance(1);
  EXPECT_TRUE(popup.IsVisible());
  EXPECT_EQ(popup.Scale(), (Vec2{1, 1}));
  EXPECT_EQ(Alpha(popup), 1);
  EXPECT_EQ(Heard(), "PanelClose PanelOpen ");

  AutoPanelAnimator::ClosePopup(&popup);
  Advance(0.25);
  EXPECT_TRUE(popup.IsActive());
  Advance(0.05);
  EXPECT_FALSE(popup.IsActive());
}

TEST_F(PopupTest, ASecondTapReachesNeitherWhatComesNorWhatLiesBehind) {
  Button& behind = Tappable(Pin(Box(Ground(), "Behind", {1000, 1000}), {0.5f, 0.5f}));
  behind.node.Add<TouchSurface>();
  Ground().SetActive(true);
  Node& popup = AddPopup("Popup");
  behind.SetTap(Bind(popup, [&popup] { AutoPanelAnimator::OpenPopup(&popup); }));
  Button& close = CloseButton(popup);
  close.SetTap(Bind(popup, [&popup] { AutoPanelAnimator::ClosePopup(&popup); }));

  Vec2 corner = close.node.LocalToWorld(close.node.LocalRect().Center());
  for (bool isOpen : {true, false}) {
    for (int taps : {1, 2}) {
      Drag(corner, corner, 0);
      Advance(0.3);
      EXPECT_EQ(popup.IsActive(), isOpen) << taps;
    }
    Advance(0.2);
  }
  EXPECT_EQ(Heard(), "PanelOpen PanelClose ");
}

TEST_F(PopupTest, EveryKindEndsAtRestAndComesBackWhole) {
  Node& popup = AddPopup("Popup");
  popup.SetPosition({30, -40});
  for (int kind = 0; kind <= 21; ++kind) {  // one more than there are
    SCOPED_TRACE(kind);
    popup.Get<AutoPanelAnimator>()->animType = static_cast<AutoPanelAnimator::AnimType>(kind);
    AutoPanelAnimator::OpenPopup(&popup);
    Advance(0.5);
    EXPECT_EQ(popup.Position(), (Vec2{30, -40}));
    EXPECT_EQ(popup.Scale(), (Vec2{1, 1}));
    EXPECT_EQ(popup.Turn(), 0);
    EXPECT_EQ(Alpha(popup), 1);
    AutoPanelAnimator::ClosePopup(&popup);
    EXPECT_EQ(popup.IsActive(), kind != 0);
    Advance(0.35);
    EXPECT_FALSE(popup.IsActive());
  }
}

TEST_F(PopupTest, HoldsTextFieldsBackUntilTheLastPopupCloses) {
  auto& tabs = Ground().Add<TestTabs>();
  TextField& field = Field(Ground(), "");
  Ground().SetActive(true);
  Node &first = AddPopup("First", true), &second = AddPopup("Second", true);
  auto open = [&] {
    AutoPanelAnimator::OpenPopup(&first);
    AutoPanelAnimator::OpenPopup(&second);
    Advance(0.5);
  };
  auto close = [&](Node& popup) {
    AutoPanelAnimator::ClosePopup(&popup);
    Advance(0.5);
  };
  open();
  EXPECT_FALSE(field.IsEnabled());
  close(first);
  EXPECT_FALSE(field.IsEnabled());
  close(second);
  EXPECT_TRUE(field.IsEnabled());

  open();
  tabs.OpenTab(3);
  close(second);
  close(first);
  EXPECT_FALSE(field.IsEnabled());
  EXPECT_FALSE(AutoPanelAnimator::AreInputsSuspended());
  tabs.OpenTab(2);
  EXPECT_TRUE(field.IsEnabled());

  // A popup leads away, and the next one back.
  for (int tab : {3, 2}) {
    open();
    tabs.OpenTab(tab);
    close(second);
    close(first);
  }
  EXPECT_TRUE(field.IsEnabled());
}

TEST_F(PopupTest, EachTapSoundsOnce) {
  Node& popup = AddPopup("Popup");
  Node& controls = Column(Ground(), {.size = {700, 1200}});
  MainButton(controls, "a", "Plain");
  MainButton(controls, "b", "Opens").onTap.Add(Bind(popup, [&] { AutoPanelAnimator::OpenPopup(&popup); }));
  MainButton(controls, "c", "Own").onTap.Add(Bind(popup, [] { Sounds().PlaySound("Click"); }));
  Button& leaves = MainButton(controls, "d", "Leaves");
  leaves.onTap.Add(Bind(popup, [&] { leaves.node.SetActive(false); }));
  OnOff(controls, "Switch");
  MainButton(controls, "e", "Off").SetInteractable(false);
  Node& composer = Box(controls, "Composer", {620, 124});
  composer.Add<ComposerArea>();
  MainButton(composer, "f", "Writes");
  popup.Get<AutoPanelAnimator>()->closeButton = CloseButton(popup, "ClosePopup");
  Ground().SetActive(true);

  for (auto [tap, sounds] : {std::pair{"Plain", "Click "},
                             {"Own", "Click "},
                             {"Leaves", "Click "},
                             {"Switch", "Click "},
                             {"Off", ""},
                             {"Writes", ""},
                             {"Opens", "PanelOpen "},
                             {"ClosePopup", "PanelClose "}}) {
    ASSERT_TRUE(Tap(tap)) << tap;
    Advance(0.5);
    EXPECT_EQ(Heard(), sounds) << tap;
  }
  Drag("Plain", {100, 0});
  EXPECT_EQ(Heard(), "");
  Sounds().ApplySettings(false, true);
  Tap("Plain");
  EXPECT_EQ(Heard(), "");
}

TEST_F(PopupTest, TheLoopComesBackWithTheSounds) {
  Sounds().PlayLoopingSound("Loop");
  Sounds().StopLoopingSound("Click");
  EXPECT_TRUE(Sounds().IsLooping());
  Sounds().ApplySettings(false, true);
  EXPECT_FALSE(Sounds().IsLooping());
  Sounds().ApplySettings(true, true);
  EXPECT_TRUE(Sounds().IsLooping());
  Sounds().StopLoopingSound();
  EXPECT_FALSE(Sounds().IsLooping());
}

}  // namespace
}  // namespace ui_kit
