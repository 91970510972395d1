#include "realtime/VirtualGameServer.h"

#include <fmt/format.h>

#include "framework/data/BinaryWriterUtil.h"
#include "platform/Log.h"
#include "platform/objects/Frame.h"
#include "platform/time/Clock.h"
#include "realtime/GameNetworkHandler.h"

namespace realtime {
namespace {

constexpr double kClockEvery = 0.1, kChangesEvery = 0.02;
constexpr char kSandboxAccount[] = "_userTest_";

// Counts the time since the last round down. One that is missed is not made up for.
bool IsDue(double& since, double every, double seconds) {
  since += seconds;
  if (since + 1e-9 < every) return false;
  since = std::fmod(since + 1e-9, every);
  return true;
}

Bytes Introduction(const SPlayer& player) {
  return ByteWriter().Int32(static_cast<int32_t>(player.Id)).ShortText(player.AccountId).data;
}

}  // namespace

// --- Objects

void SGameSession::UpdateParam(SNetworkObject& object, int32_t hash, Value value, double time) {
  static const int32_t kPosition = NetworkObject::NameToHash("position"),
                       kRotation = NetworkObject::NameToHash("rotation");
  if (!IsSound(value)) return;
  auto& netParams = object.netParams;
  auto& updatedParams = object.updatedParams;
  auto found =
      std::find_if(netParams.begin(), netParams.end(), [&](auto& param) { return param->hash == hash; });
  if (found == netParams.end()) found = netParams.insert(netParams.end(), std::make_unique<ParamRecord>());
  ParamRecord& param = **found;
  param = {hash, time, std::move(value)};
  if (auto* place = std::get_if<Vec3>(&param.value); place && hash == kPosition)
    object.record.position = *place;
  if (auto* turn = std::get_if<Quaternion>(&param.value); turn && hash == kRotation)
    object.record.rotation = ToEuler(*turn);
  if (updatedParams.empty()) changedObjects.push_back(networkObjects.at(object.record.id));
  if (std::find(updatedParams.begin(), updatedParams.end(), &param) == updatedParams.end())
    updatedParams.push_back(&param);
}

SNetworkObject* SGameSession::GetObject(uint32_t id) const {
  auto found = networkObjects.find(id);
  return found == networkObjects.end() ? nullptr : found->second.get();
}

SNetworkObject* SGameSession::NetInstantiate(ObjectRecord record, std::shared_ptr<SPlayer> owner) {
  record.id = GenerateNetworkId();
  record.createTime = time;
  if (SNetworkObject* object = CreateNetObject(record, std::move(owner))) {
    ByteWriter news;
    object->record.Write(news);
    SendToAll(*object, ServerPacket::Created, news.data);
  }
  return GetObject(record.id);
}

SNetworkObject* SGameSession::CreateNetObject(const ObjectRecord& record, std::shared_ptr<SPlayer> owner) {
  if (SNetworkObject* known = GetObject(record.id)) return known;
  uint32_t id = record.id ? record.id : GenerateNetworkId();
  lastObjectId = std::max(lastObjectId, id);
  SNetworkObject& object = *(networkObjects[id] = std::make_shared<SNetworkObject>());
  object.record = record;
  object.record.id = id;
  object.record.owner = owner ? owner->Id : 0;
  object.Owner = std::move(owner);
  // It touches nobody before it is whole: whoever hears that it came into view may use it at once.
  object.WorldObject = world.CreateSphere(record.position, -INFINITY, 0, &object);
  object.WorldObject->SetRadius(1);
  return GetObject(id);
}

void SGameSession::DestroyNetObject(SNetworkObject& object) {
  uint32_t id = object.record.id;
  world.Destroy(*object.WorldObject);
  networkObjects.erase(id);
  CastData(ServerPacket::Destroyed, ByteWriter().Int32(static_cast<int32_t>(id)).data);
}

// --- Players

std::shared_ptr<SPlayer> SGameSession::GetPlayer(std::string_view accountId) const {
  for (auto& player : players)
    if (player->AccountId == accountId) return player;
  return nullptr;
}

std::shared_ptr<SPlayer> SGameSession::EnterPlayer(std::string accountId, float viewRadius, Vec3 viewPoint,
                                                   std::function<void(ByteView)> deliver) {
  std::shared_ptr<SPlayer> player = GetPlayer(accountId);
  if (player && player->Deliver) return nullptr;
  if (!player) {
    for (auto& [id, object] : networkObjects)
      if (object->Owner && object->Owner->AccountId == accountId) player = object->Owner;
    if (!player) {
      player = std::make_shared<SPlayer>();
      player->Id = GeneratePlayerId();
      player->AccountId = std::move(accountId);
    }
    player->EnterTime = time;
    CastData(ServerPacket::PlayerEntered, Introduction(*player));
    players.push_back(player);
  }
  player->ViewSphere = world.CreateSphere(viewPoint, viewRadius, 0, player.get());
  player->Deliver = std::move(deliver);
  SendSnapshot(*player);
  return player;
}

void SGameSession::ExitPlayer(SPlayer& leaving) {
  auto found =
      std::find_if(players.begin(), players.end(), [&](auto& player) { return player.get() == &leaving; });
  if (found == players.end()) return;
  std::shared_ptr<SPlayer> player = *found;
  players.erase(found);
  if (player->ViewSphere) world.Destroy(*player->ViewSphere);
  player->ViewSphere = nullptr;
  player->Deliver = nullptr;
  CastData(ServerPacket::PlayerLeft, Introduction(*player));
}

// --- What clients send

void SGameSession::OnData(SPlayer& player, ByteView batch) {
  ByteReader reader(batch);
  for (int left = reader.UInt16(); left > 0 && reader; --left) {
    ByteReader packet(reader.Block());
    auto type = static_cast<ClientPacket>(packet.Byte());
    double sent = packet.Double();
    ByteView data = packet.Block();
    if (!packet || !std::isfinite(sent) || !Handle(player, type, sent, data))
      Log::Warning(fmt::format("[GameServer] Dropped a damaged packet of type {}", static_cast<int>(type)));
  }
}

bool SGameSession::Handle(SPlayer& player, ClientPacket type, double sent, ByteView data) {
  ByteReader reader(data);
  switch (type) {
    case ClientPacket::Params:
      for (int left = reader.UInt16(); left > 0 && reader; --left)
        if (ByteView block = reader.Block(); reader && !SyncParams(player, block, sent)) return false;
      break;
    case ClientPacket::Create: {
      ObjectRecord record;
      record.resource = reader.Int32();
      record.position = BinaryWriterUtil::ReadVector3(reader);
      record.rotation = BinaryWriterUtil::ReadVector3(reader);
      record.uniqueId = reader.Int32();
      record.autoOwner = reader.Bool();
      record.timeOut = reader.Float();
      if (!reader || !record.HasSoundPlace()) return false;
      NetInstantiate(record, GetPlayer(player.AccountId));
      break;
    }
    case ClientPacket::Ping:
      if (data.size() != sizeof(float)) return false;
      CastData(player, ServerPacket::PingReply, data);
      return true;
    case ClientPacket::Call: {
      SNetworkObject* object = GetObject(static_cast<uint32_t>(reader.Int32()));
      reader.Int32();
      auto mode = static_cast<NetRPCMode>(reader.Byte());
      if (!reader) return false;
      ByteWriter call;
      call.Int32(static_cast<int32_t>(player.Id)).Block(data);
      if (object && mode == NetRPCMode::ToAll) SendToAll(*object, ServerPacket::Call, call.data);
      if (object && mode == NetRPCMode::ToOwner) SendToOwner(*object, ServerPacket::Call, call.data);
      break;
    }
    case ClientPacket::Destroy: {
      SNetworkObject* object = GetObject(static_cast<uint32_t>(reader.Int32()));
      if (object && object->Owner.get() == &player) DestroyNetObject(*object);
      break;
    }
    default: break;
  }
  return !reader.Failed();
}

bool SGameSession::SyncParams(SPlayer& player, ByteView block, double sent) {
  ByteReader reader(block);
  auto found = networkObjects.find(static_cast<uint32_t>(reader.Int32()));
  if (found == networkObjects.end() || found->second->Owner.get() != &player) return !reader.Failed();
  for (int left = reader.UInt16(); left > 0 && reader; --left) {
    int32_t hash = reader.Int32();
    Value value = BinaryWriterUtil::ReadObject(reader);
    if (reader) UpdateParam(*found->second, hash, std::move(value), sent);
  }
  return !reader.Failed();
}

// --- What they get

Bytes SGameSession::Frame(ServerPacket type, ByteView data) const {
  ByteWriter writer;
  writer.data.reserve(data.size() + 15);
  writer.Double(time).UInt16(1).Byte(static_cast<uint8_t>(type)).Block(data);
  return std::move(writer.data);
}

void SGameSession::CastData(const SPlayer& player, ServerPacket type, ByteView data) const {
  if (player.Deliver) player.Deliver(Frame(type, data));
}

void SGameSession::CastData(ServerPacket type, ByteView data) const {
  Bytes packet = Frame(type, data);
  for (auto& player : std::vector(players))
    if (player->Deliver) player->Deliver(packet);
}

void SGameSession::CastData(Vec3 point, ServerPacket type, ByteView data) const {
  Bytes packet = Frame(type, data);
  for (auto& player : std::vector(players))
    if (player->Deliver && Distance(player->ViewSphere->Position(), point) < player->ViewSphere->Radius())
      player->Deliver(packet);
}

void SGameSession::SendToOwner(const SNetworkObject& object, ServerPacket type, ByteView data) const {
  if (object.Owner) CastData(*object.Owner, type, data);
}

void SGameSession::SendToAll(const SNetworkObject& object, ServerPacket type, ByteView data) const {
  Bytes packet = Frame(type, data);
  std::shared_ptr<SPlayer> owner = object.Owner;
  std::vector<Ref<World::Sphere>> around = object.WorldObject->Contacts();
  if (owner && owner->Deliver) owner->Deliver(packet);
  for (Ref<World::Sphere> body : around) {
    auto* viewer = body ? dynamic_cast<SPlayer*>(body->tag.Get()) : nullptr;
    if (viewer && viewer != owner.get() && viewer->Deliver) viewer->Deliver(packet);
  }
}

void SGameSession::Advance(double seconds) {
  time += seconds;
  if (IsDue(sinceClock, kClockEvery, seconds)) CastData(ServerPacket::Clock, ByteWriter().Double(time).data);
  if (IsDue(sinceChanges, kChangesEvery, seconds)) SendChanges();
}

void SGameSession::SendChanges() {
  for (auto& changed : std::exchange(changedObjects, {})) {
    std::shared_ptr<SNetworkObject> object = changed.lock();
    if (!object) continue;
    ByteWriter news;
    news.Int32(static_cast<int32_t>(object->record.id));
    news.Block(WriteParams(std::exchange(object->updatedParams, {})));
    CastData(ServerPacket::Params, news.data);
  }
}

// --- Pictures of the world

Snapshot SGameSession::See(Vec3 point, float radius) const {
  realtime::Snapshot seen;
  seen.time = time;
  seen.lastObjectId = lastObjectId;
  std::vector<const SPlayer*> owners;
  for (auto& body : world.SphereCastAll(point, radius)) {
    auto* object = dynamic_cast<SNetworkObject*>(body->tag.Get());
    if (!object) continue;
    auto& entry = seen.objects.emplace_back();
    entry.record = object->record;
    for (auto& param : object->netParams) entry.params.push_back(*param);
    const SPlayer* owner = object->Owner.get();
    if (!owner || std::find(owners.begin(), owners.end(), owner) != owners.end()) continue;
    owners.push_back(owner);
    seen.players.push_back({owner->Id, owner->AccountId, owner->EnterTime});
  }
  return seen;
}

void SGameSession::SendSnapshot(SPlayer& receiver) {
  if (!receiver.Deliver) return;
  ByteWriter writer;
  const World::Sphere& view = *receiver.ViewSphere;
  writer.Int32(static_cast<int32_t>(receiver.Id)).Block(See(view.Position(), view.Radius()).Write());
  CastData(receiver, ServerPacket::Snapshot, writer.data);
  // Those who own nothing there, the receiver among them, are not in it.
  for (auto& player : std::vector(players))
    CastData(receiver, ServerPacket::PlayerEntered, Introduction(*player));
}

void SGameSession::Clear() {
  players.clear();
  networkObjects.clear();
  changedObjects.clear();
  world.Clear();
}

bool SGameSession::LoadSnapshot(ByteView data) {
  auto stored = realtime::Snapshot::Read(data);
  if (!stored) return false;

  std::vector<std::shared_ptr<SPlayer>> before = players;
  Clear();
  time = stored->time;
  // Clients may still send changes of things that were here: no other thing gets their ids.
  lastObjectId = std::max(lastObjectId, stored->lastObjectId);

  std::unordered_map<uint32_t, std::shared_ptr<SPlayer>> byId;
  for (const PlayerRecord& record : stored->players) {
    lastPlayerId = std::max(lastPlayerId, record.id);
    if (!record.id || byId.contains(record.id) || GetPlayer(record.accountId)) continue;
    auto player = std::make_shared<SPlayer>();
    player->Id = record.id;
    player->AccountId = record.accountId;
    player->EnterTime = record.enterTime;
    byId[record.id] = player;
    players.push_back(player);
  }
  for (auto& connected : before) {
    if (!connected->Deliver) continue;
    std::shared_ptr<SPlayer> player = GetPlayer(connected->AccountId);
    if (!player) {
      player = connected;
      player->Id = GeneratePlayerId();
      player->EnterTime = time;
      players.push_back(player);
    }
    const World::Sphere& view = *connected->ViewSphere;
    player->ViewSphere = world.CreateSphere(view.Position(), view.Radius(), 0, player.get());
    player->Deliver = connected->Deliver;
  }
  for (const Snapshot::Object& entry : stored->objects) {
    if (!entry.record.id || GetObject(entry.record.id)) continue;
    auto owner = byId.find(entry.record.owner);
    SNetworkObject& object = *CreateNetObject(entry.record, owner == byId.end() ? nullptr : owner->second);
    for (const ParamRecord& param : entry.params)
      object.netParams.push_back(std::make_unique<ParamRecord>(param));
  }
  return true;
}

// --- In the app

VirtualGameServerHandler& VirtualGameServerHandler::Instance() {
  static Ref<VirtualGameServerHandler> instance;
  if (!instance) {
    Node& node = Scenes::Kept().AddChild("VIRTUAL_GAME_SERVER");
    instance = node.Add<VirtualGameServerHandler>();
    node.SetActive(true);
  }
  return *instance;
}

void VirtualGameServerHandler::OnFrame() {
  LetVanishedLeave();
  gameSession.Advance(Clock::DeltaTime());
}

void VirtualGameServerHandler::LetVanishedLeave() {
  std::erase_if(clients, [&](auto& client) {
    if (client.second) return false;
    if (std::shared_ptr<SPlayer> player = gameSession.GetPlayer(client.first))
      gameSession.ExitPlayer(*player);
    return true;
  });
}

bool VirtualGameServerHandler::Join(GameNetworkHandler& client, const std::string& accountId,
                                    float viewRadius) {
  auto deliver = [client = Ref(client)](ByteView packet) {
    if (client) client->OnIncomeBytes_fromNetwork(packet);
  };
  LetVanishedLeave();
  std::shared_ptr<SPlayer> player = gameSession.EnterPlayer(accountId, viewRadius, {}, deliver);
  if (!player) return false;
  clients[accountId] = client;
  client.MyPlayerId = player->Id;
  // By its account: a loaded world may know it under another id.
  client.ToServer = [server = Ref(this), accountId](ByteView batch) {
    std::shared_ptr<SPlayer> sender = server ? server->gameSession.GetPlayer(accountId) : nullptr;
    if (sender) server->gameSession.OnData(*sender, batch);
  };
  return true;
}

void VirtualGameServerHandler::Leave(GameNetworkHandler& client, std::string_view accountId) {
  client.ToServer = nullptr;
  auto joined = clients.find(accountId);
  if (joined == clients.end() || joined->second != &client) return;
  clients.erase(joined);
  if (std::shared_ptr<SPlayer> player = gameSession.GetPlayer(accountId)) gameSession.ExitPlayer(*player);
}

void VirtualGameServerHandler::InjectIncomeByte(uint32_t playerId, ByteView batch) {
  for (auto& player : std::vector(gameSession.Players()))
    if (player->Id == playerId) gameSession.OnData(*player, batch);
}

bool VirtualGameServerHandler::LoadSnapshot(ByteView data) {
  if (!gameSession.LoadSnapshot(data)) return false;
  for (auto& player : std::vector(gameSession.Players())) gameSession.SendSnapshot(*player);
  return true;
}

void StartSandbox() {
  Log::Info("Quarn Network is ready!");
  VirtualGameServerHandler::Instance().Join(GameNetworkHandler::Instance(), kSandboxAccount);
}

}  // namespace realtime
