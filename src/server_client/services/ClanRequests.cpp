#include "server_client/services/ClanRequests.h"

#include "server_client/services/Answer.h"
#include "server_client/services/People.h"

namespace server_client::QuarnServer {
namespace {

// A tree that travels as text and must be one.
FlexData NeedTree(const JsonObject& object, std::string_view key) {
  return FlexData::Parse(NeedObjectText(object, key));
}

template <class Status>
Status StatusIn(const JsonObject& object) {
  return static_cast<Status>(NeedInt(object, "Status"));
}

}  // namespace

namespace Clan {

template <class S>
StatusResult<S> StatusResult<S>::Parse(const JsonObject& jObject) {
  return {StatusIn<S>(jObject)};
}
template struct StatusResult<JoinStatus>;
template struct StatusResult<LeftStatus>;
template struct StatusResult<RemoveStatus>;
template struct StatusResult<ChangeSettingStatus>;
template struct StatusResult<ChangeAccessStatus>;
template struct StatusResult<AddOrRemoveBlockListStatus>;

CreateClassResult CreateClassResult::Parse(const JsonObject& jObject) {
  CreateClassResult result{StatusIn<Status>(jObject)};
  if (result.status == Status::CreatedSuccessful) result.ClanId = TextIn(jObject, "ClanId");
  return result;
}

SearchResult::Row SearchResult::Row::Parse(const JsonObject& jObject) {
  Row row;
  row.ClanId = TextIn(jObject, "ClanId");
  row.ClanName = TextIn(jObject, "ClanName");
  row.UniqueId = TextIn(jObject, "UniqueId");
  row.AvatarFlexData = NeedTree(jObject, "AvatarFlexData");
  row.ProfileFlexData = NeedTree(jObject, "ProfileFlexData");
  row.Members = NeedInt(jObject, "Members");
  row.ClanCapacity = NeedInt(jObject, "UserCapacity");
  row.MinClanResourceValue = NeedInt(jObject, "MinClanResourceValue");
  row.TotalResourceValue = NeedInt(jObject, "TotalResourceValue");
  row.ClanType = static_cast<QuarnServer::ClanType>(NeedInt(jObject, "ClanType"));
  return row;
}

SearchResult SearchResult::Parse(const JsonObject& jObject) {
  SearchResult result{StatusIn<Status>(jObject)};
  if (Find(jObject, "Items")) result.Items = ParseReadable<Row>(NeedArray(jObject, "Items"));
  return result;
}

float DetailsResult::BlockUser::GetResource(std::string_view Name, float Alter) const {
  return static_cast<float>(NumberOf(Find(Resources, Name), Alter));
}

DetailsResult::BlockUser DetailsResult::BlockUser::Parse(const JsonObject& jObject) {
  BlockUser user;
  user.AccountId = TextIn(jObject, "AccountId");
  user.UniqueId = TextIn(jObject, "UniqueId");
  user.IsOnline = NeedBool(jObject, "IsOnline");
  user.InGame = NeedBool(jObject, "InGame");
  user.Nickname = TextIn(jObject, "Nickname");
  user.Resources = ObjectOrEmpty(jObject, "Resources");
  if (const Json* avatar = Find(jObject, "Avatar"); avatar && !avatar->is_null())
    user.Avatar = NeedTree(jObject, "Avatar");
  People::Heard(user.AccountId, Person(user.Nickname, user.Avatar));
  return user;
}

DetailsResult::User DetailsResult::User::Parse(const JsonObject& jObject) {
  User user{BlockUser::Parse(jObject)};
  user.Access = static_cast<AccessMode>(NeedInt(jObject, "Access"));
  user.ClanInfo = ParseFilled<QuarnServer::ClanInfo>(jObject, "ClanInfo");
  return user;
}

DetailsResult DetailsResult::Parse(const JsonObject& jObject) {
  DetailsResult result;
  result.status = StatusIn<Status>(jObject);
  if (result.status != Status::Successful) return result;
  static_cast<Row&>(result) = Row::Parse(jObject);
  result.MinClanResourceValue = NeedNumber(jObject, "MinClanResourceValue");  // rows only have whole ones
  result.TotalResourceValue = NeedNumber(jObject, "TotalResourceValue");
  result.Users = ParseReadable<User>(NeedArray(jObject, "Users"));
  result.BlockUsers = ParseReadable<BlockUser>(NeedArray(jObject, "BlockUsers"));
  return result;
}

void DetailsResult::Report(std::string_view Reason, Callback<bool> OnSubmit) const {
  Request("Report.Clan", {{"ClanId", ClanId}, {"Reason", Reason}}, AnyAnswer(OnSubmit));
}

void CreateClan(std::string_view ClanName, QuarnServer::ClanType ClanType, const FlexData& AvatarFlexData,
                const FlexData& ProfileFlexData, double MinClanResourceValue,
                Callback<const CreateClassResult&> OnResult) {
  Request("Clan.CreateClan",
          {{"Name", ClanName},
           {"ClanType", static_cast<int32_t>(ClanType)},
           {"AvatarFlexData", AvatarFlexData.ToJObject()},
           {"ProfileFlexData", ProfileFlexData.ToJObject()},
           {"MinClanResourceValue", MinClanResourceValue}},
          DataAnswer(OnResult));
}

void Search(std::string_view SearchText, ClanSearchType clanSearchType, double minResource,
            double maxResource, std::string_view Country, std::string_view City, int Page, int PerPage,
            Callback<const SearchResult&> OnResult) {
  Request("Clan.Search",
          {{"SearchText", SearchText},
           {"ClanSearchType", static_cast<int32_t>(clanSearchType)},
           {"MinResource", minResource},
           {"MaxResource", maxResource},
           {"Country", Country},
           {"City", City},
           {"Page", Page},
           {"PerPage", PerPage}},
          DataAnswer(OnResult));
}

void ClanDetails(std::string_view ClanId, Callback<const DetailsResult&> OnResult) {
  Request("Clan.ClanDetails", {{"ClanId", ClanId}}, DataAnswer(OnResult));
}

void JoinToClan(std::string_view ClanId, Callback<const JoinResult&> OnResult) {
  Request("Clan.Join", {{"ClanId", ClanId}}, DataAnswer(OnResult));
}

void LeaveClan(Callback<const LeftResult&> OnResult) { Request("Clan.Leave", {}, DataAnswer(OnResult)); }

void RemoveMemeber(std::string_view AccountId, Callback<const RemoveResult&> OnResult) {
  Request("Clan.RemoveMember", {{"TargetAccountId", AccountId}}, DataAnswer(OnResult));
}

void ChangeSetting(std::string_view Name, const FlexData& avatarFlexData, const FlexData& profileFlexData,
                   QuarnServer::ClanType clanType, int MinClanResourceValue,
                   Callback<const ChangeSettingResult&> OnResult) {
  Request("Clan.ChangeSetting",
          {{"Name", Name},
           {"AvatarFlexData", avatarFlexData.ToJObject()},
           {"ProfileFlexData", profileFlexData.ToJObject()},
           {"ClanType", static_cast<int32_t>(clanType)},
           {"MinClanResourceValue", MinClanResourceValue}},
          DataAnswer(OnResult));
}

void ChangeMemberAccess(std::string_view AccountId, AccessMode accessMode,
                        Callback<const ChangeAccessResult&> OnResult) {
  Request("Clan.ChangeMemberAccess",
          {{"TargetAccountId", AccountId}, {"Access", static_cast<int32_t>(accessMode)}},
          DataAnswer(OnResult));
}

void AddToBlocklist(std::string_view AccountId, Callback<const AddOrRemoveBlockListResult&> OnResult) {
  Request("Clan.AddToBlocklist", {{"TargetAccountId", AccountId}}, DataAnswer(OnResult));
}

void RemoveFromBlocklist(std::string_view AccountId, Callback<const AddOrRemoveBlockListResult&> OnResult) {
  Request("Clan.RemoveFromBlocklist", {{"TargetAccountId", AccountId}}, DataAnswer(OnResult));
}

void MatchMakeRequest(std::string_view MatchName, const FlexData& MatchInputFlexData, std::string_view Type,
                      const FlexData& MessageFlexData, Callback<const MatchResult&> OnResult) {
  Request("Clan.CreateMatchRequest",
          {{"MatchName", MatchName},
           {"MatchInputFlexData", MatchInputFlexData.ToJObject()},
           {"MessageFlexData", MessageFlexData.ToJObject()},
           {"Type", Type}},
          MatchAnswer(OnResult), kEndlessPatience);
}

void MatchMakeRequest(std::string_view MatchName, const FlexData& MatchInputFlexData,
                      Callback<const MatchResult&> OnResult) {
  MatchMakeRequest(MatchName, MatchInputFlexData, "", {}, std::move(OnResult));
}

void AcceptRequestMatch(std::string_view MessageId, const FlexData& MatchInputFlexData,
                        Callback<const MatchResult&> OnResult) {
  Request("Clan.AcceptMatchRequest",
          {{"MessageId", MessageId}, {"MatchInputFlexData", MatchInputFlexData.ToJObject()}},
          MatchAnswer(OnResult), kEndlessPatience);
}

void CancelRequestMatch(Callback<const CancelledMatchResult&> OnResult) {
  Request("Clan.CancelMatchRequest", {}, DataAnswer(OnResult));
}

}  // namespace Clan

ClanResult::UserInClan ClanResult::UserInClan::Parse(const JsonObject& jObject) {
  return {AccountInfo::Parse(NeedObject(jObject, "Account")),
          static_cast<Clan::AccessMode>(NeedInt(jObject, "AccessMode"))};
}

ClanResult ClanResult::Parse(const JsonObject& jObject) {
  ClanResult clan;
  clan.Name = TextIn(jObject, "Name");
  clan.UniqueId = TextIn(jObject, "UniqueId");
  clan.AvatarFlexData = FlexData::Parse(NeedObject(jObject, "AvatarFlexData"));
  clan.ProfileFlexData = FlexData::Parse(NeedObject(jObject, "ProfileFlexData"));
  clan.Users = ParseReadable<UserInClan>(NeedArray(jObject, "Users"));
  return clan;
}

}  // namespace server_client::QuarnServer
