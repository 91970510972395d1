#include "palace/PalaceController.h"

#include "platform/time/Clock.h"

namespace palace {

void PalaceController::OnCreate() {
  storage = StorageOverride ? StorageOverride : std::make_shared<PreferencePalaceStorage>(config->saveKey);
  history = PalaceHistory(config->undoLimit);
  LoadSave();
}

// Saves nothing before the first change.
void PalaceController::LoadSave() {
  save = storage->Load().value_or(PalaceSaveData());
  save.current = PalaceRules::Sanitize(*config, save.current);
  save.slots.resize(static_cast<size_t>(config->slotCount));
  for (PalaceSlot& slot : save.slots)
    if (slot.used) slot.layout = PalaceRules::Sanitize(*config, slot.layout);
  if (!IsSlot(save.activeSlot) || !save.slots[static_cast<size_t>(save.activeSlot)].used)
    save.activeSlot = -1;
}

bool PalaceController::IsActiveSlotDirty() const {
  return !IsSlot(save.activeSlot) || save.slots[static_cast<size_t>(save.activeSlot)].layout != save.current;
}

bool PalaceController::CanPlace(std::string_view uid, int x, int y) const {
  const PalacePlacedItem* item = Layout().Find(uid);
  return item && PalaceRules::CanPlace(*config, Layout(), uid, config->FootprintOf(item->defId), x, y);
}

bool PalaceController::VisuallyOverlap(std::string_view a, std::string_view b) const {
  const PalacePlacedItem *first = Layout().Find(a), *second = Layout().Find(b);
  if (!first || !second) return false;
  RoomRect one = config->SpriteRect(*first), other = config->SpriteRect(*second);
  return one.x < other.Right() && other.x < one.Right() && one.y < other.Top() && other.y < one.Top();
}

// --- Editing

void PalaceController::SetEditMode(bool on) {
  if (on == isEditMode || inputLocked) return;
  isEditMode = on;
  if (!on) Select({});
  EditModeChanged();
}

void PalaceController::EnterEditFromHold() {
  if (!std::exchange(isEditMode, true)) EditModeChanged();
}

void PalaceController::Select(std::string_view uid) {
  if (selectedUid == uid) return;
  selectedUid = uid;
  SelectionChanged();
}

void PalaceController::SetInputLocked(bool on) {
  if (std::exchange(inputLocked, on) != on) InputLockChanged();
}

void PalaceController::RaiseItemTapped(std::string_view uid) {
  if (const PalacePlacedItem* item = Layout().Find(uid)) ItemTapped(*item, *config->GetItem(item->defId));
}

// --- The layout

void PalaceController::Persist() { storage->Save(save); }

void PalaceController::Commit(PalaceLayout before) {
  if (before == save.current) return;
  history.Record(std::move(before));
  Persist();
  LayoutChanged();
}

bool PalaceController::MoveItem(std::string_view uid, int x, int y) {
  if (!CanPlace(uid, x, y)) return false;
  PalaceLayout before = save.current;
  PalacePlacedItem& item = *save.current.Find(uid);
  item.x = x;
  item.y = y;
  Commit(std::move(before));
  return true;
}

void PalaceController::ToggleFlip(std::string_view uid) {
  PalaceLayout before = save.current;
  PalacePlacedItem* item = save.current.Find(uid);
  if (inputLocked || !item) return;
  item->flip = !item->flip;
  Commit(std::move(before));
}

bool PalaceController::ChangeLayer(std::string_view uid, PalaceLayerOp op) {
  PalaceLayout before = save.current;
  auto overlap = [this](std::string_view a, std::string_view b) { return VisuallyOverlap(a, b); };
  if (inputLocked || !PalaceRules::ChangeLayer(save.current, uid, op, overlap)) return false;
  Commit(std::move(before));
  return true;
}

void PalaceController::Undo() {
  if (inputLocked || !history.CanUndo()) return;
  save.current = history.Undo(std::move(save.current));
  Persist();
  LayoutChanged();
}

void PalaceController::Redo() {
  if (inputLocked || !history.CanRedo()) return;
  save.current = history.Redo(std::move(save.current));
  Persist();
  LayoutChanged();
}

void PalaceController::ResetToDefault() {
  if (inputLocked) return;
  Commit(std::exchange(save.current, PalaceRules::Sanitize(*config, config->defaultLayout)));
}

// --- Slots

void PalaceController::SaveToSlot(int index) {
  if (inputLocked || !IsSlot(index)) return;
  save.slots[static_cast<size_t>(index)] = {true, Clock::UtcNow().ticks, save.current};
  save.activeSlot = index;
  Persist();
  SlotsChanged();
}

void PalaceController::LoadSlot(int index) {
  if (inputLocked || !IsSlot(index) || !save.slots[static_cast<size_t>(index)].used) return;
  save.activeSlot = index;
  Commit(std::exchange(save.current, save.slots[static_cast<size_t>(index)].layout));
  Persist();
  SlotsChanged();
}

void PalaceController::DeleteSlot(int index) {
  if (inputLocked || !IsSlot(index)) return;
  save.slots[static_cast<size_t>(index)] = {};
  if (index == save.activeSlot) save.activeSlot = -1;
  Persist();
  SlotsChanged();
}

}  // namespace palace
