// A player's app as a process of its own that does what the test says: see tools/puppet/main.cpp.
#pragma once

#include <fcntl.h>

#include "tests/support/ServerProgram.h"

class Puppet {
 public:
  Puppet(const ServerProgram& server, const std::filesystem::path& data) : Puppet(server.port, data) {}
  Puppet(int port, const std::filesystem::path& data) {
    int in[2], out[2];
    EXPECT_EQ(pipe2(in, O_CLOEXEC) | pipe2(out, O_CLOEXEC), 0);
    std::string program = ServerProgram::Folder() / "puppet";
    std::string address = "ws://127.0.0.1:" + std::to_string(port);
    process = fork();
    if (process == 0) {
      dup2(in[0], STDIN_FILENO);
      dup2(out[1], STDOUT_FILENO);
      execl(program.c_str(), program.c_str(), address.c_str(), data.c_str(), nullptr);
      _exit(127);
    }
    close(in[0]);
    close(out[1]);
    orders = fdopen(in[1], "w");
    answers = fdopen(out[0], "r");
  }
  Puppet(const Puppet&) = delete;
  ~Puppet() { Kill(); }

  // "" where it could not be done, else "ok" and what there is to say.
  std::string Do(const std::string& order) {
    std::fprintf(orders, "%s\n", order.c_str());
    std::fflush(orders);
    char line[1024] = "";
    std::string answer = std::fgets(line, sizeof line, answers) ? line : "no\n";
    answer.pop_back();
    return answer == "no" ? "" : answer;
  }
  // At once, as a phone whose battery is empty.
  void Kill() {
    if (process < 0) return;
    kill(process, SIGKILL);
    waitpid(std::exchange(process, -1), nullptr, 0);
    std::fclose(orders);
    std::fclose(answers);
  }

 private:
  pid_t process = -1;
  FILE *orders = nullptr, *answers = nullptr;
};
