// Rooms that friends join with a code of four letters. The room's lobby is the match-making's.
#include "dev_server/DataTrees.h"
#include "dev_server/services/Lobbies.h"
#include "dev_server/services/Services.h"

namespace dev_server {
namespace {

constexpr int64_t kFreeRooms = 5;

std::string Code(const JsonArray& arguments) { return arguments.empty() ? "" : TextOf(&arguments[0]); }

// Whoever still waits there looks after the room when the lobby comes anew.
void Close(Server& server, const std::string& code) {
  server.world.friendlyRooms.erase(code);
  if (Lobby* lobby = server.Get<Lobbies>().Behind("room " + code)) server.Get<Lobbies>().Show(*lobby);
}

}  // namespace

const Service service([](Server& server) {
  auto& rooms = server.world.friendlyRooms;

  server.OnCall(
      "Manager>FriendlyMatch>GenerateRoomCode", [&](Account& me, const JsonArray& arguments) -> Json {
        int64_t used = IntOf(DataTrees::Look(me, Tree::Client, {"FriendlyRoom", "FreeRoomsCreated"}));
        if (!DataTrees::IsPremium(me)) {
          if (used >= kFreeRooms) return JsonObject{{"success", false}, {"error", "PremiumRequired"}};
          server.Get<DataTrees>().Set(me, Tree::Client, {"FriendlyRoom", "FreeRoomsCreated"}, used + 1);
        }
        int64_t hands = arguments.empty() ? 5 : IntOf(&arguments[0], 5);
        auto old = std::ranges::find_if(rooms, [&](auto& room) { return room.second.creator == me.id; });
        if (old != rooms.end()) Close(server, std::string(old->first));  // one at a time
        std::string code;
        do code = World::NewCode(4);
        while (rooms.contains(code));
        rooms[code] = {me.id, hands == 1 || hands == 3 || hands == 7 ? static_cast<int>(hands) : 5};
        me.roomCode = code;
        return JsonObject{{"success", true}, {"roomCode", code}};
      });

  // Whoever comes too late is told why: the room is "Closed", or its match has "Begun" without them.
  server.OnCall("Manager>FriendlyMatch>ValidateRoomCode",
                [&](Account& me, const JsonArray& arguments) -> Json {
                  const FriendlyRoom* room = server.Get<Lobbies>().FindRoom(me, Code(arguments));
                  if (!room) return JsonObject{{"success", false}, {"error", "Closed"}};
                  if (Match* begun = server.Get<Matches>().From("room " + Code(arguments));
                      begun && !begun->MemberOf(me))
                    return JsonObject{{"success", false}, {"error", "Begun"}};
                  return JsonObject{{"success", true}, {"handsCount", room->hands}, {"host", room->creator}};
                });

  server.OnCall("Manager>FriendlyMatch>GetActiveRoomCode", [&](Account& me, const JsonArray&) -> Json {
    auto room = rooms.find(me.roomCode);
    bool isHost = room != rooms.end() && room->second.creator == me.id;
    return JsonObject{{"success", true}, {"roomCode", me.roomCode}, {"isHost", isHost}};
  });

  server.OnCall("Manager>FriendlyMatch>SaveActiveRoomCode",
                [&](Account& me, const JsonArray& arguments) -> Json {
                  if (server.Get<Lobbies>().FindRoom(me, Code(arguments))) me.roomCode = Code(arguments);
                  return JsonObject{{"success", true}};
                });

  server.OnCall("Manager>FriendlyMatch>ClearActiveRoomCode", [](Account& me, const JsonArray&) -> Json {
    me.roomCode.clear();
    return JsonObject{{"success", true}};
  });

  // Guests ask for this too when they leave: for them the room is only forgotten.
  server.OnCall("Manager>FriendlyMatch>DestroyRoom", [&](Account& me, const JsonArray& arguments) -> Json {
    if (me.roomCode == Code(arguments)) me.roomCode.clear();
    auto room = rooms.find(Code(arguments));
    if (room != rooms.end() && room->second.creator == me.id) Close(server, Code(arguments));
    return JsonObject{{"success", true}};
  });
});

}  // namespace dev_server
