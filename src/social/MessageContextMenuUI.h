// What can be done about a message: opens on its bubble, and stays on it while the list moves.
#pragma once

#include "clans/ClanListItemView.h"

namespace social {

class MessageContextMenuUI : public Component {
 public:
  using ItemAction = clans::ClanListItemView::ItemAction;

  static inline Ref<MessageContextMenuUI> Instance;

  void OpenMenu(const MessageRef& message, Node& target);  // of a chat room
  // Two of the actions have a button: "نمایش پروفایل", and "گزارش" or "گزارش تخلف".
  void OpenActions(std::string_view title, std::vector<ItemAction> newActions, Node& target);
  void CloseMenu();
  bool IsOpen() const { return popupPanel->IsVisible(); }

  void StopFollowing(const Node& target);  // its message is out of sight; the menu stays where it is

  static void ShowReportPopup(const MessageRef& message);

  Ref<Node> popupPanel, menuWindow;
  Ref<Button> closeBackgroundButton, viewProfileButton, reportButton;
  Ref<Label> usernameTitleText;

  void OnCreate() override;
  void OnLateFrame() override;

 private:
  Routine ShowWhenKeyboardHasGone();
  void Show();
  void Fill(Button& button, std::initializer_list<std::string_view> labels);
  void PlaceOnTarget();

  std::string title;
  std::vector<ItemAction> actions;
  Ref<Node> followTarget;
  RoutineHandle openRoutine;
};

MessageContextMenuUI& MessageMenuLayout(Node& screen);

}  // namespace social
