#include "server_client/services/Clan.h"

#include <map>

#include "platform/time/Routine.h"
#include "server_client/services/Answer.h"
#include "server_client/services/People.h"
#include "server_client/services/Services.h"

namespace server_client::QuarnServer::Clan {
namespace {

struct State {
  bool exist = false;
  std::string name, clanId, uniqueId;
  QuarnServer::ClanType type{};
  DateTime banTime, createDateTime;
  double minResourceValue = 0, totalResourceValue = 0;
  FlexData avatar, profile, client;
  FlexData clientChanges;  // of this player, and not sent yet
  bool clientSyncing = false;
  std::vector<MemberRef> members;
  std::vector<MessageRef> messages, cachedMessages;

  Event<> onSetClan, onUnsetClan, onChangeClanInfo, onChangeBanTime;
  Event<const MemberRef&> onAddUser, onUpdateUser, onRemovedUser;
  Event<const MessageRef&> onAddMessage, onEditMessage;
  Event<const std::string&, const std::string&> onIsTyping;
};
Global<State> state;

void SendRawClanPacket(std::string_view Type, JsonObject Data) {
  Send(JsonObject{{"type", "Clan"}, {"Data", JsonObject{{"Type", Type}, {"Data", std::move(Data)}}}}, true,
       false);
}

// Whatever changes within a frame goes out as one. Changes of the server start this too,
// and leave nothing to send.
Routine SyncingClientFlexData() {
  state->clientSyncing = true;
  co_await EndOfFrame();
  state->clientSyncing = false;
  JsonObject diff = state->clientChanges.ToJObject();
  if (diff.empty()) co_return;
  state->clientChanges.Clear();
  SendRawClanPacket("FlexData.Update", {{"DomainName", "Client"}, {"Diff", std::move(diff)}});
}

void SetInfo(const JsonObject& data) {
  state->name = TextIn(data, "Name");
  state->clanId = TextIn(data, "ClanId");
  state->uniqueId = TextIn(data, "UniqueId");
  state->type = static_cast<QuarnServer::ClanType>(NeedInt(data, "ClanType"));
  state->avatar = FlexData::Parse(NeedObjectText(data, "AvatarFlexData"));
  state->profile = FlexData::Parse(NeedObjectText(data, "ProfileFlexData"));
  state->totalResourceValue = NeedNumber(data, "TotalResourceValue");
  state->minResourceValue = NeedNumber(data, "MinClanResourceValue");
  state->banTime = NeedDate(data, "BanTime");
  state->createDateTime = NeedDate(data, "CreateDateTime");
}

void LeaveAll() {
  state->messages.clear();
  state->members.clear();
  state->cachedMessages.clear();
  state->client = FlexData();
  state->clientChanges = FlexData();
  state->clientSyncing = false;
  state->exist = false;
}

void SetClan(const JsonObject& data) {
  LeaveAll();
  state->exist = true;
  SetInfo(data);
  state->members = ParseReadable<MemeberInClan>(NeedArray(data, "Users"));
  state->messages = ParseReadable<MessageInClan>(NeedArray(data, "Messages"));
  if (Find(data, "ClientFlexData"))
    state->client = FlexData::Pars(NeedObject(data, "ClientFlexData"), state->clientChanges);
  state->client.OnChange().Add(Bind(state, [](const std::string&, const std::string&, const FlexData&) {
    if (!state->clientSyncing) FrameRoutines().Start(SyncingClientFlexData(), &state.Owner());
  }));
  state->onSetClan();
}

void UnsetClan() {
  LeaveAll();
  state->onUnsetClan();
}

auto FindMember(const std::string& accountId) {
  return std::find_if(state->members.begin(), state->members.end(),
                      [&](const MemberRef& member) { return member->AccountId == accountId; });
}

MessageRef FindMessage(const std::string& id) {
  for (auto* list : {&state->messages, &state->cachedMessages})
    for (const MessageRef& message : *list)
      if (message->Id == id) return message;
  return nullptr;
}

// --- The server's news

void OnUserUpdate(const JsonObject& data) {
  MemberRef changed = MemeberInClan::Parse(data);
  auto found = FindMember(changed->AccountId);
  if (found == state->members.end()) return;
  MemberRef member = *found;
  member->Nickname = changed->Nickname;
  member->Access = changed->Access;
  member->Resource = changed->Resource;
  state->onUpdateUser(member);
}

// Names only what has changed.
void OnUserChange(const JsonObject& data) {
  auto found = FindMember(TextIn(data, "AccountId"));
  if (found == state->members.end()) return;
  MemberRef member = *found;
  member->Nickname = TextOf(Find(data, "Nickname"), member->Nickname);
  if (auto* avatar = Find(data, "Avatar")) member->Avatar = FlexData::Parse(avatar);
  member->IsOnline = BoolOf(Find(data, "IsOnline"), member->IsOnline);
  member->InGame = BoolOf(Find(data, "InGame"), member->InGame);
  if (auto* resource = Find(data, "Resource"); resource && resource->is_object())
    member->Resource = resource->get_object();
  People::Heard(member->AccountId, Person(member->Nickname, member->Avatar));
  state->onUpdateUser(member);
}

void OnUserLeft(const JsonObject& data) {
  MemberRef gone;
  if (auto found = FindMember(MemeberInClan::Parse(data)->AccountId); found != state->members.end()) {
    gone = *found;
    state->members.erase(found);
  }
  state->onRemovedUser(gone);
}

void OnUpdateMessage(const JsonObject& data) {
  MessageRef changed = MessageInClan::Parse(data);
  MessageRef message = FindMessage(changed->Id);
  if (!message) return;
  message->TakeOver(std::move(*changed));
  message->OnUpdate(*message);
  state->onEditMessage(message);
}

void OnRemoveMessage(const JsonObject& data) {
  MessageRef message = FindMessage(TextIn(data, "MessageId"));
  if (!message) return;
  for (auto* list : {&state->messages, &state->cachedMessages})
    std::erase_if(*list, [&](const MessageRef& other) { return other->Id == message->Id; });
  message->OnRemove(*message);
}

using Handler = void (*)(const JsonObject& data);
const std::map<std::string, Handler, std::less<>> kPackets = {
    {"User.Add",
     [](const JsonObject& data) {
       state->members.push_back(MemeberInClan::Parse(data));
       state->onAddUser(MemberRef(state->members.back()));
     }},
    {"User.Update", OnUserUpdate},
    {"User.Change", OnUserChange},
    {"User.Left", OnUserLeft},
    {"NewMessage",
     [](const JsonObject& data) {
       state->messages.push_back(MessageInClan::Parse(data));
       state->onAddMessage(MessageRef(state->messages.back()));
     }},
    {"UpdateMessage", OnUpdateMessage},
    {"RemoveMessage", OnRemoveMessage},
    {"IsTyping",
     [](const JsonObject& data) { state->onIsTyping(TextIn(data, "FromUser"), TextIn(data, "Nickname")); }},
    {"Clan.UpdateTotalResource",
     [](const JsonObject& data) {
       state->totalResourceValue = NeedNumber(data, "Value");
       state->onChangeClanInfo();
     }},
    {"Clan.UpdateInfo",
     [](const JsonObject& data) {
       SetInfo(data);
       state->onChangeClanInfo();
     }},
    {"SetBanTime",
     [](const JsonObject& data) {
       state->banTime = NeedDate(data, "DateTime");
       state->onChangeBanTime();
     }},
    {"FlexData.Update",
     [](const JsonObject& data) {
       if (TextIn(data, "DomainName") == "Client")
         state->client.Combine(NeedObject(data, "Diff"), false, false);
     }},
};

}  // namespace

bool Exist() { return state->exist; }
const std::string& Name() { return state->name; }
const std::string& ClanId() { return state->clanId; }
const std::string& UniqueId() { return state->uniqueId; }
QuarnServer::ClanType ClanType() { return state->type; }
DateTime BanTime() { return state->banTime; }
DateTime CreateDateTime() { return state->createDateTime; }
double MinClanResourceValue() { return state->minResourceValue; }
double TotalResourceValue() { return state->totalResourceValue; }
FlexData AvatarFlexData() { return state->avatar; }
FlexData ProfileFlexData() { return state->profile; }
FlexData ClientFlexData() { return state->client; }

const std::vector<MemberRef>& Members() { return state->members; }
std::vector<MessageRef>& Messages() { return state->messages; }
std::vector<MessageRef>& CachedMessages() { return state->cachedMessages; }

MemberRef OwnerMemeber() {
  auto found = FindMember(QuarnServer::AccountId());
  return Exist() && found != state->members.end() ? *found : nullptr;
}

Event<>& OnSetClan() { return state->onSetClan; }
Event<>& OnUnsetClan() { return state->onUnsetClan; }
Event<>& OnChangeClanInfo() { return state->onChangeClanInfo; }
Event<>& OnChangeBanTime() { return state->onChangeBanTime; }
Event<const MemberRef&>& OnAddUser() { return state->onAddUser; }
Event<const MemberRef&>& OnUpdateUser() { return state->onUpdateUser; }
Event<const MemberRef&>& OnRemovedUser() { return state->onRemovedUser; }
Event<const MessageRef&>& OnAddMessage() { return state->onAddMessage; }
Event<const MessageRef&>& OnEditMessage() { return state->onEditMessage; }
Event<const std::string&, const std::string&>& OnIsTyping() { return state->onIsTyping; }

void SendClanMessage(std::string_view Message) { SendClanMessage("", Message); }
void SendClanMessage(std::string_view Type, std::string_view Message, const FlexData& data) {
  SendRawClanPacket("NewMessage", {{"Type", Type}, {"Message", Message}, {"FlexData", data.ToJObject()}});
}
void SendIsTyping() { SendRawClanPacket("IsTyping", {}); }

}  // namespace server_client::QuarnServer::Clan

namespace server_client {

void AddClan(Registry& registry) {
  using namespace QuarnServer::Clan;
  OnOptionalContent(registry, ContentStep::Clan, [](const JsonObject& content) {
    state->members.clear();
    state->messages.clear();
    if (!Find(content, "Clan")) return;
    const JsonObject& clan = NeedObject(content, "Clan");
    if (NeedBool(clan, "Exist"))
      SetClan(NeedObject(clan, "Data"));
    else
      UnsetClan();
  });
  registry.OnPush("Clan.Set", [](const JsonObject& message) { SetClan(NeedObject(message, "Data")); });
  registry.OnPush("Clan.UnSet", [](const JsonObject&) { UnsetClan(); });
  registry.OnPush("Clan", [](const JsonObject& message) {
    if (!Exist()) return;
    const JsonObject& packet = NeedObject(message, "Data");
    if (auto handler = kPackets.find(TextIn(packet, "Type")); handler != kPackets.end())
      handler->second(NeedObject(packet, "Data"));
  });
}

}  // namespace server_client
