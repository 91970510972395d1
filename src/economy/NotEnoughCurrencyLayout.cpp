#include "economy/NotEnoughCurrencyManager.h"
#include "ui_kit/Goods.h"
#include "ui_kit/Popups.h"

namespace economy {
namespace {

Node& Dialog(Node& screen, const char* name, const char* picture) {
  Node& panel = MakePopup(screen, name, {.crown = picture, .crownSize = 380});
  Closable(panel);
  return panel;
}

}  // namespace

NotEnoughCurrencyManager& NotEnoughCurrencyLayout(Node& screen) {
  auto& manager = screen.AddChild("NotEnoughCurrency").Add<NotEnoughCurrencyManager>();

  Node& pay = Dialog(screen, "PayWithCash", "Pictures/Shop/Coins1");
  manager.coinShortageText = Sized(Title(pay, "", "CoinShortage"), 62, TextWeight::Black);
  manager.coinShortageText->style.persianDigits = true;
  PopupText(pay, "پرداخت با اسکناس است و سکه‌ها همان دم می‌رسند.");
  Space(pay, 6);
  manager.confirmPayWithCashButton =
      PriceButton(pay, "", kCash, "Confirm", {.height = 144, .verb = "پرداخت با"});
  manager.cashCostText = TextOf(*manager.confirmPayWithCashButton);
  manager.cashCostText->style.persianDigits = true;
  manager.payWithCashPanel = pay;

  manager.coins = Picture::Load("Pictures/Shop/Coins3");
  manager.cash = Picture::Load("Pictures/Shop/Cash3");
  Node& store = Dialog(screen, "GoToStore", "Pictures/Shop/Cash3");
  manager.storePicture = store.NeedChild("Crown").NeedChild("Picture").Get<Image>();
  manager.storeTitle = Sized(Title(store, ""), 62, TextWeight::Black);
  manager.storeText = PopupText(store, "");
  Space(store, 6);
  manager.openStoreButton = PriceButton(store, "رفتن به فروشگاه", nullptr, "OpenStore", {.height = 144});
  manager.goToStorePanel = store;
  return manager;
}

}  // namespace economy
