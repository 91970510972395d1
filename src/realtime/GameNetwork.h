// The shared world as a game's own code uses it: the app's client and its server under short names.
#pragma once

#include "realtime/GameNetworkHandler.h"

namespace realtime::GameNetwork {

inline GameNetworkHandler& Client() { return GameNetworkHandler::Instance(); }

inline double Time() { return Client().Time(); }  // seconds
inline float DeltaTime() { return Client().DeltaTime(); }
inline int Ping() { return static_cast<int>(Client().Ping()); }  // milliseconds
inline int64_t NetworkInBytes() { return Client().InputBytes(); }
inline int64_t NetworkOutBytes() { return Client().OutputBytes(); }
inline int64_t NetworkUsage() { return NetworkInBytes() + NetworkOutBytes(); }

inline std::shared_ptr<Player> GetPlayer(std::string_view accountId) { return Client().GetPlayer(accountId); }
inline std::shared_ptr<Player> GetPlayer(uint32_t playerId) { return Client().GetPlayer(playerId); }

// Makes a thing as NetResources::Add has described it.
inline void Instantiate(int32_t resource, Vec3 position = {}, Quaternion rotation = {}, int32_t uniqueId = 0,
                        bool autoOwner = false, float timeout = 0) {
  Client().NetInstantiate(resource, position, rotation, uniqueId, autoOwner, timeout);
}

}  // namespace realtime::GameNetwork
