#include "palace/PalaceControls.h"
#include "palace/PalaceInventoryView.h"
#include "ui_kit/Popups.h"
#include "ui_kit/Softness.h"

namespace palace {
namespace {

constexpr float kBarHeight = 184, kStatusHeight = 70;

// The stage keeps the room's proportions and is as large as its place allows. Of the height that is left, most
// lies below it.
class RoomShape : public Component {
 public:
  Ref<Node> stage;
  Vec2 shape;
  void OnEnable() override { OnResize(); }
  void OnResize() override {
    Vec2 room = node.RectSize();
    stage->SetSize(shape * std::min(room.x / shape.x, room.y / shape.y));
  }
};

PalaceBoardView& Board(Node& place, PalaceController& controller, PalaceFeedback& feedback) {
  const PalaceConfig& config = *controller.config;
  Node& stage = place.AddChild("Stage").SetAnchor({0.5f, 0.8f}).SetPivot({0.5f, 0.8f}).SetPosition({0, 0});
  place.Add<RoomShape>([&](RoomShape& shape) {
    shape.stage = stage;
    shape.shape = config.roomSize;
  });
  Node& board = stage.AddChild("Board").SetAnchor({0.5f, 1}).SetPivot({0.5f, 1}).SetSize(config.roomSize);
  board.SetPosition({0, 0});
  return board.Add<PalaceBoardView>([&](PalaceBoardView& view) {
    view.controller = controller;
    view.stage = stage;
    view.cellSprite = Picture::Load("Pictures/Palace/CellFill");
    board.AddChild("Frame").Stretch(-4, -4, -4, -4).Add<Surface>([](Surface& frame) {
      frame.look = {.color = Rgb(0xF3C65C), .lower = Rgb(0xB87A1B), .radius = 6};
      frame.shadow = 26;
      frame.takesTouches = false;
    });
    view.room = NewImage(board.AddChild("Room").Stretch(), config.roomSprite);

    Node& grid = board.AddChild("Grid");
    auto cells = [](int count) { return static_cast<float>(count); };
    PalaceBoardView::Place(grid,
                           {config.gridOrigin.x, config.gridOrigin.y, cells(config.columns) * config.cellSize,
                            cells(config.rows) * config.cellSize});
    grid.Add<RawImage>([&](RawImage& lines) {
      lines.SetPicture(PalaceBoardView::CreateGridTexture());
      lines.SetPart({0, 0, cells(config.columns), cells(config.rows)});
      lines.takesTouches = false;
    });
    view.gridGroup = grid.Add<FadeGroup>([](FadeGroup& group) { group.SetAlpha(0); });

    view.itemsLayer = board.AddChild("Items").Stretch();
    view.marks = view.itemsLayer->AddChild("Marks").Stretch();
    view.occupiedLayer = view.marks->AddChild("OccupiedLayer").Stretch();
    auto mark = [&](Node& layer, const char* name, Color color) -> Image& {
      Image& image = NewImage(layer.AddChild(name), view.cellSprite, color);
      image.slice = 16;
      image.node.SetActive(false);
      return image;
    };
    auto edge = [](Image& image, Color color) -> Image& {
      Image& rim = NewImage(image.node.AddChild("Edge").Stretch(-4, -4, -4, -4),
                            Picture::Load("Pictures/Palace/CellEdge"), color);
      rim.slice = 16;
      return rim;
    };
    view.selectRect = mark(*view.marks, "SelectRect", PalaceBoardView::kSelectColor);
    edge(*view.selectRect, Rgb(0xFFD36A));
    view.ghost = mark(*view.itemsLayer, "Ghost", PalaceBoardView::kGhostOk);
    view.ghostEdge = edge(*view.ghost, {});

    feedback.fxLayer = board.AddChild("Effects").Stretch();
    feedback.puffSprite = Picture::Load("Pictures/Palace/Puff");
    Node& touches = stage.AddChild("Touches").Stretch();
    touches.Add<TouchSurface>();
    touches.Add<PalaceInteraction>();
  });
}

// --- Beside the selected piece

// A sign with its name below it.
struct ToolLook {
  Vec2 size{106, 116};
  Tone tone{Rgb(0x3B5178), Rgb(0x293B5A)};
};
Button& Tool(Node& row, const char* icon, std::string_view text, const char* name,
             const ToolLook& look = {}) {
  Node& node = Column(row, {.gap = 6, .along = Align::Center, .size = look.size, .name = name});
  Surface& plate = Lit(node, look.tone, 32);
  plate.shadow = 0;
  Icon(node, Picture::Load(icon), {54, 54});
  Sized(Note(node, text), 25, TextWeight::Medium).style.color = Theme::kText;
  Button& button = Tappable(Springy(node));
  button.target = plate;
  return button;
}

PalaceToolsPopup& Tools(PalaceBoardView& board) {
  Node& panel = Floating(Column(
      *board.stage, {.gap = 10, .padding = {18, 18, 18, 12}, .across = Align::Center, .name = "ToolsPopup"}));
  Lit(panel, Tones::kNight, 44).shadow = 36;
  panel.SetActive(false);
  return board.stage->Add<PalaceToolsPopup>([&](PalaceToolsPopup& tools) {
    tools.panel = panel;
    tools.label = Sized(Note(panel, "", "Name"), 32);
    tools.label->style.color = Theme::kText;
    tools.label->style.wrap = false;
    Node& row = Row(panel, {.gap = 8, .name = "Tools"});
    tools.front = Tool(row, "Icons/LayerTop", "رو", "Front");
    tools.up = Tool(row, "Icons/LayerUp", "بالاتر", "Up");
    tools.down = Tool(row, "Icons/LayerDown", "پایین‌تر", "Down");
    tools.back = Tool(row, "Icons/LayerBottom", "زیر", "Back");
    tools.flip = Tool(row, "Icons/Flip", "قرینه", "Flip", {.tone = Tones::kTeal});
  });
}

// --- Below the room

PalaceEditBar& EditBar(Node& zone) {
  auto& edit = zone.Add<PalaceEditBar>();
  Node& bar = zone.AddChild("EditBar");
  AtBottom(bar, 24, kBarHeight, 20);
  Lit(bar, Tones::kNight, 52);
  edit.bar = bar;
  edit.barGroup = bar.Add<FadeGroup>();
  Node& row =
      Row(bar, {.gap = 12, .padding = Insets::Sides(22, 22), .along = Align::Center, .name = "Buttons"});
  row.Stretch();
  constexpr ToolLook kLook{.size = {130, 140}};
  edit.undo = Tool(row, "Icons/Undo", "برگشت", "Undo", kLook);
  edit.redo = Tool(row, "Icons/Redo", "جلو", "Redo", kLook);
  edit.grid = Tool(row, "Icons/Grid", "خانه‌ها", "Grid", kLook);
  edit.gridIcon = *edit.grid->node.Need("Icon").Get<Image>();
  edit.gridIcon->color = {0.96f, 0.82f, 0.50f};
  edit.reset = Tool(row, "Icons/Reset", "ریست", "Reset", kLook);
  edit.slots = Tool(row, "Icons/Save", "اسلات‌ها", "Slots", kLook);
  edit.done = PriceButton(row, "پایان", nullptr, "Done", {.height = 140, .tone = Tones::kSea});
  Sized(TextOf(*edit.done), 48);

  edit.status = Sized(Note(zone, "", "Status"), 32, TextWeight::Medium);
  AtTop(edit.status->node, 12, 54);
  edit.status->style.color = Rgb(0xBFD3DC);
  return edit;
}

void ViewingBar(Node& zone, PalaceEditBar& edit, PalaceInventoryView& inventory) {
  Node& bar = Row(zone, {.gap = 20, .name = "ViewingBar"});
  AtBottom(bar, 44, 132, 36);
  edit.viewingBar = bar;
  edit.arrangeButton =
      SignedButton(bar, "Icons/Edit", "چیدن قصر", "Arrange", {.height = 132, .tone = Tones::kSea});
  inventory.openButton = SignedButton(bar, "Icons/Cards", "کلکسیون", "Inventory",
                                      {.height = 132, .width = 340, .tone = Tones::kSlate});
}

// Over the controls, and over the sheets that cover them.
PalaceToast& Message(Node& screen, float height) {
  Label& label = Toast(screen, "", {Rgb(0xFBF7EE), Rgb(0xE9DFC8)});
  Node& plate = *label.node.Parent();
  plate.SetAnchor({0.5f, 0}).SetPivot({0.5f, 0}).SetPosition({0, height}).SetActive(true);
  return plate.Add<PalaceToast>([&](PalaceToast& toast) {
    toast.label = label;
    toast.group = plate.Add<FadeGroup>([](FadeGroup& group) {
      group.SetAlpha(0);
      group.takesTouches = false;
    });
  });
}

}  // namespace

PalaceController& PalaceViewLayout(Node& place, Node& screen) {
  auto& controller = place.Add<PalaceController>();
  auto& feedback = place.Add<PalaceFeedback>();
  constexpr float kZone = kBarHeight + kStatusHeight + 24;
  PalaceBoardView& board =
      Board(place.AddChild("StagePlace").Stretch(24, kZone + 6, 24, 8), controller, feedback);

  Node& zone = place.AddChild("Controls").SetAnchors({0, 0}, {1, 0}).SetPivot({0.5f, 0});
  zone.SetPosition({0, 0}).SetSize({0, kZone});
  PalaceEditBar& edit = EditBar(zone);
  ViewingBar(zone, edit, PalaceInventoryLayout(screen));
  PalaceToolsPopup& tools = Tools(board);
  PalaceSlotsPanel& slots = PalaceSlotsLayout(screen, *controller.config);
  PalaceConfirmDialog& dialog = PalaceDialogLayout(screen);
  PalaceToast& toast = Message(screen, kZone + 30);
  edit.slotsPanel = slots;
  auto& touches = *board.stage->GetInChildren<PalaceInteraction>();
  touches.controller = controller;
  touches.board = board;
  touches.feedback = feedback;
  touches.toast = toast;
  for (PalacePart* part : std::initializer_list<PalacePart*>{&edit, &tools, &slots}) {
    part->controller = controller;
    part->board = board;
    part->feedback = feedback;
    part->toast = toast;
    part->dialog = dialog;
  }
  return controller;
}

}  // namespace palace
