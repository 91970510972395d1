// Benchmarks of a whole player: each run is a process of its own, so that nothing is warm, and the game
// server is another, so that its work isn't counted.
#pragma once

#include <fmt/format.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <ctime>
#include <string>

#include "framework/net/SessionServer.h"
#include "platform/Json.h"
#include "platform/MainThread.h"

namespace bench {

// What this thread has worked, in seconds: other programs on the machine make no difference to it.
inline double Worked() {
  timespec time{};
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
}

// Lets everybody in and gives them this content. Tells its port through the pipe.
[[noreturn]] inline void ServeContent(int portPipe, const std::string& content) {
  using namespace framework;
  using namespace platform;
  MainThread::Reset();
  SessionServer server{SessionServer::Options{}};
  server.OnSession.Add(Bind(server, [&](SessionServer::Session& session) {
    session.OnText.Add(Bind(session, [&](const std::string& text) {
      JsonObject message = ParseJsonObject(text);
      const Json* data = Find(message, "data");
      std::string name = data ? TextOf(Find(*data, "name")) : "";
      if (name.empty()) return;
      std::string result = name == "Register" ? R"({"LoginToken":"t"})"
                           : name == "Login"  ? R"({"Status":"Success","HighestAvailableVersion":1})"
                                              : content;
      session.Send(fmt::format(R"({{"type":"Response","data":{{"id":"{}","result":{}}}}})",
                               TextOf(Find(*data, "id")), result),
                   true);
    }));
  }));
  int port = server.Port();
  if (write(portPipe, &port, sizeof port) != sizeof port) _exit(1);
  while (true) {
    MainThread::WaitForPending(1);
    MainThread::RunPending();
  }
}

// The server of a benchmark's runs; it ends with this object.
class ContentServer {
 public:
  explicit ContentServer(const std::string& content) {
    if (pipe(results) != 0) return;
    process = fork();
    if (process == 0) ServeContent(results[1], content);
    if (read(results[0], &port, sizeof port) != sizeof port) port = 0;
  }
  ~ContentServer() {
    if (process <= 0) return;
    kill(process, SIGKILL);
    waitpid(process, nullptr, 0);
  }
  ContentServer(const ContentServer&) = delete;

  // What `work` answers for the port, in a process of its own. False when that came to nothing.
  template <class Result, class Work>
  bool Run(Result& result, Work work) {
    pid_t player = fork();
    if (player == 0) {
      Result own = work(port);
      _exit(write(results[1], &own, sizeof own) == sizeof own ? 0 : 1);
    }
    int status = 0;
    waitpid(player, &status, 0);
    return status == 0 && read(results[0], &result, sizeof result) == sizeof result;
  }

 private:
  int results[2] = {-1, -1};
  pid_t process = -1;
  int port = 0;
};

}  // namespace bench
