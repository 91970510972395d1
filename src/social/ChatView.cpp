#include <map>

#include "platform/objects/Global.h"
#include "platform/text/TextBlock.h"
#include "platform/text/Utf.h"
#include "platform/time/Clock.h"
#include "platform/time/Routine.h"
#include "profile/ChatPhoneAccess.h"
#include "server_client/core/QuarnServer.h"
#include "social/ChatRoomManager.h"
#include "social/ChatRoomUI.h"
#include "ui_kit/Doors.h"

namespace social {
namespace {

// Unsent texts, by account and room. Kept when the scene is loaded again after a lost session.
Global<std::map<std::string, std::string>> drafts;

std::string& DraftOf(const std::string& room) {
  static std::string key;  // static: called in every frame
  key.assign(QuarnServer::AccountId()).append(" ").append(room);
  return (*drafts)[key];
}

// As soon as the field has room for it.
Routine GiveBack(std::string text, std::string* draft) {
  while (!ChatComposerView::PutBefore(*draft, text)) co_await RealSeconds(0.2);
}

bool IsInvitation(const std::string& text) { return text.starts_with(ChatMessageUI::kInvite); }

}  // namespace

void ChatView::OnCreate() {
  ChatComposerView& composer = *Composer;
  composer.BindScroll([list = Adapter] { return list && list->IsAwayFromLatest(); },
                      Bind(this, [this] { Adapter->ScrollToBottom(); }));
  composer.BindSticker(Bind(this, [this](const std::string& body, Callback<bool> completed) {
    SendSticker(body, std::move(completed));
  }));
  if (offersTables)
    composer.BindFriendlyMatch([self = Ref(this)] { return self ? self->PrepareInvitation() : nullptr; });
  Listen(composer.Send->onTap, [this] { SendTyped(); });
  Listen(composer.Input->onSubmit, [this](auto&) { SendTyped(); });
  Listen(composer.DropInvitation->onTap, [this] { Composer->Input->SetText(DraftOf(room)); });
  Listen(composer.Input->onChange, [this](const std::string& text) {
    if (!room.empty() && !IsInvitation(text)) DraftOf(room) = text;
  });
  if (Ref<ChatRoomManager> manager = ChatRoomManager::Instance) {
    Listen(manager->OnMessageReceived, [this](auto&) { hasNews = true; });
    Listen(manager->OnJoined, [this] { Update(); });
    Listen(manager->OnLeft, [this] { Update(); });
  }
}

void ChatView::Show(const std::string& roomId) {
  room = roomId;
  shownAt = Clock::UnscaledTime();
  wasOpen = false;
  Composer->Input->SetText(DraftOf(room));
  Update();
}

void ChatView::OnFrame() {
  if (hasNews) Update();
  TellOfNothing();
  // A refused text comes back, and the same room may be open in two views.
  TextField& input = *Composer->Input;
  if (!room.empty() && !IsInvitation(input.Text())) input.SetText(DraftOf(room));
  auto& manager = ChatRoomManager::Instance;
  const char* hint = manager && manager->IsSlowToSend(room) ? "در حال ارسال…" : ChatComposerView::kHint;
  if (input.placeholder != hint) {
    input.placeholder = hint;
    input.node.MarkChanged();
  }
}

bool ChatView::ShowsRoom() const {
  auto& manager = ChatRoomManager::Instance;
  return manager && !room.empty() && manager->IsIn(room);
}

void ChatView::Update() {
  hasNews = false;
  if (room.empty()) return;
  bool isOther = std::exchange(listedRoom, room) != room;
  if (ShowsRoom())
    Adapter->SetMessages(ChatRoomManager::Instance->Messages);
  else if (isOther)
    Adapter->SetMessages({});  // while the same room is joined again, its messages stay
}

void ChatView::TellOfNothing() {
  constexpr double kNoticed = 0.5;
  wasOpen |= ShowsRoom();  // the room is left before the closing animation ends
  bool isEmpty = Adapter->Count() == 0;
  Nothing->SetActive(isEmpty && wasOpen);
  Opening->node.SetActive(isEmpty && !wasOpen && Clock::UnscaledTime() > shownAt + kNoticed);
}

// --- Sending

// `completed` is called even if this view no longer exists.
void ChatView::SendBody(const std::string& body, Callback<bool> completed) {
  if (!ShowsRoom()) return completed(false);
  Adapter->FollowNextSentMessage();
  ChatRoomManager::Instance->SendMessage(body, Bind(drafts, [list = Adapter, completed](bool ok) {
                                           if (!ok && list) list->CancelFollowSentMessage();
                                           completed(ok);
                                         }));
}

void ChatView::SendTyped() {
  constexpr double kPatience = 3;
  TextField& input = *Composer->Input;
  if (Clock::UnscaledTime() < sendingUntil || IsBlank(input.Text())) return;
  if (!profile::ChatPhoneAccess::RequestSendPermission()) return input.Unfocus();
  std::string text = input.Text();
  sendingUntil = Clock::UnscaledTime() + kPatience;
  input.SetText(IsInvitation(text) ? DraftOf(room) : "");
  SendBody(std::string(Trim(text)),
           Bind(drafts, [self = Ref(this), in = room, text, &draft = DraftOf(room)](bool ok) {
             if (self) self->sendingUntil = 0;
             if (ok) return;
             if (!IsInvitation(text))
               FrameRoutines().Start(GiveBack(text, &draft), &drafts.Owner());
             else if (self && self->room == in)
               self->PutText(text);
           }));
}

void ChatView::SendSticker(const std::string& body, Callback<bool> completed) {
  if (!profile::ChatPhoneAccess::RequestSendPermission()) return completed(false);
  SendBody(body, std::move(completed));
}

// --- An invitation to a friendly room, for the room that is shown now

ChatComposerView::Publisher ChatView::PrepareInvitation() {
  if (!ShowsRoom() || !profile::ChatPhoneAccess::RequestSendPermission()) return nullptr;
  return Bind(this, [this, roomId = room](const std::string& code) { Publish(roomId, code); });
}

void ChatView::Publish(const std::string& roomId, const std::string& code) {
  auto notify = [](const std::string& text) {
    if (auto* rooms = Scenes::Find<FriendlyRooms>()) rooms->ShowChatActionNotice(text);
  };
  auto& manager = ChatRoomManager::Instance;
  if (!manager || !manager->IsIn(roomId))
    return notify("میز ساخته شد، اما چت تغییر کرده است؛ دعوت ارسال نشد.");
  SendBody(std::string(ChatMessageUI::kInvite) + code, Bind(this, [this, notify, code](bool ok) {
             if (!ok) notify("میز ساخته شد، اما ارسال دعوت انجام نشد. کد میز: " + IsolateLeftToRight(code));
             // The friendly room has hidden the private chat, so its messages count as unread again.
             auto& manager = ChatRoomManager::Instance;
             if (!node.IsVisible() && manager->IsPrivateChat()) manager->LeaveRoom();
           }));
}

}  // namespace social
