#include "dev_server/services/Upkeep.h"

#include "dev_server/Summaries.h"
#include "dev_server/services/Periods.h"

namespace dev_server {
namespace {

constexpr double kDay = 86400;

// Days begin at midnight, weeks on Saturday, months on the first; all of them UTC.
DateTime NextReset(int timeLife, DateTime now) {
  DateTime::Fields today = now.Split();
  if (timeLife == 1)
    return today.month == 12 ? DateTime::Of(today.year + 1, 1, 1)
                             : DateTime::Of(today.year, today.month + 1, 1);
  int days = timeLife == 2 ? 7 - (today.weekday + 1) % 7 : 1;
  return DateTime::Of(today.year, today.month, today.day) + TimeSpan::FromSeconds(days * kDay);
}

}  // namespace

Upkeep::Upkeep(Server& server) : server(server) {
  server.OnContent([](Account& me, JsonObject& content) {
    JsonArray details;
    for (auto& [name, resource] : me.resources) {
      JsonObject detail{{"Name", name}, {"Value", Number(resource.value)}, {"TimeLife", resource.timeLife}};
      if (resource.timeLife != 0) {
        detail["ResetAtDatetime"] = resource.resetAt.Iso();
        detail["ResetFrom"] = Number(resource.resetFrom);
        detail["ResetTo"] = Number(resource.resetTo);
      }
      details.push_back(std::move(detail));
    }
    content["Resources.Detail"] = std::move(details);
  });

  server.OnRequest("Timer.Set", [this](Account& me, const JsonObject& input) -> JsonObject {
    std::pair timer{me.id, Text(input, "Id")};
    timers.erase(timer);
    auto time = TimeSpan::Parse(Text(input, "Time"));
    if (!time || timer.second.size() > 50 || !me.kept.Take(this->server.Now())) return {};
    int start = timers[timer] = ++timerStarts;
    this->server.After(time->Seconds(), [this, timer, start] {
      auto found = timers.find(timer);
      if (found == timers.end() || found->second != start) return;  // it was started again
      timers.erase(found);
      this->server.Tell(timer.first,
                        {{"type", "Timer.OnFinished"}, {"data", JsonObject{{"id", timer.second}}}});
    });
    return {};
  });

  server.Get<Periods>().OnEnd([this](Account& me) { ResetNumbers(me); });
}

bool Upkeep::Renew(Resource& number, DateTime now) {
  if (number.timeLife == 0 || number.resetAt > now) return false;
  DateTime ended = std::exchange(number.resetAt, NextReset(number.timeLife, now));
  if (ended.ticks == 0) return true;  // its first one
  double last = std::exchange(number.value, number.resetTo);
  // Where more than one has ended, nothing was added in the last.
  number.resetFrom = NextReset(number.timeLife, ended) > now ? last : number.resetTo;
  return true;
}

void Upkeep::ResetNumbers(Account& account) {
  for (auto& [name, resource] : account.resources) {
    bool isNew = resource.resetAt.ticks == 0;
    if (!Renew(resource, server.Utc())) continue;
    server.world.Edit(account);
    if (isNew) continue;
    server.Tell(account.id, {{"type", "Resource.Reset"},
                             {"Data", JsonObject{{"Name", name},
                                                 {"ResetTo", Number(resource.resetTo)},
                                                 {"ResetFrom", Number(resource.resetFrom)},
                                                 {"ResetAtDatetime", resource.resetAt.Iso()}}}});
  }
}

void Upkeep::StartMaintenance(double seconds) {
  inMaintenance = true;
  maintenanceEnd = server.Utc() + TimeSpan::FromSeconds(seconds);
  JsonObject data = Maintenance();
  data.stable_erase("InMaintenance");
  for (auto& connection : server.Connections())
    if (connection->online) connection->Send({{"type", "Maintenance.Start"}, {"data", data}});
}

void Upkeep::StopMaintenance() {
  if (!std::exchange(inMaintenance, false)) return;
  for (auto& connection : server.Connections())
    if (connection->online) connection->Send({{"type", "Maintenance.Stop"}});
}

JsonObject Upkeep::Maintenance() const {
  if (!inMaintenance) return {};
  JsonObject text{{"Fa", "سرور در حال به‌روزرسانی است."},
                  {"En", "The server is being updated."}};
  return {{"InMaintenance", true}, {"Desc", WriteJson(text)}, {"EndDateTime", maintenanceEnd.Iso()}};
}

}  // namespace dev_server
