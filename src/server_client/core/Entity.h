// What the server defines: prices, rewards, tables and switches as typed properties, and logic to be called
// by name.
#pragma once

#include <limits>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "framework/data/DataCurve.h"
#include "framework/data/LString.h"
#include "framework/data/Records.h"
#include "framework/data/Value.h"
#include "platform/objects/Event.h"

namespace server_client {

struct Entity;

// Entities are shared: whoever holds one keeps it, also when the next login brings new ones.
using EntityRef = std::shared_ptr<Entity>;

// One value of an entity. The server sends every value as a text; reads of the wrong kind give the default.
struct Property {
  enum class Type {
    None,
    String,
    Float,
    Int,
    Curve,
    Bool,
    AssetBundle,
    Entity,
    ArrayEntity,
    Dictionary,
    ArrayString,
    LString
  };

  bool notExist = false;  // the entity has no such property
  std::string name;
  Type type = Type::None;
  std::string data;

  const std::string& AsString() const { return data; }
  int32_t AsInt() const { return AsIntDef(0); }
  int32_t AsIntDef(int32_t Alter) const { return TryInt().value_or(Alter); }
  float AsFloat() const { return AsFloatDef(0); }
  float AsFloatDef(float Alter) const { return TryFloat().value_or(Alter); }
  bool AsBool() const { return AsBoolDef(false); }
  bool AsBoolDef(bool Alter) const { return TryBool().value_or(Alter); }
  std::optional<int32_t> TryInt() const;  // none for a text of another form
  std::optional<float> TryFloat() const;
  std::optional<bool> TryBool() const;

  const DataCurve& AsCurve() const;
  const LString& AsLString() const;
  // The entity that "Group>Name" names or whose JSON stands in the text; none while there is no such entity.
  EntityRef AsEntity() const;
  std::vector<EntityRef> AsArrayEntity() const;  // of "Group>Name,Group>Name": those that exist

  static Property Parse(const JsonObject& jObject);
  JsonObject ToJObject() const;

 private:
  // Read once, then kept. Most properties are only ever texts or numbers, and there are thousands of them.
  mutable std::shared_ptr<const DataCurve> curve;
  mutable std::shared_ptr<const LString> text;
  mutable EntityRef entity;
  mutable bool isNoEntity = false;
};

// How long a call of the server may take, in seconds, until it counts as lost. The next login ends it at
// once. A broken link may still carry it to the server when it is resumed: whoever asks again before that may
// pay twice.
inline constexpr float kLongPatience = 90;
inline constexpr float kShortPatience = 10;  // for what costs nothing to ask again
inline constexpr float kEndlessPatience =
    std::numeric_limits<float>::infinity();  // for what other players decide

// How a called procedure ended. `Value` is as a rule a JSON text with a status of its own.
struct RPCCallBack {
  bool Success = false;
  std::string Error;
  std::string Value;
};

struct Entity : Tracked {
  std::string name, group;
  std::vector<Property> properties;
  bool isUnanswered = false;  // the last Update

  Event<Entity&> OnUpdate;  // the server changed or added it
  Event<Entity&> OnRemove;

  Entity() = default;
  Entity(std::string name, std::string group) : name(std::move(name)), group(std::move(group)) {}

  // The property of exactly that name, or an empty one marked `notExist`. Good until the
  // server changes the entity.
  const Property& operator[](std::string_view propertyName) const;
  bool HasProperty(std::string_view Name) const;

  // Asks the server for the present properties. `OnUpdated` is called in any case, also without an answer.
  void Update(Callback<> OnUpdated = {});

  // Calls a procedure of the entity on the server. `callback` is told once: the answer, or a failure when
  // none has come in time or the callback can't read it (it throws a BadField). `late` hears an answer that
  // comes all the same after that.
  void RPC(std::string_view methodName, Callback<const RPCCallBack&> callback = {},
           const Arguments& objects = {}, float patience = kLongPatience,
           Callback<const RPCCallBack&> late = {}) const;

  // Takes over the properties; who listens to this entity keeps listening.
  void SetProperties(const Entity& other);

  static EntityRef Parse(const JsonObject& jObject);
  JsonObject ToJObject() const;

  bool operator==(const Entity& other) const { return name == other.name && group == other.group; }

 private:
  mutable std::map<std::string, Property, std::less<>> missing;
};

// The first key record of that name leads to the first entity with exactly its name and group; none where
// either is missing.
EntityRef EntityOfKey(std::string_view Key, const std::vector<KeyEntityData>& keys,
                      const std::vector<EntityRef>& entities);

namespace QuarnServer::EntityManager {

// Letter case doesn't matter here; it does in the names of properties.
EntityRef GetEntity(std::string_view address);  // "Group>Name"
EntityRef GetEntity(std::string_view name, std::string_view group);
std::vector<EntityRef> GetEntities(std::string_view group);
std::vector<EntityRef> GetEntities();

// Calls a procedure in the way of Entity::RPC. If the server has no such entity, `callback` is told a failure
// at once, before this returns.
//
//   EntityManager::Call("Manager>Economy", "Claim", Bind(this, [this](const RPCCallBack& result) { ... }),
//                       {day, "gold"});
void Call(std::string_view address, std::string_view methodName,
          const Callback<const RPCCallBack&>& callback = {}, const Arguments& objects = {},
          float patience = kLongPatience, const Callback<const RPCCallBack&>& late = {});

// Asks the server for the present state of an entity that lists others, and of those. What it lists so far is
// asked for along with it: on a slow link that is half the way, as lists seldom change. `done` is called in
// any case, with the items in the order of `names`.
void RefreshList(std::string_view name, std::string_view group, std::string_view itemGroup,
                 std::function<std::vector<std::string>(const Entity& list)> names,
                 Callback<const Entity&, const std::vector<EntityRef>&> done);

}  // namespace QuarnServer::EntityManager
}  // namespace server_client

template <>
struct std::hash<server_client::Entity> {
  size_t operator()(const server_client::Entity& entity) const {
    return std::hash<std::string>()(entity.group + '>' + entity.name);
  }
};
