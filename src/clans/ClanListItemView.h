// The rows of every clan list, the menu that such a row opens, and the gift that one of the chat may hold.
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
  Ref<social::ChatMessageUI> ChatStyle;  // draws the row, where it is a message
  std::vector<ItemAction> MenuActions;   // for the menu that a tap opens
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
};

// Opens beside the row that it belongs to.
class ClanContextMenuView : public Component {
 public:
  using ItemAction = ClanListItemView::ItemAction;

  Ref<Node> Box;
  Ref<Label> Title;
  Template<Button> ActionTemplate, NegativeActionTemplate;  // of another colour

  void Show(std::string_view title, std::vector<ItemAction> actions, Node* source);

 private:
  std::vector<Ref<Button>> buttons;
};

class ClanGoldenPassGiftMessageView : public Component {
 public:
  Ref<Label> RewardAmount;
  Ref<Button> ClaimButton;
  Ref<Label> ClaimLabel;

  // Where it can't be claimed, the button is a plate that says why.
  void Show(int32_t rewardCoins, std::string_view claimLabel, bool canClaim, Callback<> onClaim);
};

// Somebody who asks to join.
class ClanRequestRow : public Component {
 public:
  Ref<Label> Name, Level;
  Ref<Image> Avatar;
  Ref<Button> Profile, Accept, Reject;
};

}  // namespace clans
