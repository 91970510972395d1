#include "platform/input/Input.h"
#include "platform/ui/Theme.h"
#include "tests/support/TestHost.h"

using namespace platform;
using Headless::Advance;
using testing::FloatNear;

namespace {

// Rows that know their height.
struct Rows : Component, RowSource {
  int count = 1000, made = 0;
  int RowCount() override { return count; }
  float RowHeight(int index) override { return index % 2 ? 200 : 100; }
  Node& MakeRow(Node& parent, int) override {
    ++made;
    return parent.AddChild("Row");
  }
  void FillRow(Node& row, int index) override { row.name = "Row" + std::to_string(index); }
};

// Rows that are as high as what they hold, and say which of them was tapped.
struct Messages : Component, RowSource {
  std::vector<int> numbers;
  std::vector<int> tapped;
  static float HeightOf(int number) {
    return number == kHigh ? 1000 : 90 + static_cast<float>(number % 7) * 40;
  }
  static constexpr int kHigh = 1000;  // higher than the list

  int RowCount() override { return static_cast<int>(numbers.size()); }
  uint64_t RowId(int index) override { return static_cast<uint64_t>(numbers[static_cast<size_t>(index)]); }
  Node& MakeRow(Node& parent, int) override {
    Node& row = Column(parent, {.across = Align::Stretch});
    Box(row, "Text", {100, 100});
    Tappable(row);
    return row;
  }
  void FillRow(Node& row, int index) override {
    int number = numbers[static_cast<size_t>(index)];
    row.name = "Message" + std::to_string(number);
    row.Child(0)->SetSize({100, HeightOf(number)});
    row.Get<Button>()->SetTap(Bind(this, [this, number] { tapped.push_back(number); }));
  }
};

class ListTest : public TestHost {
 protected:
  template <class Source>
  Source& Show() {
    Node& screen = Scenes::Root().AddChild("Screen").SetSize({700, 900});
    screen.Add<LinearGroup>().vertical = true;
    list = LongList(screen, 0);
    auto& source = screen.Add<Source>();
    screen.SetActive(true);
    list->SetSource(source);
    Advance(0);
    return source;
  }
  Messages& ShowMessages() {
    auto& messages = Show<Messages>();
    for (int i = 100; i < 200; ++i) messages.numbers.push_back(i);
    list->Reload();
    list->ShowRow(50);
    Advance(0);
    return messages;
  }
  // Older ones come in above, one of those is taken back, and a new one comes below.
  void GetMessages(Messages& messages) {
    std::vector<int> older;
    for (int i = messages.numbers.front() - 20; i < messages.numbers.front(); ++i) older.push_back(i);
    messages.numbers.insert(messages.numbers.begin(), older.begin(), older.end());
    messages.numbers.erase(messages.numbers.begin() + 30);
    messages.numbers.push_back(messages.numbers.back() + 1);
    list->Reload();
  }
  static Vec2 PlaceOf(Node& node) { return node.LocalToWorld({0, 0}); }

  Ref<RecycledList> list;
  static constexpr Vec2 kMiddle{540, 960};
};

TEST_F(ListTest, HoldsOnlyTheRowsThatAreSeen) {
  auto& rows = Show<Rows>();
  EXPECT_EQ(list->TotalHeight(), 150000);
  list->ShowRow(500);
  EXPECT_EQ(list->Position(), 75000);
  EXPECT_EQ(list->RowAt(500)->Position().y, -75000);
  EXPECT_EQ(list->RowAt(0), nullptr);
  list->ReloadAt(0);
  EXPECT_TRUE(Headless::IsVisible("Row999"));
  for (int i = 0; i < 200; ++i) {
    list->SetPosition(static_cast<float>(i) * 130);
    Advance(0);
  }
  EXPECT_LE(rows.made, 9);

  rows.count = 2;
  list->Reload();
  EXPECT_EQ(list->Position(), 0);
  EXPECT_TRUE(Headless::IsVisible("Row1"));
  EXPECT_FALSE(Headless::IsVisible("Row2"));
}

TEST_F(ListTest, OpensAtItsTopWhereverItHangs) {
  for (float edge : {0.f, 0.5f, 1.f}) {
    Node& view = Scenes::Root().AddChild("View").SetSize({700, 900});
    Node& content = view.AddChild("Content").SetAnchor({0.5f, edge}).SetPivot({0.5f, edge});
    auto& scroll = view.Add<ScrollView>([&](ScrollView& made) { made.content = content; });
    view.Add<AutoScrollReset>();
    view.SetActive(true);
    content.SetSize({700, 3000});
    Advance(0);
    EXPECT_FLOAT_EQ(scroll.Vertical(), 1) << edge;
  }
}

TEST_F(ListTest, RowsThatMeasureThemselvesStandUnderEachOther) {
  auto& messages = ShowMessages();
  list->ReloadAt(0);
  EXPECT_TRUE(Headless::IsVisible("Message199"));
  EXPECT_FLOAT_EQ(list->HiddenBelow(), 0);
  // On the way up rows turn out higher or lower than was thought: nothing jumps.
  for (int i = 0; i < 1000 && list->Position() > 200; ++i) {
    Ref<Node> row = list->RowAt(list->FirstVisible() + 1);
    Vec2 before = PlaceOf(*row);
    list->SetPosition(list->Position() - 45);
    EXPECT_THAT(PlaceOf(*row).y, FloatNear(before.y - 45, 0.6f));
    Advance(0);
  }
  list->SetPosition(0);
  float top = 0;
  for (int i = 0; list->RowAt(i); ++i) {
    EXPECT_THAT(list->RowAt(i)->Position().y, FloatNear(-top, 0.6f));
    top += Messages::HeightOf(messages.numbers[static_cast<size_t>(i)]);
  }
  EXPECT_GT(top, 800);
  // One that grows while it is seen pushes the others down.
  list->RowAt(0)->Child(0)->SetSize({100, 400});
  Advance(0);
  EXPECT_THAT(list->RowAt(1)->Position().y, FloatNear(-400, 0.6f));
}

TEST_F(ListTest, WhoReadsScrollsOrTapsIsNotDisturbedByWhatComes) {
  auto& messages = ShowMessages();
  auto seen = [&] { return Ref<Node>(list->RowAt(list->FirstVisible() + 2)); };
  auto staysThrough = [&](const char* when, auto happening) {
    Ref<Node> row = seen();
    std::string name = row->name;
    Vec2 place = PlaceOf(*row);
    happening();
    ASSERT_TRUE(row && row->IsVisible()) << when;
    EXPECT_EQ(row->name, name) << when;
    EXPECT_THAT(PlaceOf(*row).y, FloatNear(place.y, 0.6f)) << when;
  };
  staysThrough("at rest", [&] { GetMessages(messages); });
  list->SetPosition(list->Position() + 20);
  staysThrough("when the first one goes to the top", [&] {
    auto first = messages.numbers.begin() + list->FirstVisible();
    std::rotate(messages.numbers.begin(), first, first + 1);
    list->Reload();
  });

  Input::PointerDown(0, kMiddle);
  Input::PointerMove(0, kMiddle + Vec2{0, 100});
  Advance(0);
  staysThrough("under a finger", [&] {
    GetMessages(messages);
    Advance(0);
  });
  Ref<Node> held = seen();
  Vec2 before = PlaceOf(*held);
  Input::PointerMove(0, kMiddle + Vec2{0, 160});
  Advance(0);
  EXPECT_THAT(PlaceOf(*held).y, FloatNear(before.y + 60, 0.6f)) << "the finger still holds it";
  Input::PointerUp(0, kMiddle + Vec2{0, 160});
  Advance(0);

  float speed = list->node.Get<ScrollView>()->Velocity().y;
  EXPECT_GT(speed, 500);
  staysThrough("in a fling", [&] { GetMessages(messages); });
  EXPECT_EQ(list->node.Get<ScrollView>()->Velocity().y, speed);

  // The finger that stops it taps nothing; the next one does, whatever comes meanwhile.
  Input::PointerDown(0, kMiddle);
  Advance(0);
  before = PlaceOf(*seen());
  Advance(0.2);
  EXPECT_EQ(PlaceOf(*seen()), before);
  Input::PointerUp(0, kMiddle);
  Advance(0);
  EXPECT_TRUE(messages.tapped.empty());
  Input::PointerDown(0, PlaceOf(*seen()) - Vec2{0, 40});
  Advance(0);
  int number = std::stoi(seen()->name.substr(7));
  GetMessages(messages);
  Advance(0);
  Input::PointerUp(0, PlaceOf(*seen()) - Vec2{0, 40});
  Advance(0);
  EXPECT_EQ(messages.tapped, std::vector{number});
}

TEST_F(ListTest, WhoReadsTheEndStaysThereWhenTheKeyboardComesAndWhenSomethingIsSaid) {
  auto& messages = ShowMessages();
  list->keepsToEnd = true;
  list->ReloadAt(0);
  Advance(0);
  Node& screen = *list->node.Parent();
  screen.SetSize({700, 500});
  Advance(0);
  EXPECT_FLOAT_EQ(list->HiddenBelow(), 0);
  EXPECT_TRUE(Headless::IsVisible("Message199"));
  GetMessages(messages);
  EXPECT_FLOAT_EQ(list->HiddenBelow(), 0);
  EXPECT_TRUE(Headless::IsVisible("Message200"));

  list->ShowRow(40);
  float place = list->Position();
  screen.SetSize({700, 900});
  Advance(0);
  EXPECT_FLOAT_EQ(list->Position(), place) << "elsewhere nothing moves";
}

// However many come, and although the next ones come while it still moves.
TEST_F(ListTest, WhatIsSeenGlidesUpToMakeWayForWhatComesBelow) {
  auto& messages = ShowMessages();
  list->keepsToEnd = true;
  list->ReloadAt(0);
  Advance(0);
  auto edge = [&](float part) {
    Rect view = list->node.LocalRect();
    return list->node.LocalToWorld({0, view.y + part * view.height}).y;
  };
  Ref<Node> seen = list->RowAt(messages.RowCount() - 1);
  float place = PlaceOf(*seen).y, below = 0;
  for (int coming : {1, 0, 2, 0}) {
    for (int i = 0; i < coming; ++i) {
      messages.numbers.push_back(messages.numbers.back() + 1);
      below += Messages::HeightOf(messages.numbers.back());
    }
    list->Reload();
    for (int frame = 0; frame < 5; ++frame) {
      Advance(0);
      float moved = PlaceOf(*seen).y - std::exchange(place, PlaceOf(*seen).y);
      EXPECT_GT(moved, 0);
      EXPECT_LT(moved, 0.25f * below) << "a leap";
      float top = 0;
      for (int i = 0; i < messages.RowCount(); ++i)
        if (Node* row = list->RowAt(i)) top = std::max(top, PlaceOf(*row).y);
      EXPECT_GE(top, edge(1) - 1) << "a gap above";
    }
  }
  Advance(0.6);
  EXPECT_NEAR(PlaceOf(*list->RowAt(messages.RowCount() - 1)).y - Messages::HeightOf(messages.numbers.back()),
              edge(0), 1);

  // More than there is room for is shown at once, and so is another talk.
  messages.numbers.push_back(Messages::kHigh);
  list->Reload();
  Advance(0.6);
  EXPECT_NEAR(PlaceOf(*list->RowAt(messages.RowCount() - 1)).y - 1000, edge(0), 1);
  for (int i = 0; i < 30; ++i) messages.numbers.push_back(messages.numbers.back() + 1);
  list->Reload();
  Advance(0);
  EXPECT_TRUE(Headless::IsVisible("Message" + std::to_string(messages.numbers.back())));
}

TEST_F(ListTest, FewRowsStandAtTheEndThatIsKeptTo) {
  auto& messages = Show<Messages>();
  list->keepsToEnd = true;
  Node& screen = *list->node.Parent();
  for (int number : {1, 2, 3})
    for (float height : {900, 500}) {
      if (height == 900) messages.numbers.push_back(number);
      screen.SetSize({700, height});
      list->Reload();
      Advance(0.6);
      Node& last = *list->RowAt(number - 1);
      float bottom = last.LocalToWorld({0, last.LocalRect().y}).y;
      EXPECT_NEAR(bottom, screen.LocalToWorld({0, screen.LocalRect().y}).y, 1) << number << " " << height;
    }
}

}  // namespace
