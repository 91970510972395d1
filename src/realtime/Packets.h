// What crosses the wire between the clients of a shared world and its server.
//
// A batch of the client: [uint16 count] and as many [int32 length][packet], a packet being
// [type][float64 time][int32 length][payload]. A batch of the server: [float64 time][uint16 count] and as
// many [type][int32 length][payload].
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "framework/data/Value.h"
#include "framework/util/Bytes.h"

namespace realtime {

enum class ClientPacket : uint8_t { Params = 10, Create = 11, Ping = 12, Call = 15, Destroy = 16 };
enum class ServerPacket : uint8_t {
  Snapshot = 1,
  PlayerEntered = 3,
  PlayerLeft = 4,
  Clock = 8,
  Created = 11,
  PingReply = 13,
  Call = 15,
  Destroyed = 16,
  Params = 20,
};

// Whom a call on an object reaches.
enum class NetRPCMode : uint8_t { ToAll = 0, ToOwner = 1 };

inline constexpr size_t kMostInBatch = 65535;
inline constexpr double kLatestTime = 1e9;  // seconds: a session's clock beyond it is damaged
inline bool IsSoundTime(double time) { return time >= 0 && time <= kLatestTime; }
bool IsSound(const Value& value);  // not a place or turn that isn't made of numbers

struct PlayerRecord {
  uint32_t id = 0;  // 0 is nobody
  std::string accountId;
  double enterTime = 0;
};

struct ObjectRecord {
  uint32_t id = 0;
  int32_t resource = 0;
  double createTime = 0;
  Vec3 position, rotation;  // angles in degrees
  int32_t uniqueId = 0;
  bool autoOwner = false;
  float timeOut = 0;
  uint32_t owner = 0;

  bool HasSoundPlace() const { return IsSound(position) && IsSound(rotation); }

  void Write(ByteWriter& writer) const;
  static ObjectRecord Read(ByteReader& reader);
};

// One parameter's value and when its owner set it.
struct ParamRecord {
  int32_t hash = 0;
  double time = 0;
  Value value;
};
Bytes WriteParams(const std::vector<const ParamRecord*>& params);  // none: no bytes
std::optional<std::vector<ParamRecord>> ReadParams(ByteView block);

// A world as seen from one place: what a player gets on entry, and what is stored.
struct Snapshot {
  struct Object {
    ObjectRecord record;
    std::vector<ParamRecord> params;
  };
  double time = 0;
  int32_t sendRate = 100;
  uint32_t lastObjectId = 0;
  std::vector<PlayerRecord> players;
  std::vector<Object> objects;

  Bytes Write() const;
  static std::optional<Snapshot> Read(ByteView data);  // none where anything in it is damaged
};

}  // namespace realtime
