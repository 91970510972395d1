// The server of a shared world, inside the client's own process.
//
// It decides who owns what: a player changes the parameters of its own objects alone. Every change goes to
// all players, creations and calls to the owner and to those who have the object in view. Everything a client
// hands over is dealt with at once; the clock goes out ten times a second, changes fifty times.
#pragma once

#include <map>
#include <unordered_map>

#include "platform/objects/Node.h"
#include "realtime/Packets.h"
#include "realtime/World.h"

namespace realtime {

class GameNetworkHandler;
class SGameSession;

class SPlayer : public Tracked {
 public:
  uint32_t Id = 0;
  std::string AccountId;
  double EnterTime = 0;
  // Both are empty while the client is not here. Once the view was moved, SendSnapshot tells what is in it.
  std::shared_ptr<World::Sphere> ViewSphere;
  std::function<void(ByteView)> Deliver;
};

class SNetworkObject : public Tracked {
 public:
  ObjectRecord record;  // its place and turn follow the parameters of these names
  std::shared_ptr<SPlayer> Owner;
  std::shared_ptr<World::Sphere> WorldObject;  // stays where the object was made until it is moved

  const std::vector<std::unique_ptr<ParamRecord>>& Params() const { return netParams; }

 private:
  friend class SGameSession;
  std::vector<std::unique_ptr<ParamRecord>> netParams;
  std::vector<const ParamRecord*> updatedParams;  // each once, in the order of their first change
};

class SGameSession {
 public:
  double Time() const { return time; }
  realtime::World& World() { return world; }
  const std::vector<std::shared_ptr<SPlayer>>& Players() const { return players; }
  std::shared_ptr<SPlayer> GetPlayer(std::string_view accountId) const;
  SNetworkObject* GetObject(uint32_t id) const;
  size_t ObjectCount() const { return networkObjects.size(); }

  // Gives it an id, and its world as it sees it. Whoever returns, also to a loaded world, is who it was and
  // has its objects. None where the account is connected.
  std::shared_ptr<SPlayer> EnterPlayer(std::string accountId, float viewRadius, Vec3 viewPoint,
                                       std::function<void(ByteView)> deliver);
  void ExitPlayer(SPlayer& player);  // its objects stay

  void OnData(SPlayer& player, ByteView batch);
  void Advance(double seconds);

  // --- For the game's own code on the server. A thing needs no owner. It gets a new id, and all near it hear
  // of it. None where the game has destroyed it as soon as it came into view.
  SNetworkObject* NetInstantiate(ObjectRecord record, std::shared_ptr<SPlayer> owner = {});
  // The same with the record's id, or a new one for 0, and nobody hears of it. Where that id is taken: the
  // thing that has it.
  SNetworkObject* CreateNetObject(const ObjectRecord& record, std::shared_ptr<SPlayer> owner = {});
  void DestroyNetObject(SNetworkObject& object);
  // Never given again.
  uint32_t GenerateNetworkId() { return ++lastObjectId; }
  uint32_t GeneratePlayerId() { return ++lastPlayerId; }
  // Goes out with the next changes. An owner's client keeps what it has set itself.
  void UpdateParam(SNetworkObject& object, int32_t hash, Value value, double time);

  // A packet for one player, for all, or for those who see that place; for a thing's owner, or for those who
  // see the thing as well.
  void CastData(const SPlayer& player, ServerPacket type, ByteView data) const;
  void CastData(ServerPacket type, ByteView data) const;
  void CastData(Vec3 point, ServerPacket type, ByteView data) const;
  void SendToOwner(const SNetworkObject& object, ServerPacket type, ByteView data) const;
  void SendToAll(const SNetworkObject& object, ServerPacket type, ByteView data) const;

  void Clear();  // no player and no object; nobody is told
  // What touches a sphere; without one, everything.
  Bytes Snapshot(Vec3 point = {}, float radius = 1e9f) const { return See(point, radius).Write(); }
  void SendSnapshot(SPlayer& player);
  // Puts the stored world in the place of this one, all spheres included; whoever is connected goes on in it.
  // Changes nothing where the data is damaged.
  bool LoadSnapshot(ByteView data);

 private:
  realtime::Snapshot See(Vec3 point, float radius) const;
  bool Handle(SPlayer& player, ClientPacket type, double sent, ByteView data);
  bool SyncParams(SPlayer& player, ByteView block, double sent);
  void SendChanges();

  Bytes Frame(ServerPacket type, ByteView data) const;

  double time = 0, sinceClock = 0, sinceChanges = 0;
  realtime::World world;
  std::vector<std::shared_ptr<SPlayer>> players;
  std::unordered_map<uint32_t, std::shared_ptr<SNetworkObject>> networkObjects;
  std::vector<std::weak_ptr<SNetworkObject>> changedObjects;
  uint32_t lastPlayerId = 0, lastObjectId = 0;
};

class VirtualGameServerHandler : public Component {
 public:
  static VirtualGameServerHandler& Instance();

  SGameSession gameSession;

  // From then on that client's batches come here. False where the account is connected already. A client that
  // is destroyed has left.
  bool Join(GameNetworkHandler& client, const std::string& accountId, float viewRadius = 100);
  void Leave(GameNetworkHandler& client, std::string_view accountId);
  // A batch that came by another way than a joined client's own. One of an unknown player is dropped.
  void InjectIncomeByte(uint32_t playerId, ByteView batch);
  // Everybody who is connected then sees the stored world.
  bool LoadSnapshot(ByteView data);

  void OnFrame() override;

 private:
  void LetVanishedLeave();

  std::map<std::string, Ref<GameNetworkHandler>, std::less<>> clients;  // by account
};

// Starts the app's own client and server, with one player who sees a hundred around the origin.
void StartSandbox();

}  // namespace realtime
