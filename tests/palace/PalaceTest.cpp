// The palace as a player furnishes it, through its real screen.
#include "palace/PalaceControls.h"
#include "platform/device/Preferences.h"
#include "platform/input/Input.h"
#include "platform/motion/Animator.h"
#include "tests/support/TestHost.h"

namespace palace {
namespace {

using namespace platform::Headless;

class PalaceTest : public TestHost {
 protected:
  PalaceTest() { Open(); }
  void Open() {
    Scenes::Root().DestroyChildren();
    Node& screen = Scenes::Root().AddChild("Screen").Stretch();
    controller = PalaceViewLayout(screen.AddChild("Place").Stretch(), screen);
    screen.SetActive(true);
    Advance(0.1);
    board = *screen.GetInChildren<PalaceBoardView>();
  }
  std::string Uid(const char* id) const {
    for (auto& item : controller->Layout().items)
      if (item.defId == id) return item.uid;
    return "";
  }
  const PalacePlacedItem& Piece(const char* id) const { return *controller->Layout().Find(Uid(id)); }
  std::pair<int, int> CellOf(const char* id) const { return {Piece(id).x, Piece(id).y}; }
  Vec2 On(const char* id) const {
    Node& piece = board->GetView(Uid(id))->node;
    return piece.LocalToWorld({0, piece.RectSize().y / 2});
  }
  void TapOn(const char* id) {
    Input::PointerDown(0, On(id));
    Advance(0.05);
    Input::PointerUp(0, On(id));
    Advance(0.1);
  }
  // Holds the piece and carries it so many cells, without letting go.
  void Carry(const char* id, int x, int y) {
    finger = On(id);
    Input::PointerDown(0, finger);
    Advance(0.4);
    float cell = controller->config->cellSize * board->node.Scale().x;
    finger += Vec2{static_cast<float>(x), static_cast<float>(-y)} * cell;
    Input::PointerMove(0, finger);
    Advance(0.3);
  }
  void LetGo() {
    Input::PointerUp(0, finger);
    Advance(1);
  }

  Ref<PalaceController> controller;
  Ref<PalaceBoardView> board;
  Vec2 finger;
};

// Each placed item has an id of its own, a known kind and a free place.
TEST_F(PalaceTest, TheFirstRoomNeedsNoRepair) {
  EXPECT_EQ(controller->Layout(), PalaceConfig::Shipped().defaultLayout);
}

TEST_F(PalaceTest, PicturesOverlapWhereTheCellsDoNot) {
  EXPECT_TRUE(controller->VisuallyOverlap(Uid("armchair"), Uid("floorlamp")));
  EXPECT_FALSE(controller->VisuallyOverlap(Uid("armchair"), Uid("divan")));
}

TEST_F(PalaceTest, AnAnimatedPieceTakesItsShadowAlong) {
  PalaceItemDefinition bird;
  Picture wings = Picture::FromPixels(1, 1, {0xFFFFFFFF});
  bird.animatorController = [&](Animator& animator) {
    animator.Add({"Fly", 1, [&](Node& node, float time) {
                    if (time > 0.5f) node.Get<Image>()->SetPicture(wings);
                  }});
    animator.Play("Fly");
  };
  auto& view = PalaceItemView::Create(*board->itemsLayer, bird, "bird", *controller->config);
  view.node.SetActive(true);
  Advance(0.3);
  EXPECT_FALSE(view.shadow->Shown());
  Advance(0.5);
  EXPECT_EQ(view.shadow->Shown(), wings);
}

TEST_F(PalaceTest, AHeldPieceIsCarriedAndStays) {
  auto [x, y] = CellOf("armchair");
  EXPECT_FALSE(controller->IsEditMode());
  EXPECT_FALSE(Preferences::Has("palace_save_v1"));  // nothing is written before the first change
  Carry("armchair", 0, 2);
  EXPECT_TRUE(controller->IsEditMode());
  EXPECT_TRUE(controller->InputLocked());
  EXPECT_EQ(CellOf("armchair"), std::pair(x, y));
  LetGo();
  EXPECT_EQ(CellOf("armchair"), std::pair(x, y + 2));
  EXPECT_FALSE(controller->InputLocked());
  EXPECT_EQ(board->GetView(Uid("armchair"))->juice->Scale(), (Vec2{1, 1}));

  Open();  // after a restart
  EXPECT_EQ(CellOf("armchair"), std::pair(x, y + 2));
}

TEST_F(PalaceTest, ABlockedDropGoesBack) {
  auto home = CellOf("armchair");
  Vec2 place = board->GetView(Uid("armchair"))->node.Position();
  Carry("armchair", 0, 5);  // where the orange tree stands
  LetGo();
  EXPECT_EQ(CellOf("armchair"), home);
  EXPECT_FALSE(controller->CanUndo());
  EXPECT_EQ(board->GetView(Uid("armchair"))->node.Position(), place);

  // The system takes the finger away in mid-drag, or the page is left: no drop either.
  Carry("armchair", 0, 2);
  Input::PointerCancel(0);
  Advance(1);
  EXPECT_EQ(CellOf("armchair"), home);
  Carry("armchair", 0, 2);
  controller->node.SetActive(false);
  EXPECT_FALSE(controller->InputLocked());
  EXPECT_EQ(CellOf("armchair"), home);
}

TEST_F(PalaceTest, TapsSelectAndTheToolsChangeThePiece) {
  TapOn("armchair");
  EXPECT_EQ(controller->SelectedUid(), "");  // only while the room is edited
  EXPECT_TRUE(Tap("Arrange"));
  Advance(0.5);
  TapOn("armchair");
  EXPECT_EQ(controller->SelectedUid(), Uid("armchair"));
  int count = static_cast<int>(controller->Layout().items.size());
  EXPECT_TRUE(Tap("Flip"));
  EXPECT_TRUE(Tap("Front"));
  Advance(0.5);
  EXPECT_TRUE(Piece("armchair").flip);
  EXPECT_EQ(controller->Layout().IndexOf(Uid("armchair")), count - 1);
  EXPECT_TRUE(Tap("Undo"));
  EXPECT_TRUE(Tap("Undo"));
  Advance(0.5);
  EXPECT_FALSE(Piece("armchair").flip);
  EXPECT_TRUE(Tap("Redo"));
  Advance(0.5);
  EXPECT_TRUE(Piece("armchair").flip);
  // The selected piece follows the finger at once, any other stays.
  for (const char* id : {"armchair", "peacock"}) {
    auto before = CellOf(id);
    Input::PointerDown(0, On(id));
    Input::PointerMove(0, On(id) + Vec2{0, 30});
    Advance(0.05);
    EXPECT_EQ(controller->InputLocked(), std::string(id) == "armchair");
    Input::PointerUp(0, On(id) + Vec2{0, 30});
    Advance(0.5);
    EXPECT_EQ(CellOf(id), before);
  }
  EXPECT_TRUE(Tap("Done"));
  Advance(0.5);
  EXPECT_EQ(controller->SelectedUid(), "");
}

TEST_F(PalaceTest, RoomsAreSavedLoadedAndDeleted) {
  Tap("Arrange");
  Advance(0.5);
  auto before = CellOf("armchair");
  EXPECT_TRUE(Tap("Slots"));
  Advance(0.5);
  EXPECT_TRUE(Tap("ذخیره در این اسلات"));
  EXPECT_EQ(controller->ActiveSlot(), 0);
  EXPECT_GT(Find("Toast")->SiblingIndex(), Find("SlotsPanel")->SiblingIndex());  // it is read over the sheet
  EXPECT_TRUE(controller->MoveItem(Uid("armchair"), 7, 10));
  EXPECT_TRUE(controller->IsActiveSlotDirty());
  Advance(0.5);
  Vec2 load = Find("Load")->WorldPosition();
  EXPECT_TRUE(Tap("Load"));
  Drag(load, load + Vec2{0, 100}, 0.1);  // a swipe right after it, over the room, leaves that as it is
  Advance(0.5);
  EXPECT_EQ(CellOf("armchair"), before);
  TapOn("armchair");
  EXPECT_EQ(controller->SelectedUid(), Uid("armchair"));
  controller->Undo();
  EXPECT_EQ(CellOf("armchair"), std::pair(7, 10));
  EXPECT_EQ(controller->ActiveSlot(), 0);

  Tap("Slots");
  Advance(0.5);
  Tap("Delete");
  Advance(0.5);
  EXPECT_TRUE(Tap("No"));
  Advance(0.5);
  EXPECT_TRUE(controller->Slots()[0].used);
  Tap("Delete");
  Advance(0.5);
  EXPECT_TRUE(Tap("Yes"));
  EXPECT_FALSE(controller->Slots()[0].used);
  EXPECT_EQ(controller->ActiveSlot(), -1);
}

TEST_F(PalaceTest, UndoInTheMiddleOfALandingLeavesThePieceSettled) {
  Carry("armchair", 0, 2);
  Input::PointerUp(0, finger);
  Advance(0.05);
  controller->Undo();
  Advance(1);
  EXPECT_EQ(board->GetView(Uid("armchair"))->juice->Scale(), (Vec2{1, 1}));
  EXPECT_EQ(board->GetView(Uid("armchair"))->juice->Position(), Vec2());
  auto home = CellOf("armchair");
  Open();
  EXPECT_EQ(CellOf("armchair"), home);
}

}  // namespace
}  // namespace palace
