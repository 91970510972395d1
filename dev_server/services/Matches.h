// All matches: who plays in which, and the way from a connection to its match.
#pragma once

#include "dev_server/services/Match.h"

namespace dev_server {

class Matches {
 public:
  explicit Matches(Server& server);

  // The caller begins it, once everybody has been told that it exists. Members without an account are bots.
  std::shared_ptr<Match> Create(Table table, std::vector<MatchMember> members);

  Match* Of(const Account& account);  // the one the account may go on with
  Match* ById(std::string_view id);   // also for some minutes after its end
  // The latest one with this player, over or not: rewards are claimed around its end.
  Match* LastOf(const Account& account);
  void FollowLink(Account& me);  // tells the others when it is broken for long, and when it stands again
  size_t Running() const;
  void BreakOff();  // the server is about to stop; the next one settles what is open

  static constexpr double kRemembered = 300;  // seconds after the end

 private:
  void Forget();
  // No match survives the server's end. One that had come to its own end is booked by its log, and for any
  // other players get back what they paid.
  void SettleOpen();
  Server& server;
  std::map<std::string, std::shared_ptr<Match>> matches;
};

}  // namespace dev_server
