// One connected client, as the services see it.
#pragma once

#include <functional>
#include <memory>

#include "dev_server/World.h"

namespace dev_server {

class Server;

// The wire under a connection. Tests put their own here.
class Link {
 public:
  virtual ~Link() = default;
  virtual void Send(std::string text) = 0;
  virtual void Send(Bytes bytes) = 0;
  virtual void End() = 0;  // tells the client that its session is over
  virtual void Cut() = 0;  // breaks the wire without a word; the client may come back to its session
};

class Connection : public std::enable_shared_from_this<Connection> {
 public:
  Connection(Server& server, std::unique_ptr<Link> link) : server(server), link(std::move(link)) {}

  void Send(const JsonObject& message);
  void Send(Bytes bytes);

  Server& server;
  std::unique_ptr<Link> link;
  Account* account = nullptr;          // since a login that succeeded
  bool online = false;                 // since the content was answered: pushes are sent from then on
  bool away = false;                   // the wire is broken, the session still stands
  JsonObject clientNews, profileNews;  // changes of the data trees that the player hasn't been told
};

// The answer that a request waits for, to be given once, at any time. Whatever the server has changed for the
// player is told first.
class Answer {
 public:
  Answer() = default;  // nobody waits
  Answer(std::weak_ptr<Connection> to, std::string request, std::string id)
      : to(std::move(to)), request(std::move(request)), id(std::move(id)) {}
  // `afterwards` runs when the answer is on its way, which may be later, or never.
  void operator()(JsonObject result, std::function<void(Connection& to)> afterwards = {}) const;

 private:
  std::weak_ptr<Connection> to;
  std::string request, id;
};

}  // namespace dev_server
