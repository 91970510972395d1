#include "table/DoviAfkOverlayUI.h"

#include "platform/text/Utf.h"

namespace table {

void DoviAfkOverlayUI::OnCreate() {
  overlayPanel->SetActive(false);
  Listen(returnButton->onTap, [this] { gameSession->RequestReturnFromAfk(); });
  Listen(gameSession->OnLocalPlayerAfkStateChanged, [this](bool isAway) { HandleAfkStateChanged(isAway); });
  Listen(gameSession->OnMatchOver, [this](int) { HandleAfkStateChanged(false); });
}

void DoviAfkOverlayUI::HandleAfkStateChanged(bool isAway) {
  countdown.Stop();
  overlayPanel->SetActive(isAway);
  if (!isAway) return;
  overlayPanel->BringToFront();
  countdown = Run(Count());
}

Routine DoviAfkOverlayUI::Count() {
  countdownText->SetText("");
  if (!gameSession->enableAfkKick) co_return;
  co_await NextFrame();  // the match tells it before it knows the end
  while (double remaining = gameSession->SecondsUntilGiveUp(gameSession->MyPlayerIndex())) {
    countdownText->SetText("تا " + PersianDigits(std::to_string(static_cast<int>(std::ceil(remaining)))) +
                           " ثانیه دیگر از میز خارج خواهید شد");
    co_await RealSeconds(0.25);
  }
  countdownText->SetText("در حال خروج از بازی...");
}

}  // namespace table
