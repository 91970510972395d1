#include "economy/ShopUIManager.h"

#include "economy/BoosterStatusUI.h"
#include "economy/PromoCodePanel.h"
#include "platform/draw/Graphic.h"
#include "platform/motion/Tween.h"
#include "platform/objects/Frame.h"
#include "ui_kit/AutoPanelAnimator.h"
#include "ui_kit/CurrencyVFXManager.h"
#include "ui_kit/InMenu.h"
#include "ui_kit/TabBar.h"

namespace economy {
namespace {

struct Reward {
  std::string_view productId;
  int cash, coins;
};
constexpr Reward kRewards[] = {{"gem1", 60, 0},         {"gem2", 150, 0},        {"gem3", 1200, 0},
                               {"gem4", 60, 0},         {"gem5", 150, 0},        {"gem6", 1200, 0},
                               {"bundle1", 10, 2000},   {"bundle2", 16, 8000},   {"bundle3", 5, 1500},
                               {"booster_gold", 10, 0}, {"booster_silver", 3, 0}};

Reward RewardOf(std::string_view productId) {
  auto found = std::ranges::find(kRewards, productId, &Reward::productId);
  return found == std::end(kRewards) ? Reward{} : *found;
}

// Whether it is on the screen: the menu's pages are all active, side by side.
bool IsSeen(Node& node) {
  Vec2 size = Display::CanvasSize();
  return node.IsVisible() && Rect{0, 0, size.x, size.y}.Contains(MiddleOf(node));
}

// The shop's popups come with an answer, when the player may be touching something else. They grow and shrink
// only a little.
void Open(Node* popup) {
  if (!popup) return;
  AutoPanelAnimator::OpenPopup(popup);
  HoldTouches(Scenes::Root(), 0.4f);
  CancelTweens(*popup);
  popup->SetScale(0.95f);
  Tween(*popup).Scale(1, 0.2f).Ease(Ease::OutQuart);
}

void Close(Node* popup) {
  if (!popup || !popup->IsActive()) return;
  CancelTweens(*popup);
  Tween(*popup).Scale(0.95f, 0.15f).Ease(Ease::InQuart).Then([popup = Ref<Node>(popup)] {
    AutoPanelAnimator::ClosePopup(popup);
  });
}

}  // namespace

void ShopUIManager::OnStart() {
  boosterStatusUI = Scenes::Root().GetInChildren<BoosterStatusUI>();
  Listen(ShopManager::OnProductsLoaded(), [this](auto& products) { OnProductsLoaded(products); });
  Listen(ShopManager::OnPurchaseCompleted(), [this](auto& result) { OnPurchaseCompleted(result); });
  Listen(clearStuckPurchasesButton->onTap, [this] { OnClearStuckPurchasesClicked(); });
  Listen(closeErrorButton->onTap, [this] { CloseErrorPopup(); });
  Listen(closeSuccessButton->onTap, [this] { CloseSuccessPopup(); });
  Listen(leaveLoadingButton->onTap, [this] { loadingOverlay->SetActive(false); });
  for (auto& slot : productSlots)
    slot->Initialize(*shopConfig, Bind(this, [this](const std::string& product) { OnBuyClicked(product); }));
  RefreshShop();
}

void ShopUIManager::OnEnable() {
  if (ShopManager::IsInitialized()) RefreshShop();
}

// All pages of the menu are active at once, so the tab bar tells when the player comes here.
void ShopUIManager::OnFrame() {
  auto& menu = TabBar::Current;
  bool wasInFront = std::exchange(isInFront, menu && menu->CurrentTab() == TabBar::kShop);
  if (isInFront && !wasInFront) {
    RefreshShop();
    list->SetVertical(1);
    promoCode->Clear();
  }
  if (!isInFront || !wanted) return;
  float before = list->Vertical();
  list->Show(*std::exchange(wanted, {}), 130);  // with its heading
  if (wasInFront)                               // the player looks on
    Tween(list->node).Number(before, list->Vertical(), 0.35f, [this](float y) { list->SetVertical(y); });
}

void ShopUIManager::Show(Node* products) { wanted = products; }

void ShopUIManager::RefreshShop() {
  statusText->SetText("");
  ShopManager::LoadProducts(Bind(this, [this](bool isLoaded, const std::string& error) {
    if (!isLoaded) ShowErrorPopup("Failed to load shop:\n" + error);
  }));
}

void ShopUIManager::OnProductsLoaded(const std::vector<ShopManager::ShopProduct>& products) {
  for (auto& product : products)
    for (auto& slot : productSlots)
      if (slot->targetProductId == product.productId) slot->UpdateServerData(product);
}

// --- A purchase

void ShopUIManager::OnBuyClicked(const std::string& productId) {
  awaited = productId;
  loadingOverlay->SetActive(true);
  ShopManager::PurchaseProduct(productId, "", Bind(this, [this](const ShopManager::PurchaseResult& result) {
                                 if (StopWaitingFor(result.productId) && !result.success)
                                   TellOfFailure(node, result);
                               }));
}

// False when the player has left the overlay, and perhaps waits for another purchase now.
bool ShopUIManager::StopWaitingFor(std::string_view productId) {
  if (!loadingOverlay->IsActive() || productId != awaited) return false;
  loadingOverlay->SetActive(false);
  return true;
}

void ShopUIManager::OnPurchaseCompleted(const ShopManager::PurchaseResult& result) {
  if (!result.success) return;
  bool isAwaited = StopWaitingFor(result.productId);
  Close(openPopup);  // it has come
  // Only for a player who is still here; otherwise the home page's booster button shows it.
  if (boosterStatusUI && result.productId.starts_with("booster_") && isAwaited && IsSeen(node))
    boosterStatusUI->OpenPopup();
  Reward reward = RewardOf(result.productId);
  if (!reward.cash && !reward.coins) return RefreshShop();
  Node& from = TokensStart(result.productId);
  for (auto [token, amount] : {std::pair{Token::Cash, reward.cash}, {Token::Coin, reward.coins}})
    if (amount > 0)
      LetFly(from, amount, token, CurrencyVFXManager::AnimStyle::Burst,
             Bind(this, [this] { RefreshShop(); }));
}

// The product's card, or the middle of the screen where it isn't seen.
Node& ShopUIManager::TokensStart(std::string_view productId) const {
  for (auto& slot : productSlots)
    if (slot->targetProductId == productId && IsSeen(slot->node)) return slot->node;
  return Scenes::Root();
}

int ShopUIManager::GetCashRewardAmount(std::string_view productId) { return RewardOf(productId).cash; }
int ShopUIManager::GetCoinRewardAmount(std::string_view productId) { return RewardOf(productId).coins; }

std::string ShopUIManager::GetUserFriendlyError(std::string_view raw) {
  auto has = [&](std::string_view part) { return raw.find(part) != raw.npos; };
  if (raw.empty() || has("Unknown")) return "خطای ناشناخته‌ای رخ داد.";
  if (has("User canceled")) return "عملیات خرید لغو شد.";
  if (has("Billing not supported"))
    return "خرید درون‌برنامه‌ای روی دستگاه شما پشتیبانی نمی‌شود.";
  if (has("timeout"))
    return "ارتباط با سرور زمان‌بر شد. لطفاً اینترنت خود را بررسی کنید.";
  if (has("صبر کنید")) return std::string(raw);
  return "خطا در انجام عملیات:\n" + std::string(raw);
}

void ShopUIManager::OnClearStuckPurchasesClicked() {
  statusText->SetText("در حال بررسی و بازیابی خریدهای معلق...");
  ShopManager::RecoverPendingPurchases(
      Bind(this, [this](const std::optional<ShopManager::Recovery>& recovery) { TellOfRecovery(recovery); }));
}

void ShopUIManager::TellOfRecovery(const std::optional<ShopManager::Recovery>& recovery) {
  statusText->SetText(!recovery ? "فروشگاه پاسخ نداد. کمی بعد دوباره تلاش کنید."
                      : recovery->stillOpen > 0 ? "خریدتان پیدا شد و در حال تأیید است."
                      : recovery->credited > 0 ? "خریدتان به حسابتان رسید."
                                               : "خرید معلقی پیدا نشد.");
}

// --- Popups

void ShopUIManager::TellOfFailure(Node& asker, std::string_view rawError) {
  if (Instance && IsSeen(asker)) Instance->ShowErrorPopup(GetUserFriendlyError(rawError));
}

void ShopUIManager::TellOfFailure(Node& asker, const ShopManager::PurchaseResult& result) {
  if (!result.isOpen) return TellOfFailure(asker, result.errorMessage);
  if (Instance && IsSeen(asker)) Open(Instance->openPopup);
}

void ShopUIManager::ShowErrorPopup(std::string_view message) {
  errorMessageText->SetText(message);
  Open(errorPopup);
}
void ShopUIManager::CloseErrorPopup() { Close(errorPopup); }
void ShopUIManager::ShowSuccessPopup() { Open(successPopup); }
void ShopUIManager::CloseSuccessPopup() { Close(successPopup); }

// --- Companions

void GoToStoreButton::OnStart() {
  Listen(node.Get<Button>()->onTap, [this] { NavigateToStore(); });
}

void OpenShop(Ref<Node> ShopUIManager::*products) {
  InMenu([products] {
    auto& menu = TabBar::Current;
    if (!menu) return;
    for (auto& popup : Scenes::Root().GetAllInChildren<AutoPanelAnimator>(false)) popup->ClosePanel();
    menu->OpenTab(TabBar::kShop);
    if (auto& shop = ShopUIManager::Instance; shop && products) shop->Show((*shop).*products);
  });
}

void StoreInitializer::OnCreate() {
  auto& bridge = node.Add<MyketStoreBridge>();
  bridge.Init();
}

}  // namespace economy
