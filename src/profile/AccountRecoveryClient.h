// Finds the accounts that are kept under a phone number.
//
// The player proves the number by sending a message with a code from it; whoever holds one of the accounts'
// login tokens is that player. They are handed out for ten minutes from the beginning.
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

  Event<const std::string&> StatusChanged, Failed;       // with a text for the player
  Event<const std::string&, const std::string&> Unsent;  // no program takes the message: its number and text
  Event<const std::vector<AccountRef>&> AccountsReceived;  // most trophies first; there may be none

  void Begin();
  void Cancel();  // no event follows
  bool IsPending() const { return isPending; }
  bool HasValidSession() const;
  // None after the ten minutes, and for an account that isn't of the last list.
  std::string TryGetLoginToken(const AccountRef& account) const;

  static std::string ExtractCode(std::string_view message);  // the first fifteen digits in a row
  static AccountRef ParseAccount(const Json& row);           // none where the id or the token is missing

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
  std::optional<JsonObject> reply;  // to the last question
  std::vector<AccountRef> accounts;
};

}  // namespace profile
