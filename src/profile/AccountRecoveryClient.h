// Finds the accounts that are bound to a phone number.
//
// The player proves the number by sending an SMS with a code from that phone. Then the server gives the
// accounts' login tokens, which TryGetLoginToken hands out until ten minutes after Begin.
#pragma once

#include <memory>

#include "platform/Json.h"
#include "platform/net/Http.h"
#include "platform/objects/Component.h"

namespace profile {

class AccountRecoveryClient : public Component {
 public:
  struct Account {
    std::string Id, UniqueId, Name;
    int Trophy = 0, Level = 1;
    std::string LoginToken;
  };
  using AccountRef = std::shared_ptr<const Account>;

  Event<const std::string&> StatusChanged, Failed;         // with a text for the player
  Event<const std::string&, const std::string&> Unsent;    // no SMS app: show the player its number and text
  Event<const std::vector<AccountRef>&> AccountsReceived;  // most trophies first; there may be none

  void Begin();
  void Cancel();  // raises no event
  bool IsPending() const { return isPending; }
  bool HasValidSession() const;
  // Empty after the ten minutes, and for an account that isn't in the last list.
  std::string TryGetLoginToken(const AccountRef& account) const;

  static std::string ExtractCode(std::string_view message);  // the first fifteen digits in a row
  static AccountRef ParseAccount(const Json& row);           // none where the id or the token is missing
  // Leaves the present account and its match; the next login is that of the token.
  static void SwitchTo(const std::string& loginToken);

  void OnDestroy() override { Cancel(); }

 private:
  Routine Recover();
  Routine Ask(std::string endpoint, std::string key, std::string value);
  void Fail(std::string_view message);
  void List(const JsonArray& rows);
  std::string Answered(const char* key) const;

  bool isPending = false;
  std::string accessToken;
  double expiresAt = 0;
  HttpCall activeRequest;
  bool isAnswered = false;
  std::optional<JsonObject> reply;  // to the last request; none when it failed
  std::vector<AccountRef> accounts;
};

}  // namespace profile
