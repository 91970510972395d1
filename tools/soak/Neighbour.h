// A player without an app, on a game server in the same program: what they do are the calls that any app
// would make.
#pragma once

#include "dev_server/Server.h"
#include "framework/data/Value.h"

namespace soak {

using namespace platform;

class Neighbour {
 public:
  // A new player, who is there.
  Neighbour(dev_server::Server& server, std::string key, const std::string& name);
  ~Neighbour() { Leave(); }
  Neighbour(const Neighbour&) = delete;

  void Come();
  void Leave();
  bool IsThere() const { return connection != nullptr; }

  // What a request is answered with: "Friends.AcceptFriendRequest".
  JsonObject Ask(const std::string& request, const JsonObject& input = {});
  // The same of an entity's procedure: "Manager>Donation>SendCoin".
  Json Call(const std::string& procedure, const Json& argument = nullptr);
  void Say(const JsonObject& message);
  // A call to everybody at the table: "Net_SendQuickChat".
  void CallTable(std::string_view method, const framework::Arguments& arguments);

  dev_server::Account& Account() { return *server.world.accounts.Edit(id); }

  dev_server::Server& server;
  const std::string key;  // how encounters call the player, whose name may change
  std::string id;

 private:
  struct Ear;
  std::string token;
  std::shared_ptr<dev_server::Connection> connection;
  JsonObject answer;  // to the last request
  Json result;        // of the last call
  int asked = 0;
};

}  // namespace soak
