#include "social/ChatBubbleUI.h"

#include "platform/motion/Tween.h"
#include "social/StickerDatabase.h"
#include "social/StickerRenderer.h"
#include "ui_kit/Looks.h"

namespace social {

void ChatBubbleUI::ShowQuickChat(int messageId) {
  if (QuickChatDatabase::PackOf(messageId))
    ShowMessage(QuickChatDatabase::GetMessageText(messageId));
  else if (StickerDatabase::Find(messageId))
    ShowSticker(messageId);
}

void ChatBubbleUI::ShowMessage(std::string_view text) {
  textContainer->SetActive(true);
  stickerContainer->SetActive(false);
  messageText->SetText(text);
  PlayBubbleAnimation();
}

void ChatBubbleUI::ShowSticker(int stickerId) {
  textContainer->SetActive(false);
  stickerContainer->SetActive(true);
  social::ShowSticker(*stickerContainer, stickerId);
  PlayBubbleAnimation();
}

void ChatBubbleUI::PlayBubbleAnimation() {
  CancelTweens(node);
  node.SetActive(true);
  node.SetScale(0.5f);
  node.Get<FadeGroup>()->SetAlpha(0);
  Tween(node).Fade(1, 0.2f);
  Tween(node).Scale(1, 0.4f).Ease(Ease::OutElastic);
  Tween(node).Delay(displayDuration).Fade(0, 0.3f).Ease(Ease::OutCubic).Then([this] {
    node.SetActive(false);
  });
}

ChatBubbleUI& ChatBubbleLayout(Node& seat, Vec2 from) {
  constexpr Color kPaper = Rgb(0xFBF7EE);
  Node& bubble = Floating(Row(seat, {.name = "ChatBubble"}));
  Vec2 edge{from.x > 0 ? 0.f : 1.f, 0.5f};
  bubble.SetPivot(edge).SetPosition(from);
  bubble.Add<FadeGroup>().takesTouches = false;  // what lies below can be used meanwhile
  bubble.SetActive(false);
  return bubble.Add<ChatBubbleUI>([&](ChatBubbleUI& chat) {
    Node& text = Row(bubble, {.padding = Insets::Sides(34, 18), .name = "Text"});
    Node& tail = Box(text, "Tail", {32, 32});
    Pin(tail, edge).SetPivot({0.5f, 0.5f}).SetPosition({from.x > 0 ? 3.f : -3.f, 0}).SetTurn(45);
    tail.Add<Surface>([&](Surface& surface) { surface.look = {.color = kPaper, .radius = 6}; });
    text.Add<Surface>([&](Surface& paper) {
      paper.look = {.color = kPaper, .radius = 36};
      paper.shadow = 22;
    });
    chat.messageText = Sized(Large(text, "", "Words"), 37, TextWeight::Medium);
    chat.messageText->style.color = Rgb(0x1D2B44);
    chat.messageText->style.maxLines = 2;
    chat.messageText->node.GetOrAdd<LayoutItem>().maxWidth = 340;
    chat.tail = tail;
    chat.textContainer = text;
    Node& sticker = Box(bubble, "Sticker", {250, 250});
    chat.stickerContainer = sticker;
  });
}

}  // namespace social
