// What players report about each other. Kept in the world's file for whoever wants to read it.
#include <fmt/format.h>

#include "dev_server/services/Services.h"

namespace dev_server {
namespace {

constexpr size_t kKept = 500;

// Whoever has reported the most makes room: nobody washes away what others say of them.
std::string OldestOfTheKeenest(const Rows<JsonObject>& reports) {
  std::map<std::string, std::pair<int, std::string>> people;  // how many, and their oldest
  for (auto& [time, report] : reports) {
    auto& [count, oldest] = people[Text(report, "From")];
    if (++count == 1) oldest = time;
  }
  return std::ranges::max_element(people, {}, [](auto& one) { return one.second.first; })->second.second;
}

}  // namespace

const Service service([](Server& server) {
  for (std::string name : {"Report.Account", "Report.AccountReport", "Report.Clan", "Report.ClanReport",
                           "Report.Clan.Message", "Report.ChatRoom.Message", "Report.GameSessionReport"})
    server.OnRequest(name, [&server, name](Account& me, const JsonObject& input) -> JsonObject {
      Log::Info(fmt::format("[Reports] {} from {}.", name, me.id));
      JsonObject report{{"From", me.id}, {"Name", name}, {"At", server.Utc().Iso()}, {"Input", input}};
      auto& reports = server.world.reports;
      if (WriteJson(input).size() < 4096)
        reports[server.Utc().Iso() + " " + server.world.NewId("report")] = std::move(report);
      if (reports.size() > kKept) reports.erase(OldestOfTheKeenest(reports));
      return {{"Success", true}};
    });
});

}  // namespace dev_server
