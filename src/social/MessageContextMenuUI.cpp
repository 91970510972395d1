#include "social/MessageContextMenuUI.h"

#include "platform/input/Input.h"
#include "platform/input/OnScreenKeyboard.h"
#include "platform/objects/Frame.h"
#include "platform/time/Clock.h"
#include "profile/ProfilePanelUI.h"
#include "profile/ReportReasonPopup.h"
#include "social/ChatEmojiKeyboard.h"
#include "social/ChatRoomManager.h"
#include "ui_kit/AutoPanelAnimator.h"

namespace social {
namespace {

bool IsKeyboardUp() { return OnScreenKeyboard::Height() > 0 || ChatEmojiKeyboard::IsAnyUp(); }

}  // namespace

void MessageContextMenuUI::OnCreate() {
  Instance = *this;
  Listen(closeBackgroundButton->onTap, [this] { CloseMenu(); });
}

void MessageContextMenuUI::OpenMenu(const MessageRef& message, Node& target) {
  if (!message || message->User.AccountId.empty()) return;
  const std::string& name = message->User.Nickname;
  OpenActions(name.empty() ? "کاربر ناشناس" : name,
              {{.Label = kShowProfile,
                .Invoke = Bind(this, [id = message->User.AccountId] { profile::OpenProfile(id); })},
               {.Label = "گزارش تخلف", .Invoke = Bind(this, [message] { ShowReportPopup(message); })}},
              target);
}

void MessageContextMenuUI::OpenActions(std::string_view newTitle, std::vector<ItemAction> newActions,
                                       Node& target) {
  title = newTitle;
  actions = std::move(newActions);
  followTarget = target;
  menuWindow->SetPosition({});
  openRoutine.Stop();
  bool wasUp = IsKeyboardUp();
  ChatEmojiKeyboard::CloseActive();
  Input::Select(nullptr);  // whatever is being written in
  if (wasUp)
    openRoutine = Run(ShowWhenKeyboardHasGone());
  else
    Show();
}

Routine MessageContextMenuUI::ShowWhenKeyboardHasGone() {
  constexpr double kPatience = 0.6;
  for (double end = Clock::UnscaledTime() + kPatience; IsKeyboardUp() && Clock::UnscaledTime() < end;)
    co_await NextFrame();
  co_await RealSeconds(0.05);  // the bubble comes to rest
  Show();
}

void MessageContextMenuUI::Show() {
  usernameTitleText->SetText(title);
  Fill(*viewProfileButton, {kShowProfile});
  Fill(*reportButton, {kReport, "گزارش تخلف"});
  AutoPanelAnimator::OpenPopup(popupPanel);
  PlaceOnTarget();
}

void MessageContextMenuUI::Fill(Button& button, std::initializer_list<std::string_view> labels) {
  ItemAction found{.Enabled = false};
  for (const ItemAction& action : actions)
    if (std::ranges::find(labels, action.Label) != labels.end()) found = action;
  button.SetInteractable(found.Enabled);
  button.SetTap(Bind(this, [this, invoke = found.Invoke] {
    CloseMenu();
    invoke();
  }));
}

void MessageContextMenuUI::OnLateFrame() {
  if (IsOpen()) PlaceOnTarget();
}

void MessageContextMenuUI::PlaceOnTarget() {
  constexpr float kEdge = 20;
  if (!followTarget || !followTarget->IsVisible()) return;
  LayoutNow(*menuWindow);
  Rect room = popupPanel->LocalRect();
  Vec2 middle = popupPanel->WorldToLocal(followTarget->LocalToWorld(followTarget->LocalRect().Center()));
  auto within = [](float place, float from, float to, float half) {
    return from + half <= to - half ? std::clamp(place, from + half, to - half) : (from + to) / 2;
  };
  Vec2 half = menuWindow->RectSize() * 0.5f + Vec2{kEdge, kEdge};
  menuWindow->SetPosition(
      {within(middle.x, room.x, room.Right(), half.x), within(middle.y, room.y, room.Top(), half.y)});
}

void MessageContextMenuUI::StopFollowing(const Node& target) {
  if (followTarget == &target) followTarget = nullptr;
}

void MessageContextMenuUI::CloseMenu() {
  openRoutine.Stop();
  followTarget = nullptr;
  AutoPanelAnimator::ClosePopup(popupPanel);
}

void MessageContextMenuUI::ShowReportPopup(const MessageRef& message) {
  Ref<ChatRoomManager> rooms = ChatRoomManager::Instance;
  if (!message || !rooms) return;
  profile::ReportReasonPopup::Show(
      "گزارش پیام " + IsolateName(message->User.Nickname),
      Bind(*rooms, [rooms, message](const std::string& reason, Callback<bool> done) {
        rooms->ReportMessage(*message, reason, done);
      }));
}

}  // namespace social
