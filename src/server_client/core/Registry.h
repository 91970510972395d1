// How a service becomes part of the server client: the pushes it answers, what it reads of the login, what it
// saves. The core names no service; they all add themselves in one place.
#pragma once

#include <functional>
#include <string>

#include "platform/Json.h"

namespace server_client {

// What the content reply brings, in the order in which it is applied. Where a step fails, those before it
// stay applied, and the client doesn't go online.
enum class ContentStep {
  Entities = 1,
  Nickname,
  Avatar,
  Account,
  Rating,
  ChatRooms,  // and the server's version
  EntityList,
  StoreProducts,
  Invites,
  Friends,
  Inbox,
  FriendRequestCount,
  PhoneNumber,
  GameSession,
  DataTrees,
  ServerTime,
  Resources,
  ABTestings,
  GooglePlay,
  Clan,
  Online,  // from here on IsOnline is true
  AdvertisingId,
  InitData,
  LoginEvent,
  End
};

class Registry {
 public:
  using Reader = std::function<void(const JsonObject& object)>;

  // Messages that the server sends on its own, by their exact "type". The whole message is handed
  // over, since services nest their data differently. A handler may throw: that is logged, and
  // the next message is handled.
  virtual void OnPush(std::string type, Reader handler) = 0;

  // A part of the content reply. Readers of one step run in the order in which they
  // came, after the core's own.
  virtual void OnContent(ContentStep step, Reader reader) = 0;

  // The link is up, just before the event that says so.
  virtual void OnConnect(std::function<void()> action) = 0;
  // Every login reply, before the client acts on its "Status".
  virtual void OnLoginReply(Reader reader) = 0;

  // The content is another player's than the last one: what a service still knows of that one must go.
  virtual void OnOtherAccount(std::function<void()> action) = 0;

  // A member of the save data: `write` gives it whenever a save is made; `read` gets it when the save is
  // loaded, as null where it is missing.
  virtual void Save(std::string key, std::function<Json()> write, std::function<void(const Json&)> read) = 0;

 protected:
  ~Registry() = default;
};

// The list of all services (services/Services.cpp). Called once for each new server client, before it loads
// its save: the place for what a service does at the client's creation, too.
void RegisterServices(Registry& registry);

}  // namespace server_client
