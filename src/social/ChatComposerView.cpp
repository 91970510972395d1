#include "social/ChatComposerView.h"

#include "platform/input/Input.h"
#include "platform/input/OnScreenKeyboard.h"
#include "platform/text/Utf.h"
#include "platform/time/Clock.h"
#include "social/ChatEmojiKeyboard.h"
#include "social/ChatMessageUI.h"
#include "social/ChatStickerCatalog.h"
#include "ui_kit/Doors.h"

namespace social {

void ChatComposerView::OnCreate() {
  node.BringToFront();
  Listen(Input->onChange, [this](auto&) { ShowText(); });
  Listen(Input->onFocus, [](bool focused) {
    if (focused) ChatEmojiKeyboard::CloseActive();
  });
  Listen(Send->onTap, [this] { sentAt = Clock::UnscaledTime(); });
  Listen(EmojiButton->onTap, [this] { ChatEmojiKeyboard::Toggle(*this); });
  Listen(Plus->onTap, [this] {
    if (!creatingRoom) ActionsPanel->SetActive(!ActionsPanel->IsActive());
  });
  Listen(FriendlyMatch->onTap, [this] { CreateFriendlyRoom(); });
}

void ChatComposerView::ShowText() {
  // The bar grows with what is written.
  Input->node.Get<LayoutItem>()->height = std::clamp(Input->WishedHeight(), 96.f, 300.f);
  Input->node.MarkLayout();
  const std::string& text = Input->Text();
  bool invites = text.starts_with(ChatMessageUI::kInvite) && !Input->IsFocused();
  if (invites)
    InvitationText->SetText("دعوت به میز " + IsolateLeftToRight(text.substr(ChatMessageUI::kInvite.size())));
  Invitation->SetActive(invites);
  for (Node* tool : {&EmojiButton->node, &Input->node}) tool->SetActive(!invites);
  Plus->node.SetActive(!invites && prepareInvitation);
}

void ChatComposerView::BindScroll(std::function<bool()> isAway, Callback<> scroll) {
  isAwayFromLatest = std::move(isAway);
  ScrollToLatest->SetTap(std::move(scroll));
}

void ChatComposerView::SendSticker(const std::string& message, Callback<bool> completed) {
  if (ChatStickerCatalog::CanSend(message) && sendSticker)
    sendSticker(message, completed);
  else
    completed(false);
}

void ChatComposerView::CreateFriendlyRoom() {
  auto* rooms = Scenes::Find<FriendlyRooms>();
  if (creatingRoom || !prepareInvitation || !rooms) return;
  Publisher publish = prepareInvitation();
  if (!publish) return;
  creatingRoom = true;
  ActionsPanel->SetActive(false);
  rooms->CreateRoomFromChat(publish, Bind(this, [this] { creatingRoom = false; }));
}

bool ChatComposerView::PutBefore(std::string& written, const std::string& unsent) {
  std::string both = written.empty() ? unsent : unsent + "\n" + written;
  if (Utf16Length(both) > kMostLetters) return false;
  written = std::move(both);
  return true;
}

void ChatComposerView::CloseKeyboard() {
  if (EmojiKeyboardOpen()) ChatEmojiKeyboard::CloseActive();
  Input->Unfocus();
  ActionsPanel->SetActive(false);
}

bool ChatComposerView::EmojiKeyboardOpen() const { return ChatEmojiKeyboard::IsOpenFor(*this); }

float ChatComposerView::KeyboardHeight() const {
  return std::max(Input->IsFocused() ? OnScreenKeyboard::Height() : 0, ChatEmojiKeyboard::HeightFor(*this));
}

void ChatComposerView::OnFrame() {
  if (!ActionsPanel->IsActive()) return;
  if (platform::Input::TakeBack()) ActionsPanel->SetActive(false);
  for (const auto& touch : platform::Input::Touches())
    if (touch.phase == platform::Input::Touch::Phase::Began &&
        !platform::Input::Contains(*ActionsPanel, touch.position) &&
        !platform::Input::Contains(Plus->node, touch.position))
      ActionsPanel->SetActive(false);
}

void ChatComposerView::OnLateFrame() {
  ScrollToLatest->node.SetActive(isAwayFromLatest && isAwayFromLatest());
}

void ChatComposerView::OnDisable() { CloseKeyboard(); }

}  // namespace social
