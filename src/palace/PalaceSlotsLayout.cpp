#include "palace/PalaceControls.h"
#include "platform/ui/WayBack.h"
#include "ui_kit/Popups.h"

namespace palace {
namespace {

Node& Cover(Node& screen, const char* name, Ref<FadeGroup>& group, Ref<Button>& backdrop) {
  Node& cover = Layer(screen, name);
  cover.SetActive(false);
  group = cover.Add<FadeGroup>();
  Node& behind = cover.AddChild("Backdrop").Stretch();
  behind.Add<Veil>([](Veil& veil) { veil.color = Theme::kVeil; });
  backdrop = Tappable(behind);
  backdrop->showsState = false;
  return cover;
}

}  // namespace

PalaceConfirmDialog& PalaceDialogLayout(Node& screen) {
  return screen.Add<PalaceConfirmDialog>([&](PalaceConfirmDialog& dialog) {
    Node& cover = Cover(screen, "ConfirmDialog", dialog.group, dialog.backdrop);
    Node& box = Column(cover, {.gap = 26, .padding = {48, 44, 48, 50}, .size = {880, 0}, .name = "Box"});
    box.Get<LinearGroup>()->fitHeight = true;
    Lit(box, Tones::kNight, 60).shadow = 60;
    dialog.box = box;
    dialog.title = Sized(Heading(box, ""), 52, TextWeight::Black);
    dialog.message = Sized(PopupText(box, ""), 36, TextWeight::Regular);
    Space(box, 6);
    Node& row = FillAcross(Row(box, {.gap = 20, .name = "Buttons"}));
    dialog.yes = ActionButton(row, "", "Yes", Tones::kRed);
    dialog.yesLabel = TextOf(*dialog.yes);
    dialog.no = LeadsBack(ActionButton(row, "نه، بماند", "No", Tones::kSlate));
  });
}

namespace {

PalaceSlotRow& SlotRow(Node& sheet, const PalaceConfig& config) {
  constexpr float kPreview = 176;
  Node& node = Row(sheet, {.gap = 28, .padding = {26, 22, 22, 22}, .name = "SlotRow"});
  return node.Add<PalaceSlotRow>([&](PalaceSlotRow& row) {
    row.frame = node.Add<Surface>([](Surface& frame) {
      frame.look = {.color = Rgb(0x1B2840), .lower = Rgb(0x141E32), .radius = 44, .border = 4};
      frame.look.borderColor = {0.94f, 0.76f, 0.42f, 0.3f};
    });
    Node& preview = Box(node, "Preview", {kPreview, kPreview * config.roomSize.y / config.roomSize.x});
    row.preview = preview.Add<PalaceMiniPreview>([&](PalaceMiniPreview& mini) {
      preview.AddChild("Hollow").Stretch(-5, -5, -5, -5).Add<Surface>([](Surface& hollow) {
        hollow.look = {.color = Rgb(0x0D1524), .radius = 14, .border = 3, .borderColor = Rgb(0x5A6F90)};
      });
      mini.content = preview.AddChild("Content").Stretch();
      mini.room = NewImage(mini.content->AddChild("Room").Stretch(), {});
    });
    Node& empty = preview.AddChild("EmptyMark").Stretch();
    AddSign(empty, Sign::Kind::Plus, 56).color = Rgb(0x5A6F90);
    row.emptyMark = empty;

    Node& facts =
        Grow(Column(node, {.gap = 4, .along = Align::Center, .across = Align::Stretch, .name = "Facts"}));
    row.title = Sized(Large(facts, "", "Title"), 42, TextWeight::Black);
    row.subtitle = Sized(Note(facts, "", "Date"), 32);
    for (Ref<Label> label : {row.title, row.subtitle}) label->style.align = TextAlign::Right;  // dates too
    Space(facts, 22);
    Node& buttons = Row(facts, {.gap = 14, .along = Align::Start, .name = "Buttons"});
    row.load = SignedButton(buttons, "Icons/Load", "بارگذاری", "Load",
                            {.height = 100, .width = 284, .tone = Tones::kSea});
    row.save =
        PriceButton(buttons, "", nullptr, "Save", {.height = 100, .width = 290, .tone = Tones::kSlate});
    row.saveLabel = TextOf(*row.save);
    row.deleteButton = RoundButton(node, "Icons/Trash", "Delete", 80);
    Pin(row.deleteButton->node, {0, 1}, {14, 14});
  });
}

}  // namespace

PalaceSlotsPanel& PalaceSlotsLayout(Node& screen, const PalaceConfig& config) {
  return screen.Add<PalaceSlotsPanel>([&](PalaceSlotsPanel& slots) {
    Node& cover = Cover(screen, "SlotsPanel", slots.group, slots.backdrop);
    Node& sheet =
        Column(cover, {.gap = 20, .padding = {32, 44, 32, 32}, .across = Align::Stretch, .name = "Sheet"});
    AtBottom(sheet, 0, 0);
    sheet.Get<LinearGroup>()->fitHeight = true;
    Sheet(sheet, {Rgb(0x22324F), Rgb(0x151F35)});
    slots.sheet = sheet;
    Node& head = Row(sheet, {.gap = 18, .name = "Head"});
    Sized(Heading(head, "اسلات‌های چیدمان"), 50, TextWeight::Black);
    Space(head);
    slots.close = LeadsBack(SignButton(head, Sign::Kind::Close, "Close"));
    for (int i = 0; i < config.slotCount; ++i) slots.rows.push_back(SlotRow(sheet, config));
  });
}

}  // namespace palace
