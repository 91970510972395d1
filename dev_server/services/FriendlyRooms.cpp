// Rooms that friends join with a code of four letters. The room's lobby is the match-making's.
#include "card_core/rules/DoviMatchConfig.h"
#include "dev_server/DataTrees.h"
#include "dev_server/services/Lobbies.h"
#include "dev_server/services/Services.h"

namespace dev_server {
namespace {

constexpr int64_t kFreeRooms = 5;

// Whoever still waits there looks after the room when the lobby comes anew.
void Close(Server& server, const std::string& code) {
  server.world.friendlyRooms.erase(code);
  if (Lobby* lobby = server.Get<Lobbies>().Behind("room " + code)) server.Get<Lobbies>().Show(*lobby);
}

}  // namespace

const Service service([](Server& server) {
  auto& rooms = server.world.friendlyRooms;
  auto& lobbies = server.Get<Lobbies>();
  auto on = [&](const char* procedure,
                std::function<JsonObject(Account & me, const std::string& code)> call) {
    server.OnCall(std::string("Manager>FriendlyMatch>") + procedure,
                  [call](Account& me, const JsonArray& arguments) -> Json {
                    return call(me, arguments.empty() ? "" : TextOf(&arguments[0]));
                  });
  };

  auto createdBy = [&](const Account& me) {
    return std::ranges::find_if(rooms, [&](auto& room) { return room.second.creator == me.id; });
  };

  on("GenerateRoomCode", [&, createdBy](Account& me, const std::string& wish) -> JsonObject {
    int64_t used = IntOf(DataTrees::Look(me, Tree::Client, {"FriendlyRoom", "FreeRoomsCreated"}));
    if (!DataTrees::IsPremium(me)) {
      if (used >= kFreeRooms) return {{"success", false}, {"error", "PremiumRequired"}};
      server.Get<DataTrees>().Set(me, Tree::Client, {"FriendlyRoom", "FreeRoomsCreated"}, used + 1);
    }
    auto old = createdBy(me);
    if (old != rooms.end()) Close(server, std::string(old->first));  // one at a time
    std::string code;
    do code = World::NewCode(4);
    while (rooms.contains(code));
    rooms[code] = {me.id};
    for (int hands : card_core::DoviMatchConfig::FriendlyHands)
      if (wish == std::to_string(hands)) rooms[code].hands = hands;
    me.roomCode = code;
    return {{"success", true}, {"roomCode", code}};
  });

  on("ValidateRoomCode", [&](Account& me, const std::string& code) -> JsonObject {
    const FriendlyRoom* room = lobbies.FindRoom(me, code);
    if (!room) return {{"success", false}};
    return {{"success", true}, {"handsCount", room->hands}, {"host", room->creator}};
  });
  on("GetActiveRoomCode", [&, createdBy](Account& me, const std::string&) -> JsonObject {
    // Whoever has left a friend's room, or finds it closed, may still have an own one, where others wait.
    if (auto own = createdBy(me); own != rooms.end() && !rooms.contains(me.roomCode))
      me.roomCode = own->first;
    auto room = rooms.find(me.roomCode);
    bool isHost = room != rooms.end() && room->second.creator == me.id;
    return {{"success", true}, {"roomCode", me.roomCode}, {"isHost", isHost}};
  });
  on("SaveActiveRoomCode", [&](Account& me, const std::string& code) -> JsonObject {
    if (lobbies.FindRoom(me, code)) me.roomCode = code;
    return {{"success", true}};
  });
  on("ClearActiveRoomCode", [](Account& me, const std::string&) -> JsonObject {
    me.roomCode.clear();
    return {{"success", true}};
  });
  // Guests ask for this too when they leave: for them the room is only forgotten.
  on("DestroyRoom", [&](Account& me, const std::string& code) -> JsonObject {
    if (me.roomCode == code) me.roomCode.clear();
    auto room = rooms.find(code);
    if (room != rooms.end() && room->second.creator == me.id) Close(server, code);
    return {{"success", true}};
  });
});

}  // namespace dev_server
