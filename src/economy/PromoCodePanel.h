// The field for promo codes at the end of the shop's page.
#pragma once

#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"
#include "platform/ui/TextField.h"

namespace economy {

class PromoCodePanel : public Component {
 public:
  void OnSubmitClicked();
  void Clear();  // empties the field, unless a code is being checked

  Ref<TextField> codeInputField;
  Ref<Button> submitButton;
  Ref<Label> statusText;
  Ref<Label> invalidGiftCodeText;  // flashes when a code gives nothing

  void OnCreate() override;
  void OnEnable() override;
  void OnDisable() override { HideInvalid(); }

 private:
  void Say(std::string_view text, Color color);
  void OnRedeemed(const std::string& code, int coins, int cash);
  void FlashInvalid(std::string_view why);
  void HideInvalid();
  Routine Flash();

  RoutineHandle flash;
};

}  // namespace economy
