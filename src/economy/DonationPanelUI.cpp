#include "economy/DonationPanelUI.h"

#include <fmt/format.h>

#include "economy/ComingSoonController.h"
#include "economy/CurrencyManager.h"
#include "economy/NotEnoughCurrencyManager.h"
#include "platform/Log.h"
#include "platform/text/TextBlock.h"
#include "server_client/core/News.h"
#include "ui_kit/AutoPanelAnimator.h"
#include "ui_kit/Goods.h"
#include "ui_kit/Say.h"

namespace economy {

void DonationPanelUI::OnCreate() {
  Instance = *this;
  Listen(btnCloseMain->onTap, [this] { CloseAll(); });
  Listen(btnCloseSuccess->onTap, [this] { CloseAll(); });
  Listen(btnDonate->onTap, [this] { OnDonateClicked(); });
  for (size_t i = 0; i < packageButtons.size(); ++i)
    Listen(packageButtons[i]->onTap, [this, i] { SelectPackage(static_cast<int>(i) + 1); });
  // Balance and daily quota may change while the panel is open.
  Follow(*this, News::Own | News::Time, [this] {
    if (mainPanel->IsVisible() && !sending && info.packages[0] != 0) LoadInfo();
  });
}

bool DonationPanelUI::OpenPanel(const std::string& targetAccountId, std::string_view nickname) {
  auto& gate = ComingSoonController::Instance;
  if (targetAccountId.empty() || (gate && !gate->CanAccess(REQUIRED_LEVEL))) return false;
  ++opening;
  currentTargetId = targetAccountId;
  info = {};
  sending = false;
  successPanel->SetActive(false);
  recipientText->SetText("برای " + IsolateName(nickname));
  recipientText->node.SetActive(!nickname.empty());
  balanceText->SetText("...");
  remainingQuotaText->SetText("...");
  SelectPackage(1);
  AutoPanelAnimator::OpenPopup(mainPanel);
  LoadInfo();
  return true;
}

void DonationPanelUI::LoadInfo(std::optional<int32_t> quotaIfGiven) {
  DonationManager::GetDonationInfo(
      Bind(this,
           [this, quotaIfGiven, now = opening](const DonationManager::Info& news) {
             if (now != opening) return;
             if (quotaIfGiven) sending = false;
             if (news.remainingQuota == quotaIfGiven) return ShowResult(news.remainingQuota, true);
             ShowInfo(news);
           }),
      Bind(this, [this, quotaIfGiven, now = opening](const std::string& error) {
        Log::Error("Donation info: " + error);
        if (now != opening || (info.packages[0] != 0 && !quotaIfGiven)) return;
        CloseAll();  // there is nothing to choose from, or it may have been given
        Say(error);
      }));
}

void DonationPanelUI::ShowInfo(const DonationManager::Info& news) {
  info = news;
  balanceText->SetText(Amount(info.currentCoin));
  remainingQuotaText->SetText(Amount(info.remainingQuota));
  for (size_t i = 0; i < packageTexts.size(); ++i) packageTexts[i]->SetText(std::to_string(info.packages[i]));
  SelectPackage(selectedPackageId);
}

void DonationPanelUI::SelectPackage(int packageId) {
  bool isOne = packageId >= 1 && packageId <= static_cast<int>(info.packages.size());
  selectedPackageId = isOne ? packageId : -1;
  for (size_t i = 0; i < darkOverlays.size(); ++i)
    darkOverlays[i]->SetActive(isOne && static_cast<int>(i) + 1 != packageId);
  UpdateButton();
}

void DonationPanelUI::UpdateButton() {
  btnDonate->SetInteractable(!sending && info.packages[0] != 0 && selectedPackageId > 0 &&
                             info.remainingQuota >=
                                 info.packages[static_cast<size_t>(selectedPackageId - 1)]);
}

void DonationPanelUI::OnDonateClicked() {
  if (currentTargetId.empty() || sending || selectedPackageId < 1) return;
  Gift gift{currentTargetId, selectedPackageId, opening};
  int32_t amount = info.packages[static_cast<size_t>(selectedPackageId - 1)];
  if (CurrencyManager::HasEnoughCoin(amount)) return Send(gift);
  if (auto& shortage = NotEnoughCurrencyManager::Instance)
    shortage->HandleCoinShortage(amount, Bind(this, [this, gift](int32_t cash) { PayWithCash(gift, cash); }),
                                 Bind(this, [this] { CloseAll(); }));
}

void DonationPanelUI::PayWithCash(const Gift& gift, int32_t cash) {
  if (sending || gift.opening != opening) return;
  sending = true;
  UpdateButton();
  CurrencyManager::ExchangeCashForCoin(cash,
                                       Bind(this,
                                            [this, gift] {
                                              if (gift.opening != opening) return;
                                              balanceText->SetText(Amount(CurrencyManager::Coin()));
                                              Send(gift);
                                            }),
                                       Bind(this, [this, gift](const std::string& error) {
                                         Log::Error("Exchange Error: " + error);
                                         if (gift.opening != opening) return;
                                         sending = false;
                                         UpdateButton();
                                       }));
}

void DonationPanelUI::Send(const Gift& gift) {
  sending = true;
  UpdateButton();
  DonationManager::SendCoin(
      gift.targetId, gift.packageId,
      Bind(this,
           [this, gift](int32_t, int32_t remainingQuota) {
             if (gift.opening == opening) ShowResult(remainingQuota, true);
           }),
      Bind(this, [this, gift](const std::string& code, const std::string& message, int32_t quota) {
        Log::Error("Donate Error: " + message);
        if (gift.opening != opening) return;
        // Perhaps only the answer was lost: read the balance and the quota again before the next try.
        if (code != DonationManager::RecipientDailyLimitReachedErrorCode)
          return LoadInfo(info.remainingQuota - info.packages[static_cast<size_t>(gift.packageId - 1)]);
        notSuccessfulText->SetText(fmt::format(
            "مقدار انتخاب‌شده بیشتر از سهمیه دریافت امروز این کاربر است.\nاو امروز فقط می‌تواند {} سکه دیگر دریافت کند.",
            Amount(std::max(quota, 0))));
        ShowResult(0, false);
      }));
}

void DonationPanelUI::ShowResult(int32_t remainingQuota, bool success) {
  AutoPanelAnimator::ClosePopup(mainPanel);
  successfulObject->SetActive(success);
  notSuccessfulObject->SetActive(!success);
  if (success) successQuotaText->SetText(Amount(remainingQuota));
  AutoPanelAnimator::OpenPopup(successPanel);
}

void DonationPanelUI::CloseAll() {
  ++opening;  // what was given is given; its answer opens nothing any more
  AutoPanelAnimator::ClosePopup(mainPanel);
  AutoPanelAnimator::ClosePopup(successPanel);
}

}  // namespace economy
