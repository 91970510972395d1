// Who takes part in a session, and the server's messages about them.
#include <fmt/format.h>

#include "framework/util/Util.h"
#include "platform/Log.h"
#include "server_client/core/Fields.h"
#include "server_client/services/AccountInfo.h"
#include "sessions/GameSessionBase.h"

namespace sessions {
namespace {

template <class F>
void Hook(const char* name, F&& call) {
  try {
    call();
  } catch (const std::exception& error) {
    Log::Exception(fmt::format("{} failed: {}", name, error.what()));
  }
}

// The lists are texts, within the session's record or beside it.
template <class T>
auto ListIn(const JsonObject& message, const JsonObject& session, std::string_view key) {
  const Json* text = Find(session, key);
  auto list = Util::JsonToListOfOvjects<T>(TextOf(text ? text : Find(message, key), "[]"));
  if (!list) throw BadField(key);
  return *std::move(list);
}

}  // namespace

QuarnServer::AccountInfo AccountInfoOf(const SessionMember& member) {
  QuarnServer::AccountInfo info(member.Resource.is_object() ? member.Resource.get_object() : JsonObject());
  info.AccountId = member.AccountId;
  info.Nickname = member.Nickname;
  info.Avatar = member.Avatar;
  return info;
}

std::vector<const SessionMember*> SessionTeam::Members() const {
  std::vector<const SessionMember*> members;
  for (const SessionMember& member : GameSessionBase->Members)
    if (member.TeamId == TeamId) members.push_back(&member);
  return members;
}

void FinishInfo::SetTeamScore(int32_t teamId, float score) {
  auto team = std::find_if(teams.begin(), teams.end(), [&](auto& entry) { return entry.first == teamId; });
  if (team == teams.end())
    teams.emplace_back(teamId, score);
  else
    team->second = score;
}

JsonObject FinishInfo::ToJObject() const {
  JsonArray scores;
  for (auto [id, score] : teams) scores.push_back(JsonObject{{"TeamId", id}, {"Score", score}});
  return {{"TeamsScore", std::move(scores)}};
}

void GameSessionBase::Giveup() { SendDeteminesticMessage({{"Type", "Giveup"}}); }

void GameSessionBase::FinishGame(const std::optional<FinishInfo>& info) {
  JsonObject message{{"Type", "Finish"}, {"Info", nullptr}};
  if (info) message["Info"] = info->ToJObject();
  SendDeteminesticMessage(message);
}

void GameSessionBase::OnRecievedDeteminesticMessage(const JsonObject& message) {
  std::string type = TextIn(message, "Type");
  if (type == "SessionData") {
    ReadSessionData(message);
  } else if (type == "OnSessionStart") {
    Hook("The session's start", [&] { OnSessionStart(); });
  } else if (type == "EnterMember") {
    _EnterMember(SessionMember(NeedObject(message, "Member")), false);
  } else if (type == "ExitMember") {
    if (SessionMember* member = FindMember(NeedInt(message, "PlayerId"))) {
      member->Left = true;
      Hook("A member's exit", [&] { OnExitMember(*member); });
    }
  } else if (type == "GiveupMember") {
    if (SessionMember* member = FindMember(NeedInt(message, "PlayerId"))) {
      member->Giveup = true;
      Hook("A member's giving up", [&] { OnGiveUpMember(*member); });
    }
  } else if (type == "SyncClientFlexData") {
    SyncClientFlexData(NeedObject(message, "Changes"));
  } else if (type == "FinishedGame") {
    isFinishedGame = true;
    Link->OnFinished();
    std::optional<FinishResult> result;  // none where it can't be read: the match is over all the same
    Hook("Reading the result", [&] { result = FinishResult::Parse(ObjectOrEmpty(message, "FinishResult")); });
    Hook("The session's end", [&] { OnFinishedGame(result); });
  }
}

void GameSessionBase::ReadSessionData(const JsonObject& message) {
  const JsonObject& session = NeedObject(message, "GameSession");
  SetRandomState(NeedInt(message, "Seed"));
  MatchConfig = QuarnServer::MatchConfig::Parse(NeedObject(session, "Config"));
  keyEntityDatas = ListIn<KeyEntityData>(message, session, "KeyEntities");
  valueEntity = ListIn<Entity>(message, session, "DataEntities");
  ClientFlexData = FlexData::Parse(Find(message, "ClientFlexData"));
}

void GameSessionBase::SyncClientFlexData(const JsonObject& changes) {
  if (const Json* tree = Find(changes, "GameSession"); tree && !tree->is_null())
    ClientFlexData = FlexData::Parse(tree);
  auto read = [&](std::string_view list, std::string_view idKey, std::map<int32_t, FlexData>& trees,
                  auto find) {
    const Json* entries = Find(changes, list);
    if (!entries || !entries->is_array()) return;
    for (const Json& entry : entries->get_array()) {
      int32_t id = NeedInt(entry.as_object(), idKey);
      FlexData tree = FlexData::Parse(Find(entry, "ClientFlexData"));
      trees.insert_or_assign(id, tree);
      if (auto* holder = find(id)) holder->ClientFlexData = tree;
    }
  };
  read("Memebers", "PlayerId", memberTrees, [&](int32_t id) { return FindMember(id); });
  read("Teams", "TeamId", teamTrees, [&](int32_t id) { return FindTeam(id); });
}

void GameSessionBase::_EnterMember(SessionMember entering, bool forceOwner) {
  std::string accountId = entering.AccountId;
  SessionMember* member = FindMember(entering.PlayerId);
  if (member)
    member->Left = false;
  else
    member = &Members.emplace_back(std::move(entering));
  if (auto tree = memberTrees.find(member->PlayerId); tree != memberTrees.end())
    member->ClientFlexData = tree->second;

  SessionTeam* team = FindTeam(member->TeamId);
  if (!team) team = &Teams.emplace_back(SessionTeam{member->TeamId, this, {}});
  if (auto tree = teamTrees.find(team->TeamId); tree != teamTrees.end()) team->ClientFlexData = tree->second;

  std::string own = Link->AccountId();
  if (forceOwner || (!own.empty() && own == accountId)) {
    OwnerPlayer = member;
    member->Owner = true;
  }
  Hook("A member's entry", [&] { OnEnterMember(*member); });
}

SessionMember* GameSessionBase::FindMember(int32_t playerId) {
  for (SessionMember& member : Members)
    if (member.PlayerId == playerId) return &member;
  return nullptr;
}

SessionTeam* GameSessionBase::FindTeam(int32_t teamId) {
  for (SessionTeam& team : Teams)
    if (team.TeamId == teamId) return &team;
  return nullptr;
}

}  // namespace sessions
