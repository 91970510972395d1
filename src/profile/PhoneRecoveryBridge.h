// Binds the player's account to a phone number, and frees it again.
#pragma once

#include <string>

#include "platform/Json.h"
#include "platform/objects/Component.h"

namespace profile {

// The player sends a message with a code from that phone; this asks every four seconds whether it has come,
// and at once when the player is back from writing it.
class PhoneRecoveryBridge : public Component {
 public:
  static inline Ref<PhoneRecoveryBridge> Instance;
  static constexpr float kUnlinkPatience = 15;
  static bool IsRecoveryActive() { return Instance && Instance->isActive; }

  Event<bool, const std::string&> OnChangeBindStatus;  // bound, and to which number

  Event<const std::string&, const std::string&>
      OnUnsent;  // no program takes the message: its number and text

  void RecoveryAccount();  // begins, or begins anew
  void CancelProcess();
  void UnBindAccount(Callback<bool> completed);

  void OnCreate() override { Instance = *this; }
  void OnFocus(bool focused) override;

 private:
  Routine Poll();
  void GetAccessToken();
  void FindAccountList(const std::string& accessToken);
  void BindAccount(const std::string& accessToken);
  Callback<const JsonObject*> Step(std::function<void(const JsonObject&)> next);

  bool isActive = false;
  int road = 0;  // answers that belong to an earlier one are dropped
  std::string clientToken;
  bool isWaiting = false;   // for the message
  bool inProgress = false;  // a question is on its way
  RoutineHandle polling;
};

}  // namespace profile
