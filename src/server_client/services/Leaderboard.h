// Boards that rank players or clans by one of their numbers.
#pragma once

#include "server_client/core/Entity.h"
#include "server_client/services/AccountInfo.h"
#include "server_client/services/Resource.h"

namespace server_client::QuarnServer::Leaderboard {

struct LeaderboardConfig {
  std::string LeaderboardName;
  std::string ResourceName;  // the number that counts
  Resource::TimeLife TimeLife{};
  int32_t Tops = 0;   // how many rows there are from the top
  int32_t Nears = 0;  // and around this player
  std::vector<KeyEntityData> KeyEntitys;

  static LeaderboardConfig Parse(const JsonObject& jObject);
};

struct Result {
  struct Row {
    int32_t Rank = 0;
    AccountInfo Info;                // on a board of players
    QuarnServer::ClanInfo ClanInfo;  // on a board of clans
    float Score = 0;
    int32_t Delta = 0;

    static Row Parse(const JsonObject& jObject);
  };

  bool Status = false;
  LeaderboardConfig Config;
  std::vector<Row> Tops, Nears, PrevTops;  // the last of the period before
  TimeSpan ResetAfter;
  std::vector<EntityRef> DataEntities;

  std::vector<Row> TopAndNear() const;  // by rank, nobody twice
  EntityRef GetEntity(std::string_view Key) const;

  static Result Parse(const JsonObject& jObject);
};

void Get(std::string_view LeaderboardName, Callback<const Result&> OnResult);

}  // namespace server_client::QuarnServer::Leaderboard
