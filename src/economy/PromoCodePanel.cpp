#include "economy/PromoCodePanel.h"

#include <fmt/format.h>

#include "economy/PromoManager.h"
#include "platform/text/Utf.h"
#include "platform/time/Clock.h"
#include "ui_kit/CurrencyVFXManager.h"
#include "ui_kit/Goods.h"

namespace economy {

void PromoCodePanel::OnCreate() {
  submitButton->SetTap(Bind(this, [this] { OnSubmitClicked(); }));
}

void PromoCodePanel::OnEnable() {
  submitButton->SetInteractable(true);
  Clear();
}

void PromoCodePanel::Clear() {
  if (!submitButton->IsInteractable()) return;
  codeInputField->SetText("");
  statusText->SetText("");
  HideInvalid();
}

// --- The code

void PromoCodePanel::OnSubmitClicked() {
  std::string code(Trim(codeInputField->Text()));
  if (code.empty()) return Say("لطفاً یک کد وارد کنید.", kLoss);
  submitButton->SetInteractable(false);
  HideInvalid();
  Say("در حال بررسی...", Theme::kTextSoft);
  PromoManager::Redeem(code, Bind(this, [this, code](int coins, int cash) { OnRedeemed(code, coins, cash); }),
                       Bind(this, [this](const std::string& error) {
                         submitButton->SetInteractable(true);
                         Say(error, kLoss);
                         FlashInvalid(error);
                       }));
}

void PromoCodePanel::OnRedeemed(const std::string& code, int coins, int cash) {
  submitButton->SetInteractable(true);
  if (coins <= 0 && cash <= 0) return FlashInvalid("این کد هدیه‌ای ندارد.");
  Say(fmt::format("دریافت شد! {} سکه و {} اسکناس.", Amount(coins), Amount(cash)), kGain);
  LetFly(submitButton->node, coins, Token::Coin);
  LetFly(submitButton->node, cash, Token::Cash);
  if (Trim(codeInputField->Text()) != code) return;  // the player writes another
  codeInputField->Unfocus();
  codeInputField->SetText("");
}

void PromoCodePanel::Say(std::string_view text, Color color) {
  statusText->SetText(text);
  statusText->SetTextColor(color);
}

// --- The label that flashes

void PromoCodePanel::HideInvalid() {
  flash.Stop();
  invalidGiftCodeText->node.GetOrAdd<FadeGroup>().SetAlpha(0);
  invalidGiftCodeText->node.SetActive(false);
}

void PromoCodePanel::FlashInvalid(std::string_view why) {
  HideInvalid();
  invalidGiftCodeText->SetText(why);
  invalidGiftCodeText->node.SetActive(true);
  flash = Run(Flash());
}

Routine PromoCodePanel::Flash() {
  struct Phase {
    double seconds;
    float from, to;
  };
  for (auto [seconds, from, to] : {Phase{0.35, 0, 1}, {1.8, 1, 1}, {0.45, 1, 0}}) {
    for (double begun = Clock::UnscaledTime(), t = 0; t < 1; co_await NextFrame()) {
      t = std::min((Clock::UnscaledTime() - begun) / seconds, 1.0);
      invalidGiftCodeText->node.Get<FadeGroup>()->SetAlpha(
          Lerp(from, to, static_cast<float>(t * t * (3 - 2 * t))));
    }
  }
  invalidGiftCodeText->node.SetActive(false);
}

}  // namespace economy
