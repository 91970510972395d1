// What services give to each other, and how each makes itself known.
#pragma once

#include "dev_server/Summaries.h"

namespace dev_server {

class Match;

// A family of requests, made known in the one source file that holds it. Every server has them all.
//
//   const Service service([](Server& server) {
//     server.OnCall("Manager>Wheel>Spin", [&](Account& me, const JsonArray& arguments) -> Json {
//       if (!server.Get<DataTrees>().Pay(me, {100, 0})) return Refused("موجودی کافی نیست.");
//       ...
//       return Done();
//     });
//   });
struct Service {
  using Add = void (*)(Server& server);
  explicit Service(Add add) { All().push_back(add); }
  static std::vector<Add>& All();
};

void AddLogin(Server& server);

// Only the first change is free, wherever the player makes it.
bool IsNewNameFree(const Account& account);
// Both leave the old one when the new one won't do or was not paid for, and tell those who see the player.
void SetNickname(Server& server, Account& account, std::string_view nickname);
// Of what a player sends, only the portrait is taken: level, cups and the pass are the account's.
void SetAvatar(Server& server, Account& account, const std::string& avatar);
// Adds to a number that clients count by themselves. Of the server's own ones they get the true value back.
void EarnResource(Server& server, Account& account, const std::string& name, double amount);

// "Accepted", "Requested", "RequestPending" or "NotRelate": what the other player is to me.
const char* RelationName(const Account& me, const Account& other);

// How the player's messages look: "golden" for owners of the pass, "normal" for all others.
const char* StyleOf(const Account& account);
// What this player writes in chats reaches nobody. The device is told so in a moment, and then keeps it.
bool IsShadowed(Server& server, Account& account);

// "booster_gold": multiplies what the account's matches bring, for its hours.
void GrantBooster(Server& server, Account& account, const std::string& boosterId);
void GrantGoldenPass(Server& server, Account& account);
// Won hands count towards the levels of the golden path.
void CountWonHands(Server& server, Account& account, int64_t hands);
// Won cups count on the boards of the day, the week and the month.
void CountCups(Server& server, Account& account, int64_t cups);
// What a match has brought each of its players, whether their apps ask for it or not.
void BookMatch(Server& server, Match& match);
// For a won match, if there is room for another one.
void GiveChest(Account& account);
// Its id and time are the server's.
void SendLetter(Server& server, Account& to, Letter letter);

}  // namespace dev_server
