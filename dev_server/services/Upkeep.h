// Maintenance, players' timers, and numbers that start anew each day, week or month.
#pragma once

#include "dev_server/Server.h"

namespace dev_server {

class Upkeep {
 public:
  explicit Upkeep(Server& server);

  // Announced to everybody online; logins are refused until it stops.
  void StartMaintenance(double seconds);
  void StopMaintenance();
  JsonObject Maintenance() const;  // as the login answers it; empty while there is none

  // Begins the number's present period. False where it has begun already.
  static bool Renew(Resource& number, DateTime now);

 private:
  void ResetNumbers(Account& account);
  Server& server;
  DateTime maintenanceEnd;
  bool inMaintenance = false;
  std::map<std::pair<std::string, std::string>, int> timers;  // by account and id: which start counts
  int timerStarts = 0;
};

}  // namespace dev_server
