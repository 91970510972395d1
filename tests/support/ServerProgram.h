// The game server as a process of its own, on ports and with a world of its own. It ends with its test.
#pragma once

#include <gmock/gmock.h>

#include <cstdio>

#include "platform/MainThread.h"
#include "platform/net/Http.h"
#include "tests/platform/device/TempFolder.h"
#include "tests/support/Program.h"

class ServerProgram {
 public:
  // See dev_server --help. `handles`: how many files and links it may have open.
  explicit ServerProgram(const std::vector<std::string>& options = {}, rlim_t handles = 0)
      : program(Command(options, data.path), {}, handles) {
    while (!port) {
      auto line = program.HearNext();
      if (!line) break;
      std::sscanf(line->c_str(), "control on 127.0.0.1:%d", &control);
      std::sscanf(line->c_str(), "listening on 127.0.0.1:%d", &port);
    }
    EXPECT_NE(port, 0) << "The game server doesn't run.";
  }
  ~ServerProgram() { Stop(); }
  ServerProgram(const ServerProgram&) = delete;

  void Signal(int signal) const { program.Signal(signal); }
  // What the program ended with: 0 when all went well.
  int Wait() { return program.Finish(); }
  int Stop() { return Signal(SIGTERM), Wait(); }

  // Its answer to a command for the control port.
  std::string Tell(const std::string& command) const {
    platform::Tracked waiter;
    std::string answer;
    auto call =
        platform::Http::Post({.url = "http://127.0.0.1:" + std::to_string(control) + "/", .timeLimit = 30},
                             command, Bind(waiter, [&](const platform::HttpResponse& response) {
                               EXPECT_EQ(response.error, "") << command;
                               answer = response.body;
                             }));
    while (call.IsRunning()) {
      platform::MainThread::WaitForPending(0.1);
      platform::MainThread::RunPending();
    }
    return answer;
  }

  const std::filesystem::path& Data() const { return data.path; }
  // Seconds that it has worked so far.
  double Worked() const {
    clockid_t clock = 0;
    timespec time{};
    clock_getcpuclockid(program.Id(), &clock);
    clock_gettime(clock, &time);
    return static_cast<double>(time.tv_sec) + 1e-9 * static_cast<double>(time.tv_nsec);
  }

  int port = 0;
  int control = 0;  // see Tell

 private:
  static std::vector<std::string> Command(const std::vector<std::string>& options, const std::string& data) {
    std::vector<std::string> command = {
        Program::File("dev_server"), "--with-parent", "--port", "0", "--control", "0", "--data", data};
    command.insert(command.end(), options.begin(), options.end());
    return command;
  }

  platform::TempFolder data;
  Program program;
};
