// What lies around the palace's room: the bar for editing, tools beside a piece, slots, messages.
#pragma once

#include "palace/PalaceBoardView.h"
#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"

namespace palace {

class PalaceToast : public Component {
 public:
  Ref<Label> label;
  Ref<FadeGroup> group;
  float holdSeconds = 1.8f;
  Vec2 home;
};

class PalaceConfirmDialog : public Component {
 public:
  Ref<FadeGroup> group;
  Ref<Node> box;
  Ref<Label> title, message, yesLabel;
  Ref<Button> yes, no, backdrop;
};

class PalaceFeedback : public Component {
 public:
  Ref<Node> fxLayer;
  Picture puffSprite;
  int puffCount = 9;
  Color puffColor{1, 0.97f, 0.90f, 0.9f};
  std::vector<Ref<Image>> pool;

  void Drop(const RoomRect& footprint);  // dust flies where a piece lands

 private:
  void Spawn(Vec2 position, Vec2 drift);
  Image& GetPuff();
};

// What the parts below know of each other.
class PalacePart : public Component {
 public:
  Ref<PalaceController> controller;
  Ref<PalaceBoardView> board;
  Ref<PalaceFeedback> feedback;
  Ref<PalaceToast> toast;
  Ref<PalaceConfirmDialog> dialog;
};

// On the surface over the room that takes the touches.
class PalaceInteraction : public PalacePart {
 public:
  std::string blockedMessage = "اینجا جا نیست";
};

class PalaceSlotsPanel;

class PalaceEditBar : public PalacePart {
 public:
  Ref<PalaceSlotsPanel> slotsPanel;
  Ref<Node> bar;
  Ref<FadeGroup> barGroup;
  Ref<Label> status;
  Ref<Button> done, grid, undo, redo, reset, slots;
  Ref<Image> gridIcon;
  float shownY = 0;
};

class PalaceToolsPopup : public PalacePart {
 public:
  Ref<Node> panel;  // a child of the board's stage
  Ref<Label> label;
  Ref<Button> back, down, up, front, flip;
  float gap = 22;

  void Refresh();

 private:
  void Position(const RoomRect& picture, const RoomRect& footprint);
};

class PalaceMiniPreview : public Component {
 public:
  Ref<Node> content;
  Ref<Image> room;
  std::vector<Ref<Image>> pool;
  void Show(const PalaceConfig& config, const PalaceLayout* layout);  // none: an empty place
};

class PalaceSlotRow : public Component {
 public:
  Ref<PalaceMiniPreview> preview;
  Ref<Label> title, subtitle, saveLabel;
  Ref<Button> load, save, deleteButton;
  Ref<Surface> frame;
  Ref<Node> emptyMark;
  Event<> LoadClicked, SaveClicked, DeleteClicked;
};

class PalaceSlotsPanel : public PalacePart {
 public:
  Ref<FadeGroup> group;
  Ref<Node> sheet;
  Ref<Button> backdrop, close;
  std::vector<Ref<PalaceSlotRow>> rows;
  float shownY = 0;
};

PalaceConfirmDialog& PalaceDialogLayout(Node& screen);
PalaceSlotsPanel& PalaceSlotsLayout(Node& screen, const PalaceConfig& config);

// The room in its host: in viewing mode two ways on stand where the edit bar comes up.
class PalaceView : public Component {
 public:
  Ref<Node> viewingBar;
  Ref<Button> arrangeButton, inventoryButton;
};

// Into the place that the host gives; the slots, messages and dialogs cover all of `screen`.
PalaceView& PalaceViewLayout(Node& place, Node& screen);

}  // namespace palace
