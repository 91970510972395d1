#include "realtime/Packets.h"

#include "framework/data/BinaryWriterUtil.h"

namespace realtime {

bool IsSound(const Value& value) {
  if (auto* place = std::get_if<Vec3>(&value)) return std::isfinite(place->x + place->y + place->z);
  if (auto* turn = std::get_if<Quaternion>(&value))
    return std::isfinite(turn->x + turn->y + turn->z + turn->w);
  return true;
}

void ObjectRecord::Write(ByteWriter& writer) const {
  writer.Int32(static_cast<int32_t>(id)).Int32(resource).Double(createTime);
  BinaryWriterUtil::Write(writer, position);
  BinaryWriterUtil::Write(writer, rotation);
  writer.Int32(uniqueId).Bool(autoOwner).Float(timeOut).Int32(static_cast<int32_t>(owner));
}

ObjectRecord ObjectRecord::Read(ByteReader& reader) {
  ObjectRecord record;
  record.id = static_cast<uint32_t>(reader.Int32());
  record.resource = reader.Int32();
  record.createTime = reader.Double();
  record.position = BinaryWriterUtil::ReadVector3(reader);
  record.rotation = BinaryWriterUtil::ReadVector3(reader);
  record.uniqueId = reader.Int32();
  record.autoOwner = reader.Bool();
  record.timeOut = reader.Float();
  record.owner = static_cast<uint32_t>(reader.Int32());
  return record;
}

Bytes WriteParams(const std::vector<const ParamRecord*>& params) {
  if (params.empty()) return {};
  ByteWriter writer;
  writer.UInt16(static_cast<uint16_t>(params.size()));
  for (const ParamRecord* param : params) {
    writer.Int32(param->hash).Double(param->time);
    BinaryWriterUtil::Write(writer, param->value);
  }
  return std::move(writer.data);
}

std::optional<std::vector<ParamRecord>> ReadParams(ByteView block) {
  ByteReader reader(block);
  std::vector<ParamRecord> params;
  for (int left = reader.UInt16(); left > 0 && reader; --left) {
    ParamRecord& param = params.emplace_back();
    param.hash = reader.Int32();
    param.time = reader.Double();
    param.value = BinaryWriterUtil::ReadObject(reader);
  }
  if (!reader) return {};
  return params;
}

Bytes Snapshot::Write() const {
  ByteWriter writer;
  writer.Byte(0).Double(time).Int32(sendRate).Int32(static_cast<int32_t>(lastObjectId));
  writer.Int32(static_cast<int32_t>(players.size()));
  for (const PlayerRecord& player : players)
    writer.Int32(static_cast<int32_t>(player.id)).ShortText(player.accountId).Double(player.enterTime);
  writer.Int32(static_cast<int32_t>(objects.size()));
  for (const Object& object : objects) {
    object.record.Write(writer);
    std::vector<const ParamRecord*> params;
    for (const ParamRecord& param : object.params) params.push_back(&param);
    writer.Block(WriteParams(params));
  }
  return std::move(writer.data);
}

std::optional<Snapshot> Snapshot::Read(ByteView data) {
  ByteReader reader(data);
  Snapshot snapshot;
  reader.Byte();
  snapshot.time = reader.Double();
  snapshot.sendRate = reader.Int32();
  snapshot.lastObjectId = static_cast<uint32_t>(reader.Int32());
  for (int32_t left = reader.Int32(); left > 0 && reader; --left) {
    PlayerRecord& player = snapshot.players.emplace_back();
    player.id = static_cast<uint32_t>(reader.Int32());
    player.accountId = reader.ShortText();
    player.enterTime = reader.Double();
  }
  for (int32_t left = reader.Int32(); left > 0 && reader; --left) {
    Object& object = snapshot.objects.emplace_back();
    object.record = ObjectRecord::Read(reader);
    // As worlds hold them that were stored before places were looked at.
    if (!object.record.HasSoundPlace()) object.record.position = object.record.rotation = {};
    ByteView block = reader.Block();
    if (block.empty()) continue;
    auto params = ReadParams(block);
    if (!params) return {};
    object.params = std::move(*params);
  }
  if (!reader || !IsSoundTime(snapshot.time)) return {};
  return snapshot;
}

}  // namespace realtime
