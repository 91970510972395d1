#include "realtime/GameNetworkHandler.h"

#include <fmt/format.h>

#include "framework/data/BinaryWriterUtil.h"
#include "framework/util/Util.h"
#include "platform/Chance.h"
#include "platform/Log.h"
#include "platform/input/Input.h"
#include "platform/objects/Frame.h"
#include "platform/time/Clock.h"
#include "realtime/Space.h"
#include "realtime/VirtualGameServer.h"

namespace realtime {
namespace {

constexpr double kRecordedSeconds = 60;

void LogDamaged(int type) {
  Log::Warning(fmt::format("[GameNetwork] Dropped a damaged packet of type {}", type));
}

}  // namespace

GameNetworkHandler& GameNetworkHandler::Instance() {
  static Ref<GameNetworkHandler> instance;
  if (!instance) {
    Node& node = Scenes::Kept().AddChild("__QUARN_GAME_NETWORK__");
    instance = node.Add<GameNetworkHandler>();
    node.SetActive(true);
  }
  return *instance;
}

void GameNetworkHandler::OnStart() { Run(ResetLag()); }

Routine GameNetworkHandler::ResetLag() {
  while (true) {
    LagPing = 0;
    co_await RealSeconds(std::uniform_int_distribution(100, 399)(Chance()) / 1000.0);
  }
}

// --- Every frame

void GameNetworkHandler::OnFrame() {
  float seconds = Clock::DeltaTime();
  SmoothPing(seconds);
  timeView = std::min(timeView + seconds, lastTime);
  while (time < timeView) Step();
  for (auto& [order, methods] : netUpdateMethods) methods();
  FlushParams();
  if ((sincePing += seconds) > 0.5f) {
    sincePing = 0;
    SendPakcet(ClientPacket::Ping, ByteWriter().Float(LocalTime()).data);
  }
  Send();
  if (!Input::Selected()) HearDebugKeys();
}

void GameNetworkHandler::HearDebugKeys() {
  if (Input::WasPressed(Key::G)) rewindData = Snapshot();
  if (Input::WasPressed(Key::H)) Clear();
  if (Input::WasPressed(Key::J)) LoadServerSnapshot(rewindData);
}

void GameNetworkHandler::SmoothPing(float seconds) {
  float share = std::clamp(6 * seconds, 0.0f, 1.0f);
  rawPing2 += (rawPing - rawPing2) * share;
  rawPing3 += (rawPing2 - rawPing3) * share;
  ping += (rawPing3 - ping) * share;
}

void GameNetworkHandler::Step() {
  time += DeltaTime();
  std::vector<IncomeBytes> later;
  // Whatever is called here may bring further packets.
  for (size_t i = 0; i < incomeBytes.size(); ++i) {
    IncomeBytes packet = std::move(incomeBytes[i]);
    if (packet.time > time) {
      later.push_back(std::move(packet));
      continue;
    }
    if (!IncomeActionBytes(packet.type, packet.data)) LogDamaged(static_cast<int>(packet.type));
    if (!packet.world) continue;
    // It holds all that was sent before it, and sets the clock by which the rest is judged.
    LoadSnapshot(*packet.world);
    later.clear();
  }
  incomeBytes.clear();
  expectedObjects.clear();
  isWorldExpected = false;
  for (IncomeBytes& packet : later) Queue(std::move(packet));
  for (auto& [order, methods] : netFixedUpdateMethods) methods();
}

void GameNetworkHandler::FlushParams() {
  if (changedNetworksParam.empty()) return;
  std::vector<Bytes> blocks;
  for (Ref<NetworkObject> object : std::exchange(changedNetworksParam, {})) {
    if (!object) continue;
    object->listedAsChanged = false;
    if (object->IsMirror) continue;
    if (Bytes block = object->GetChangeNetParamsData(); !block.empty()) blocks.push_back(std::move(block));
  }
  for (size_t at = 0; at == 0 || at < blocks.size(); at += kMostInBatch) {
    size_t end = std::min(at + kMostInBatch, blocks.size());
    ByteWriter writer;
    writer.UInt16(static_cast<uint16_t>(end - at));
    for (size_t i = at; i < end; ++i) writer.Block(blocks[i]);
    SendPakcet(ClientPacket::Params, writer.data);
  }
}

void GameNetworkHandler::SendPakcet(ClientPacket type, ByteView data) {
  ByteWriter writer;
  writer.data.reserve(data.size() + 13);
  writer.Byte(static_cast<uint8_t>(type)).Double(ServerTime()).Block(data);
  outputBuffer.push_back(std::move(writer.data));
}

void GameNetworkHandler::Send() {
  std::vector<Bytes> packets = std::exchange(outputBuffer, {});
  for (size_t at = 0; at < packets.size(); at += kMostInBatch) {
    size_t end = std::min(at + kMostInBatch, packets.size());
    ByteWriter writer;
    writer.UInt16(static_cast<uint16_t>(end - at));
    for (size_t i = at; i < end; ++i) writer.Block(packets[i]);
    outputBytes += static_cast<int64_t>(writer.data.size());
    if (ToServer) ToServer(writer.data);
  }
}

// --- What comes in

void GameNetworkHandler::OnIncomeBytes(ByteView bytes) {
  ByteReader reader(bytes);
  double sent = reader.Double();
  int count = reader.UInt16();
  if (!reader || !IsSoundTime(sent)) return LogDamaged(-1);
  if (!rewinding) {
    while (!rewindIncomeBytes.empty() && std::abs(sent - rewindIncomeBytes.front().Time) > kRecordedSeconds)
      rewindIncomeBytes.pop_front();
    rewindIncomeBytes.push_back({sent, Bytes(bytes.begin(), bytes.end())});
  }
  lastTime = std::max(lastTime, sent);
  for (; count > 0; --count) {
    auto type = static_cast<ServerPacket>(reader.Byte());
    ByteView data = reader.Block();
    if (!reader) return LogDamaged(static_cast<int>(type));
    if (type == ServerPacket::PingReply || (type == ServerPacket::Params && !MustWait(data))) {
      if (!IncomeActionBytes(type, data)) LogDamaged(static_cast<int>(type));
      continue;
    }
    IncomeBytes packet{type, sent, Bytes(data.begin(), data.end())};
    if (type == ServerPacket::Snapshot) {
      ByteReader content(data);
      content.Int32();
      auto world = realtime::Snapshot::Read(content.Block());
      if (!world) {
        LogDamaged(static_cast<int>(type));
        continue;
      }
      packet.world = std::make_shared<const realtime::Snapshot>(*std::move(world));
      // A client that enters a running world, or one brought back from the past, goes there at once.
      if (sent != timeView) {
        timeView = lastTime = sent;
        time = sent - DeltaTime();
      }
    }
    Queue(std::move(packet));
  }
}

void GameNetworkHandler::Queue(IncomeBytes packet) {
  if (packet.world) isWorldExpected = true;
  if (packet.type == ServerPacket::Created || packet.type == ServerPacket::Params)
    expectedObjects.insert(static_cast<uint32_t>(ByteReader(packet.data).Int32()));
  incomeBytes.push_back(std::move(packet));
}

// Parameters of something that is itself still on its way; and those behind them, to keep their order.
bool GameNetworkHandler::MustWait(ByteView params) const {
  return isWorldExpected || expectedObjects.contains(static_cast<uint32_t>(ByteReader(params).Int32()));
}

bool GameNetworkHandler::IncomeActionBytes(ServerPacket type, ByteView data) {
  inputBytes += static_cast<int64_t>(data.size()) + 10;
  ByteReader reader(data);
  switch (type) {
    case ServerPacket::Snapshot: MyPlayerId = static_cast<uint32_t>(reader.Int32()); break;
    case ServerPacket::PlayerEntered: {
      PlayerRecord player;
      player.id = static_cast<uint32_t>(reader.Int32());
      player.accountId = reader.ShortText();
      player.enterTime = time;
      if (reader) Register(player);
      break;
    }
    case ServerPacket::Clock: {
      double now = reader.Double();
      if (!IsSoundTime(now)) return false;
      lastTime = std::max(lastTime, now);
      break;
    }
    case ServerPacket::Created: {
      ObjectRecord record = ObjectRecord::Read(reader);
      if (!reader || !record.HasSoundPlace()) return false;
      CreateNetObject(record);
      break;
    }
    case ServerPacket::Destroyed: Remove(static_cast<uint32_t>(reader.Int32())); break;
    case ServerPacket::PingReply: {
      float stamp = reader.Float();
      if (!std::isfinite(stamp)) return false;
      rawPing = std::max((LocalTime() - stamp) * 1000, static_cast<float>(LagPing));
      break;
    }
    case ServerPacket::Call: return ReceiveCall(reader);
    case ServerPacket::Params: {
      NetworkObject* object = GetObject(static_cast<uint32_t>(reader.Int32()));
      auto params = ReadParams(reader.Block());
      if (!reader || !params) return false;
      if (!object) return true;
      Ref<NetworkObject> mirror = object->TargetMirror;
      object->SetNetParamData(*params);
      if (mirror) mirror->SetNetParamData(*params);
      break;
    }
    default: return true;
  }
  return !reader.Failed();
}

bool GameNetworkHandler::ReceiveCall(ByteReader& reader) {
  std::shared_ptr<Player> caller = GetPlayer(static_cast<uint32_t>(reader.Int32()));
  ByteReader call(reader.Block());
  NetworkObject* object = GetObject(static_cast<uint32_t>(call.Int32()));
  int32_t method = call.Int32();
  call.Byte();  // whom it reaches, which the server has seen to
  std::vector<Value> arguments(call.Byte());
  for (Value& argument : arguments) argument = BinaryWriterUtil::ReadObject(call);
  if (!call) return false;
  if (object) object->Answer(caller.get(), method, arguments);
  return true;
}

bool GameNetworkHandler::LoadSnapshot(ByteView data) {
  auto snapshot = realtime::Snapshot::Read(data);
  if (snapshot) LoadSnapshot(*snapshot);
  return snapshot.has_value();
}

void GameNetworkHandler::LoadSnapshot(const realtime::Snapshot& snapshot) {
  Clear();
  time = timeView = lastTime = snapshot.time;
  for (const PlayerRecord& player : snapshot.players) Register(player);
  for (const realtime::Snapshot::Object& entry : snapshot.objects)
    CreateNetObject(entry.record, entry.params);
  Log::Info("Load Client snapshot");
}

Bytes GameNetworkHandler::Snapshot() const {
  Bytes data = VirtualGameServerHandler::Instance().gameSession.Snapshot();
  Log::Info("Snapshot size " + Util::FormatBytes(static_cast<int64_t>(data.size())));
  return data;
}

bool GameNetworkHandler::LoadServerSnapshot(ByteView data) {
  return VirtualGameServerHandler::Instance().LoadSnapshot(data);
}

// --- The local world

void GameNetworkHandler::Register(const PlayerRecord& record) {
  std::shared_ptr<Player>& player = players[record.id];
  if (!player)
    player = std::make_shared<Player>(
        Player{record.id, record.accountId, record.enterTime, record.id == MyPlayerId});
  if (player->IsMe) myEnterTime = player->EnterTime;
}

std::shared_ptr<Player> GameNetworkHandler::GetPlayer(uint32_t playerId) const {
  auto found = players.find(playerId);
  return found == players.end() ? nullptr : found->second;
}

std::shared_ptr<Player> GameNetworkHandler::GetPlayer(std::string_view accountId) const {
  std::shared_ptr<Player> newest;  // whoever has left and come back has several
  for (auto& [id, player] : players)
    if (player->AccountId == accountId) newest = player;
  return newest;
}

NetworkObject* GameNetworkHandler::GetObject(uint32_t id) const {
  auto found = idToNetObjects.find(id);
  return found == idToNetObjects.end() ? nullptr : found->second.Get();
}

void GameNetworkHandler::CreateNetObject(const ObjectRecord& record, const std::vector<ParamRecord>& stored) {
  const NetResources::Resource* resource = NetResources::Find(record.resource);
  if (!resource) return Log::Error(fmt::format("Not found resource hash ({})", record.resource));
  if (GetObject(record.id)) return;  // told twice
  auto make = [&](const char* ending) -> Ref<NetworkObject> {
    Node& place = node.AddChild(fmt::format("{} {}{}", resource->path, record.id, ending));
    place.SetPosition({record.position.x, record.position.y}).SetTurn(record.rotation.z);
    auto& object = place.Add<NetworkObject>([&](NetworkObject& made) {
      made.Id = record.id;
      made.UniqueId = record.uniqueId;
      made.CreateTime = record.createTime;
      made.Owner = GetPlayer(record.owner);
      made.ResourceHashAddress = record.resource;
      made.Position = record.position;
      made.Rotation = record.rotation;
      made.IsMirror = *ending != 0;
      made.handler = this;
    });
    try {
      if (resource->build) resource->build(object);
    } catch (const std::exception& error) {
      Log::Exception(fmt::format("[GameNetwork] {} can't be built: {}", place.name, error.what()));
      place.Destroy();
      return {};
    }
    object.Prepare(stored);
    RegisterNetObject(object);
    return object;
  };
  Ref<NetworkObject> object = make(""), mirror;
  if (!object) return;
  if (IsMirrorMode && object->IsOwner()) object->TargetMirror = mirror = make("_mirror");
  for (Ref<NetworkObject> made : {object, mirror}) {
    if (made) made->node.SetActive(true);
    if (made) made->Restore(stored);
  }
}

bool GameNetworkHandler::RegisterNetObject(NetworkObject& object) {
  if (!object.IsMirror && GetObject(object.Id)) return false;
  object.handler = this;
  netObjects.push_back(object);
  if (!object.IsMirror) idToNetObjects[object.Id] = object;
  return true;
}

void GameNetworkHandler::NetInstantiate(int32_t resource, Vec3 position, Quaternion rotation,
                                        int32_t uniqueId, bool autoOwner, float timeout) {
  ByteWriter writer;
  writer.Int32(resource);
  BinaryWriterUtil::Write(writer, position);
  BinaryWriterUtil::Write(writer, ToEuler(rotation));
  writer.Int32(uniqueId).Bool(autoOwner).Float(timeout);
  SendPakcet(ClientPacket::Create, writer.data);
}

void GameNetworkHandler::NetDestroy(const NetworkObject& object) {
  SendPakcet(ClientPacket::Destroy, ByteWriter().Int32(static_cast<int32_t>(object.Id)).data);
}

void GameNetworkHandler::Remove(uint32_t id) {
  NetworkObject* object = GetObject(id);
  if (!object) return;
  if (object->listedAsChanged) FlushParams();  // a stored world may bring it back
  idToNetObjects.erase(id);
  Ref<NetworkObject> mirror = object->TargetMirror;
  object->node.Destroy();
  if (mirror) mirror->node.Destroy();
  std::erase_if(netObjects, [](auto& kept) { return !kept; });
}

void GameNetworkHandler::Clear() {
  FlushParams();  // what was set until now
  for (Ref<NetworkObject> object : std::exchange(netObjects, {}))
    if (object) object->node.Destroy();
  idToNetObjects.clear();
  players.clear();
}

}  // namespace realtime
