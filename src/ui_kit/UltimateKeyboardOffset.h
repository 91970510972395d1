// Keeps what is being written in sight while the on-screen keyboard is up.
#pragma once

#include "platform/ui/ScrollView.h"

namespace ui_kit {

// One for the whole app, whatever field has the focus. A field in a list is scrolled above the keyboard;
// elsewhere its popup, or the page behind a mask, rises with it, no further than needed, and sinks back.
// Chats move by themselves: see ClanKeyboardLayout.
class UltimateKeyboardOffset : public Component {
 public:
  float extraPadding = 15;
  float moveSpeed = 12;  // the share of the way that it goes in a second, while it is far

  void OnFrame() override;

 private:
  float PartOf(float way) const;
  void Scroll(ScrollView* list, const Node* field);
  void Raise(Node* place, const Node* field);

  Ref<ScrollView> scrolled;
  Ref<Node> raised;
  Vec2 home;  // of what is raised
  float risen = 0;
};

}  // namespace ui_kit
