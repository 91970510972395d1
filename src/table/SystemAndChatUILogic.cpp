#include "table/SystemAndChatUILogic.h"

#include "match/TableConfig.h"
#include "platform/objects/Frame.h"
#include "platform/text/Utf.h"
#include "social/QuickChatDatabase.h"
#include "ui_kit/AutoPanelAnimator.h"

namespace table {

void SystemAndChatUILogic::Initialize() {
  parts.question->SetActive(false);
  Listen(session.OnQuickChatReceived,
         [this](int sender, int messageId) { HandleQuickChatReceived(sender, messageId); });
  for (auto& button : parts.openers) Listen(button->onTap, [this] { OnGiveUp(); });
  Listen(parts.cancel->onTap, [this] { AutoPanelAnimator::ClosePopup(parts.question); });
  Listen(parts.confirm->onTap, [this] { OnGiveUpConfirmed(); });
  Listen(session.OnMatchBrokenOff, [this] { HandleMatchBrokenOff(); });
  Listen(ui.brokenOff.leave->onTap, [this] { session.Leave(); });
  // The question may be open when the last trick falls: the result answers it.
  Listen(session.OnMatchOver, [this](int) { AutoPanelAnimator::ClosePopup(parts.question); });
}

void SystemAndChatUILogic::HandleQuickChatReceived(int sender, int messageId) {
  if (session.IsCatchingUp() || sender < 0 || sender >= kSeatCount) return;
  auto speak = [bubble = ui.SeatOf(sender).chatBubble, messageId] { bubble->ShowQuickChat(messageId); };
  if (ui.ToSeatIndex(sender) != 2) return speak();
  constexpr size_t kSticker = 30;  // it is looked at as long as so many letters
  bool isText = social::QuickChatDatabase::PackOf(messageId);
  ui.SayInTurn(isText ? Utf16Length(social::QuickChatDatabase::GetMessageText(messageId)) : kSticker, speak);
}

void SystemAndChatUILogic::HandleMatchBrokenOff() {
  AutoPanelAnimator::ClosePopup(parts.question);
  AutoPanelAnimator::ArrivePopup(ui.brokenOff.panel);
}

void SystemAndChatUILogic::OnGiveUp() {
  if (session.CurrentPhase() == GamePhase::MatchOver) return;
  // As the table shows it: the game itself knows before the shot.
  bool isOut = session.IsZodarMode() && !ui.stickerButton->IsInteractable();
  parts.text->SetText(
      session.IsTutorial() ? "آموزش نیمه‌تمام می‌ماند."
      : isOut ? "شما حذف شده‌اید و با رفتن چیزی از دست نمی‌دهید."
      : session.IsZodarMode()
          ? "این بازی را می‌بازید و دیگران بدون شما ادامه می‌دهند."
          : "این بازی را می‌بازید و ربات به‌جای شما ادامه می‌دهد.");
  AutoPanelAnimator::OpenPopup(parts.question);
}

void SystemAndChatUILogic::OnGiveUpConfirmed() {
  AutoPanelAnimator::ClosePopup(parts.question);
  if (session.CurrentPhase() != GamePhase::MatchOver) session.Leave();
}

}  // namespace table
