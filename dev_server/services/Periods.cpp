#include "dev_server/services/Periods.h"

#include "dev_server/services/Services.h"
#include "platform/time/PersianCalendar.h"

namespace dev_server {
namespace {

constexpr int64_t kDay = 86'400 * TimeSpan::kTicksPerSecond;

std::string Grouped(int64_t number) {
  std::string digits = std::to_string(number);
  for (auto at = std::ssize(digits) - 3; at > 0; at -= 3) digits.insert(static_cast<size_t>(at), "٬");
  return PersianDigits(digits);
}

}  // namespace

Periods::Periods(Server& server) : server(server) {
  server.OnContent([this](Account& me, JsonObject&) { CatchUp(me); });
  LookAtTheClock();
}

void Periods::Forward(double seconds) {
  server.SetClock(server.Utc() + TimeSpan::FromSeconds(seconds));
  LookAtTheClock();
}

void Periods::LookAtTheClock() {
  for (auto& connection : server.Connections()) {
    if (connection->account) CatchUp(server.world.Edit(*connection->account));
    // Apps only know how much time has passed since the login.
    if (connection->online)
      connection->Send({{"type", "ServerTime"}, {"ServerTime_utc", server.Utc().Iso()}});
  }
  server.After((NextMidnight(server.Utc()) - server.Utc()).Seconds(), [this, look = ++looks] {
    if (look == looks) LookAtTheClock();
  });
}

void Periods::CatchUp(Account& me) {
  for (auto& handler : ends) handler(me);
}

int64_t Periods::Now(Span span) const {
  DateTime local = server.Utc() + kBoardsAhead;
  int64_t day = local.ticks / kDay;
  if (span == Span::Day) return day;
  if (span == Span::Week) return (day + 2) / 7;  // the year 1 began on a Monday
  PersianDate date = PersianDate::Of(local);
  return date.year * 12 + date.month - 1;
}

DateTime Periods::EndOf(Span span, int64_t period) {
  int64_t next = period + 1;
  DateTime local = span == Span::Day ? DateTime{next * kDay}
                   : span == Span::Week
                       ? DateTime{(next * 7 - 2) * kDay}
                       : PersianDate{static_cast<int>(next / 12), static_cast<int>(next % 12) + 1, 1}.Begin();
  return local - kBoardsAhead;
}

void Periods::Send(Account& me, const std::string& what, Price price, Letter letter) {
  server.Get<DataTrees>().Earn(me, price, what);  // whatever request is being handled
  letter.fromId = "SERVER";
  SendLetter(server, me, std::move(letter));
}

std::string InWords(Price price) {
  std::string coins = Grouped(price.coin) + " سکه", cash = Grouped(price.cash) + " اسکناس";
  return !price.cash ? coins : !price.coin ? cash : coins + " و " + cash;
}

}  // namespace dev_server
