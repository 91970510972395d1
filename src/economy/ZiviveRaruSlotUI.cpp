#include "economy/ZiviveRaruSlotUI.h"

#include "economy/ZiviveRaruManager.h"
#include "ui_kit/CurrencyVFXManager.h"

namespace economy {

void ZiviveRaruSlotUI::OnCreate() {
  Listen(freeRewardButton->onTap, [this] { Claim(false); });
  Listen(premiumRewardButton->onTap, [this] {
    if (ZiviveRaruManager::IsPremium())
      Claim(true);
    else
      openPassPurchase();
  });
}

void ZiviveRaruSlotUI::Setup(int itsLevel, int currentLevel, bool hasGoldenPass, bool freeClaimed,
                             bool premiumClaimed, const ZiviveRaruRewardData& visualData) {
  level = itsLevel;
  data = visualData;
  bool reached = level <= currentLevel;
  levelNumberText->SetText(std::to_string(level));
  highlightLine->SetActive(level == currentLevel);
  normalLine->SetActive(level != currentLevel);
  darkOverlay->SetActive(!reached);
  freeRewardImage->SetPicture(data.freeRewardIcon);
  freeRewardAmountText->SetText(data.freeRewardText);
  premiumRewardImage->SetPicture(data.premiumRewardIcon);
  premiumRewardAmountText->SetText(data.premiumRewardText);
  freeCheckmark->SetActive(freeClaimed);
  premiumCheckmark->SetActive(premiumClaimed);
  premiumLockIcon->SetActive(!hasGoldenPass);
  freeLight->SetActive(reached && !freeClaimed);
  premiumLight->SetActive(hasGoldenPass && reached && !premiumClaimed);
  freeRewardButton->SetInteractable(reached && !freeClaimed);
  premiumRewardButton->SetInteractable(!hasGoldenPass || (reached && !premiumClaimed));
}

void ZiviveRaruSlotUI::Claim(bool premium) {
  if (ZiviveRaruManager::IsBusy()) return;
  Ref<Button> button = premium ? premiumRewardButton : freeRewardButton;
  Ref<Node> light = premium ? premiumLight : freeLight;
  auto offer = [button, light](bool isOn) {
    button->SetInteractable(isOn);
    light->SetActive(isOn);
  };
  offer(false);
  auto celebrate = Bind(this, [this, premium, button] {
    bool isCurrency = premium ? data.premiumIsCurrency : data.freeIsCurrency;
    auto type = premium ? data.premiumCurrencyType : data.freeCurrencyType;
    if (isCurrency)
      LetFly(button->node, premium ? data.premiumAmount : data.freeAmount,
             type == CurrencyType::Coin ? Token::Coin : Token::Cash);
  });
  ZiviveRaruManager::ClaimReward(level, premium, celebrate, Bind(this, [this, premium, offer] {
                                   // The server may have given it all the same, or begun a new season.
                                   offer(ZiviveRaruManager::CanBeClaimed(level, premium));
                                 }));
}

}  // namespace economy
