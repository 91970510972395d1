#include "platform/ui/Layout.h"

#include "platform/ui/Theme.h"
#include "tests/support/TestHost.h"

using namespace platform;
using Headless::Advance;
using testing::ElementsAre;

namespace {

// In the coordinates of the parent, counted from its upper left corner, y down.
Rect Place(const Node& node) {
  Rect own = node.LocalRect(), frame = node.Parent()->LocalRect();
  Vec2 corner = node.Parent()->WorldToLocal(node.LocalToWorld({own.x, own.Top()}));
  return {std::round(corner.x - frame.x), std::round(frame.Top() - corner.y), std::round(own.width),
          std::round(own.height)};
}

class LayoutTest : public TestHost {
 protected:
  Node& Parent(Vec2 size) { return Scenes::Root().AddChild("Parent").SetSize(size); }
};

TEST_F(LayoutTest, RowsRunFromTheRightAndShareWhatIsLeft) {
  Node& parent = Parent({600, 200});
  Node& row = Row(parent, {.gap = 10, .padding = Insets::All(20), .size = {600, 200}});
  Node &icon = Box(row, "Icon", {100, 100}), &text = Box(row, "Text", {50, 60}),
       &end = Box(row, "End", {80, 80});
  Grow(text);
  FillAcross(end);
  Node& hidden = Box(row, "Hidden", {500, 500});
  hidden.SetActive(false);
  parent.SetActive(true);
  Advance(0);
  EXPECT_EQ(Place(icon), (Rect{480, 50, 100, 100}));
  EXPECT_EQ(Place(text), (Rect{110, 70, 360, 60}));
  EXPECT_EQ(Place(end), (Rect{20, 20, 80, 160}));

  icon.Destroy();
  Advance(0);
  EXPECT_EQ(Place(text), (Rect{110, 70, 470, 60})) << "what is destroyed no longer counts";
}

TEST_F(LayoutTest, WhatMovesToAnotherRowIsPlacedThereAndStaysHeard) {
  Node& parent = Parent({600, 200});
  Node &from = Row(parent, {.gap = 0, .size = {600, 100}}), &to = Row(parent, {.gap = 0, .size = {600, 100}});
  parent.SetActive(true);
  Advance(0);
  Node& box = Box(from, "Box", {100, 100});
  box.SetActive(true);
  box.SetParent(to);
  Advance(0);
  EXPECT_EQ(Place(box), (Rect{500, 0, 100, 100}));
  Node& inner = Box(box, "Inner", {50, 50});
  inner.SetActive(true);
  EXPECT_TRUE(to.LayoutMarked());
}

TEST_F(LayoutTest, AListJustFilledGoesToItsEndAtOnceAndOpensAtItsTop) {
  Node& parent = Parent({700, 1000});
  Node& column = Column(parent, {.across = Align::Stretch, .size = {700, 1000}});
  Title(column, "گفتگو");
  ScrollView& list = ScrollList(column);
  for (int i = 0; i < 30; ++i)
    Body(
        *list.content,
        "پیامی که در یک سطر جا نمی‌شود و در سطر بعدی ادامه پیدا می‌کند");
  parent.SetActive(true);
  list.SetVertical(0);
  Advance(0);
  EXPECT_NEAR(list.Vertical(), 0, 0.001);
  parent.SetActive(false);
  parent.SetActive(true);
  EXPECT_EQ(list.Vertical(), 1);
}

TEST_F(LayoutTest, GridsFillRowByRowFromTheUpperRight) {
  Node& parent = Parent({500, 500});
  Node& grid = Grid(parent, {.columns = 2, .cell = {0, 50}, .gap = 20});
  grid.Stretch();
  std::vector<Ref<Node>> cells;
  for (int i = 0; i < 3; ++i) cells.push_back(Box(grid, "Cell", {1, 1}));
  LayoutNow(grid);
  EXPECT_EQ(Place(*cells[0]), (Rect{260, 0, 240, 50})) << "also before anything is awake";
  EXPECT_EQ(Place(*cells[2]), (Rect{260, 70, 240, 50}));
  parent.SetActive(true);
  Advance(0);
  parent.SetSize({300, 500});
  Advance(0);
  EXPECT_EQ(Place(*cells[1]), (Rect{0, 0, 140, 50})) << "it follows the size of what it fills";
}

TEST_F(LayoutTest, ABubbleFitsItsTextAndTheListBelowMakesRoomAtOnce) {
  Node& parent = Parent({700, 900});
  ScrollView& list = ScrollList(parent);
  list.node.Stretch();
  auto bubble = [&](std::string_view text) -> Node& {
    Node& node =
        Column(*list.content, {.padding = Insets::All(20), .across = Align::Stretch, .name = "Bubble"});
    node.GetOrAdd<LayoutItem>().maxWidth = 400;
    node.Get<LayoutItem>()->across = Align::End;
    Body(node, text);
    return node;
  };
  Node& first = bubble("سلام");
  Node& second = bubble("خوبی؟");
  parent.SetActive(true);
  Advance(0);
  float line = Place(first).height;
  EXPECT_LT(Place(first).width, 200);
  EXPECT_EQ(Place(first).x, 0);

  first.GetInChildren<Label>()->SetText(
      "این یک پیام بلند است که در یک سطر جا نمی\u200cشود و باید شکسته شود تا همه\u200cاش دیده شود");
  LayoutNow(*list.content);
  EXPECT_GT(Place(first).width, 300);
  EXPECT_LE(Place(first).width, 400);
  EXPECT_GT(Place(first).height, line * 1.8f);
  EXPECT_EQ(Place(second).y, Place(first).height + Theme::kGap);
  EXPECT_EQ(Place(*list.content).height, Place(second).y + Place(second).height);
}

TEST_F(LayoutTest, ATextThatMayShrinkDoesSoBeforeItIsCut) {
  Node& parent = Parent({400, 60});
  parent.Add<LinearGroup>().across = Align::Stretch;
  Label& label = Body(parent, "این نوشته از جای خود بلندتر است و کوچک می\u200cشود");
  Grow(label.node);
  label.style.maxLines = 1;
  parent.SetActive(true);
  Advance(0);
  EXPECT_EQ(Place(label.node), (Rect{0, 0, 400, 60}));
  EXPECT_TRUE(label.IsCut());
  label.minSize = 10;
  label.SetText(label.Text() + "!");
  Advance(0);
  EXPECT_FALSE(label.IsCut());
}

}  // namespace
