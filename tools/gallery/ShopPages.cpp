// What is sold: the shop with its prices from the sample content, skins, the special offer, and the question
// for stars.
#include "economy/CoinStorePanel.h"
#include "economy/NotEnoughCurrencyManager.h"
#include "economy/PromoCodePanel.h"
#include "economy/RateManager.h"
#include "economy/ShopUIManager.h"
#include "economy/SkinShopItemUI.h"
#include "economy/SpecialOfferUI.h"
#include "platform/ui/Headless.h"
#include "server_client/core/QuarnServer.h"
#include "tools/gallery/Page.h"
#include "ui_kit/AutoPanelAnimator.h"
#include "ui_kit/CurrencyVFXManager.h"

using namespace platform;
using namespace ui_kit;
using namespace economy;

namespace {

framework::FlexData Client() { return server_client::QuarnServer::ClientFlexData(); }

void Menu(Node& screen) {
  shell::MenuParts parts;
  parts.pages[shell::FooterMenu::kShop] = [](Node& place) { ShopLayout(place); };
  parts.pages[shell::FooterMenu::kCosmetics] = [](Node& place) { SkinShopLayout(place); };
  parts.overlays = {ShopOverlaysLayout, [](Node& scene) { SpecialOfferLayout(scene); },
                    [](Node& scene) { RateLayout(scene); },
                    [](Node& scene) { NotEnoughCurrencyLayout(scene); },
                    [](Node& scene) { CurrencyVFXLayout(scene); }};
  ShowMenu(screen, std::move(parts));
}

void Shop() { Headless::Tap("ShopTab"); }

void ShopAt(float vertical) {
  Shop();
  Headless::Advance(0.8);
  Scenes::Root().Find("ShopList")->Get<ScrollView>()->SetVertical(vertical);
}

void Redeemed() {
  ShopAt(0);
  auto& promo = Its<PromoCodePanel>();
  promo.codeInputField->SetText("NOWRUZ1405");
  promo.statusText->SetText("دریافت شد! 1,000 سکه و 2 اسکناس.");
  promo.statusText->SetTextColor({0, 1, 0});
}

// Without a server every code is given up after a minute and a half.
void Refused() {
  ShopAt(0);
  auto& promo = Its<PromoCodePanel>();
  promo.codeInputField->SetText("NOWRUZ1404");
  promo.OnSubmitClicked();
}

void Fly() {
  Shop();
  Headless::Advance(0.8);
  CurrencyVFXManager::Instance->PlayCurrencyVFX(MiddleOf(*Its<CoinStorePanel>().packageTransforms[2]), 50000,
                                                CurrencyVFXManager::CurrencyType::Coin,
                                                CurrencyVFXManager::AnimStyle::Burst);
}

void Offer(int coins, int cash, const char* button) {
  auto& view = Its<SpecialOfferUI>();
  view.offerImage->SetPicture(Picture::Load("Pictures/Shop/Offer"));
  view.titleText->SetText(view.panelTitle);
  view.RefreshCountdown(TimeSpan::FromSeconds(184000));
  view.ShowRewards(coins, cash);
  view.buyButton->SetInteractable(true);
  view.buyButtonText->SetText(button);
  AutoPanelAnimator::OpenPopup(view.offerPanel);
}

void Skins() {
  Client()["Inventory"]["OwnedSkins"].SetString("[Skin_01][Skin_02]");
  OnAnySkinChanged()();
  Headless::Tap("CosmeticsTab");
}

const AddPages kPages{
    {"Shop", Menu, Shop},
    {"ShopMiddle", Menu, [] { ShopAt(0.52f); }},
    {"ShopEnd", Menu, [] { ShopAt(0); }},
    {"ShopBoosterWaits", Menu,
     [] {
       for (auto booster : {"booster_bronze", "booster_gold"})
         ShopManager::UpdateLocalBoosterHistory(booster);
       ShopAt(0.1f);
     }},
    {"ShopPromoTaken", Menu, Redeemed},
    {"ShopPromoRefused", Menu, Refused, 91},
    {"ShopCoinsFlying", Menu, Fly, 0.72},
    {"ShopCoinsAsked", Menu,
     [] {
       Shop();
       Its<CoinStorePanel>().OnBuyPackageClicked(2);
     }},
    {"ShopLoading", Menu,
     [] {
       Shop();
       Its<ShopUIManager>().loadingOverlay->SetActive(true);
     },
     1.25},
    {"ShopOpen", Menu, [] { AutoPanelAnimator::OpenPopup(Its<ShopUIManager>().openPopup); }},
    {"ShopError", Menu,
     [] {
       Shop();
       Its<ShopUIManager>().ShowErrorPopup(ShopUIManager::GetUserFriendlyError("timeout"));
     }},
    {"ShopSuccess", Menu,
     [] {
       Shop();
       Its<ShopUIManager>().ShowSuccessPopup();
     }},
    {"SpecialOffer", Menu, [] { Offer(12000, 30, "فقط 29 هزار تومان"); }},
    {"SpecialOfferLong", Menu,
     [] {
       Offer(2500000, 12500,
             "فقط تا پایان هفته: 29 هزار تومان به‌جای 79 هزار تومان");
     }},
    {"CardSkins", Menu, Skins},
    {"Rate", Menu,
     [] {
       AutoPanelAnimator::OpenPopup(Its<RateManager>().ratePanel);
       Its<RateManager>().OnStarClicked(4);
     }},
    {"RateThanks", Menu, [] { AutoPanelAnimator::OpenPopup(Its<RateManager>().thankYouPanel); }},
};

}  // namespace
