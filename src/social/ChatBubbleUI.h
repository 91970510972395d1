// What a player at the table has just said, beside the face.
#pragma once

#include "platform/ui/Image.h"
#include "platform/ui/Label.h"

namespace social {

class ChatBubbleUI : public Component {
 public:
  Ref<Node> textContainer, stickerContainer;
  Ref<Node> tail;  // towards the face
  Ref<Label> messageText;
  float displayDuration = 3;

  void ShowQuickChat(int messageId);  // a phrase or a sticker, as the match sends it
  void ShowMessage(std::string_view text);
  void ShowSticker(int stickerId);

 private:
  void PlayBubbleAnimation();
};
// It grows from there, away from the middle of its seat.
ChatBubbleUI& ChatBubbleLayout(Node& seat, Vec2 from);

}  // namespace social
