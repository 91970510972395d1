// One connected client, as the services see it.
#pragma once

#include <functional>
#include <memory>

#include "dev_server/Faults.h"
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

  // Goes out at the end of the server's round, once what happened in it is saved.
  void Send(const JsonObject& message) { Post(WriteJson(message)); }
  void Send(Bytes bytes) { Post(std::move(bytes)); }

  Server& server;
  std::unique_ptr<Link> link;            // none: the connection has ended
  Account* account = nullptr;            // since a login that succeeded
  std::string device;                    // that it came from, as it says
  bool online = false;                   // since the content was answered: pushes are sent from then on
  bool away = false;                     // the wire is broken, the session still stands
  JsonObject clientNews, profileNews;    // changes of the data trees that the player hasn't been told
  Allowance work = Limits::kGuestsWork;  // before the login

 private:
  using Letter = std::variant<std::string, Bytes>;
  friend Server;
  void Post(Letter letter);
  std::vector<Letter> posted;
};

// Answers a client that waits. What the server has changed in its data trees is sent before the answer.
struct Reply {
  std::weak_ptr<Connection> to;  // none: nobody waits
  std::string id;
  AnswerFault fault;  // what goes wrong on the way

  // `afterwards` runs once it was sent: perhaps later, or never.
  void Send(std::function<void(Connection& to)> send,
            std::function<void(Connection& to)> afterwards = {}) const;
};

// The answer to a request, to be given once, at any time.
struct Answer : Reply {
  void operator()(JsonObject result, std::function<void(Connection& to)> afterwards = {}) const;
};

// The result of an entity call, likewise. A text goes out as it stands.
struct Result : Reply {
  void operator()(const Json& value) const { Send(value, ""); }
  void Refuse(const std::string& error) const { Send("", error); }

 private:
  void Send(const Json& value, const std::string& error) const;
};

}  // namespace dev_server
