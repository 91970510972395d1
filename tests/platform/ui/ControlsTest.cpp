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

}  // namespace
