// The records in which the server describes a match, its members and its end.
#pragma once

#include <string>
#include <vector>

#include "framework/data/FlexData.h"
#include "framework/data/Records.h"
#include "framework/util/Bytes.h"
#include "server_client/core/Entity.h"

namespace server_client {

namespace QuarnServer {

enum class NetworkMode : int32_t {
  TurnBase_deterministic = 1,
  Rush_deterministic = 2,
  RealTime_override = 3,
  OpenWorld_override = 4
};

struct MatchConfig {
  std::string Name;  // of the table or match, such as "match_table_1_v2"
  int32_t Teams = 0;
  int32_t TeamMembers = 0;
  QuarnServer::NetworkMode NetworkMode{};

  static MatchConfig Parse(const JsonObject& jObject);
};

}  // namespace QuarnServer

enum class MemberType : int32_t { Viewer = 0, Player = 1, Bot = 2 };

// Someone who takes part in a session.
struct SessionMember : Tracked {
  std::string Nickname;
  FlexData Avatar;
  int32_t PlayerId = 0;  // within the session
  int32_t TeamId = 0;
  std::string AccountId;  // empty for a bot
  MemberType Type = MemberType::Viewer;
  FlexData InputFlexData;   // what the member declared on entry
  FlexData ClientFlexData;  // the member's data in this session
  bool Left = false;
  bool Giveup = false;
  bool Owner = false;  // this device's player
  Json Resource;
  JsonObject jObject;  // as it came

  SessionMember() = default;
  explicit SessionMember(const JsonObject& jObject);
  static SessionMember Parse(const JsonObject& jObject) { return SessionMember(jObject); }

  float GetReource(std::string_view Name, float Alter = 0) const;
};

// A finished match, as the server counted it.
struct FinishResult {
  struct Team {
    int32_t TeamId = 0;
    float Score = 0;
    FlexData ClientFlexData;

    static Team Parse(const JsonObject& jObject);
  };

  std::vector<KeyEntityData> keyEntityDatas;
  std::vector<EntityRef> valueEntity;
  std::string SessionId;
  std::vector<Team> Teams;
  std::vector<SessionMember> Memebers;
  FlexData ClientFlexData;
  float SessionTime = 0;

  // None for "{}".
  static std::optional<FinishResult> Parse(const JsonObject& jObject);
  // The entity that the match keeps under a key.
  EntityRef GetEntity(std::string_view Key) const;
};

}  // namespace server_client
