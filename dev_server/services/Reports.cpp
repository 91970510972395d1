// What players report about each other. Kept in the world's file for whoever wants to read it.
#include <fmt/format.h>

#include "dev_server/services/Services.h"

namespace dev_server {

const Service service([](Server& server) {
  for (std::string name : {"Report.Account", "Report.AccountReport", "Report.Clan", "Report.ClanReport",
                           "Report.Clan.Message", "Report.ChatRoom.Message", "Report.GameSessionReport"})
    server.OnRequest(name, [&server, name](Account& me, const JsonObject& input) -> JsonObject {
      Log::Info(fmt::format("[Reports] {} from {}.", name, me.id));
      JsonObject report{{"From", me.id}, {"Name", name}, {"At", server.Utc().Iso()}, {"Input", input}};
      if (WriteJson(input).size() < 4096) server.world.reports.push_back(std::move(report));
      if (server.world.reports.size() > 500) server.world.reports.erase(server.world.reports.begin());
      return {{"Success", true}};
    });
});

}  // namespace dev_server
