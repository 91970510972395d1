// The game server as a process of its own, on ports and with a world of its own. It ends with its test.
#pragma once

#include <gmock/gmock.h>
#include <signal.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>

#include "platform/MainThread.h"
#include "platform/net/Http.h"
#include "tests/platform/device/TempFolder.h"

class ServerProgram {
 public:
  // See dev_server --help. It may have so many files and links open.
  explicit ServerProgram(std::vector<std::string> options = {}, rlim_t handles = 0) {
    options.insert(options.begin(), {(Folder() / "dev_server").string(), "--with-parent", "--port", "0",
                                     "--control", "0", "--data", data.path.string()});
    std::vector<char*> arguments;
    for (std::string& option : options) arguments.push_back(option.data());
    arguments.push_back(nullptr);
    int pipes[2];
    EXPECT_EQ(pipe(pipes), 0);
    process = fork();
    if (process == 0) {
      dup2(pipes[1], STDOUT_FILENO);
      close(pipes[0]);
      if (rlimit limit{handles, handles}; handles) setrlimit(RLIMIT_NOFILE, &limit);
      execv(arguments[0], arguments.data());
      _exit(127);
    }
    close(pipes[1]);
    output = fdopen(pipes[0], "r");
    char line[256];
    while (!port && std::fgets(line, sizeof line, output)) {
      std::sscanf(line, "control on 127.0.0.1:%d", &control);
      std::sscanf(line, "listening on 127.0.0.1:%d", &port);
    }
    EXPECT_NE(port, 0) << arguments[0] << " doesn't run.";
  }
  ~ServerProgram() {
    if (process > 0) Stop();
  }
  // What the program ended with: 0 when all went well.
  int Stop() { return Signal(SIGTERM), Wait(); }
  void Signal(int signal) const { kill(process, signal); }
  int Wait() {
    int status = -1;
    waitpid(std::exchange(process, -1), &status, 0);
    std::fclose(output);
    return status;
  }
  ServerProgram(const ServerProgram&) = delete;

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

  // Of all programs.
  static std::filesystem::path Folder() {
    const char* build = std::getenv("DOVI_BUILD_DIR");
    return build ? std::filesystem::path(build)
                 : std::filesystem::read_symlink("/proc/self/exe").parent_path();
  }
  const std::filesystem::path& Data() const { return data.path; }
  // Seconds that it has worked so far.
  double Worked() const {
    clockid_t clock = 0;
    timespec time{};
    clock_getcpuclockid(process, &clock);
    clock_gettime(clock, &time);
    return static_cast<double>(time.tv_sec) + 1e-9 * static_cast<double>(time.tv_nsec);
  }

  int port = 0;
  int control = 0;  // see Tell

 private:
  platform::TempFolder data;
  pid_t process = -1;
  FILE* output = nullptr;
};
