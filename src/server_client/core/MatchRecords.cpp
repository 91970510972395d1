#include "server_client/core/MatchRecords.h"

#include "server_client/core/Fields.h"
#include "server_client/core/QuarnServer.h"

namespace server_client {

QuarnServer::MatchConfig QuarnServer::MatchConfig::Parse(const JsonObject& jObject) {
  MatchConfig config;
  config.Name = TextIn(jObject, "Name");
  config.Teams = NeedInt(jObject, "Teams");
  config.TeamMembers = NeedInt(jObject, "TeamMembers");
  config.NetworkMode = static_cast<QuarnServer::NetworkMode>(NeedInt(jObject, "NetworkMode"));
  return config;
}

SessionMember::SessionMember(const JsonObject& jObject)
    : Nickname(TextIn(jObject, "Nickname")),
      Avatar(FlexData::Parse(Find(jObject, "Avatar"))),
      PlayerId(NeedInt(jObject, "PlayerId")),
      TeamId(NeedInt(jObject, "TeamId")),
      AccountId(TextIn(jObject, "AccountId")),
      Type(static_cast<MemberType>(NeedInt(jObject, "Type"))),
      InputFlexData(FlexData::Parse(Find(jObject, "FlexData"))),
      Left(NeedBool(jObject, "Left")),
      Giveup(NeedBool(jObject, "Giveup")),
      jObject(jObject) {
  Owner = !AccountId.empty() && AccountId == QuarnServer::AccountId();
  if (const Json* resource = Find(jObject, "Resource")) Resource = *resource;
}

float SessionMember::GetReource(std::string_view Name, float Alter) const {
  return static_cast<float>(NumberOf(Find(Resource, Name), Alter));
}

FinishResult::Team FinishResult::Team::Parse(const JsonObject& jObject) {
  Team team;
  team.TeamId = NeedInt(jObject, "TeamId");
  team.Score = static_cast<float>(NeedNumber(jObject, "Score"));
  team.ClientFlexData = FlexData::Parse(Find(jObject, "ClientFlexData"));
  return team;
}

std::optional<FinishResult> FinishResult::Parse(const JsonObject& jObject) {
  if (jObject.empty()) return std::nullopt;
  FinishResult result;
  result.keyEntityDatas = ParseList<KeyEntityData>(NeedArrayText(jObject, "KeyEntities"));
  result.valueEntity = ParseList<Entity>(NeedArrayText(jObject, "DataEntities"));
  result.ClientFlexData = FlexData::Parse(Find(jObject, "ClientFlexData"));
  result.SessionId = TextIn(jObject, "SessionId");
  result.SessionTime = static_cast<float>(NeedNumber(jObject, "SessionTime"));
  result.Teams = ParseList<Team>(NeedArray(jObject, "TeamsInfo"));
  result.Memebers = ParseList<SessionMember>(NeedArray(jObject, "MembersInfo"));
  return result;
}

EntityRef FinishResult::GetEntity(std::string_view Key) const {
  return EntityOfKey(Key, keyEntityDatas, valueEntity);
}

}  // namespace server_client
