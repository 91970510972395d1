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
    bool Enabled = true, Negative = false;
  };

  Ref<Label> Heading, Body, Timestamp, Tag, Score, MemberCount, RoleLabel;
  Ref<Image> Avatar;
  Ref<Node> Actions;
  Template<Button> ActionTemplate;
  Ref<Graphic> Background;
  Ref<social::ChatMessageUI> ChatStyle;  // draws the row, where it is a message
  Color NormalColor{0.1f, 0.15f, 0.23f}, MineColor{0.09f, 0.27f, 0.3f};
  bool UseContextMenu = false, FlexibleMessageHeight = false;
  std::vector<ItemAction> MenuActions;

  // Beyond the Part: a crown or star for who leads, and a light for who is there.
  Ref<Image> RoleMark;
  Ref<Node> OnlineMark;
};

class ClanContextMenuView : public Component {
 public:
  Ref<Node> Box;
  Ref<Label> Title;
  Ref<Button> Close;
  Template<Button> ActionTemplate, NegativeActionTemplate;  // beyond the Part: of another colour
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
