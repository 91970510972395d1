#include "clans/QuarnClanGateway.h"

#include "clans/ClanAccessClient.h"
#include "platform/time/Clock.h"
#include "profile/ProfileManager.h"
#include "server_client/core/Fields.h"
#include "server_client/services/ClanRequests.h"

namespace clans {

using namespace QuarnServer;

namespace {

constexpr const char* kOffline = "اتصال به سرور برقرار نیست.";
constexpr const char* kInvalid = "پاسخ سرور نامعتبر است یا درخواست پذیرفته نشد.";

// --- Answers. A missing field gives the fallback; one of another type throws a BadField.

template <class T>
T Field(const JsonObject& object, const char* key, std::optional<T> (*read)(const Json*), T fallback) {
  const Json* value = Find(object, key);
  if (!value || value->is_null()) return fallback;
  if (auto result = read(value)) return *result;
  throw BadField(key);
}
int32_t IntField(const JsonObject& object, const char* key, int64_t fallback = 0) {
  return static_cast<int32_t>(Field(object, key, TryInt, fallback));
}
double NumberField(const JsonObject& object, const char* key) { return Field(object, key, TryNumber, 0.0); }

// An object, or a text that holds one.
JsonObject TreeField(const JsonObject& object, const char* key) {
  const Json* value = Find(object, key);
  if (value && value->is_object()) return value->get_object();
  if (!value || !value->is_string() || value->get_string().empty()) return {};
  auto json = ParseJson(value->get_string());
  if (!json) throw BadField(key);
  return json->is_object() ? json->get_object() : JsonObject();
}

JsonObject Part(const JsonObject& object, const char* key) {
  const Json* part = Find(object, key);
  return part && part->is_object() ? part->get_object() : JsonObject();
}

struct SummaryRow {
  static ClanSummary Parse(const JsonObject& clan) {
    std::string id = TextIn(clan, "ClanId");
    if (id.empty()) throw BadField("ClanId");
    return {.Id = id,
            .Name = TextOf(Find(clan, "ClanName"), TextIn(clan, "Name")),
            .Tag = TextIn(clan, "UniqueId"),
            .Description = TextIn(TreeField(clan, "ProfileFlexData"), "Description"),
            .Visibility = static_cast<ClanVisibility>(IntField(clan, "ClanType")),
            .MemberCount = IntField(clan, "Members"),
            .Capacity = IntField(clan, "UserCapacity"),
            .EmblemIndex = IntField(TreeField(clan, "AvatarFlexData"), "DoviEmblemIndex"),
            .MinimumScore = NumberField(clan, "MinClanResourceValue"),
            .TotalScore = NumberField(clan, "TotalResourceValue")};
  }
};

double MemberTrophies(const JsonObject& user, const JsonObject& avatar) {
  JsonObject profile = TreeField(user, "ProfileFlexData");
  for (const JsonObject& place : {Part(avatar, "Stats"), TreeField(user, "Resource"),
                                  Part(profile, "Progress"), Part(profile, "Stats")})
    if (Find(place, "Trophy")) return NumberField(place, "Trophy");
  return 0;
}

struct MemberRow {
  static ClanMember Parse(const JsonObject& user) {
    JsonObject avatar = TreeField(user, "Avatar");
    return {.Id = TextIn(user, "AccountId"),
            .Name = TextIn(user, "Nickname"),
            .Avatar = WriteJson(avatar),
            .Role = static_cast<ClanRole>(IntField(user, "Access", static_cast<int>(ClanRole::Member))),
            .Online = BoolOf(Find(user, "IsOnline")),
            .InGame = BoolOf(Find(user, "InGame")),
            .Trophy = MemberTrophies(user, avatar)};
  }
};

void Check(const JsonObject& answer) {
  if (NeedInt(answer, "Status") != 0) throw BadField("Status");
}

// Rows that can't be read are left out.
template <class Row>
auto ReadRows(const JsonObject& answer, const char* key) {
  const Json* array = Find(answer, key);
  return ParseReadable<Row>(array && array->is_array() ? array->get_array() : JsonArray());
}

std::vector<ClanSummary> ReadClans(const JsonObject& answer) {
  Check(answer);
  return ReadRows<SummaryRow>(answer, "Items");
}

ClanSnapshot ReadDetails(const JsonObject& answer) {
  Check(answer);
  ClanSnapshot details{.Clan = SummaryRow::Parse(answer),
                       .Members = ReadRows<MemberRow>(answer, "Users"),
                       .Blocked = ReadRows<MemberRow>(answer, "BlockUsers")};
  details.Clan->MemberCount = static_cast<int32_t>(
      std::ranges::count_if(details.Members, ClanPermissions::CanChat, &ClanMember::Role));
  return details;
}

template <class Read>
auto ReadAnswer(const ClanResult<JsonObject>& answer, Read read) {
  using Result = ClanResult<decltype(read(answer.Value))>;
  if (!answer.Success) return Result::Fail(answer.Error);
  try {
    return Result::Ok(read(answer.Value));
  } catch (const std::exception&) {
    return Result::Fail(kInvalid);
  }
}

ClanResult<JsonObject> DataOf(const JsonObject& result) {
  const Json* error = Find(result, "Error");
  const Json* status = Find(result, "Status");
  if ((error && error->is_string() && !error->get_string().empty()) || (status && TryInt(status) != 0))
    return ClanResult<JsonObject>::Fail(kInvalid);
  const Json* data = Find(result, "Data");
  return ClanResult<JsonObject>::Ok(data && data->is_object() ? data->get_object() : result);
}

const char* StatusError(ClanOperation operation, int64_t status) {
  if (operation == ClanOperation::Join) switch (static_cast<Clan::JoinStatus>(status)) {
      case Clan::JoinStatus::NotAllow: return "اجازهٔ ورود یا درخواست عضویت در این اتحاد را ندارید.";
      case Clan::JoinStatus::AlreadyInClan: return "قبلاً عضو یک اتحاد هستید.";
      case Clan::JoinStatus::ClanIsFull: return "ظرفیت اتحاد تکمیل است.";
      case Clan::JoinStatus::ClanIsClosed: return "اتحاد بسته است.";
      case Clan::JoinStatus::NotFoundClan: return "اتحاد پیدا نشد.";
      default: break;
    }
  return "سرور درخواست را نپذیرفت؛ سطح دسترسی و شرایط اتحاد را بررسی کنید.";
}

// --- Commands

struct NamedRequest {
  const char* name = nullptr;
  JsonObject input;
};

JsonObject SettingsOf(const ClanCommand& command) {
  JsonObject avatar = Clan::Exist() ? Clan::AvatarFlexData().ToJObject() : JsonObject();
  if (command.EmblemIndex) avatar["DoviEmblemIndex"] = *command.EmblemIndex;
  JsonObject profile = Clan::Exist() ? Clan::ProfileFlexData().ToJObject() : JsonObject();
  profile["Description"] = command.Description;
  return {{"Name", command.Name},
          {"ClanType", static_cast<int32_t>(command.Visibility)},
          {"AvatarFlexData", std::move(avatar)},
          {"ProfileFlexData", std::move(profile)},
          {"MinClanResourceValue", command.MinimumScore}};
}

NamedRequest RequestOf(const ClanCommand& command) {
  const std::string& target = command.TargetId;
  switch (command.Operation) {
    case ClanOperation::Join: return {"Clan.Join", {{"ClanId", target}}};
    case ClanOperation::Leave: return {"Clan.Leave", {}};
    case ClanOperation::Settings: return {"Clan.ChangeSetting", SettingsOf(command)};
    case ClanOperation::ChangeRole:
      return {"Clan.ChangeMemberAccess",
              {{"TargetAccountId", target}, {"Access", static_cast<int32_t>(command.Role)}}};
    case ClanOperation::Kick:
      // Rejects a request. With "Access" the server refuses if the player has become a member meanwhile.
      if (command.Role == ClanRole::Pending)
        return {"Clan.RemoveMember",
                {{"TargetAccountId", target}, {"Access", static_cast<int32_t>(ClanRole::Pending)}}};
      return {"Clan.RemoveMember", {{"TargetAccountId", target}}};
    case ClanOperation::Block: return {"Clan.AddToBlocklist", {{"TargetAccountId", target}}};
    case ClanOperation::Unblock: return {"Clan.RemoveFromBlocklist", {{"TargetAccountId", target}}};
    case ClanOperation::DeleteMessage: return {"Clan.RemoveMessage", {{"Id", target}}};
    case ClanOperation::ReportMessage:
      return {"Report.Clan.Message", {{"Id", target}, {"Reason", command.Reason}}};
    case ClanOperation::ReportClan: return {"Report.Clan", {{"ClanId", target}, {"Reason", command.Reason}}};
    case ClanOperation::Create: break;
  }
  return {};
}

}  // namespace

QuarnClanGateway::QuarnClanGateway() {
  auto changed = [this](auto&...) { StateChanged(); };
  auto refresh = [this] { Refresh(); };
  OnLoginToServer().Add(Bind(this, refresh));
  OnDisconnect().Add(Bind(this, [this](DisconnectReason) { StateChanged(); }));
  Clan::OnSetClan().Add(Bind(this, refresh));
  Clan::OnUnsetClan().Add(Bind(this, refresh));
  Clan::OnChangeClanInfo().Add(Bind(this, changed));
  Clan::OnChangeBanTime().Add(Bind(this, changed));
  // A pushed change is newer than the fetched profile.
  Clan::OnUpdateUser().Add(
      Bind(this, [this](const Clan::MemberRef& member) { players.erase(member->AccountId); }));
  for (auto* members : {&Clan::OnAddUser(), &Clan::OnRemovedUser(), &Clan::OnUpdateUser()})
    members->Add(Bind(this, changed));
  Clan::OnAddMessage().Add(Bind(this, [this](const MessageRef& message) {
    RebindMessages();
    MessageAdded(MapMessage(*message));
  }));
  Clan::OnEditMessage().Add(
      Bind(this, [this](const MessageRef& message) { MessageEdited(MapMessage(*message)); }));
  Clan::OnIsTyping().Add(
      Bind(this, [this](const std::string& id, const std::string& name) { Typing(id, name); }));
  RebindMessages();
}

void QuarnClanGateway::Refresh() {
  RebindMessages();
  StateChanged();
}

// --- Requests

Task<ClanResult<JsonObject>> QuarnClanGateway::Request(std::string method, JsonObject input,
                                                       Cancellation stop) {
  using Result = ClanResult<JsonObject>;
  if (!Online()) co_return Result::Fail(kOffline);
  if (method.starts_with("Clan.")) {
    auto prepared = co_await Prepare(stop);
    if (!prepared.Success) co_return prepared;
  }
  co_await stop.Check();
  Completion<Result> answer(stop);
  QuarnServer::Request(method, input, Bind(this, [answer](const ResponseClass& response) {
                         answer.Set(response.Success ? DataOf(response.result) : Result::Fail(kInvalid));
                       }));
  co_return co_await answer;
}

Task<ClanResult<JsonObject>> QuarnClanGateway::Prepare(Cancellation stop) {
  using Result = ClanResult<JsonObject>;
  co_await stop.Check();
  EntityRef access = EntityManager::GetEntity("ClanAccess", "Manager");
  if (!access) co_return Result::Fail("سرویس اتحاد آماده نیست؛ Manager > ClanAccess را در سرور نصب کنید.");
  Completion<RPCCallBack> reply(stop);
  access->RPC("Prepare", Bind(this, [reply](const RPCCallBack& result) { reply.Set(result); }));
  RPCCallBack result = co_await reply;
  if (!result.Success) co_return Result::Fail(ClanAccessClient::ErrorText(""));
  auto json = ParseJson(result.Value);
  if (!json || !json->is_object()) co_return Result::Fail("پاسخ سرویس اتحاد نامعتبر است.");
  if (TextOf(Find(*json, "Status")) != "Success")
    co_return Result::Fail(ClanAccessClient::ErrorText(TextOf(Find(*json, "Code"))));
  co_return Result::Ok({});
}

Task<ClanResult<std::vector<ClanSummary>>> QuarnClanGateway::Search(std::string text, int page,
                                                                    Cancellation stop) {
  JsonObject input{{"SearchText", text}, {"ClanSearchType", static_cast<int32_t>(ClanSearchType::All)},
                   {"MinResource", -1},  {"MaxResource", -1},
                   {"Country", ""},      {"City", ""},
                   {"Page", page},       {"PerPage", 20}};
  co_return ReadAnswer(co_await Request("Clan.Search", input, stop), ReadClans);
}

Task<ClanResult<bool>> QuarnClanGateway::Execute(ClanCommand command, Cancellation stop) {
  using Result = ClanResult<bool>;
  if (command.Operation == ClanOperation::Create) co_return co_await ClanAccessClient::Create(command, stop);
  NamedRequest request = RequestOf(command);
  if (!request.name) co_return Result::Fail("عملیات نامعتبر است.");
  auto answer = co_await Request(request.name, request.input, stop);
  auto status = ReadAnswer(answer, [](const JsonObject& data) { return IntField(data, "Status"); });
  if (!status.Success) co_return Result::Fail(status.Error);
  co_return status.Value == 0 ? Result::Ok(true) : Result::Fail(StatusError(command.Operation, status.Value));
}

// --- Details. Trophies and looks come from each member's profile; if one doesn't answer in time, those in
// the clan's answer stay.

Task<ClanResult<ClanSnapshot>> QuarnClanGateway::Details(std::string clanId, Cancellation stop) {
  auto answer = co_await Request("Clan.ClanDetails", {{"ClanId", clanId}}, stop);
  auto details = ReadAnswer(answer, ReadDetails);
  if (!details.Success) co_return details;
  ClanSnapshot& clan = details.Value;
  std::vector<std::string> ids;
  for (auto* people : {&clan.Members, &clan.Blocked})
    for (const ClanMember& person : *people)
      if (!person.Id.empty() && person.Role != ClanRole::Exited) ids.push_back(person.Id);
  co_await ReadPlayers(ids, stop);

  for (auto* people : {&clan.Members, &clan.Blocked})
    for (ClanMember& person : *people) AddProfile(person);
  clan.Clan->TotalScore = 0;
  for (const ClanMember& member : clan.Members)
    if (ClanPermissions::CanChat(member.Role)) clan.Clan->TotalScore += member.Trophy;
  co_return details;
}

void QuarnClanGateway::AddProfile(ClanMember& person) const {
  auto known = players.find(person.Id);
  if (known == players.end()) return;
  if (!known->second.appearance.empty()) person.Avatar = known->second.appearance;
  person.Trophy = known->second.trophy.value_or(person.Trophy);
}

bool QuarnClanGateway::Player::IsFresh() const { return trophy && Clock::RealTime() - readAt < 30; }

Task<> QuarnClanGateway::ReadPlayers(std::vector<std::string> ids, Cancellation stop) {
  constexpr double kPatience = 7, kPatienceEach = 3;
  constexpr size_t kAtOnce = 4;
  Cancellation all = stop.Linked(kPatience);
  for (size_t i = 0; i < ids.size() && !all.IsCancelled(); i += kAtOnce) {
    std::vector<Task<>> group;
    for (size_t k = i; k < std::min(i + kAtOnce, ids.size()); ++k)
      group.push_back(ReadPlayer(ids[k], all.Linked(kPatienceEach)));
    co_await WaitForAll(group);
  }
  co_await stop.Check();
}

Task<> QuarnClanGateway::ReadPlayer(std::string id, Cancellation stop) {
  if (players[id].IsFresh()) co_return;
  Completion<> read(stop);
  profile::ProfileManager::FetchUserProfileNetwork(
      id, Bind(this, [this, id, read](const FlexData* answer) {
        if (answer) {
          FlexData profile = (*answer)["user"]["profile"];
          std::string text = profile.asString();
          KeepPlayer(id, text.empty() ? profile.ToJObject() : ParseJsonObject(text));
        }
        read.Set();
      }));
  co_await read;
}

Task<std::optional<double>> QuarnClanGateway::ReadTrophy(std::string accountId, Cancellation stop) {
  constexpr double kPatience = 10;
  if (accountId.empty()) co_return std::nullopt;
  co_await ReadPlayer(accountId, stop.Linked(kPatience)).Settled();
  co_await stop.Check();
  const Player& player = players[accountId];
  co_return player.IsFresh() ? player.trophy : std::nullopt;
}

void QuarnClanGateway::KeepPlayer(const std::string& id, const JsonObject& profile) {
  JsonObject progress = Part(profile, "Progress");
  Player& player = players[id];
  player.readAt = Clock::RealTime();
  player.trophy = TryNumber(Find(progress, "Trophy"));
  player.appearance = WriteJson(JsonObject{
      {"Appearance", Part(profile, "Appearance")},
      {"ZiviveRaru", Part(profile, "ZiviveRaru")},
      {"Stats", JsonObject{{"XP", IntOf(Find(progress, "XP"))}, {"Trophy", player.trophy.value_or(0)}}}});
}

// --- The own clan

ClanSnapshot QuarnClanGateway::Capture() {
  ClanSnapshot snapshot;
  if (!Online() || !Clan::Exist() || Clan::ClanId().empty()) return snapshot;
  ClanSummary clan{.Id = Clan::ClanId(),
                   .Name = Clan::Name(),
                   .Tag = Clan::UniqueId(),
                   .Description = Clan::ProfileFlexData()["Description"].asString(),
                   .Visibility = static_cast<ClanVisibility>(Clan::ClanType()),
                   .EmblemIndex = Clan::AvatarFlexData()["DoviEmblemIndex"].asInt(),
                   .MinimumScore = Clan::MinClanResourceValue()};
  for (auto& user : Clan::Members()) {
    JsonObject avatar = user->Avatar.ToJObject();
    ClanMember member{
        .Id = user->AccountId,
        .Name = user->Nickname,
        .Avatar = WriteJson(avatar),
        .Role = static_cast<ClanRole>(user->Access),
        .Online = user->IsOnline,
        .InGame = user->InGame,
        // The server's number, or else the one that the member's app has published.
        .Trophy = NumberOf(Find(user->Resource, "Trophy"), NumberOf(Find(Part(avatar, "Stats"), "Trophy")))};
    AddProfile(member);
    if (ClanPermissions::CanChat(member.Role)) {
      ++clan.MemberCount;
      clan.TotalScore += member.Trophy;
    }
    snapshot.Members.push_back(std::move(member));
  }
  snapshot.Clan = std::move(clan);
  for (auto& message : Clan::Messages()) snapshot.Messages.push_back(MapMessage(*message));
  for (ClanMessage& gift : ReadGoldenPassGifts()) snapshot.Messages.push_back(std::move(gift));
  return snapshot;
}

}  // namespace clans
