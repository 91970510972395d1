// Rows of the clan lists (search, chat, members, requests), and the menu that a tap on a row opens.
#pragma once

#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"
#include "social/MessageContextMenuUI.h"

namespace clans {

class ClanListItemView : public Component {
 public:
  using ItemAction = social::MessageContextMenuUI::ItemAction;

  Ref<Label> Heading, Body, Timestamp, Score, MemberCount;
  Ref<Image> Avatar;
  Ref<Graphic> Background;
  Ref<social::ChatMessageUI> ChatStyle;  // draws the row in the chat
  std::vector<ItemAction> MenuActions;   // for the menu that a tap opens
  Callback<ClanListItemView&> Clicked;

  Ref<Node> Actions;  // where a layout has it, the actions are buttons there, not a menu
  Template<Button> ActionTemplate;
  // Tint the background, but not in the chat.
  Color NormalColor{0.1f, 0.15f, 0.23f}, MineColor{0.09f, 0.27f, 0.3f};

  // Also clears `Clicked` and the actions of a reused row: set them afterwards.
  void Set(std::string_view heading, std::string_view body, bool mine = false, bool golden = false);
  void AddAction(std::string_view label, Callback<> action, bool enabled = true, bool negative = false);
  const std::string& HeadingText() const { return headingText; }

  // Member rows only: a crown or star for owner and admins, and a dot for who is online.
  Ref<Image> RoleMark;
  Ref<Node> OnlineMark;

  void OnCreate() override;

 private:
  std::string headingText;
  std::vector<Ref<Button>> buttons;  // on the row; those beyond `buttonsInUse` are hidden
  size_t buttonsInUse = 0;
};

// A popup with a title and one button for each action, placed beside `source`.
class ClanContextMenuView : public Component {
 public:
  using ItemAction = ClanListItemView::ItemAction;

  Ref<Node> Box;
  Ref<Label> Title;
  Template<Button> ActionTemplate, NegativeActionTemplate;  // red, for what can't be undone

  void Show(std::string_view title, std::vector<ItemAction> actions, Node* source);

 private:
  std::vector<Ref<Button>> buttons;
};

class ClanGoldenPassGiftMessageView : public Component {
 public:
  Ref<Label> RewardAmount;
  std::string RewardAmountFormat = "x {0}";
  Ref<Button> ClaimButton;
  Ref<Label> ClaimLabel;

  // `claimLabel` also says why the gift can't be claimed.
  void Show(int32_t rewardCoins, std::string_view claimLabel, bool canClaim, Callback<> onClaim);
};

// A request to join the clan.
class ClanRequestRow : public Component {
 public:
  Ref<Label> Name, Level;
  Ref<Image> Avatar;
  Ref<Button> Profile, Accept, Reject;
};

}  // namespace clans
