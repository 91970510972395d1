// A game server of its own for one trial: started, commanded, killed and started anew on the same port.
#pragma once

#include <functional>

#include "platform/Json.h"
#include "tests/support/Program.h"

namespace soak {

class GameServer {
 public:
  // Further arguments as `dev_server --help` names them.
  GameServer(std::filesystem::path data, std::vector<std::string> arguments);

  // False when it isn't ready within half a minute.
  bool Start();
  void Kill() { program->Kill(); }
  // To its control, whose answer is one JSON value; empty when there is none.
  platform::JsonObject Tell(const std::string& command);

  int Port() const { return port; }
  // Listens to what it says.
  void Hear();
  const Program& Its() const { return *program; }

 private:
  bool Until(const std::function<bool()>& reached, double seconds);

  std::filesystem::path data;
  std::vector<std::string> arguments;
  std::unique_ptr<Program> program;
  int port = 0, control = 0;
  bool isReady = false;
};

}  // namespace soak
