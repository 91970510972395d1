#include "economy/BoosterSlotUI.h"

#include <fmt/format.h>

#include <cmath>

#include "economy/BoosterStatusUI.h"
#include "economy/CurrencyManager.h"
#include "economy/NotEnoughCurrencyManager.h"
#include "economy/ShopUIManager.h"
#include "platform/Log.h"
#include "platform/text/Utf.h"
#include "server_client/core/ManagerCall.h"
#include "server_client/core/News.h"
#include "ui_kit/AutoPanelAnimator.h"
#include "ui_kit/Goods.h"
#include "ui_kit/Sparks.h"

namespace economy {
namespace {

bool TellsOfTooLittleCash(const std::string& error) {
  auto has = [text = LowerAscii(error)](const char* part) { return text.find(part) != std::string::npos; };
  return (has("اسکناس") && has("کافی")) || has("insufficientcash") || has("insufficient cash");
}

}  // namespace

void BoosterSlotUI::Initialize(const ShopConfigSO& config) {
  if (const ProductVisualData* looks = config.GetVisualData(targetProductId)) {
    if (titleText) titleText->SetText(looks->displayName);
    if (productIcon) productIcon->SetPicture(looks->productIcon);
    if (backgroundImage && looks->backgroundSprite) backgroundImage->SetPicture(looks->backgroundSprite);
  }
  RefreshUI();
}

void BoosterSlotUI::OnCreate() {
  Follow(*this, server_client::News::Own | server_client::News::Time, [this] { RefreshUI(); });
}

void BoosterSlotUI::OnEnable() {
  buyButton->SetTap(Bind(this, [this] { OnBuyButtonClicked(); }));
  Say("در حال بارگذاری...");
  isServerDataLoaded = false;
  Run(Load());
}

Routine BoosterSlotUI::Load() {
  while (!isServerDataLoaded) {
    BoosterEconomyManager::FetchBoosterConfig(
        Bind(this, [this](const BoosterEconomyManager::Config& config) { Take(config); }));
    co_await RealSeconds(server_client::kShortPatience);  // an answer may be lost with its connection
  }
}

void BoosterSlotUI::Take(const BoosterEconomyManager::Config& config) {
  if (isServerDataLoaded) return;  // by an answer before this one; perhaps it is being bought by now
  auto found = config.find(targetProductId);
  if (found == config.end() || found->second.size() < 3) return;
  dynamicCashPrice = found->second[0];
  dynamicMultiplier = found->second[1];
  dynamicDuration = found->second[2];
  isServerDataLoaded = true;
  RefreshUI();
}

void BoosterSlotUI::Say(std::string_view text, bool isPrice) {
  buyButtonText->style.size = isPrice ? 36 : 30;  // words take more room
  buyButtonText->SetText(text);
  SetAvailable(*buyButton, isPrice);
  if (priceIcon) priceIcon->SetActive(isPrice);
}

void BoosterSlotUI::RefreshUI() {
  if (!isServerDataLoaded || isBeingBought) return;
  if (rewardText)
    rewardText->SetText(fmt::format("ضریب {}\nمدت {} ساعت", dynamicMultiplier, dynamicDuration));
  if (int hours = BoosterEconomyManager::HoursUntilAgain(targetProductId))
    Say(fmt::format("{} ساعت بعد", hours));
  else
    Say(fmt::format("{}", dynamicCashPrice), true);
}

void BoosterSlotUI::OnBuyButtonClicked() {
  if (!isServerDataLoaded) return;
  auto price = static_cast<int32_t>(std::ceil(dynamicCashPrice));
  auto goToStore = Bind(this, [this] { CloseBoosterPopup(); });
  auto& shortage = NotEnoughCurrencyManager::Instance;
  if (shortage && !CurrencyManager::HasEnoughCash(price))
    return shortage->HandleCashShortage(price, goToStore);

  Say("کمی صبر کنید...");
  isBeingBought = true;
  BoosterEconomyManager::BuyBoosterWithCash(
      targetProductId,
      Bind(this,
           [this] {
             isBeingBought = false;
             RefreshUI();
             auto& status = BoosterStatusUI::Instance;
             if (!status) return;
             status->CheckBoosterTimer();
             Celebrate(*status->boosterActiveTab);
           }),
      Bind(this, [this, price, goToStore](const std::string& error) {
        isBeingBought = false;
        RefreshUI();
        if (!node.IsVisible()) return;  // the player has gone elsewhere
        if (TellsOfTooLittleCash(error) && NotEnoughCurrencyManager::Instance)
          return NotEnoughCurrencyManager::Instance->HandleCashShortage(price, goToStore, true);
        Log::Error("[Booster] Purchase Failed: " + error);
        // A new waiting time means that it was bought and only the answer was lost.
        if (!BoosterEconomyManager::HoursUntilAgain(targetProductId))
          ShopUIManager::TellOfFailure(node, error);
      }));
}

void BoosterSlotUI::CloseBoosterPopup() {
  for (Node* at = &node; at; at = at->Parent())
    if (at->name == "BoosterStatusPanel") return AutoPanelAnimator::ClosePopup(at);
}

}  // namespace economy
