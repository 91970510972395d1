// The rows of every clan list, the menu that such a row opens, and the gift that one of the chat may hold.
#pragma once

#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"
#include "social/ChatMessageUI.h"

namespace clans {

class ClanListItemView : public Component {
 public:
  struct ItemAction {
    std::string Label;
    Callback<> Invoke;
    bool Enabled = true, Negative = false;  // negative ones can't be undone: they come last
  };

  Ref<Label> Heading, Body, Timestamp, Tag, Score, MemberCount, RoleLabel;
  Ref<Image> Avatar;
  Ref<Node> Actions;  // buttons on the row itself
  Template<Button> ActionTemplate;
  Ref<Graphic> Background;
  Ref<social::ChatMessageUI> ChatStyle;  // draws the row, where it is a message
  Color NormalColor{0.1f, 0.15f, 0.23f}, MineColor{0.09f, 0.27f, 0.3f};
  bool UseContextMenu = false;  // actions are collected for a menu instead
  std::vector<ItemAction> MenuActions;
  Callback<ClanListItemView&> Clicked;

  // Also rows that showed something else: what that could do is gone. Set `Clicked` and the actions after it.
  void Set(std::string_view heading, std::string_view body, bool mine = false, bool golden = false);
  void AddAction(std::string_view label, Callback<> action, bool enabled = true, bool negative = false);
  const std::string& HeadingText() const { return headingText; }

  // A crown or star for who leads, and a light for who is there.
  Ref<Image> RoleMark;
  Ref<Node> OnlineMark;

  void OnCreate() override { Wire(); }

 private:
  void Wire();

  std::string headingText;
  bool isWired = false;
  std::vector<Ref<Button>> buttons;  // of the row itself, used from the first on
  size_t buttonsInUse = 0;
};

class ClanContextMenuView : public Component {
 public:
  Ref<Node> Box;
  Ref<Label> Title;
  Ref<Button> Close;
  Template<Button> ActionTemplate, NegativeActionTemplate;  // of another colour
};

class ClanGoldenPassGiftMessageView : public Component {
 public:
  static constexpr const char* ResourceName = "DoviClanGoldenPassGiftMessage";
  Ref<Label> RewardAmount;
  Ref<Button> ClaimButton;
  Ref<Label> ClaimLabel;
  std::string RewardAmountFormat = "x {0}";

  void SetClaimable(bool can);  // else the button is a plate that says why
};

}  // namespace clans
