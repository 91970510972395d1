// What lies around the palace's room: the bar for editing, the tools beside a piece, and the saved rooms.
#pragma once

#include "palace/PalaceInteraction.h"

namespace palace {

// What they know of each other.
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

// Comes up from below while the room is edited.
class PalaceEditBar : public PalacePart {
 public:
  Ref<PalaceSlotsPanel> slotsPanel;
  Ref<Node> bar;
  Ref<FadeGroup> barGroup;
  Ref<Label> status;
  Ref<Button> done, grid, undo, redo, reset, slots;
  Ref<Image> gridIcon;
  // In its place while nobody edits: the ways to edit and to the furniture that was won.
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

class PalaceToolsPopup : public PalacePart {
 public:
  Ref<Node> panel;  // a child of the board's stage
  Ref<Label> label;
  Ref<Button> back, down, up, front, flip;
  float gap = 22;

  void OnCreate() override;
  void OnEnable() override { Refresh(); }

 private:
  void Layer(PalaceLayerOp op);
  void Refresh();
  void Position(const RoomRect& picture, const RoomRect& footprint);
  bool isShown = false;
};

// A room in small, as it was saved.
class PalaceMiniPreview : public Component {
 public:
  Ref<Node> content;
  Ref<Image> room;
  void Show(const PalaceConfig& config, const PalaceLayout* layout);  // none: an empty place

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

// The room with all that belongs to it, in the place that the host gives; the saved rooms, the dialogs and
// the furniture that was won cover all of `screen`.
PalaceController& PalaceViewLayout(Node& place, Node& screen);

}  // namespace palace
