#include "table/SystemAndChatUILogic.h"

#include "match/TableConfig.h"
#include "platform/objects/Frame.h"
#include "ui_kit/AutoPanelAnimator.h"

namespace table {

void SystemAndChatUILogic::Initialize() {
  ui.giveUpConfirmPanel->SetActive(false);
  Listen(session.OnQuickChatReceived,
         [this](int sender, int messageId) { HandleQuickChatReceived(sender, messageId); });
  for (auto& button : {ui.btnGiveUp, ui.btnGiveUpInSettings})
    if (button) Listen(button->onTap, [this] { OnGiveUp(); });
  Listen(ui.btnCancelGiveUp->onTap, [this] { AutoPanelAnimator::ClosePopup(ui.giveUpConfirmPanel); });
  Listen(ui.btnConfirmGiveUp->onTap, [this] { OnGiveUpConfirmed(); });
  // The question may be open when the last trick falls: the result answers it.
  Listen(session.OnMatchOver, [this](int) { AutoPanelAnimator::ClosePopup(ui.giveUpConfirmPanel); });
}

void SystemAndChatUILogic::HandleQuickChatReceived(int sender, int messageId) {
  if (session.IsCatchingUp() || sender < 0 || sender >= kSeatCount) return;
  ui.SeatOf(sender).chatBubble->ShowQuickChat(messageId);
}

void SystemAndChatUILogic::OnGiveUp() {
  if (session.CurrentPhase() == GamePhase::MatchOver) return;
  ui.giveUpText->SetText(
      session.IsTutorial() ? "آموزش نیمه‌تمام می‌ماند."
      : session.IsZodarMode()
          ? "این بازی را می‌بازید و دیگران بدون شما ادامه می‌دهند."
          : "این بازی را می‌بازید و یارتان تنها می‌ماند.");
  AutoPanelAnimator::OpenPopup(ui.giveUpConfirmPanel);
}

void SystemAndChatUILogic::OnGiveUpConfirmed() {
  AutoPanelAnimator::ClosePopup(ui.giveUpConfirmPanel);
  if (session.CurrentPhase() == GamePhase::MatchOver) return;
  if (IsFriendlyMatch())
    session.Link->Call("FriendlyMatch", "ClearActiveRoomCode", {}, {});
  else
    session.RequestMatchReward(CurrentTable->CurrentMode, false, 0);
  session.Giveup();
  Scenes::Load(ui.mainMenuSceneName);
}

}  // namespace table
