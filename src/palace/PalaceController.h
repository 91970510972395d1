// The state of the palace editor. Every change of the layout goes through here, is saved at once and can be
// undone.
#pragma once

#include "palace/PalaceRules.h"
#include "platform/objects/Node.h"

namespace palace {

// The layout is always valid: items don't overlap and stand inside the room. While an item is dragged the
// input is locked, and only that item may be moved.
class PalaceController : public Component {
 public:
  static inline std::shared_ptr<IPalaceStorage> StorageOverride;  // replaces the preferences, in tests

  const PalaceConfig* config = &PalaceConfig::Shipped();

  Event<> LayoutChanged, SelectionChanged, EditModeChanged, SlotsChanged, InputLockChanged;
  Event<const PalacePlacedItem&, const PalaceItemDefinition&> ItemTapped;  // outside edit mode

  // --- The present state
  const PalaceLayout& Layout() const { return save.current; }
  const std::vector<PalaceSlot>& Slots() const { return save.slots; }
  int ActiveSlot() const { return save.activeSlot; }  // below 0: none
  bool IsActiveSlotDirty() const;
  bool IsEditMode() const { return isEditMode; }
  bool InputLocked() const { return inputLocked; }
  const std::string& SelectedUid() const { return selectedUid; }
  const PalacePlacedItem* Selected() const { return Layout().Find(selectedUid); }
  bool CanUndo() const { return history.CanUndo(); }
  bool CanRedo() const { return history.CanRedo(); }
  bool CanPlace(std::string_view uid, int x, int y) const;
  bool VisuallyOverlap(std::string_view a, std::string_view b) const;  // the pictures of two placed items

  // --- Changes
  void SetEditMode(bool on);
  void EnterEditFromHold();  // also while the input is locked
  void Select(std::string_view uid);
  void SetInputLocked(bool on);
  void RaiseItemTapped(std::string_view uid);

  bool MoveItem(std::string_view uid, int x, int y);
  void ToggleFlip(std::string_view uid);
  bool ChangeLayer(std::string_view uid, PalaceLayerOp op);
  void Undo();
  void Redo();
  void ResetToDefault();

  void SaveToSlot(int index);
  void LoadSlot(int index);  // an undo brings the old layout back, the slot stays active
  void DeleteSlot(int index);

  void OnCreate() override;

 private:
  void LoadSave();
  void Commit(PalaceLayout before);
  void Persist();
  bool IsSlot(int index) const { return index >= 0 && index < static_cast<int>(save.slots.size()); }

  std::shared_ptr<IPalaceStorage> storage;
  PalaceSaveData save;
  PalaceHistory history;
  std::string selectedUid;
  bool isEditMode = false, inputLocked = false;
};

}  // namespace palace
