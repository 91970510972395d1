#include "economy/SpecialOfferUI.h"

#include <fmt/format.h>

#include "economy/ShopUIManager.h"
#include "economy/SpecialOfferManager.h"
#include "platform/Log.h"
#include "platform/objects/Frame.h"
#include "platform/objects/Global.h"
#include "platform/text/Utf.h"
#include "platform/time/Clock.h"
#include "ui_kit/AutoPanelAnimator.h"
#include "ui_kit/CurrencyVFXManager.h"
#include "ui_kit/Goods.h"
#include "ui_kit/PopupTurns.h"

namespace economy {
namespace {

constexpr double kPreloadSeconds = 90, kBetweenLooks = 30;

struct Session {
  bool hasShown = false;  // in this run of the app
};
Global<Session> session;

std::string Window(const SpecialOfferData& offer) {
  return fmt::format("{}:{}", offer.offerId, offer.startTimeUtc.ticks);
}

}  // namespace

void SpecialOfferUI::ResetSession() { session->hasShown = false; }

void SpecialOfferUI::OnStart() {
  offerPanel->SetActive(false);
  buyButton->SetTap(Bind(this, [this] { HandleBuyClicked(); }));
  if (!session->hasShown) Run(KeepUpToDate());
}

void SpecialOfferUI::OnDestroy() { SpecialOfferManager::CancelPendingCampaignPreload(); }

Routine SpecialOfferUI::KeepUpToDate() {
  for (co_await NextFrame();; co_await RealSeconds(kBetweenLooks)) {
    while (isPurchaseInProgress) co_await NextFrame();
    auto isLoaded = std::make_shared<bool>(false);
    SpecialOfferManager::PreloadSpecialOffer(Bind(this, [isLoaded] { *isLoaded = true; }));
    double latest = Clock::RealTime() + kPreloadSeconds;
    while (!*isLoaded && Clock::RealTime() < latest) co_await NextFrame();
    if (!*isLoaded) SpecialOfferManager::CancelPendingCampaignPreload();

    bool canPurchase = SpecialOfferManager::CanPurchase();
    buyButton->SetInteractable(canPurchase && !isPurchaseInProgress);
    if (!*isLoaded) continue;
    if (!canPurchase) {
      ClosePanel();
    } else if (!session->hasShown && Window(*SpecialOfferManager::CachedData()) != shownWindow) {
      Show();
    } else if (IsPanelVisible() && !isPurchaseInProgress) {
      ApplyContent();
    }
  }
}

void SpecialOfferUI::Show() {
  ApplyContent();
  OpenInTurn(*offerPanel, Turn::Last);
  countdown.Stop();
  countdown = Run(CountDown(Window(*SpecialOfferManager::CachedData())));
}

void SpecialOfferUI::ApplyContent() {
  auto& offer = *SpecialOfferManager::CachedData();
  offerImage->SetPicture(SpecialOfferManager::CachedSprite());
  titleText->SetText(panelTitle);
  defaultBuyButtonText = IsBlank(offer.buttonText) ? "خرید" : offer.buttonText;
  buyButtonText->SetText(defaultBuyButtonText);
  ShowRewards(offer.rewardCoins, offer.rewardCash);
  RefreshCountdown(offer.endTimeUtc - SpecialOfferManager::ServerUtcNow());
}

void SpecialOfferUI::ShowRewards(int coins, int cash) {
  for (auto [label, amount] : {std::pair{rewardCoinsText, coins}, {rewardCashText, cash}}) {
    label->SetText(Amount(amount));
    label->node.Parent()->SetActive(amount > 0);
  }
}

void SpecialOfferUI::RefreshCountdown(TimeSpan remaining) {
  constexpr int64_t kMinute = 60 * TimeSpan::kTicksPerSecond;
  int64_t minutes = std::max<int64_t>(0, (remaining.ticks + kMinute - 1) / kMinute);
  countdownText->SetText(
      fmt::format("{:02} روز  {:02} ساعت  {:02} دقیقه", minutes / 1440, minutes % 1440 / 60, minutes % 60));
}

Routine SpecialOfferUI::CountDown(std::string window) {
  while (!IsPanelVisible()) {  // other popups may come first
    if (!SpecialOfferManager::CanPurchase()) co_return ClosePanel();
    co_await NextFrame();
  }
  session->hasShown = true;
  shownWindow = window;
  for (; IsPanelVisible(); co_await RealSeconds(1)) {
    if (!SpecialOfferManager::CanPurchase() && !isPurchaseInProgress) co_return ClosePanel();
    if (auto& offer = SpecialOfferManager::CachedData())
      RefreshCountdown(offer->endTimeUtc - SpecialOfferManager::ServerUtcNow());
  }
}

// --- Buying

void SpecialOfferUI::HandleBuyClicked() {
  if (isPurchaseInProgress || !SpecialOfferManager::CanPurchase()) return;
  std::string offerId = SpecialOfferManager::OfferId();
  isPurchaseInProgress = true;
  buyButton->SetInteractable(false);
  buyButtonText->SetText("در حال اتصال...");
  onBuyClicked();
  ShopManager::PurchaseProduct(SpecialOfferManager::ProductId(), offerId,
                               Bind(this, [this, offerId](const ShopManager::PurchaseResult& result) {
                                 HandlePurchaseCompleted(result, offerId);
                               }));
}

void SpecialOfferUI::HandlePurchaseCompleted(const ShopManager::PurchaseResult& result,
                                             const std::string& offerId) {
  isPurchaseInProgress = false;
  if (result.success) {
    // The shop's page lets the tokens of its own products fly.
    bool isShops = ShopUIManager::GetCoinRewardAmount(result.productId) > 0 ||
                   ShopUIManager::GetCashRewardAmount(result.productId) > 0;
    if (auto& offer = SpecialOfferManager::CachedData(); !isShops && offer && offer->offerId == offerId) {
      LetFly(offerImage->node, offer->rewardCoins, Token::Coin);
      LetFly(offerImage->node, offer->rewardCash, Token::Cash);
    }
    SpecialOfferManager::MarkPurchasedLocally(offerId);
    ClosePanel();
    return;
  }
  buyButton->SetInteractable(SpecialOfferManager::CanPurchase());
  buyButtonText->SetText(defaultBuyButtonText);
  Log::Warning("[SpecialOfferUI] Purchase failed: " + result.errorMessage);
  ShopUIManager::TellOfFailure(*offerPanel, result);
  if (result.isOpen) ClosePanel();
}

void SpecialOfferUI::ClosePanel() { AutoPanelAnimator::ClosePopup(offerPanel); }

}  // namespace economy
