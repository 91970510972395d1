#include "tools/soak/GameServer.h"

#include <fmt/format.h>

#include <chrono>

#include "platform/MainThread.h"
#include "platform/net/Http.h"
#include "platform/objects/Ref.h"

namespace soak {

using namespace platform;

GameServer::GameServer(std::filesystem::path data, std::vector<std::string> arguments)
    : data(std::move(data)), arguments(std::move(arguments)) {}

bool GameServer::Start() {
  std::vector<std::string> all = {
      Program::File("dev_server"), "--with-parent", "--port",     std::to_string(port), "--control",
      std::to_string(control),     "--data",        data.string()};
  all.insert(all.end(), arguments.begin(), arguments.end());
  isReady = false;
  program = std::make_unique<Program>(all, data / "server.errors");
  return Until([this] { return isReady; }, 30);
}

void GameServer::Hear() {
  while (auto line = program->Hear()) {
    std::sscanf(line->c_str(), "control on 127.0.0.1:%d", &control);
    isReady |= std::sscanf(line->c_str(), "listening on 127.0.0.1:%d", &port) == 1;
  }
}

JsonObject GameServer::Tell(const std::string& command) {
  std::optional<JsonObject> answer;
  Tracked ears;  // the program may end before it answers
  Http::Post({.url = fmt::format("http://127.0.0.1:{}/", control), .timeLimit = 10}, command,
             Bind(ears, [&](const HttpResponse& response) { answer = ParseJsonObject(response.body); }));
  Until([&] { return answer.has_value(); }, 11);
  return answer.value_or(JsonObject());
}

bool GameServer::Until(const std::function<bool()>& reached, double seconds) {
  auto now = [] { return std::chrono::steady_clock::now(); };
  for (auto end = now() + std::chrono::duration<double>(seconds); !reached();) {
    if (now() > end || program->HasEnded()) return false;
    Program::WaitForAny({program.get()}, 0.002);
    Hear();
    MainThread::RunPending();
  }
  return true;
}

}  // namespace soak
