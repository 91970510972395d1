// The tables that players can choose, as the entity "TablesConfig" defines them, and what a match at one
// costs.
#pragma once

#include "dev_server/DataTrees.h"

namespace dev_server {

struct Table {
  std::string matchName, modeName;
  JsonObject definition;
  bool isFriendly = false;

  int64_t Number(const char* key, int64_t fallback) const { return Int(definition, key, fallback); }
  Price Fee() const;
  Price Reward() const;
  JsonObject Config() const;  // {"Name","Teams","TeamMembers","NetworkMode"}
  bool IsForSingles() const;

  JsonObject Declared() const;  // what its members bring into the match, in the form of their clients
};

// None for a match that isn't played here.
std::optional<Table> FindTable(Server& server, const std::string& matchName, const std::string& modeName);

}  // namespace dev_server
