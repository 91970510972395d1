#include "dev_server/services/Services.h"

#include "dev_server/services/Clans.h"
#include "dev_server/services/Entities.h"
#include "dev_server/services/Periods.h"
#include "dev_server/services/Upkeep.h"

namespace dev_server {

std::vector<Service::Add>& Service::All() {
  static std::vector<Add> all;
  return all;
}

// What has ended meanwhile is settled before the content is made, and the login lays the ground that the
// others fill. The lobbies let go of those who leave before the matches hear of it.
void AddServices(Server& server) {
  server.Get<Periods>();
  AddLogin(server);
  server.Get<Upkeep>();
  server.Get<Entities>();
  server.Get<DataTrees>();
  server.Get<Lobbies>();
  server.Get<Matches>();
  server.Get<Clans>();
  for (auto add : Service::All()) add(server);
}

}  // namespace dev_server
