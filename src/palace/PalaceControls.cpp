#include "palace/PalaceControls.h"

#include "platform/motion/Tween.h"
#include "platform/text/Utf.h"

namespace palace {

using PalaceText::Digits;

void PalacePart::OnTap(Ref<Button> button, std::function<void()> action) {
  button->SetTap(Bind(this, std::move(action)));
}

// --- The bar

void PalaceEditBar::OnCreate() {
  shownY = bar->Position().y;
  auto on = [this](Ref<Button> button, std::function<void()> action) {
    OnTap(button, [this, action] {
      feedback->UiTap();
      action();
    });
  };
  on(done, [this] { controller->SetEditMode(false); });
  on(arrangeButton, [this] { controller->SetEditMode(true); });
  on(grid, [this] {
    board->ToggleGrid();
    RefreshGridIcon();
  });
  on(undo, [this] { controller->Undo(); });
  on(redo, [this] { controller->Redo(); });
  on(slots, [this] { slotsPanel->Open(); });
  on(reset, [this] { AskToReset(); });
}

void PalaceEditBar::OnStart() {
  Listen(controller->EditModeChanged, [this] {
    ApplyBar(controller->IsEditMode(), false);
    Refresh();
  });
  Listen(controller->LayoutChanged, [this] { Refresh(); });
  Listen(controller->SlotsChanged, [this] { Refresh(); });
  ApplyBar(controller->IsEditMode(), true);
  RefreshGridIcon();
  Refresh();
}

void PalaceEditBar::AskToReset() {
  dialog->Show(
      "بازگشت به چیدمان اول؟",
      "همه وسایل به جای اولشان برمی‌گردند. اسلات‌ها دست نمی‌خورند و با دکمه برگشت می‌توانی لغوش کنی.",
      "ریست", Bind(this, [this] {
        controller->ResetToDefault();
        toast->Show("چیدمان اول برگشت");
      }));
}

void PalaceEditBar::ApplyBar(bool show, bool instant) {
  float target = show ? shownY : shownY - bar->RectSize().y - 60;
  barGroup->interactable = barGroup->takesTouches = show;
  CancelTweens(*bar);
  if (instant) {
    bar->SetPosition({bar->Position().x, target});
    barGroup->SetAlpha(show ? 1 : 0);
  } else {
    Tween(*bar).MoveY(target, 0.3f).Ease(show ? Ease::OutBack : Ease::InQuad);
    Tween(*bar).Fade(show ? 1 : 0, 0.3f);
  }
  viewingBar->SetActive(!show);
}

void PalaceEditBar::RefreshGridIcon() {
  gridIcon->SetColor(board->GridVisible() ? Color{0.96f, 0.82f, 0.50f, 1} : Color{1, 1, 1, 0.45f});
}

void PalaceEditBar::Refresh() {
  undo->SetInteractable(controller->CanUndo());
  redo->SetInteractable(controller->CanRedo());
  std::string text = "برای چیدن، روی یک وسیله نگه دار";
  if (controller->IsEditMode()) {
    text = "چیدمان فعلی در اسلات ذخیره نشده";
    if (int active = controller->ActiveSlot(); active >= 0)
      text = "اسلات " + Digits(active + 1) + " · " +
             (controller->IsActiveSlotDirty() ? "تغییرات ذخیره نشده" : "ذخیره شده");
  }
  status->SetText(text);
}

// --- Beside the selected piece

void PalaceToolsPopup::OnCreate() {
  OnTap(back, [this] { Layer(PalaceLayerOp::Back); });
  OnTap(down, [this] { Layer(PalaceLayerOp::Down); });
  OnTap(up, [this] { Layer(PalaceLayerOp::Up); });
  OnTap(front, [this] { Layer(PalaceLayerOp::Front); });
  OnTap(flip, [this] {
    controller->ToggleFlip(controller->SelectedUid());
    feedback->Flip();
  });
  for (Event<>* event : {&controller->SelectionChanged, &controller->LayoutChanged,
                         &controller->EditModeChanged, &controller->InputLockChanged})
    Listen(*event, [this] { Refresh(); });
}

void PalaceToolsPopup::Layer(PalaceLayerOp op) {
  if (!controller->ChangeLayer(controller->SelectedUid(), op)) return;
  if (PalaceItemView* view = board->GetView(controller->SelectedUid())) view->Pulse();
  feedback->UiTap();
}

void PalaceToolsPopup::Refresh() {
  const PalacePlacedItem* item = controller->Selected();
  bool wasShown = std::exchange(isShown, item && controller->IsEditMode() && !controller->InputLocked());
  panel->SetActive(isShown);
  if (!isShown) return;
  const PalaceConfig& config = *controller->config;
  const PalaceItemDefinition& def = *config.GetItem(item->defId);
  int index = controller->Layout().IndexOf(item->uid);
  int count = static_cast<int>(controller->Layout().items.size());
  label->SetText(def.displayName + " · لایه " + Digits(index + 1) + " از " + Digits(count));
  for (Ref<Button> higher : {front, up}) higher->SetInteractable(index < count - 1);
  for (Ref<Button> lower : {back, down}) lower->SetInteractable(index > 0);
  Position(config.SpriteRect(*item), config.FootprintRect(def, item->x, item->y));
  if (wasShown) return;
  CancelTweens(*panel);
  panel->SetScale(0.7f);
  Tween(*panel).Scale(1, 0.24f).Ease(Ease::OutBack);
}

// Above the piece, or below it where the stage ends.
void PalaceToolsPopup::Position(const RoomRect& picture, const RoomRect& footprint) {
  Node& stage = *board->stage;
  auto toStage = [&](float x, float y) {
    return stage.WorldToLocal(board->node.LocalToWorld({x - board->node.RectSize().x / 2, -y}));
  };
  LayoutNow(*panel);
  Vec2 size = panel->RectSize();
  Rect room = stage.LocalRect();
  float middle = picture.x + picture.width / 2;
  float y = toStage(middle, std::min(picture.y, footprint.y)).y + gap;
  if (y + size.y > room.Top()) {
    y = toStage(middle, std::max(picture.Top(), footprint.Top())).y - gap - size.y;
    if (y < room.y) y = room.Top() - size.y;
  }
  float x = std::clamp(toStage(middle, 0).x, room.x + size.x / 2 + 8, room.Right() - size.x / 2 - 8);
  panel->SetAnchor(stage.Pivot()).SetPivot({0.5f, 0}).SetPosition({x, y});
}

// --- Saved rooms

void PalaceSlotRow::Show(const PalaceConfig& config, int index, const PalaceSlot& slot, bool isActive,
                         bool isDirty) {
  const char* state = !isActive ? "" : isDirty ? " · فعال، تغییر کرده" : " · فعال";
  title->SetText("اسلات " + Digits(index + 1) + state);
  subtitle->SetText(slot.used ? PalaceText::Date({slot.savedAtTicks}) : "خالی");
  saveLabel->SetText(slot.used ? "ذخیره روی این" : "ذخیره در این اسلات");
  load->node.SetActive(slot.used);
  deleteButton->node.SetActive(slot.used);
  emptyMark->SetActive(!slot.used);
  preview->Show(config, slot.used ? &slot.layout : nullptr);
  frame->look.borderColor.a = isActive ? 1 : 0.3f;
  frame->node.MarkChanged();
}

void PalaceSlotsPanel::OnCreate() {
  OnTap(backdrop, [this] { Close(); });
  OnTap(close, [this] { Close(); });
  for (int i = 0; i < static_cast<int>(rows.size()); ++i) {
    PalaceSlotRow& row = *rows[static_cast<size_t>(i)];
    OnTap(row.load, [this, i] { Load(i); });
    OnTap(row.save, [this, i] { Save(i); });
    OnTap(row.deleteButton, [this, i] { Delete(i); });
  }
  Listen(controller->SlotsChanged, [this] { Refresh(); });
}

void PalaceSlotsPanel::Open() {
  Node& cover = group->node;
  cover.SetActive(true);
  group->takesTouches = true;
  LayoutNow(cover);
  Refresh();
  CancelTweens(cover);
  CancelTweens(*sheet);
  group->SetAlpha(0);
  Tween(cover).Fade(1, 0.2f);
  sheet->SetPosition({sheet->Position().x, -sheet->RectSize().y - 80});
  Tween(*sheet).MoveY(0, 0.34f).Ease(Ease::OutBack, 0.5f);
}

void PalaceSlotsPanel::Close() {
  Node& cover = group->node;
  group->takesTouches = false;
  CancelTweens(cover);
  CancelTweens(*sheet);
  Tween(*sheet).MoveY(-sheet->RectSize().y - 80, 0.2f).Ease(Ease::InQuad);
  Tween(cover).Fade(0, 0.2f).Then([&cover] { cover.SetActive(false); });
}

void PalaceSlotsPanel::Refresh() {
  if (!group->node.IsActive()) return;
  for (int i = 0; i < static_cast<int>(rows.size()); ++i) {
    PalaceSlotRow& row = *rows[static_cast<size_t>(i)];
    bool exists = i < static_cast<int>(controller->Slots().size());
    row.node.SetActive(exists);
    if (exists)
      row.Show(*controller->config, i, controller->Slots()[static_cast<size_t>(i)],
               i == controller->ActiveSlot(), controller->IsActiveSlotDirty());
  }
}

void PalaceSlotsPanel::Save(int index) {
  feedback->UiTap();
  std::string number = Digits(index + 1);
  auto save = [this, index, number] {
    controller->SaveToSlot(index);
    toast->Show("در اسلات " + number + " ذخیره شد");
  };
  if (!controller->Slots()[static_cast<size_t>(index)].used || index == controller->ActiveSlot())
    return save();
  dialog->Show(
      "بازنویسی اسلات " + number + "؟",
      "چیدمان قبلی این اسلات پاک می‌شود و چیدمان فعلی جایش می‌نشیند.",
      "بازنویسی", Bind(this, save));
}

void PalaceSlotsPanel::Load(int index) {
  feedback->UiTap();
  controller->Select({});
  controller->LoadSlot(index);
  Close();
  toast->Show("اسلات " + Digits(index + 1) +
              " بارگذاری شد · با دکمه برگشت لغو می‌شود");
}

void PalaceSlotsPanel::Delete(int index) {
  feedback->UiTap();
  dialog->Show("حذف اسلات " + Digits(index + 1) + "؟", "این کار قابل برگشت نیست.", "حذف",
               Bind(this, [this, index] {
                 controller->DeleteSlot(index);
                 toast->Show("اسلات حذف شد");
               }));
}

void PalaceMiniPreview::Show(const PalaceConfig& config, const PalaceLayout* layout) {
  room->SetPicture(config.roomSprite);
  room->node.SetActive(layout);
  size_t used = 0;
  float scale = content->RectSize().x / config.roomSize.x;
  if (layout)
    for (const PalacePlacedItem& item : layout->items) {
      if (used == pool.size()) pool.push_back(NewImage(content->AddChild("Mini").SetAnchor({0, 1}), {}));
      Image& mini = *pool[used++];
      mini.SetPicture(config.GetItem(item.defId)->sprite);
      RoomRect picture = config.SpriteRect(item);
      mini.node.SetPosition(Vec2{picture.Center().x, -picture.Center().y} * scale);
      mini.node.SetSize(picture.Size() * scale).SetScale(Vec2{item.flip ? -1.f : 1.f, 1}).SetActive(true);
    }
  for (; used < pool.size(); ++used) pool[used]->node.SetActive(false);
}

}  // namespace palace
