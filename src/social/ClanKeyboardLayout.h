// Keeps a chat's composer above whatever keyboard is up, and above that the line that tells who is writing
// and the lower edge of the message list. What is read moves along, as if it stood on the composer.
#pragma once

#include "platform/ui/ScrollView.h"
#include "social/ChatComposerView.h"

namespace social {

// Every composer's layout adds one.
class ClanKeyboardLayout : public Component {
 public:
  Ref<ChatComposerView> composer;
  Ref<Node> scroll, typing;  // the line may be missing; its room is kept

  void OnCreate() override;
  void OnLateFrame() override;

 private:
  void MoveList(float bottom);

  float below = 0;  // from the screen's lower edge to that of the chat, while it is at rest
};

}  // namespace social
