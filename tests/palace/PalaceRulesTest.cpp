#include "palace/PalaceRules.h"

#include <gtest/gtest.h>

#include <limits>

namespace palace {
namespace {

// Six by four cells. A lamp takes one, a sofa two, a rug three by two.
PalaceConfig SmallRoom() {
  PalaceConfig config;
  config.columns = 6;
  config.rows = 4;
  config.cellSize = 10;
  config.gridOrigin = {};
  auto piece = [&](const char* id, int w, int h, bool floor) {
    PalaceItemDefinition def;
    def.id = id;
    def.width = w;
    def.height = h;
    def.isFloorItem = floor;
    def.spriteSize = Vec2{static_cast<float>(w), static_cast<float>(h)} * 10;
    config.catalog.push_back(def);
  };
  piece("lamp", 1, 1, false);
  piece("sofa", 2, 1, false);
  piece("rug", 3, 2, true);
  return config;
}

std::string OrderOf(const PalaceLayout& layout) {
  std::string order;
  for (auto& item : layout.items) order += item.uid;
  return order;
}

TEST(PalaceRulesTest, RugsAndFurnitureShareCells) {
  PalaceConfig config = SmallRoom();
  PalaceLayout layout{{{"r", "rug", 0, 0}, {"s", "sofa", 1, 0}}};
  struct Case {
    const char *uid, *def;
    int x, y;
    bool fits;
  };
  constexpr int kFar = std::numeric_limits<int>::max();
  for (auto [uid, def, x, y, fits] :
       {Case{"n", "sofa", 4, 0, true}, Case{"n", "sofa", 5, 0, false}, Case{"n", "lamp", -1, 0, false},
        Case{"n", "lamp", 2, 0, false}, Case{"n", "lamp", 0, 0, true}, Case{"n", "rug", 2, 1, false},
        Case{"n", "rug", 3, 0, true}, Case{"s", "sofa", 1, 0, true}, Case{"n", "sofa", kFar, 0, false},
        Case{"n", "sofa", 0, kFar, false}})
    EXPECT_EQ(PalaceRules::CanPlace(config, layout, uid, config.FootprintOf(def), x, y), fits)
        << def << ' ' << x << ' ' << y;
}

TEST(PalaceRulesTest, APieceWithoutRoomGoesToTheNearestFreeCell) {
  PalaceConfig config = SmallRoom();
  PalaceLayout layout{{{"l", "lamp", 3, 2}}};
  auto near = [&](int x, int y) {
    auto cell = PalaceRules::FindFreeCell(config, layout, "n", {}, x, y);
    return std::pair{cell->x, cell->y};
  };
  EXPECT_EQ(near(3, 2), std::pair(3, 1));  // of four as near the upper one
  EXPECT_EQ(near(std::numeric_limits<int>::max(), std::numeric_limits<int>::min()), std::pair(5, 0));
  EXPECT_FALSE(PalaceRules::FindFreeCell(config, layout, "n", {7, 1, false}, 0, 0));
}

TEST(PalaceRulesTest, APictureStandsOnItsCells) {
  PalaceItemDefinition def;
  def.width = 2;
  def.sprite = Picture::FromPixels(2, 4, std::vector<uint32_t>(8));
  def.AutoFitSprite(10);
  EXPECT_EQ(def.spriteSize, Vec2(20, 40));
  EXPECT_EQ(def.spriteOffset, Vec2(0, -30));
}

TEST(PalaceRulesTest, LayersPassWhatTheyDoNotTouch) {
  const PalaceLayout start{{{"A", "rug"}, {"B", "lamp"}, {"C", "sofa"}, {"D", "lamp"}}};
  auto touch = [](std::string_view a, std::string_view b) {
    return std::min(a, b) == "A" && std::max(a, b) == "C";
  };
  struct Case {
    const char* uid;
    PalaceLayerOp op;
    const char* order;
  };
  for (auto [uid, op, order] :
       {Case{"A", PalaceLayerOp::Up, "BCAD"}, Case{"B", PalaceLayerOp::Up, "ACBD"},
        Case{"C", PalaceLayerOp::Down, "CABD"}, Case{"D", PalaceLayerOp::Down, "ABDC"},
        Case{"B", PalaceLayerOp::Front, "ACDB"}, Case{"C", PalaceLayerOp::Back, "CABD"},
        Case{"D", PalaceLayerOp::Up, "ABCD"}, Case{"A", PalaceLayerOp::Down, "ABCD"},
        Case{"X", PalaceLayerOp::Front, "ABCD"}}) {
    PalaceLayout layout = start;
    EXPECT_EQ(PalaceRules::ChangeLayer(layout, uid, op, touch), std::string(order) != "ABCD") << uid;
    EXPECT_EQ(OrderOf(layout), order) << uid;
  }
}

TEST(PalaceRulesTest, RepairsWhatWasStored) {
  PalaceConfig config = SmallRoom();
  config.defaultLayout = {{{"a", "lamp", 0, 0}, {"b", "sofa", 2, 0}, {"r", "rug", 0, 0}}};
  constexpr int kFar = std::numeric_limits<int>::max();
  PalaceLayout loaded{{{"a", "gone", 5, 3},        // its kind left the catalogue: the first one comes back
                       {"b", "sofa", kFar, kFar},  // far outside
                       {"b", "sofa", 0, 3},        // twice
                       {"", "lamp", 1, 1}}};
  PalaceLayout sound = PalaceRules::Sanitize(config, loaded);
  EXPECT_EQ(OrderOf(sound), "rba");  // rugs lie below
  EXPECT_EQ(*sound.Find("b"), (PalacePlacedItem{"b", "sofa", 4, 3}));
  EXPECT_EQ(*sound.Find("a"), (PalacePlacedItem{"a", "lamp", 0, 0}));
}

TEST(PalaceHistoryTest, KeepsTheLastStepsOnly) {
  auto named = [](const char* uid) { return PalaceLayout{{{uid, "lamp"}}}; };
  PalaceHistory history(2);
  for (const char* uid : {"1", "2", "3"}) history.Record(named(uid));
  EXPECT_EQ(history.Undo(named("4")), named("3"));
  EXPECT_EQ(history.Undo(named("3")), named("2"));
  EXPECT_FALSE(history.CanUndo());
  EXPECT_EQ(history.Redo(named("2")), named("3"));
  history.Record(named("3"));
  EXPECT_FALSE(history.CanRedo());
}

TEST(PalaceSaveTest, HasItsStoredForm) {
  PalaceSaveData data;
  data.current.items = {{"rug0", "rug", 2, 4, true}};
  data.slots = {{}, {true, 638000000000000000, data.current}};
  data.activeSlot = 1;
  std::string layout = R"({"items":[{"uid":"rug0","defId":"rug","x":2,"y":4,"flip":true}]})";
  std::string text =
      R"({"current":)" + layout + R"(,"slots":[{"used":false,"savedAtTicks":0,"layout":{"items":[]}},)" +
      R"({"used":true,"savedAtTicks":638000000000000000,"layout":)" + layout + R"(}],"activeSlot":1})";
  EXPECT_EQ(data.ToJson(), text);
  auto read = PalaceSaveData::Parse(text);
  ASSERT_TRUE(read);
  EXPECT_EQ(read->ToJson(), text);
  EXPECT_FALSE(PalaceSaveData::Parse(text.substr(0, text.size() / 2)));
  EXPECT_EQ(PalaceSaveData::Parse("{}")->activeSlot, -1);
}

}  // namespace
}  // namespace palace
