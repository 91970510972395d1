// A thing of a world that several clients share: its owner, its parameters, and calls on it.
#pragma once

#include <memory>
#include <string_view>
#include <unordered_map>

#include "platform/objects/Node.h"
#include "realtime/Packets.h"

namespace realtime {

class GameNetworkHandler;

struct Player {
  uint32_t Id = 0;
  std::string AccountId;
  double EnterTime = 0;
  bool IsMe = false;
};

// Its owner's client sets parameters, everybody else's follows. Names travel as hashes: two names with the
// same hash are one parameter. Components on the same node tell in their OnCreate which calls they answer
// and what they do in every step. What they set on waking are defaults: a thing that comes back from a stored
// world, or to a player who returns, has its stored values.
//
// The owner's client holds a second copy beside the own one, the mirror: it shows the
// thing as the others see it.
class NetworkObject : public Component {
 public:
  uint32_t Id = 0;       // given by the server
  int32_t UniqueId = 0;  // given by whoever made it
  double CreateTime = 0;
  std::shared_ptr<Player> Owner;
  bool IsMirror = false;
  Ref<NetworkObject> TargetMirror;
  int32_t ResourceHashAddress = 0;
  Vec3 Position, Rotation;  // at its creation, angles in degrees

  bool IsOwner() const { return Owner && Owner->IsMe; }
  bool HasControl() const { return IsOwner() && !IsMirror; }

  // --- Parameters. Setting a value that it has already changes nothing, a 32-bit float excepted. A place or
  // turn that isn't made of numbers is refused.
  void SetParam(std::string_view name, Value value);
  void SetBool(std::string_view name, bool value) { SetParam(name, value); }
  void SetInt(std::string_view name, int32_t value) { SetParam(name, value); }
  void SetByte(std::string_view name, uint8_t value) { SetParam(name, value); }
  void SetDouble(std::string_view name, double value) { SetParam(name, value); }
  void SetFloat(std::string_view name, float value) { SetParam(name, value); }
  void SetVector3(std::string_view name, Vec3 value) { SetParam(name, value); }
  void SetQuaternion(std::string_view name, Quaternion value) { SetParam(name, value); }
  void SetVector2(std::string_view name, Vec2 value) {
    SetParam(name, value);
  }  // stays here: it can't travel

  // The default where there is no value yet, or one of another type.
  template <class T>
  T GetParam(std::string_view name, T defaultValue = {}) const {
    const Param* param = Find(NameToHash(name));
    const T* value = param ? std::get_if<T>(&param->record.value) : nullptr;
    return value ? *value : defaultValue;
  }
  bool GetBool(std::string_view name, bool def) const { return GetParam(name, def); }
  int32_t GetInt(std::string_view name, int32_t def) const { return GetParam(name, def); }
  uint8_t GetByte(std::string_view name, uint8_t def) const { return GetParam(name, def); }
  double GetDouble(std::string_view name, double def) const { return GetParam(name, def); }
  float GetFloat(std::string_view name, float def) const { return GetParam(name, def); }
  Vec3 GetVector3(std::string_view name) const { return GetParam<Vec3>(name); }
  Vec2 GetVector2(std::string_view name) const { return GetParam<Vec2>(name); }
  Quaternion GetQuaternion(std::string_view name) const { return GetParam<Quaternion>(name); }

  // When a value comes from its owner's client.
  void OnChangeParam(std::string_view name, Callback<> action);

  struct Param {
    ParamRecord record;
    bool needToSend = false;  // set here once: it goes along with every later change
    Event<> onChange;
  };
  const std::vector<std::unique_ptr<Param>>& Params() const { return networkParams; }
  // When the value was set, by the handler's LocalTime; 0 while there is none.
  float LocalSetTime(std::string_view name) const;

  // Whether the thing is there at all: follows the owner's node.
  bool Active() const { return GetBool("active", true); }
  void SetActive(bool on) { SetBool("active", on); }

  // --- Calls: on every client that the object reaches, the own included, or on its owner's alone. False, and
  // nothing is sent, with more arguments than a call can carry.
  bool RPC(std::string_view methodName, std::vector<Value> arguments = {},
           NetRPCMode mode = NetRPCMode::ToAll);
  using Call = Callback<const Player*, const std::vector<Value>&>;  // the caller, none once it has left
  void AnswerCall(std::string_view methodName, Call method,
                  std::source_location where = std::source_location::current());

  // --- In every step of the world's clock, and in every frame; the highest order first.
  void OnNetFixedUpdate(Callback<> method, int order = 0);
  void OnNetViewUpdate(Callback<> method, int order = 0);

  void OnEnable() override;
  void OnDisable() override;

  static int32_t NameToHash(std::string_view name);

 private:
  friend class GameNetworkHandler;
  const Param* Find(int32_t hash) const;
  Param& Upsert(int32_t hash);
  void TellActive();
  Bytes GetChangeNetParamsData() const;  // none: nothing was ever set here
  void SetNetParamData(const std::vector<ParamRecord>& params);
  // The same for a thing that enters this client's world: before it wakes, and after.
  void Prepare(const std::vector<ParamRecord>& stored);
  void Restore(const std::vector<ParamRecord>& stored);
  void Apply(const std::vector<ParamRecord>& params);
  void Answer(const Player* caller, int32_t method, const std::vector<Value>& arguments);

  Ref<GameNetworkHandler> handler;
  bool listedAsChanged = false;
  std::vector<std::unique_ptr<Param>> networkParams;
  std::unordered_map<int32_t, Event<const Player*, const std::vector<Value>&>> methods;
};

// What networked things are made from, known to every client under the same path.
namespace NetResources {
using Build = std::function<void(NetworkObject&)>;  // puts the looks and the behaviour on its node
int32_t Add(std::string path, Build build);         // returns the hash that names it in packets

struct Resource {
  std::string path;
  Build build;
};
const Resource* Find(int32_t hash);
}  // namespace NetResources

}  // namespace realtime
