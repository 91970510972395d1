// What time brings to an end for each player.
//
// A service that keeps something for a day, a week, a month or any other time says once what is to be done
// when that has ended. It is asked for each player who is online at every midnight, and for everybody else
// before the next login is answered, however late that is. It compares what the account says with the
// present, so that it may be asked at any time and does everything once:
//
//   periods.OnEnd([this](Account& me) {
//     if (SeasonOf(me) >= season) return;
//     periods.Send(me, "GoldenPath", price, {.subject = "…", .body = "…"});
//     BeginSeason(me);
//   });
#pragma once

#include "dev_server/DataTrees.h"

namespace dev_server {

enum class Span { Day, Week, Month };

class Periods {
 public:
  explicit Periods(Server& server);

  void OnEnd(Server::Change handler) { ends.push_back(std::move(handler)); }
  void CatchUp(Account& me);
  // The date jumps by so many seconds, as after the machine has slept. Matches and whatever else takes some
  // seconds go on where they were.
  void Forward(double seconds);
  // Numbers each day, week or month. Days end at midnight, weeks when Saturday begins, months with the
  // Persian calendar, all of them four and a half hours ahead of UTC.
  int64_t Now(Span span) const;
  static DateTime EndOf(Span span, int64_t period);

  // Pays what was earned and not taken while there was time, and tells it.
  void Send(Account& me, const std::string& what, Price price, Letter letter);

 private:
  // Ends what is over for everybody who is there, and comes again at the next midnight.
  void LookAtTheClock();
  Server& server;
  std::vector<Server::Change> ends;
  int looks = 0;  // only the latest one leads to the next
};

// "۹۳٬۳۰۰ سکه و ۴۴ اسکناس"
std::string InWords(Price price);

}  // namespace dev_server
