// The pages on which players keep their account by a phone number, and find it again.
#pragma once

#include <map>

#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"
#include "platform/ui/ScrollView.h"

namespace profile {

class PhoneAccountRowView : public Component {
 public:
  Ref<Button> SelectButton;
  Ref<Label> PlayerName, UniqueId;
  Ref<Node> CurrentAccountBadge, ForwardSign;
  void SetData(std::string_view playerName, std::string_view uniqueId, bool current);
};

class PhoneAccountPanelView : public Component {
 public:
  std::string PageId;
  Ref<Label> Title, Message, Value;
  Ref<Button> Primary, Secondary, Close;
  Ref<ScrollView> AccountsScroll;
  Ref<Node> AccountsContent;
  float tallestList = 0;
  Template<PhoneAccountRowView> row;
  std::string DynamicMessageTemplate;

  // Where no program takes a prepared message the player sees it, to write it on a phone.
  void ShowUnsent(const std::string& number, const std::string& text);
  void HideUnsent() {
    if (unsent) unsent->SetActive(false);
  }
  Ref<Node> unsent;
  Ref<Label> unsentNumber, unsentText;
  Ref<Button> copyUnsent;
};

class PhoneAccountUIRoot : public Component {
 public:
  std::vector<Ref<PhoneAccountPanelView>> Panels;
  std::map<std::string, std::string> Texts;  // replace those that the program says, by their wording or name
  PhoneAccountPanelView* FindPage(std::string_view id) const;
};

PhoneAccountUIRoot& PhoneAccountLayout(Node& screen);
// The pages with all that moves them, the button in the settings, and what chats ask for a number.
void PhoneAccounts(Node& screen, Node& settings);

}  // namespace profile
