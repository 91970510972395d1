// The view of the phone-account pages: their widgets and texts.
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

  // On a device without an SMS app: shows the message, so that the player can send it from a phone.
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
  std::map<std::string, std::string> Texts;  // by key or wording: used instead of the code's own texts
  std::string TextFont = Fonts::kFamily, NumberFont = Fonts::kFamily;
  PhoneAccountPanelView* FindPage(std::string_view id) const;
};

PhoneAccountUIRoot& PhoneAccountLayout(Node& screen);
// Builds the pages with their logic, the button in the settings, and the popup that chats open.
void PhoneAccounts(Node& screen, Node& settings);

}  // namespace profile
