#include "dev_server/services/Entities.h"

#include "framework/data/SampleContent.h"
#include "framework/util/Numbers.h"

namespace dev_server {
namespace {

std::string Key(const JsonObject& entity) { return Text(entity, "group") + ">" + Text(entity, "name"); }

}  // namespace

Entities::Entities(Server& server) : server(server) {
  Json all =
      ParseJson(Text(SampleContent::ContentReply(server.settings.sample), "Entities")).value_or(JsonArray());
  if (all.is_array())
    for (const Json& entity : all.get_array())
      if (entity.is_object()) entities.push_back(entity.get_object());
  for (auto& [key, changed] : server.world.entities) {
    std::erase_if(entities, [&](auto& entity) { return Key(entity) == key; });
    if (!changed.empty()) entities.push_back(changed);
  }

  server.OnContent(
      [this](Account& me, JsonObject& content) { content["Entities"] = Sent(ArrayOf(entities), &me); });

  server.OnRequest("Entity.Update", [this](Account& me, const JsonObject& input) -> JsonObject {
    const JsonObject* entity = Find(Text(input, "Group"), Text(input, "Name"));
    if (!entity) return {{"Success", false}};
    return {{"Success", true}, {"Data", Sent(*entity, &me)}};
  });
}

std::string Entities::Sent(const Json& some, const Account* player) const {
  std::string text = WriteJson(some);
  for (size_t at = 0; (at = text.find("{web}", at)) != std::string::npos;)
    text.replace(at, 5, server.webAddress);
  constexpr std::string_view kDay = "{day ";
  for (size_t at = 0; (at = text.find(kDay, at)) != std::string::npos; ++at) {
    size_t number = at + kDay.size(), end = text.find('}', number);
    auto day = end == std::string::npos ? std::nullopt : ParseInt(text.substr(number, end - number));
    DateTime joined = player ? player->created : server.Utc();
    if (day) text.replace(at, end + 1 - at, (joined + TimeSpan::FromSeconds(86400. * (*day - 1))).Iso());
  }
  return text;
}

const JsonObject* Entities::Find(const std::string& group, const std::string& name) const {
  for (auto& entity : entities)
    if (Text(entity, "name") == name && Text(entity, "group") == group) return &entity;
  return nullptr;
}

std::string Entities::Property(const std::string& group, const std::string& name,
                               std::string_view property) const {
  if (const JsonObject* entity = Find(group, name))
    for (const Json& item : List(*entity, "properties"))
      if (TextOf(dev_server::Find(item, "name")) == property) return TextOf(dev_server::Find(item, "data"));
  return "";
}

void Entities::SetProperty(const std::string& group, const std::string& name, const std::string& property,
                           const std::string& type, const std::string& data) {
  const JsonObject* known = Find(group, name);
  JsonObject entity = known ? *known : JsonObject{{"name", name}, {"group", group}};
  JsonArray properties;
  for (const Json& item : List(entity, "properties"))
    if (TextOf(dev_server::Find(item, "name")) != property) properties.push_back(item);
  properties.push_back(JsonObject{{"name", property}, {"type", type}, {"data", data}});
  entity["properties"] = std::move(properties);

  Replace(group, name, entity);
}

void Entities::Replace(const std::string& group, const std::string& name, const JsonObject& entity) {
  std::string key = group + ">" + name;
  server.world.entities[key] = entity;
  std::erase_if(entities, [&](auto& other) { return Key(other) == key; });
  if (!entity.empty()) entities.push_back(entity);
  for (auto& connection : server.Connections()) {
    if (!connection->online) continue;
    Json data = entity.empty() ? Json(nullptr) : Json(Sent(entity, connection->account));
    connection->Send({{"type", "Entity.Update"}, {"Name", name}, {"Group", group}, {"Data", data}});
  }
}

}  // namespace dev_server
