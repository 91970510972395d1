// Chat rooms: the global one, talks between two, the room of a match and each player's notification channel.
#include <ranges>
#include <set>

#include "dev_server/DataTrees.h"
#include "dev_server/services/Matches.h"
#include "dev_server/services/Services.h"

namespace dev_server {
namespace {

constexpr size_t kKept = 100, kDelivered = 50, kMostPings = 500;
// Instead of what a ping says, which nobody reads: its owner's app was told of it, and has surely heard that.
constexpr char kTold[] = "told", kSeen[] = "seen";
constexpr double kUntilSure = 70;   // seconds: by then a wire is known to be dead
constexpr double kUntilTold = 0.5;  // seconds after which a shadowed player's device knows why it was refused

class ChatRooms {
 public:
  explicit ChatRooms(Server& server);

 private:
  static std::string PartnerOf(const Account& me, const std::string& room);
  bool MayJoin(const Account& me, const std::string& room);
  static JsonObject Describe(const Account& user);
  JsonObject Describe(const ChatMessage& message);
  void ShowAnew(const Account& me);
  static JsonObject DescribePing(const ChatMessage& ping);
  void Push(const std::string& room, const char* type, JsonObject data) {
    JsonObject push{
        {"type", "chatRoom.internal"}, {"roomId", room}, {"dataType", type}, {"data", std::move(data)}};
    for (auto& id : present[room])
      if (!IsChannel(room) || id == OwnerOf(room)) server.Tell(id, push);
  }
  // Each player has a channel in which others leave a word when they have written to them. Only its owner
  // hears and reads who did.
  static bool IsChannel(const std::string& room) { return room.starts_with("notif_"); }
  static std::string OwnerOf(const std::string& channel) { return channel.substr(6); }
  void Ping(const Account& me, const std::string& channel);
  void Told(const std::string& channel);
  void ForgetPings(const std::string& channel);
  bool IsIn(const std::string& room, const Account& me) const {
    return present.contains(room) && present.at(room).contains(me.id);
  }
  void PushCount(const std::string& room) {
    if (IsChannel(room)) return;
    Push(room, "changeOnlineUsers", {{"value", static_cast<int64_t>(present[room].size())}});
  }
  void LeaveAll(const Account& me) {
    for (auto& [room, people] : present)
      if (people.erase(me.id)) PushCount(room);
    std::erase_if(present, [](auto& room) { return room.second.empty(); });
  }

  Server& server;
  std::map<std::string, std::set<std::string>> present;  // who listens, by room
};

JsonObject Failed(const char* error) { return {{"Status", 1}, {"Error", error}}; }

ChatRooms::ChatRooms(Server& server) : server(server) {
  server.OnRequest("ChatRoom.Join", [this](Account& me, const JsonObject& input, Answer answer) {
    std::string id = Text(input, "RoomId");
    if (!MayJoin(me, id)) return answer(Failed("NotAllowed"));
    present[id].insert(me.id);
    JsonArray messages;
    bool isOwn = IsChannel(id) && OwnerOf(id) == me.id;
    // Where some were told of but perhaps not heard, the device must go on counting.
    auto isTold = [](auto& ping) { return ping.body == kTold; };
    if (isOwn && std::ranges::none_of(this->server.world.chatRooms[id], isTold)) ForgetPings(id);
    auto* known = this->server.world.chatRooms.Find(id);
    auto all = known ? *known : std::vector<ChatMessage>();
    size_t count = isOwn ? all.size() : IsChannel(id) ? 0 : std::min(all.size(), kDelivered);
    for (size_t i = all.size() - count; i < all.size(); ++i) {
      ChatMessage message = all[i];
      // Another device of the player has heard of it: nobody listens to their own pings.
      if (isOwn && message.body == kSeen) message.from = me.id;
      messages.push_back(isOwn ? DescribePing(message) : Describe(message));
    }
    answer({{"Status", 0},
            {"Item", JsonObject{{"Id", id}, {"TimeSpan", "00:00:00"}, {"Messages", std::move(messages)}}}},
           [this, id, isOwn](Connection&) {
             if (!isOwn) return;
             for (auto& ping : this->server.world.chatRooms[id])
               if (ping.body != kSeen) ping.body = kTold;
             Told(id);
           });
    PushCount(id);  // the room's record has no count, and pushes reach only rooms that the client has joined
  });

  server.OnRequest("ChatRoom.Leave", [this](Account& me, const JsonObject& input) -> JsonObject {
    std::string id = Text(input, "RoomId");
    if (!IsIn(id, me)) return Failed("NotJoined");
    present[id].erase(me.id);
    PushCount(id);
    return {{"Status", 0}};
  });

  server.OnRequest("ChatRoom.SendMessage", [this](Account& me, const JsonObject& input) -> JsonObject {
    std::string id = Text(input, "RoomId"), body = Text(input, "Body");
    if (!IsIn(id, me)) return Failed("NotJoined");
    if (!IsSayable(body)) return Failed("BadMessage");
    if (IsShadowed(this->server, me)) return Failed("Refused");
    if (IsChannel(id)) return {{"Status", 0}};  // the message itself has left a ping
    std::string other = PartnerOf(me, id);
    if (!other.empty() && !Contains(me.friends, other)) return Failed("NotFriend");
    if (!me.talk.Take(this->server.Now())) return Failed("TooMuch");
    auto& all = this->server.world.chatRooms[id];
    all.push_back({this->server.world.NewId("chat"), StyleOf(me), body, me.id, this->server.Utc()});
    Shorten<ChatMessage>(
        all, kKept, [](auto& one) { return one.type.size() + one.body.size(); }, &ChatMessage::from);
    Push(id, "sendMessage", {{"message", Describe(all.back())}});
    // Not when its writer's app asks for it: by then that may be closed, or the message read.
    if (!other.empty()) Ping(me, "notif_" + other);
    return {{"Status", 0}};
  });

  server.OnRequest("ChatRoom.SendIsTyping", [this](Account& me, const JsonObject& input) -> JsonObject {
    std::string id = Text(input, "RoomId");
    if (!IsIn(id, me)) return Failed("NotJoined");
    if (!IsShadowed(this->server, me) && me.talk.Take(this->server.Now()))
      Push(id, "isTyping", {{"accountId", me.id}, {"nickname", me.nickname}});
    return {{"Status", 0}};
  });

  server.OnNewLook([this](Account& me) { ShowAnew(me); });
  server.OnArrival([this](Account& me) { LeaveAll(me); });  // joins end with each login
  server.OnDeparture([this](Account& me) { LeaveAll(me); });
}

// To those who have something before them that the player wrote.
void ChatRooms::ShowAnew(const Account& me) {
  for (auto& [room, people] : present) {
    auto* all = server.world.chatRooms.Find(room);
    if (IsChannel(room) || !all) continue;
    auto shown = std::views::reverse(*all) | std::views::take(kDelivered);
    if (std::ranges::any_of(shown, [&](auto& message) { return message.from == me.id; }))
      Push(room, "changeUser", {{"user", Describe(me)}});
  }
}

// Once is enough for whoever isn't there to hear it.
void ChatRooms::Ping(const Account& me, const std::string& channel) {
  auto& all = server.world.chatRooms[channel];
  const Account& owner = *server.world.FindAccount(OwnerOf(channel));
  bool isThere = IsIn(channel, owner);
  auto waits = [&](auto& ping) { return ping.from == me.id && ping.body != kSeen && ping.body != kTold; };
  if (!isThere && std::ranges::any_of(all, waits)) return;
  ChatMessage ping{server.world.NewId("chat"), "ping", isThere ? kTold : "", me.id, server.Utc()};
  // Where it is full, first what was seen makes room, then strangers.
  if (all.size() >= kMostPings) ForgetPings(channel);
  if (all.size() >= kMostPings) {
    auto stranger = std::ranges::find_if(
        all, [&](auto& old) { return old.body != kSeen && !Contains(owner.friends, old.from); });
    if (stranger != all.end()) all.erase(stranger);
  }
  if (all.size() < kMostPings) all.push_back(ping);
  Push(channel, "sendMessage", {{"message", DescribePing(ping)}});
  if (isThere) Told(channel);
}

// An app that is closed on a dead wire has heard nothing, and must find it when it starts again.
void ChatRooms::Told(const std::string& channel) {
  server.After(kUntilSure, [this, channel, last = server.Utc()] {
    const Connection* owner = server.Find(OwnerOf(channel));
    if (!owner || owner->away || !IsIn(channel, *owner->account)) return;
    for (auto& ping : server.world.chatRooms[channel])
      if (ping.body == kTold && ping.sent <= last) ping.body = kSeen;
  });
}

// Its owner's device counts how many it has seen, and reads on from there; from the first one where there are
// fewer than that. So the seen ones can go as long as fewer new ones are left.
void ChatRooms::ForgetPings(const std::string& channel) {
  auto& all = server.world.chatRooms[channel];
  auto isNew = [](auto& ping) { return ping.body != kSeen; };
  if (std::ssize(all) > std::max<ptrdiff_t>(kKept, 4 * std::ranges::count_if(all, isNew)))
    std::erase_if(all, [](auto& ping) { return ping.body == kSeen; });
}

// With whom the player talks in a room of two; empty in all others.
std::string ChatRooms::PartnerOf(const Account& me, const std::string& room) {
  if (!room.starts_with("pv_")) return "";
  size_t second = room.find('_', 3) + 1;
  std::string one = room.substr(3, second - 4), other = room.substr(second);
  return one == me.id ? other : other == me.id ? one : "";
}

bool ChatRooms::MayJoin(const Account& me, const std::string& room) {
  if (room == "global_chat" || room == "main") return true;
  if (IsChannel(room)) return server.world.FindAccount(OwnerOf(room)) != nullptr;
  if (room.starts_with("pv_")) {
    std::string other = PartnerOf(me, room);
    return !other.empty() && (server.world.chatRooms.contains(room) || server.world.FindAccount(other));
  }
  if (!room.starts_with("match_")) return false;
  std::string match = room.substr(6);
  if (Match* now = server.Get<Matches>().ById(match)) return now->MemberOf(me) != nullptr;
  return std::ranges::any_of(me.matches, [&](auto& played) { return Text(played, "Id") == match; });
}

// Of a ping clients read who left it.
JsonObject ChatRooms::DescribePing(const ChatMessage& ping) {
  return {{"id", ping.id}, {"timeSpan", "00:00:00"}, {"user", {{"id", ping.from}}}};
}

JsonObject ChatRooms::Describe(const Account& user) {
  return {
      {"id", user.id}, {"nickname", user.nickname}, {"avatar", user.avatar}, {"resources", Resources(user)}};
}

JsonObject ChatRooms::Describe(const ChatMessage& message) {
  const Account* from = server.world.FindAccount(message.from);
  JsonObject user = Describe(from ? *from : Account{.id = message.from});
  double age = std::max(0.0, std::floor((server.Utc() - message.sent).Seconds()));
  return {{"id", message.id},
          {"type", message.type},
          {"body", message.body},
          {"timeSpan", TimeSpan::FromSeconds(age).Text()},
          {"user", std::move(user)}};
}

}  // namespace

bool IsShadowed(Server& server, Account& account) {
  if (account.shadowUntil <= server.Utc()) return false;
  auto until = static_cast<int64_t>(account.shadowUntil.UnixSeconds());
  server.After(kUntilTold, [&server, &account, until] {
    server.Get<DataTrees>().Set(account, Tree::Client, {"limitation", "shadowUntil"},
                                Json(std::to_string(until)));
  });
  return true;
}

const Service service([](Server& server) { server.Get<ChatRooms>(); });

}  // namespace dev_server
