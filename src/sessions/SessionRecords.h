// Records around a session: its teams, its score, and what a session without a server is made from.
#pragma once

#include <string>
#include <utility>
#include <vector>

#include "platform/Json.h"
#include "server_client/core/MatchRecords.h"

namespace server_client::QuarnServer {
struct AccountInfo;
}

namespace sessions {

class GameSessionBase;

// A member as every list of players shows them.
QuarnServer::AccountInfo AccountInfoOf(const SessionMember& member);

struct SessionTeam {
  int32_t TeamId = 0;
  const sessions::GameSessionBase* GameSessionBase = nullptr;
  FlexData ClientFlexData;

  std::vector<const SessionMember*> Members() const;  // in the session's order
};

// The score that a client reports at the end.
struct FinishInfo {
  std::vector<std::pair<int32_t, float>> teams;  // id and score, in the order in which they were set

  void SetTeamScore(int32_t teamId, float score);
  JsonObject ToJObject() const;
};

struct CustomInitSetup {
  struct Member {
    std::string Nickname;
    bool isOwner = false;       // this device's player
    std::string InputFlexData;  // JSON of what the member declares; may be empty
    MemberType Type = MemberType::Viewer;
    FlexData Avatar;
  };
  struct Team {
    std::vector<Member> Members;
  };

  static constexpr int32_t kRandomSeed = -1;
  int32_t seed = 0;
  float Speed = 1;  // the app's time scale while the session runs
  QuarnServer::NetworkMode Mode{};
  std::vector<Team> Teams;
};

}  // namespace sessions
