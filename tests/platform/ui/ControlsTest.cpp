#include "platform/ui/Controls.h"

#include "platform/input/Input.h"
#include "platform/ui/Theme.h"
#include "tests/support/TestHost.h"

using namespace platform;
using Headless::Press;
using Headless::Tap;
using testing::ElementsAre;

namespace {

class ControlsTest : public TestHost {
 protected:
  Node& form = Column(Scenes::Root(), {.size = {900, 1600}});
  std::vector<std::string> log;
};

TEST_F(ControlsTest, OfATabGroupOneIsOnAndOnlyChangesAreTold) {
  auto& group = form.Add<ToggleGroup>();
  for (auto [name, text] : {std::pair{"Day", "روز"}, {"Week", "هفته"}, {"Month", "ماه"}}) {
    Toggle& tab = Choice(form, text, group, name);
    tab.onChange.Add(
        Bind(tab, [this, name](bool on) { log.push_back(std::string(name) + (on ? "+" : "-")); }));
  }
  form.SetActive(true);
  auto tab = [](const char* name) { return Headless::Find(name)->Get<Toggle>(); };
  tab("Day")->SetOn(true, false);
  EXPECT_TRUE(Tap("Week"));
  EXPECT_TRUE(Tap("هفته")) << Headless::VisibleTree();
  EXPECT_THAT(log, ElementsAre("Day-", "Week+"));
  EXPECT_EQ(group.On(), tab("Week"));
  group.allowOff = true;
  Tap("Week");
  EXPECT_EQ(group.On(), nullptr);
}

TEST_F(ControlsTest, AnOpenListTakesTheTouchesAndTheBackKeyForItself) {
  DropDown& drop = Choices(form, {"یک", "دو", "سه"}, "Count");
  Button& below = QuietButton(form, "پایین", "Below");
  below.onTap.Add(Bind(below, [this] { log.push_back("below"); }));
  drop.onChange.Add(Bind(drop, [this](int index) { log.push_back(std::to_string(index)); }));
  form.SetActive(true);

  Tap("Count");
  EXPECT_TRUE(Tap("Option2"));
  EXPECT_THAT(log, ElementsAre("2"));
  EXPECT_EQ(Headless::TextOf("Count"), "سه");
  EXPECT_FALSE(drop.IsOpen());

  Tap("Count");
  Headless::Drag({540, 1900}, {540, 1900}, 0);  // anywhere else
  EXPECT_FALSE(drop.IsOpen());
  Tap("Count");
  Input::KeyDown({Key::Escape});
  Headless::Advance(0);
  EXPECT_FALSE(drop.IsOpen());
  EXPECT_FALSE(Input::TakeBack()) << "the popup around it must stay open";
  EXPECT_THAT(log, ElementsAre("2"));
}

TEST_F(ControlsTest, ASliderFollowsTheFingerFromTheRight) {
  Slider& slider = SliderBar(form, "Volume");
  slider.maximum = 10;
  form.SetActive(true);
  Headless::Drag("Volume", {-155, 0});
  EXPECT_NEAR(slider.Value(), 7.5f, 0.01f);
  Headless::Drag("Volume", {900, 0});
  EXPECT_EQ(slider.Value(), 0);
}

}  // namespace
