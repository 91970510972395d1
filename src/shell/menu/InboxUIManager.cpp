#include "shell/menu/InboxUIManager.h"

#include <fmt/format.h>

#include "platform/motion/Tween.h"
#include "server_client/core/ManagerCall.h"
#include "server_client/core/News.h"
#include "server_client/core/QuarnServer.h"

namespace shell {

void InboxMessageItem::Setup(const InboxManager::InboxMessage& message) {
  auto& sender = message.fromAccount.Nickname;
  titleText->SetText(sender.empty() ? message.subject
                                    : fmt::format("\u2068{}\u2069: {}", sender, message.subject));
  bodyText->SetText(message.body);
  timeText->SetText(GetTimeAgo(message.dateTime));
}

std::string InboxMessageItem::GetTimeAgo(DateTime messageDate) {
  if (messageDate.ticks == 0) return "";  // nobody knows
  int64_t minutes = std::max<int64_t>(
      0, static_cast<int64_t>((QuarnServer::ServerTime_utc() - messageDate).Seconds()) / 60);
  if (minutes < 60) return fmt::format("{} دقیقه پیش", minutes);
  if (minutes < 24 * 60) return fmt::format("{} ساعت پیش", minutes / 60);
  return fmt::format("{} روز پیش", minutes / (24 * 60));
}

void InboxUIManager::OnStart() {
  Listen(envelopeButton->onTap, [this] { OpenInboxPanel(); });
  Listen(retryButton->onTap, [this] { Load(); });
  Listen(InboxManager::OnUnreadCountUpdated(), [this](int count) { UpdateRedDot(count); });
  Listen(InboxManager::OnMessagesLoaded(), [this](auto& messages) { PopulateList(messages); });
  InboxManager::CountUnread();
  Follow(*this, News::Letters, [this] {
    if (panel->IsVisible()) Load();
  });
}

void InboxUIManager::OpenInboxPanel() {
  AutoPanelAnimator::OpenPopup(panel);
  Load();
}

// What was seen before stays until there is something newer.
void InboxUIManager::Load() {
  CancelTweens(*lostState);
  lostState->SetActive(false);
  waiting->SetActive(contentContainer->ChildCount() == 0 && !emptyStateText->IsActive());
  if (waiting->IsActive())
    Tween(*lostState).Delay(server_client::kShortPatience).Then([this] {
      waiting->SetActive(false);
      lostState->SetActive(true);
    });
  InboxManager::LoadMessages(1, 20);
}

void InboxUIManager::UpdateRedDot(int unreadCount) {
  redDotObj->SetActive(unreadCount > 0);
  if (unreadCount <= 0) return;
  unreadCountText->SetText(unreadCount < 100 ? std::to_string(unreadCount) : "+99");
  CancelTweens(*redDotObj);
  redDotObj->SetScale(1);
  Tween(*redDotObj).Scale(1.2f, 0.15f).ThereAndBack(1);
}

void InboxUIManager::PopulateList(const std::vector<InboxManager::InboxMessage>& messages) {
  CancelTweens(*lostState);
  lostState->SetActive(false);
  waiting->SetActive(false);
  contentContainer->DestroyChildren();
  emptyStateText->SetActive(messages.empty());
  for (auto& message : messages) {
    InboxMessageItem& item = row(*contentContainer);
    item.Setup(message);
    item.node.SetActive(true);
  }
  if (panel->IsVisible()) InboxManager::MarkAsRead();  // it may have been closed before they came
}

}  // namespace shell
