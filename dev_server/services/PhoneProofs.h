// Proofs of phone numbers: a device asks for a code, a message with it comes from a phone, and from then on
// the device may bind its account to that number or go over to another one that is kept there.
#pragma once

#include "dev_server/Server.h"

namespace dev_server {

class PhoneProofs {
 public:
  explicit PhoneProofs(Server& server) : server(server) {}

  // A message has come from this number; none has what the last who asked waits for. False when nobody waits
  // for what it says.
  bool Arrive(const std::string& number, const std::string& message);

  double messageTakes = std::numeric_limits<double>::infinity();  // seconds until it arrives by itself

  JsonObject Begin(const std::string& loginToken);  // of the account that is to be bound; it may be none
  JsonObject State(const std::string& clientToken) const;
  JsonObject Accounts(const std::string& accessToken) const;
  JsonObject Bind(const std::string& accessToken);

 private:
  struct Proof {
    std::string clientToken, accessToken, code, accountId;
    std::string number;  // once it is proved
    DateTime begin;
  };
  const Proof* Proved(const std::string& accessToken) const;

  Server& server;
  std::vector<Proof> proofs;
  Allowance guests{100, 5};  // who begin without an account
};

}  // namespace dev_server
