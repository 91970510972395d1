// A player's app as a process of its own that does what the test says: `puppet --help` names the orders.
#pragma once

#include "tests/support/ServerProgram.h"

class Puppet {
 public:
  Puppet(const ServerProgram& server, const std::filesystem::path& data) : Puppet(server.port, data) {}
  Puppet(int port, const std::filesystem::path& data)
      : program({Program::File("puppet"), "ws://127.0.0.1:" + std::to_string(port), data}) {}

  // "" where it could not be done, else "ok" and what there is to say.
  std::string Do(const std::string& order) {
    program.Say(order);
    std::string answer = program.HearNext().value_or("no");
    return answer == "no" ? "" : answer;
  }
  // At once, as a phone whose battery is empty.
  void Kill() { program.Kill(); }

 private:
  Program program;
};
