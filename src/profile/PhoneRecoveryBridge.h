// Binds the player's account to a phone number, and unbinds it.
#pragma once

#include <string>

#include "platform/Json.h"
#include "platform/objects/Component.h"

namespace profile {

// The player sends an SMS with a code from that phone. Until the server has received it, this asks every 4
// seconds, and at once when the player returns to the app.
class PhoneRecoveryBridge : public Component {
 public:
  static inline Ref<PhoneRecoveryBridge> Instance;
  static constexpr float kUnlinkPatience = 15;
  static bool IsRecoveryActive() { return Instance && Instance->isActive; }

  Event<bool, const std::string&> OnChangeBindStatus;  // whether bound, and the number

  Event<const std::string&, const std::string&> OnUnsent;  // no SMS app: show the player its number and text
  Event<const std::string&> OnLog;  // how far it is, without tokens, numbers and messages

  bool isLoginRecovery = false;  // goes over to the number's best account instead of binding the present one

  void RecoveryAccount();  // starts binding, or starts again
  void CancelProcess();
  void UnBindAccount(Callback<bool> completed = {});
  // Called when the SMS is about to be written, when the account is bound or changed, and when the server is
  // asked for the SMS.
  void Init(Callback<> onStartTask, Callback<> onEndTask, Callback<> onFetching);

  static std::string PhoneNumber();  // the account's verified number, as the server's settings have it
  static bool HaveVerifyPhoneNumber() { return !PhoneNumber().empty(); }

  void OnCreate() override { Instance = *this; }
  void OnFocus(bool focused) override;

 private:
  void Stop();
  Routine Poll();
  void GetAccessToken();
  void FindAccountList(const std::string& accessToken);
  void BindAccount(const std::string& accessToken);
  Callback<const JsonObject*> Step(const char* failure, std::function<void(const JsonObject&)> next);

  bool isActive = false;
  int road = 0;  // grows with each start and cancel: answers of earlier ones are dropped
  std::string clientToken;
  bool isWaiting = false;   // for the SMS
  bool inProgress = false;  // a request is on its way
  RoutineHandle polling;
  Callback<> startTask, endTask, fetching;
};

}  // namespace profile
