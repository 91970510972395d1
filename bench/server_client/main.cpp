// How long a player waits between connecting and being online, and how long the picture stands still for it.
#include <fmt/core.h>
#include <malloc.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <thread>

#include "framework/data/QuarnConfig.h"
#include "framework/net/SessionServer.h"
#include "platform/MainThread.h"
#include "platform/device/Folders.h"
#include "platform/objects/Frame.h"
#include "platform/objects/Global.h"
#include "server_client/core/QuarnServer.h"
#include "tests/platform/device/TempFolder.h"

namespace server_client {
namespace {

constexpr double kFrame = 1 / 60.0;

double Now() {
  return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

// 500 entities, and 200 KB in the client's tree.
std::string MakeContent() {
  JsonArray entities;
  for (int i = 0; i < 500; ++i) {
    JsonArray properties;
    for (int k = 0; k < 10; ++k)
      properties.push_back(
          {{"name", fmt::format("Property{}", k)}, {"type", "Int"}, {"data", fmt::format("{}", i * k)}});
    entities.push_back(
        {{"name", fmt::format("Entity{}", i)}, {"group", "Manager"}, {"properties", properties}});
  }
  JsonObject client;
  size_t size = 0;
  for (int i = 0; size < 200'000; ++i) {
    JsonObject group;
    for (int k = 0; k < 20; ++k)
      group[fmt::format("Item{}", k)] = {{"Count", i + k}, {"Skin", "Skin_01"}, {"New", true}};
    size += WriteJson(group).size();
    client[fmt::format("Group{}", i)] = std::move(group);
  }
  JsonObject content{{"Entities", WriteJson(entities)},
                     {"Nickname", "Sara"},
                     {"Avatar", "{}"},
                     {"AccountId", "acc-1001"},
                     {"UniqueId", "S4R4"},
                     {"ServerVersion", "1.0"},
                     {"StoreProducts", "[]"},
                     {"GameSession", JsonObject()},
                     {"FlexData.Client", std::move(client)},
                     {"FlexData.Profile", JsonObject()},
                     {"ServerTime_utc", "2026-12-31T12:00:00Z"},
                     {"Resources.Detail", JsonArray()},
                     {"ABTestings", JsonArray()},
                     {"GooglePlay", {{"Exist", false}}},
                     {"Clan", {{"Exist", false}}}};
  return WriteJson(content);
}

// A process of its own, so that its work isn't counted here.
[[noreturn]] void Serve(int portPipe) {
  MainThread::Reset();
  std::string content = MakeContent();
  SessionServer server{SessionServer::Options{}};
  server.OnSession.Add(Bind(server, [&](SessionServer::Session& session) {
    session.OnText.Add(Bind(session, [&](const std::string& text) {
      JsonObject message = ParseJsonObject(text);
      const Json* data = Find(message, "data");
      std::string name = data ? TextOf(Find(*data, "name")) : "";
      if (name.empty()) return;
      std::string result = name == "Register" ? R"({"LoginToken":"t"})"
                           : name == "Login"  ? R"({"Status":"Success","HighestAvailableVersion":1.7})"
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

struct Login {
  double whole = 0, longest = 0;  // seconds
};

Login Measure(int port) {
  QuarnConfig::Use(QuarnConfig{.ServerAddress = "ws://127.0.0.1", .ServiceName = "Dovi", .Port = port});
  QuarnServer::Wakeup();
  for (int i = 0; i < 10; ++i) Frame::Run(kFrame);
  Login login;
  double start = Now();
  QuarnServer::Connect();
  for (double next = start; !QuarnServer::IsOnline() && next < start + 5; next += kFrame) {
    std::this_thread::sleep_for(std::chrono::duration<double>(next - Now()));
    double begin = Now();
    Frame::Run(kFrame);
    login.longest = std::max(login.longest, Now() - begin);
  }
  login.whole = QuarnServer::IsOnline() ? Now() - start : 1e3;
  for (int i = 0; i < 90; ++i) {  // the first save comes within a second
    double begin = Now();
    Frame::Run(kFrame);
    login.longest = std::max(login.longest, Now() - begin);
  }
  Frame::Reset();
  ResetGlobals();
  return login;
}

void Print(const char* name, double milliseconds, double aim) {
  fmt::print("{}\t{:.1f} ms\t< {:.0f} ms\t{}\n", name, milliseconds, aim,
             milliseconds < aim ? "met" : "missed");
}

void Run() {
  int ports[2];
  if (pipe(ports) != 0) return;
  pid_t server = fork();
  if (server == 0) Serve(ports[1]);
  int port = 0;
  if (read(ports[0], &port, sizeof port) != sizeof port) return;
  MainThread::Reset();
  TempFolder folder;
  Folders::SetData(folder.path);
  std::vector<Login> logins;
  for (int i = 0; i < 9; ++i) logins.push_back(Measure(port));
  kill(server, SIGKILL);
  waitpid(server, nullptr, 0);

  // The typical one, at 60 frames a second; the first also registers.
  std::vector<double> whole, longest;
  for (const Login& login : logins) {
    whole.push_back(login.whole * 1000);
    longest.push_back(login.longest * 1000);
  }
  std::sort(whole.begin(), whole.end());
  std::sort(longest.begin(), longest.end());
  Print("from connecting to online, 500 entities and 200 KB", whole[4], 150);
  Print("longest frame of such a login", longest[4], 1000 * kFrame);
}

}  // namespace
}  // namespace server_client

int main() {
  // As the app has it: what is freed is kept.
  mallopt(M_TRIM_THRESHOLD, 128 << 20);
  mallopt(M_MMAP_THRESHOLD, 31 << 20);
  server_client::Run();
}
