// What a player at the table has just said, beside the face.
#pragma once

#include "platform/ui/Image.h"
#include "platform/ui/Label.h"

namespace social {

class ChatBubbleUI : public Component {
 public:
  Ref<Node> textContainer, stickerContainer;
  Ref<Label> messageText;
  Ref<Image> stickerRawImage;
  float displayDuration = 3;

  void ShowMessage(std::string_view text);
  void ShowStaticSticker(Picture picture);

 private:
  void PlayBubbleAnimation();
};
// It grows from there, away from the middle of its seat.
ChatBubbleUI& ChatBubbleLayout(Node& seat, Vec2 from);

}  // namespace social
