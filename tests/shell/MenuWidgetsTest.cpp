#include "shell/menu/MenuWidgets.h"

#include "platform/ui/Theme.h"
#include "tests/support/TestHost.h"

namespace shell {
namespace {

using namespace platform;
using namespace platform::Headless;

class MenuWidgetsTest : public TestHost {};

TEST_F(MenuWidgetsTest, ABubbleGoesWithTheNextTap) {
  Node& screen = Scenes::Root().AddChild("Screen").Stretch();
  Explained(Box(screen, "Chip", {200, 100}), "سلام");
  Tappable(Box(screen, "Elsewhere", {200, 100}).SetPosition({0, -500})).node.Add<TouchSurface>();
  screen.SetActive(true);
  Advance(0.1);
  EXPECT_FALSE(IsVisible("InfoBubble"));
  for (const char* next : {"Chip", "Elsewhere"}) {
    ASSERT_TRUE(Tap("Chip"));
    Advance(0.4);
    EXPECT_TRUE(IsVisible("InfoBubble"));
    ASSERT_TRUE(Tap(next));
    Advance(0.4);
    EXPECT_FALSE(IsVisible("InfoBubble")) << next;
  }
}

TEST_F(MenuWidgetsTest, CellsShareTheWidth) {
  Node& node = Grid(Scenes::Root()).SetSize({1000, 500});
  node.Add<ResponsiveGridWidth>();
  node.SetActive(true);
  auto& grid = *node.Get<GridGroup>();
  EXPECT_EQ(grid.cell, (Vec2{490, 490}));
  EXPECT_FLOAT_EQ(grid.gap, 20);
  EXPECT_FLOAT_EQ(grid.rowGap, 24.5f);
}

}  // namespace
}  // namespace shell
