// A client's side of a shared world: its copy of the players and things in it, and the world's clock.
//
// What is set and called in a frame leaves as one batch. What comes back waits until the clock reaches the
// time that it is stamped with; parameters and pings take effect at once. The clock follows real time, but
// never runs ahead of the server. A damaged packet is dropped with a line in the log.
#pragma once

#include <deque>
#include <map>
#include <unordered_set>

#include "realtime/NetworkObject.h"

namespace realtime {

class GameNetworkHandler : public Component {
 public:
  static GameNetworkHandler& Instance();  // the app's own

  // Where its batches go; without it they are counted and lost.
  std::function<void(ByteView batch)> ToServer;
  bool IsMirrorMode = true;
  int32_t LagPing = 0;  // milliseconds: no measured round trip counts as shorter. Falls back to 0 by itself

  double Time() const { return time; }  // seconds; moves in steps of DeltaTime
  double TimeView() const { return timeView; }
  double LastTime() const { return lastTime; }  // the latest that the server has told
  float DeltaTime() const { return 1.0f / 60; }
  float Ping() const { return ping; }  // milliseconds, smoothed
  double PingSec() const { return ping / 1000; }
  double ServerTime() const { return time + PingSec() * 0.5; }
  // The same clocks, counted from when the own player entered.
  float LocalTime() const { return static_cast<float>(time - myEnterTime); }
  float LocalTimeView() const { return static_cast<float>(timeView - myEnterTime); }
  // Seconds by which what others do is known late.
  double WallOffset() const { return std::max(0.05, PingSec()); }
  int64_t OutputBytes() const { return outputBytes; }
  int64_t InputBytes() const { return inputBytes; }  // of the packets that were handled

  uint32_t MyPlayerId = 0;
  std::shared_ptr<Player> GetPlayer(std::string_view accountId) const;
  std::shared_ptr<Player> GetPlayer(uint32_t playerId) const;
  NetworkObject* GetObject(uint32_t id) const;
  const std::vector<Ref<NetworkObject>>& NetObjects() const { return netObjects; }  // mirrors included
  // Takes in a thing that the game has built itself under the server's id for it, before its node wakes. From
  // then on it is like all others. False: the id is taken.
  bool RegisterNetObject(NetworkObject& object);

  // The thing appears when the server has made it.
  void NetInstantiate(int32_t resource, Vec3 position, Quaternion rotation, int32_t uniqueId = 0,
                      bool autoOwner = false, float timeout = 0);
  void NetDestroy(const NetworkObject& object);  // its owner alone may
  void SendPakcet(ClientPacket type, ByteView data);

  void OnIncomeBytes(ByteView bytes);
  void OnIncomeBytes_fromNetwork(ByteView bytes) {  // dropped while rewinding
    if (!rewinding) OnIncomeBytes(bytes);
  }
  void Clear();                      // forgets the world, not what is on its way
  bool LoadSnapshot(ByteView data);  // puts this world in its place; false, and nothing changed: damaged

  // The whole world of the app's own server, and back to it. The keys G and J do the same and H clears, while
  // nobody writes in a field.
  Bytes Snapshot() const;
  bool LoadServerSnapshot(ByteView data);

  void RewindBegin() { rewinding = true; }
  void RewindEnd() { rewinding = false; }
  struct RewindIncomeBytes {
    double Time;
    Bytes data;
  };
  const std::deque<RewindIncomeBytes>& Recorded() const { return rewindIncomeBytes; }  // of the last minute

  void OnStart() override;
  void OnFrame() override;

 private:
  friend class NetworkObject;
  struct IncomeBytes {
    ServerPacket type;
    double time;
    Bytes data;
    std::shared_ptr<const realtime::Snapshot> world;  // a snapshot's, whose data is the receiver's id
  };

  Routine ResetLag();
  void SmoothPing(float seconds);
  void Step();
  void FlushParams();
  void Send();
  void Queue(IncomeBytes packet);
  bool MustWait(ByteView params) const;
  bool IncomeActionBytes(ServerPacket type, ByteView data);  // false: damaged
  void LoadSnapshot(const realtime::Snapshot& snapshot);
  void HearDebugKeys();
  bool ReceiveCall(ByteReader& reader);
  void Register(const PlayerRecord& record);
  void CreateNetObject(const ObjectRecord& record, const std::vector<ParamRecord>& stored = {});
  void Remove(uint32_t id);

  double time = 0, timeView = 0, lastTime = 0, myEnterTime = 0;
  float ping = 0, rawPing = 0, rawPing2 = 0, rawPing3 = 0;
  float sincePing = 0;
  int64_t outputBytes = 0, inputBytes = 0;

  std::map<uint32_t, std::shared_ptr<Player>> players;
  std::vector<Ref<NetworkObject>> netObjects;
  std::unordered_map<uint32_t, Ref<NetworkObject>> idToNetObjects;  // without mirrors
  std::map<int, Event<>, std::greater<>> netFixedUpdateMethods, netUpdateMethods;

  std::vector<Bytes> outputBuffer;
  std::vector<Ref<NetworkObject>> changedNetworksParam;
  std::vector<IncomeBytes> incomeBytes;
  std::unordered_set<uint32_t> expectedObjects;  // news of them wait in incomeBytes
  bool isWorldExpected = false;                  // a snapshot does
  std::deque<RewindIncomeBytes> rewindIncomeBytes;
  bool rewinding = false;
  Bytes rewindData;  // what the key G has stored
};

}  // namespace realtime
