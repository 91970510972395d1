#include "server_client/services/ClanMessages.h"

#include "server_client/services/Answer.h"
#include "server_client/services/Clan.h"
#include "server_client/services/People.h"

namespace server_client::QuarnServer::Clan {
namespace {

// As listed in the clan, or the nameless one that stands for it, made once.
MemberRef MemberOr(MemberRef& nameless, const std::string& accountId) {
  for (const MemberRef& member : Members())
    if (member->AccountId == accountId) return member;
  if (!nameless) {
    nameless = std::make_shared<MemeberInClan>();
    nameless->AccountId = accountId;
    nameless->Nickname = "NONE";
    nameless->Avatar = FlexData("");
  }
  return nameless;
}

MessageRef FindMessage(const std::vector<MessageRef>& messages, std::string_view id) {
  for (const MessageRef& message : messages)
    if (message->Id == id) return message;
  return nullptr;
}

}  // namespace

float MemeberInClan::GetReource(std::string_view Name, float Alter) const {
  return static_cast<float>(NumberOf(Find(Resource, Name), Alter));
}

MemberRef MemeberInClan::Parse(const JsonObject& jObject) {
  auto member = std::make_shared<MemeberInClan>();
  member->AccountId = TextIn(jObject, "AccountId");
  member->Nickname = TextIn(jObject, "Nickname");
  member->Avatar = FlexData::Parse(Find(jObject, "Avatar"));
  People::Heard(member->AccountId, Person(member->Nickname, member->Avatar));
  member->IsOnline = NeedBool(jObject, "IsOnline");
  member->InGame = NeedBool(jObject, "InGame");
  member->Resource = ObjectOrEmpty(jObject, "Resource");
  member->Access = static_cast<AccessMode>(NeedInt(jObject, "Access"));
  return member;
}

MemberRef MatchRequestInClan::Member::Memeber() const { return MemberOr(alterNative, AccountId); }

MatchRequestInClan::Member MatchRequestInClan::Member::Parse(const JsonObject& jObject) {
  Member member;
  member.AccountId = TextIn(jObject, "AccountId");
  member.MatchInputFlexData = FlexData::Parse(NeedObject(jObject, "MatchInputFlexData"));
  return member;
}

MatchRequestInClan MatchRequestInClan::Parse(const JsonObject& jObject) {
  static constexpr std::array<std::string_view, 5> kNames = {"InMatching", "InGame", "Result", "TimeOut",
                                                             "None"};
  MatchRequestInClan request;
  request.MatchConfig = QuarnServer::MatchConfig::Parse(NeedObject(jObject, "MatchConfig"));
  request.status = MemberNamed<Status>(TextIn(jObject, "Status"), kNames).value_or(Status::None);
  request.SessionId = TextIn(jObject, "SessionId");
  request.Members = ParseReadable<Member>(NeedArray(jObject, "Members"));
  if (const Json* result = Find(jObject, "Result"); result && !result->is_null())
    request.Result = FinishResult::Parse(NeedObjectText(jObject, "Result"));
  return request;
}

MemberRef MessageInClan::FromUser() const { return MemberOr(memeberInClanDefulat, FromAccountId); }

void MessageInClan::Action(std::string_view ActionName, const framework::FlexData& data,
                           Callback<const std::optional<framework::FlexData>&> OnResult) const {
  Request("Clan.ActionMessage", {{"Id", Id}, {"ActionName", ActionName}, {"FlexData", data.ToJObject()}},
          Bind(waiting, [OnResult](const ResponseClass& response) {
            const Json* data = Find(response.result, "Data");
            const Json* result = data ? Find(*data, "Result") : nullptr;
            std::optional<framework::FlexData> tree;
            if (result && result->is_object()) tree = framework::FlexData::Parse(result);
            Hand(OnResult, tree);
          }));
}

void MessageInClan::Report(std::string_view Reason, Callback<bool> OnSubmit) const {
  Request("Report.Clan.Message", {{"Id", Id}, {"Reason", Reason}}, AnyAnswer(OnSubmit));
}

void MessageInClan::Remove(Callback<bool> OnSubmit) const {
  Request("Clan.RemoveMessage", {{"Id", Id}}, AnyAnswer(OnSubmit));
}

void MessageInClan::TakeOver(MessageInClan&& changed) {
  SysMessageType = changed.SysMessageType;
  FromAccountId = std::move(changed.FromAccountId);
  Nickname = std::move(changed.Nickname);
  Type = std::move(changed.Type);
  Message = std::move(changed.Message);
  FlexData = changed.FlexData;
  Seen = changed.Seen;
  DateTime = changed.DateTime;
  MatchRequest = std::move(changed.MatchRequest);
  memeberInClanDefulat = nullptr;
}

MessageRef MessageInClan::Parse(const JsonObject& jObject) {
  static constexpr std::array<std::string_view, 4> kNames = {"Chat", "MatchRequest", "SharedMessage",
                                                             "Event"};
  auto message = std::make_shared<MessageInClan>();
  message->SysMessageType = MemberNamed<Clan::SysMessageType>(TextIn(jObject, "SysMessageType"), kNames)
                                .value_or(SysMessageType::Chat);
  message->Id = TextIn(jObject, "Id");
  message->Nickname = TextIn(jObject, "Nickname");
  message->FromAccountId = TextIn(jObject, "FromUser");
  message->Type = TextIn(jObject, "Type");
  message->Message = TextIn(jObject, "Message");
  message->FlexData = framework::FlexData::Parse(NeedObjectText(jObject, "FlexData"));
  message->Seen = NeedBool(jObject, "Seen");
  message->DateTime = NeedDate(jObject, "DateTime");
  if (message->SysMessageType == SysMessageType::MatchRequest)
    message->MatchRequest = MatchRequestInClan::Parse(NeedObjectText(jObject, "MetaData"));
  return message;
}

void GetMessage(std::string_view messageId, Callback<const MessageRef&> OnResult) {
  MessageRef known = FindMessage(Messages(), messageId);
  if (!known) known = FindMessage(CachedMessages(), messageId);
  if (known) return OnResult(known);
  Request("Clan.GetMessage", {{"messageId", messageId}},
          Bind(waiting, [id = std::string(messageId), OnResult](const ResponseClass& response) {
            // It may have been fetched twice.
            MessageRef message = FindMessage(CachedMessages(), id);
            const Json* data = Find(response.result, "Data");
            if (!message && response.Success && data && !data->is_null()) {
              message = MessageInClan::Parse(NeedObject(response.result, "Data"));
              CachedMessages().push_back(message);
            }
            Hand(OnResult, message);
          }));
}

}  // namespace server_client::QuarnServer::Clan
