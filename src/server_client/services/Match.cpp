#include "server_client/services/Match.h"

#include "server_client/core/Client.h"
#include "server_client/services/Answer.h"

namespace server_client::QuarnServer {

MatchResult MatchResult::Parse(const JsonObject& jObject) {
  MatchResult result;
  if (TextIn(jObject, "Status") != "Success") {
    result.Error = TextIn(jObject, "error");
    return result;
  }
  const JsonObject& session = NeedObject(jObject, "GameSession");
  result.Status = Status::Success;
  result.Id = TextIn(session, "Id");
  result.Config = MatchConfig::Parse(NeedObject(session, "Config"));
  result.Members = ParseList<SessionMember>(NeedArray(session, "Members"));
  SetCurrentMatch(result.Id, result.Config);
  return result;
}

Callback<const ResponseClass&> MatchAnswer(Callback<const MatchResult&> OnResult) {
  return Bind(waiting, [OnResult](const ResponseClass& response) {
    Hand(OnResult, MatchResult::Parse(response.result));
  });
}

CancelledMatchResult CancelledMatchResult::Parse(const JsonObject& jObject) {
  return {NeedBool(jObject, "Success"), TextIn(jObject, "Error")};
}

namespace Match {

MatchItem::Member MatchItem::Member::Parse(const JsonObject& jObject) {
  Member member;
  member.Info = AccountInfo::Parse(NeedObject(jObject, "Info"));
  member.InputFlexData = FlexData::Parse(NeedObject(jObject, "InputFlexData"));
  member.ClientFlexData = FlexData::Parse(NeedObject(jObject, "ClientFlexData"));
  member.Type = static_cast<MemberType>(NeedInt(jObject, "Type"));
  return member;
}

MatchItem MatchItem::Parse(const JsonObject& jObject) {
  MatchItem item;
  item.Id = TextIn(jObject, "Id");
  item.MatchName = TextIn(jObject, "MatchName");
  item.ClientFlexData = FlexData::Parse(NeedObject(jObject, "ClientFlexData"));
  item.Live = NeedBool(jObject, "Live");
  item.DateTime = NeedDate(jObject, "DateTime");
  item.Members = ParseReadable<Member>(NeedArray(jObject, "Members"));
  return item;
}

GameHistoryResult GameHistoryResult::Parse(const JsonObject& jObject) {
  GameHistoryResult result;
  result.Success = NeedBool(jObject, "Success");
  result.Items = ParseReadable<MatchItem>(NeedArray(jObject, "Items"));
  result.Total = NeedInt(jObject, "Total");
  return result;
}

void Make(std::string_view MatchName, const std::optional<FlexData>& InputFlexData,
          Callback<const MatchResult&> onResult, Callback<const LobbyRef&> OnActiveLobby) {
  GetCurrentSessionMatch() = {};
  ExpectLobby(std::move(OnActiveLobby));
  JsonObject input{{"MatchName", MatchName}};
  if (InputFlexData) input["flexData"] = InputFlexData->ToJObject();
  Request("Match.Make", std::move(input), MatchAnswer(std::move(onResult)), kEndlessPatience);
}

void Cancel(Callback<const CancelledMatchResult&> onResult) {
  Request("Match.Cancel", {}, DataAnswer(std::move(onResult)));
}

void History(std::string_view MatchName, Callback<const GameHistoryResult&> onResult, int page, int perPage) {
  Request("Match.History", {{"MatchName", MatchName}, {"Page", page}, {"PerPage", perPage}},
          DataAnswer(std::move(onResult)));
}

}  // namespace Match
}  // namespace server_client::QuarnServer
