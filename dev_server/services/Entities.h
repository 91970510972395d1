// The entities: design data that clients read, as the sample content gives them and the control changes them.
#pragma once

#include "dev_server/Server.h"

namespace dev_server {

class Entities {
 public:
  explicit Entities(Server& server);

  // As that player's client gets them. An address that begins with "{web}" is a page of this server's, and
  // "{day 3}" is the time at which the player's third day begins.
  std::string Sent(const Json& entities, const Account* player) const;
  // {"name","group","properties"}; none where there is no such entity.
  const JsonObject* Find(const std::string& group, const std::string& name) const;
  // A property's value as text, "" where it is missing.
  std::string Property(const std::string& group, const std::string& name, std::string_view property) const;

  // Changes a property or adds it, with the entity if need be, and tells everybody online. Lasts beyond a
  // restart.
  void SetProperty(const std::string& group, const std::string& name, const std::string& property,
                   const std::string& type, const std::string& data);
  void Remove(const std::string& group, const std::string& name) {
    if (Find(group, name)) Replace(group, name, {});
  }

 private:
  void Replace(const std::string& group, const std::string& name, const JsonObject& entity);
  Server& server;
  std::vector<JsonObject> entities;  // in the order of the sample
};

}  // namespace dev_server
