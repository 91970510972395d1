#include "realtime/NetworkObject.h"

#include <fmt/format.h>

#include "framework/data/BinaryWriterUtil.h"
#include "framework/util/Util.h"
#include "platform/Log.h"
#include "platform/objects/Global.h"
#include "realtime/GameNetworkHandler.h"
#include "realtime/Space.h"

namespace realtime {
namespace {

Global<std::unordered_map<int32_t, NetResources::Resource>> resources;

bool AreEqual(const Value& a, const Value& b) {
  if (a.index() != b.index()) return false;
  return std::visit(
      [&](const auto& value) {
        using T = std::decay_t<decltype(value)>;
        const T& other = std::get<T>(b);
        if constexpr (std::is_same_v<T, Vec3>) return AreSame(value, other);
        if constexpr (std::is_same_v<T, Vec2>) return AreSame({value.x, value.y}, {other.x, other.y});
        if constexpr (std::is_same_v<T, Quaternion>) return Dot(value, other) > 0.999999f;
        if constexpr (OneOf<T, std::monostate, bool, int32_t, uint8_t, int64_t, double, std::string>)
          return value == other;
        return false;
      },
      a);
}

}  // namespace

int32_t NetworkObject::NameToHash(std::string_view name) {
  static std::map<std::string, int32_t, std::less<>> nameToHash;
  auto known = nameToHash.find(name);
  if (known == nameToHash.end())
    known = nameToHash.emplace(std::string(name), Util::CalculateHash(name)).first;
  return known->second;
}

const NetworkObject::Param* NetworkObject::Find(int32_t hash) const {
  for (auto& param : networkParams)
    if (param->record.hash == hash) return param.get();
  return nullptr;
}

NetworkObject::Param& NetworkObject::Upsert(int32_t hash) {
  if (const Param* known = Find(hash)) return const_cast<Param&>(*known);
  networkParams.push_back(std::make_unique<Param>());
  networkParams.back()->record.hash = hash;
  return *networkParams.back();
}

void NetworkObject::SetParam(std::string_view name, Value value) {
  if (!IsSound(value))
    return Log::Error(fmt::format("[GameNetwork] Refused a \"{}\" that isn't made of numbers.", name));
  Param& param = Upsert(NameToHash(name));
  if (AreEqual(param.record.value, value)) return;
  param.record.value = std::move(value);
  param.record.time = handler ? handler->ServerTime() : 0;
  param.needToSend = true;
  if (handler && !std::exchange(listedAsChanged, true)) handler->changedNetworksParam.push_back(*this);
}

void NetworkObject::OnChangeParam(std::string_view name, Callback<> action) {
  Upsert(NameToHash(name)).onChange.Add(std::move(action));
}

float NetworkObject::LocalSetTime(std::string_view name) const {
  const Param* param = Find(NameToHash(name));
  if (!handler || !param || param->record.time == 0) return 0;
  return static_cast<float>(param->record.time - handler->myEnterTime);
}

Bytes NetworkObject::GetChangeNetParamsData() const {
  ByteWriter writer;
  writer.Int32(static_cast<int32_t>(Id)).UInt16(0);
  uint16_t count = 0;
  for (auto& param : networkParams) {
    if (!param->needToSend) continue;
    writer.Int32(param->record.hash);
    BinaryWriterUtil::Write(writer, param->record.value);
    ++count;
  }
  if (!count) return {};
  std::memcpy(writer.data.data() + sizeof(Id), &count, sizeof count);
  return std::move(writer.data);
}

void NetworkObject::SetNetParamData(const std::vector<ParamRecord>& params) {
  // What its owner set here is only echoed, and may have changed since.
  std::vector<ParamRecord> news;
  for (const ParamRecord& record : params)
    if (const Param* known = Find(record.hash); !HasControl() || !known || !known->needToSend)
      news.push_back(record);
  Apply(news);
}

void NetworkObject::Prepare(const std::vector<ParamRecord>& stored) {
  for (const ParamRecord& record : stored) Upsert(record.hash).record = record;
}

void NetworkObject::Restore(const std::vector<ParamRecord>& stored) {
  for (const ParamRecord& record : stored) Upsert(record.hash).needToSend = false;
  Apply(stored);
}

void NetworkObject::Apply(const std::vector<ParamRecord>& params) {
  std::vector<Param*> changed;
  for (const ParamRecord& record : params) {
    Param& param = Upsert(record.hash);
    param.record = record;
    changed.push_back(&param);
  }
  Ref<NetworkObject> self = this;
  for (Param* param : changed)
    if (self) param->onChange();
  if (self && node.IsActive() != Active()) node.SetActive(Active());
}

void NetworkObject::OnEnable() { TellActive(); }
void NetworkObject::OnDisable() { TellActive(); }

void NetworkObject::TellActive() {
  if (HasControl()) SetBool("active", node.IsActive());
}

bool NetworkObject::RPC(std::string_view methodName, std::vector<Value> arguments, NetRPCMode mode) {
  if (arguments.size() > 255) {
    Log::Error("[GameNetwork] A call has too many arguments: " + std::string(methodName));
    return false;
  }
  if (!handler) return false;
  ByteWriter writer;
  writer.Int32(static_cast<int32_t>(Id)).Int32(NameToHash(methodName)).Byte(static_cast<uint8_t>(mode));
  writer.Byte(static_cast<uint8_t>(arguments.size()));
  for (const Value& argument : arguments) BinaryWriterUtil::Write(writer, argument);
  handler->SendPakcet(ClientPacket::Call, writer.data);
  return true;
}

void NetworkObject::AnswerCall(std::string_view methodName, Call method, std::source_location where) {
  methods[NameToHash(methodName)].Add(std::move(method), where);
}

void NetworkObject::Answer(const Player* caller, int32_t method, const std::vector<Value>& arguments) {
  if (auto found = methods.find(method); found != methods.end()) found->second(caller, arguments);
}

void NetworkObject::OnNetFixedUpdate(Callback<> method, int order) {
  if (handler) handler->netFixedUpdateMethods[order].Add(std::move(method));
}

void NetworkObject::OnNetViewUpdate(Callback<> method, int order) {
  if (handler) handler->netUpdateMethods[order].Add(std::move(method));
}

int32_t NetResources::Add(std::string path, Build build) {
  int32_t hash = NetworkObject::NameToHash(path);
  (*resources)[hash] = {std::move(path), std::move(build)};
  return hash;
}

const NetResources::Resource* NetResources::Find(int32_t hash) {
  auto found = resources->find(hash);
  return found == resources->end() ? nullptr : &found->second;
}

}  // namespace realtime
