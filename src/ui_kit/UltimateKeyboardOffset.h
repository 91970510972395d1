// Keeps the focused text field visible above the on-screen keyboard.
#pragma once

#include "platform/ui/ScrollView.h"

namespace ui_kit {

// One for the whole app, for every text field. A field in a list is scrolled above the keyboard; otherwise
// its popup, or the page inside a mask, moves up as far as needed and back down. Chats do this themselves:
// see ClanKeyboardLayout.
class UltimateKeyboardOffset : public Component {
 public:
  float extraPadding = 15;
  float moveSpeed = 12;  // the share of the remaining way per second

  void OnFrame() override;

 private:
  float PartOf(float way) const;
  void Scroll(ScrollView* list, const Node* field);
  void Raise(Node* place, const Node* field);

  Ref<ScrollView> scrolled;
  Ref<Node> raised;
  Vec2 home;  // the position of the raised node before
  float risen = 0;
};

}  // namespace ui_kit
