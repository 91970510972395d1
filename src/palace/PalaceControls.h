// The controls around the palace's room: the edit bar, the tools beside the selected item, and the save
// slots.
#pragma once

#include "palace/PalaceInteraction.h"

namespace palace {

// The parts that they share.
class PalacePart : public Component {
 public:
  Ref<PalaceController> controller;
  Ref<PalaceBoardView> board;
  Ref<PalaceFeedback> feedback;
  Ref<PalaceToast> toast;
  Ref<PalaceConfirmDialog> dialog;

 protected:
  void OnTap(Ref<Button> button, std::function<void()> action);
};

class PalaceSlotsPanel;

// The edit bar; it slides in from below in edit mode.
class PalaceEditBar : public PalacePart {
 public:
  Ref<PalaceSlotsPanel> slotsPanel;
  Ref<Node> bar;
  Ref<FadeGroup> barGroup;
  Ref<Label> status;
  Ref<Button> done, grid, undo, redo, reset, slots;
  Ref<Image> gridIcon;
  // Shown in its place outside edit mode: the buttons for editing and for the item inventory.
  Ref<Node> viewingBar;
  Ref<Button> arrangeButton;

  void OnCreate() override;
  void OnStart() override;

 private:
  void ApplyBar(bool show, bool instant);
  void RefreshGridIcon();
  void Refresh();
  void AskToReset();
  float shownY = 0;
};

class PalaceToolsPopup : public PalacePart, public DragHandler {
 public:
  Ref<Node> panel;  // a child of the board's stage
  Ref<Label> label;
  Ref<Button> back, down, up, front, flip;
  float gap = 22;

  void OnCreate() override;
  void OnEnable() override { Refresh(); }
  // A swipe on the tools ends here. What the room hands over goes on to the page around it.
  void OnBeginDrag(Pointer& pointer) override {
    if (!isShown) pointer.HandOver();
  }
  void OnDrag(Pointer&) override {}

 private:
  void Layer(PalaceLayerOp op);
  void Refresh();
  void Position(const RoomRect& picture, const RoomRect& footprint);
  bool isShown = false;
};

// The small picture of a saved room.
class PalaceMiniPreview : public Component {
 public:
  Ref<Node> content;
  Ref<Image> room;
  void Show(const PalaceConfig& config, const PalaceLayout* layout);  // none: an empty slot

 private:
  std::vector<Ref<Image>> pool;
};

class PalaceSlotRow : public Component {
 public:
  Ref<PalaceMiniPreview> preview;
  Ref<Label> title, subtitle, saveLabel;
  Ref<Button> load, save, deleteButton;
  Ref<Surface> frame;
  Ref<Node> emptyMark;
  void Show(const PalaceConfig& config, int index, const PalaceSlot& slot, bool isActive, bool isDirty);
};

class PalaceSlotsPanel : public PalacePart {
 public:
  Ref<FadeGroup> group;  // hidden with everything under it
  Ref<Node> sheet;
  Ref<Button> backdrop, close;
  std::vector<Ref<PalaceSlotRow>> rows;

  void Open();
  void Close();
  void OnCreate() override;

 private:
  void Refresh();
  void Save(int index);
  void Load(int index);
  void Delete(int index);
};

PalaceConfirmDialog& PalaceDialogLayout(Node& screen);
PalaceSlotsPanel& PalaceSlotsLayout(Node& screen, const PalaceConfig& config);

// Builds the palace in `place`; the save slots, the dialogs and the item inventory cover all of `screen`.
PalaceController& PalaceViewLayout(Node& place, Node& screen);

}  // namespace palace
