#include "server_client/core/Entity.h"

#include "framework/util/Numbers.h"
#include "server_client/core/Fields.h"

namespace server_client {
namespace {

constexpr std::array<std::string_view, 12> kTypes = {"None",        "String",     "Float",       "Int",
                                                     "Curve",       "Bool",       "AssetBundle", "Entity",
                                                     "ArrayEntity", "Dictionary", "ArrayString", "LString"};

}  // namespace

std::optional<int32_t> Property::TryInt() const { return ParseInt(data); }
std::optional<float> Property::TryFloat() const { return ParseFloat(data); }
std::optional<bool> Property::TryBool() const { return ParseBool(data); }

const DataCurve& Property::AsCurve() const {
  if (!curve) curve = std::make_shared<DataCurve>(DataCurve::Pars(data).value_or(DataCurve()));
  return *curve;
}

const LString& Property::AsLString() const {
  if (!text) text = std::make_shared<LString>(LString::Parse(data).value_or(LString()));
  return *text;
}

EntityRef Property::AsEntity() const {
  if (entity || data.empty()) return entity;
  // A reference is looked up again until it leads somewhere.
  size_t sign = data.find('>');
  if (sign != std::string::npos && data.find('>', sign + 1) == std::string::npos)
    entity = QuarnServer::EntityManager::GetEntity(data);
  if (entity || isNoEntity) return entity;
  try {
    entity = Entity::Parse(ParseJsonObject(data));
  } catch (const BadField&) {
    isNoEntity = true;
  }
  return entity;
}

std::vector<EntityRef> Property::AsArrayEntity() const {
  std::vector<EntityRef> found;
  std::string_view rest = data;
  while (!rest.empty()) {
    std::string_view address = rest.substr(0, rest.find(','));
    rest.remove_prefix(std::min(rest.size(), address.size() + 1));
    if (EntityRef one = QuarnServer::EntityManager::GetEntity(address)) found.push_back(std::move(one));
  }
  return found;
}

Property Property::Parse(const JsonObject& jObject) {
  Property property;
  property.name = TextIn(jObject, "name");
  property.type = MemberNamed<Type>(TextIn(jObject, "type"), kTypes).value_or(Type::None);
  property.data = TextIn(jObject, "data");
  return property;
}

JsonObject Property::ToJObject() const {
  return {{"name", name}, {"type", kTypes[static_cast<size_t>(type)]}, {"data", data}};
}

const Property& Entity::operator[](std::string_view propertyName) const {
  for (const Property& property : properties)
    if (property.name == propertyName) return property;
  Property& none = missing[std::string(propertyName)];
  none.notExist = true;
  none.name = propertyName;
  return none;
}

bool Entity::HasProperty(std::string_view Name) const { return !(*this)[Name].notExist; }

void Entity::SetProperties(const Entity& other) {
  properties = other.properties;
  missing.clear();
}

EntityRef Entity::Parse(const JsonObject& jObject) {
  auto entity = std::make_shared<Entity>(TextIn(jObject, "name"), TextIn(jObject, "group"));
  entity->properties = ParseList<Property>(NeedArray(jObject, "properties"));
  return entity;
}

JsonObject Entity::ToJObject() const {
  JsonArray all;
  all.reserve(properties.size());
  for (const Property& property : properties) all.push_back(property.ToJObject());
  return {{"name", name}, {"group", group}, {"properties", std::move(all)}};
}

EntityRef EntityOfKey(std::string_view Key, const std::vector<KeyEntityData>& keys,
                      const std::vector<EntityRef>& entities) {
  for (const KeyEntityData& key : keys) {
    if (key.Key != Key) continue;
    for (const EntityRef& entity : entities)
      if (entity->name == key.EntityName && entity->group == key.EntityGroup) return entity;
    return nullptr;
  }
  return nullptr;
}

}  // namespace server_client
