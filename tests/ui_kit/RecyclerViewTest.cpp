// A list of rows of one size runs any of four ways, and has no more rows than it needs.
#include "ui_kit/RecyclerView.h"

#include "platform/draw/Graphic.h"
#include "platform/input/Input.h"
#include "tests/support/TestHost.h"

namespace ui_kit {
namespace {

using Headless::Advance;
using Orientation = RecyclerViewBase::Orientation;

struct Numbers : RecyclerView<ViewHolder> {
  int count = 100;
  float size = 100;
  int GetItemCount() override { return count; }
  Node& OnCreateViewHolder(Node& parent) override { return parent.AddChild("Row").SetSize({size, size}); }
  void OnBindViewHolder(ViewHolder&, int) override {}
};

class RecyclerViewTest : public TestHost {
 protected:
  static Numbers& Show(Vec2 size, float row, Orientation orientation, bool isReverse) {
    Node& node = Scenes::Root().AddChild("List").SetSize(size);
    auto& list = node.Add<Numbers>([&](Numbers& made) {
      made.size = row;
      made.orientation = orientation;
      made.IsReverse = isReverse;
    });
    node.SetActive(true);
    return list;
  }
  // The first and the last item that are seen.
  static std::string Seen(const Numbers& list) {
    Rect view = list.node.LocalRect();
    std::set<int> seen;
    for (auto& row : list.node.NeedChild("Grid").Children()) {
      Rect own = row->LocalRect();
      Vec2 middle =
          list.node.WorldToLocal(row->LocalToWorld({own.x + own.width / 2, own.y + own.height / 2}));
      if (row->IsVisible() && view.Contains(middle)) seen.insert(std::stoi(row->name));
    }
    return seen.empty() ? "" : std::to_string(*seen.begin()) + "-" + std::to_string(*seen.rbegin());
  }
};

TEST_F(RecyclerViewTest, RowsAreUsedAgain) {
  Numbers& list = Show({1000, 1920}, 100, Orientation::VERTICAL, false);
  auto from = [](int first, int last) {
    std::string text = "Attached: {";
    for (int i = first; i <= last; ++i) text += std::to_string(i) + ",";
    return text;
  };
  EXPECT_EQ(list.ToString(), from(0, 19) + "} Cache: {} Pool: {}");
  auto& scroll = *list.node.Get<ScrollView>();
  for (auto& [row, rows] : {std::pair{1, from(0, 20) + "} Cache: {} Pool: {}"},
                            {2, from(1, 21) + "} Cache: {0,} Pool: {}"},
                            {5, from(4, 24) + "} Cache: {1,2,3,} Pool: {0,}"},
                            {9, from(8, 28) + "} Cache: {5,6,7,} Pool: {2,3,4,}"},
                            {8, from(7, 27) + "} Cache: {5,6,28,} Pool: {2,3,4,}"},
                            {60, from(59, 79) + "} Cache: {25,26,27,} Pool: {22,23,24,}"}}) {
    scroll.SetVertical(1 - static_cast<float>(row) * 100 / scroll.HiddenSize().y);
    Advance(0);
    EXPECT_EQ(list.ToString(), rows) << row;
    EXPECT_LE(list.node.NeedChild("Grid").ChildCount(), 27u);
  }
}

TEST_F(RecyclerViewTest, StandsWhereItWasSentWhicheverWayItRuns) {
  struct Way {
    Orientation orientation;
    bool isReverse;
    Vec2 start;    // of the first row, from the middle
    Vec2 forward;  // a finger that moves on
  };
  for (auto& [orientation, isReverse, start, forward] :
       {Way{Orientation::VERTICAL, false, {0, 450}, {0, 400}},
        Way{Orientation::VERTICAL, true, {0, -450}, {0, -400}},
        Way{Orientation::HORIZONTAL, false, {-450, 0}, {-400, 0}},
        Way{Orientation::HORIZONTAL, true, {450, 0}, {400, 0}}}) {
    Numbers& list = Show({900, 900}, 90, orientation, isReverse);
    struct Case {
      const char* what;
      std::function<void()> act;
      const char* seen;
    };
    for (auto& [what, act, seen] : {
             Case{"at first", [] {}, "0-9"},
             Case{"a jump", [&] { list.ScrollTo(50); }, "50-59"},
             Case{"to no item", [&] { list.ScrollTo(100); }, "50-59"},
             Case{"to the last", [&] { list.ScrollTo(99); }, "90-99"},
             Case{"a glide", [&] { list.SmothScrollTo(20); }, "20-29"},
             Case{"to the middle",
                  [&] {
                    list.ScrollBy({0.5f, 0.5f});
                  },
                  "45-54"},
             Case{"a touch ends it",
                  [&] {
                    list.SmothScrollTo(0);
                    Advance(0.5);
                    Headless::Tap(list.node);
                  },
                  "28-37"},
             Case{"not from under a finger",
                  [&] {
                    Vec2 place = list.node.WorldPosition(), there = place + forward * 0.1f;
                    Input::PointerDown(0, place);
                    Input::PointerMove(0, there);
                    Advance(0);
                    list.SmothScrollTo(0);
                    Advance(0.5);
                    Input::PointerUp(0, there);
                  },
                  "28-37"},
             Case{"a fling",
                  [&] {
                    for (int i = 0; i < 3; ++i) Headless::Drag(list.node, forward, 0.03);
                  },
                  "90-99"},
             Case{"few", [&] { list.count = 3, list.NotifyDatasetChanged(); }, "0-2"},
             Case{"few, and a fling", [&] { Headless::Drag(list.node, forward); }, "0-2"},
             Case{"none", [&] { list.count = 0, list.NotifyDatasetChanged(); }, ""},
             Case{"none, and a glide",
                  [&] {
                    list.ScrollBy({1, 1});
                  },
                  ""},
         }) {
      act();
      Advance(4);
      EXPECT_EQ(Seen(list), seen) << what << " " << start.x << " " << start.y;
      if (Node* first = list.node.Find("0"); first && list.count == 3)
        EXPECT_EQ(list.node.WorldToLocal(first->WorldPosition()), start);
    }
    list.node.Destroy();
  }
}

TEST_F(RecyclerViewTest, FillsAScreenThatHasGrown) {
  Headless::Reset({.pixels = {1080, 1440}});
  Numbers& list = Show({1000, 1600}, 100, Orientation::VERTICAL, false);
  Advance(0);
  Display::Open({.headless = true, .window = {1080, 2400}});
  list.node.SetSize({1000, 2100});
  Advance(0);
  EXPECT_EQ(Seen(list), "0-20");
}

}  // namespace
}  // namespace ui_kit
