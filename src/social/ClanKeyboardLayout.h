// Keeps a chat's composer above the open keyboard, and the line that tells who is writing and the lower edge
// of the message list above the composer. The messages in sight move along.
#pragma once

#include "platform/ui/ScrollView.h"
#include "social/ChatComposerView.h"

namespace social {

// Added by ComposerLayout.
class ClanKeyboardLayout : public Component {
 public:
  Ref<ChatComposerView> composer;
  Ref<Node> scroll, typing;  // typing may be missing; its place stays empty then

  // Its lower edge, from that of its parent. What is seen of it moves along.
  static void MoveList(Node& list, float bottom);

  void OnCreate() override;
  void OnLateFrame() override;

 private:
  float below = 0;  // from the screen's lower edge to the chat's, without a keyboard
};

}  // namespace social
