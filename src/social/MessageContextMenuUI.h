// The menu of a message. It opens over the message's bubble and follows it while the list scrolls.
#pragma once

#include "social/ChatMessageUI.h"

namespace social {

class MessageContextMenuUI : public Component {
 public:
  struct ItemAction {
    std::string Label;
    Callback<> Invoke;
    bool Enabled = true, Negative = false;  // Negative: can't be undone; such actions stand last
  };
  // Labels of the actions that have a button here. The second may also be "گزارش تخلف".
  static constexpr const char *kShowProfile = "نمایش پروفایل", *kReport = "گزارش";

  static inline Ref<MessageContextMenuUI> Instance;

  void OpenMenu(const MessageRef& message, Node& target);  // of a chat room
  void OpenActions(std::string_view title, std::vector<ItemAction> newActions, Node& target);
  void CloseMenu();
  bool IsOpen() const { return popupPanel->IsVisible(); }

  void StopFollowing(const Node& target);  // its bubble has left the screen; the menu stays where it is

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
