// Voice rooms: who may enter which, and who is in there. The voices themselves go another way.
#include <set>

#include "dev_server/VoiceRelay.h"
#include "dev_server/services/Entities.h"
#include "dev_server/services/Matches.h"
#include "dev_server/services/Services.h"

namespace dev_server {
namespace {

constexpr size_t kPlaces = 8;
constexpr double kEmptyFor = 20;  // seconds that a room waits for its first or next guest

struct VoiceRoom {
  std::string creator;
  std::set<std::string> players;
  int visits = 0;
};

class VoiceRooms {
 public:
  explicit VoiceRooms(Server& server);

 private:
  void On(const std::string& procedure, Json (VoiceRooms::*answer)(Account& me, const std::string& room)) {
    server.OnCall("GameSetup>LiveKit>" + procedure, [this, answer](Account& me, const JsonArray& arguments) {
      return (this->*answer)(me, arguments.empty() ? "" : TextOf(&arguments[0]));
    });
  }
  // Everybody may enter an open room; that of a match belongs to its players.
  void Check(const Account& me, const std::string& room);
  // Without those whose app was closed: their session stands for a while yet, in case it is only the link.
  std::set<std::string> Present(const VoiceRoom& room) {
    std::set<std::string> present = room.players;
    std::erase_if(present, [this](auto& id) {
      Connection* connection = server.Find(id);
      return !connection || connection->away;
    });
    return present;
  }
  void CloseIfEmpty(const std::string& room) {
    server.After(kEmptyFor, [this, room, visits = rooms[room].visits] {
      auto found = rooms.find(room);
      if (found != rooms.end() && found->second.players.empty() && found->second.visits == visits)
        rooms.erase(found);
    });
  }

  Json GetToken(Account& me, const std::string& room);
  Json Join(Account& me, const std::string& room);
  Json Leave(Account& me, const std::string& room);
  Json List(Account& me, const std::string&);
  Json Create(Account& me, const std::string&);
  Json Count(Account& me, const std::string& room);
  Json NukeAll(Account&, const std::string&) { throw Refusal{"NotAllowed"}; }

  Server& server;
  std::map<std::string, VoiceRoom> rooms;
  int lastRoom = 0;
};

VoiceRooms::VoiceRooms(Server& server) : server(server) {
  On("GetToken", &VoiceRooms::GetToken);
  On("JoinVoiceRoom", &VoiceRooms::Join);
  On("LeaveVoiceRoom", &VoiceRooms::Leave);
  On("GetActiveRooms", &VoiceRooms::List);
  On("CreateVoiceRoom", &VoiceRooms::Create);
  On("GetRoomPlayerCount", &VoiceRooms::Count);
  On("NukeAllRooms", &VoiceRooms::NukeAll);
  // An event: everybody may open a room. Otherwise that comes with the golden pass.
  server.OnArrival([this](Account& me) {
    bool isFree = this->server.Get<Entities>().Property("GameSetup", "LiveKit", "freeRooms") == "true";
    this->server.Get<DataTrees>().Set(me, Tree::Client, {"Events", "FreeVoiceChat"}, isFree ? 1 : 0);
  });
  server.OnDeparture([this](Account& me) {
    for (auto& [name, room] : rooms)
      if (room.players.erase(me.id)) CloseIfEmpty(name);
  });
}

void VoiceRooms::Check(const Account& me, const std::string& room) {
  constexpr std::string_view kMatch = "voice_match_";
  if (room.starts_with(kMatch)) {
    std::string id = room.substr(kMatch.size());
    Match* now = server.Get<Matches>().ById(id);
    bool hasPlayed = std::ranges::any_of(me.matches, [&](auto& played) { return Text(played, "Id") == id; });
    if (!hasPlayed && !(now && now->MemberOf(me))) throw Refusal{"NotAllowed"};
    return;
  }
  auto found = rooms.find(room);
  if (found == rooms.end()) throw Refusal{"اتاق بسته شده است."};
  if (Present(found->second).size() >= kPlaces && !found->second.players.contains(me.id))
    throw Refusal{"اتاق پر است."};
}

// The voice service knows by it who comes into which room.
Json VoiceRooms::GetToken(Account& me, const std::string& room) {
  Check(me, room);
  std::string token = World::NewCode(24);
  server.Get<VoiceRelay>().Admit(token, room, me.id);
  return Json(token);
}

Json VoiceRooms::Join(Account& me, const std::string& room) {
  Check(me, room);
  rooms[room].players.insert(me.id);
  ++rooms[room].visits;
  return JsonObject();
}

Json VoiceRooms::Leave(Account& me, const std::string& room) {
  if (auto found = rooms.find(room); found != rooms.end() && found->second.players.erase(me.id))
    CloseIfEmpty(room);
  return JsonObject();
}

Json VoiceRooms::List(Account&, const std::string&) {
  JsonArray list;
  for (auto& [name, room] : rooms) {
    if (room.creator.empty()) continue;  // a match's own
    // Once its creator has gone, it is the room of those who are still there.
    std::set<std::string> present = Present(room);
    bool isLeft = !present.empty() && !present.contains(room.creator);
    const Account* creator = server.world.FindAccount(isLeft ? *present.begin() : room.creator);
    if (!creator) continue;
    JsonObject avatar = ParseJsonObject(creator->avatar);
    list.push_back({{"RoomId", name},
                    {"CreatorName", creator->nickname},
                    {"CurrentPlayers", static_cast<int64_t>(present.size())},
                    {"MaxPlayers", static_cast<int64_t>(kPlaces)},
                    {"CreatorAvatarKey", Text(Part(avatar, "Appearance"), "Selected")}});
  }
  return list;
}

Json VoiceRooms::Create(Account& me, const std::string&) {
  bool isFree = IntOf(DataTrees::Look(me, Tree::Client, {"Events", "FreeVoiceChat"})) == 1;
  if (!isFree && !DataTrees::IsPremium(me)) throw Refusal{"ساخت اتاق با اشتراک طلایی ممکن است."};
  for (auto& [name, room] : rooms)  // one that was left to others is theirs
    if (room.creator == me.id && (room.players.empty() || room.players.contains(me.id)))
      throw Refusal{"شما یک اتاق باز دارید."};
  std::string name = "room_" + std::to_string(++lastRoom);
  rooms[name].creator = me.id;
  CloseIfEmpty(name);
  return Json(name);
}

Json VoiceRooms::Count(Account&, const std::string& room) {
  auto found = rooms.find(room);
  return Json(std::to_string(found == rooms.end() ? 0 : Present(found->second).size()));
}

}  // namespace

const Service service([](Server& server) { server.Get<VoiceRooms>(); });

}  // namespace dev_server
