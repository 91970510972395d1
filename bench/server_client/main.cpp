// How long a player waits between connecting and being online, and how long the picture stands still for it.
#include <fmt/core.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <thread>

#include "bench/Rows.h"
#include "framework/data/QuarnConfig.h"
#include "framework/net/SessionServer.h"
#include "platform/MainThread.h"
#include "platform/Memory.h"
#include "platform/device/Folders.h"
#include "platform/objects/Frame.h"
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
  double whole = 1e3, longest = 0;  // seconds
};

// Frames at their time, and how long the main thread works on one.
void RunFrames(Login& login, int count, const std::function<bool()>& done) {
  auto worked = [] {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
  };
  double next = Now();
  for (int i = 0; i < count && !done(); ++i) {
    std::this_thread::sleep_for(std::chrono::duration<double>(next - Now()));
    next += kFrame;
    double begin = worked();
    Frame::Run(kFrame);
    login.longest = std::max(login.longest, worked() - begin);
  }
}

Login Measure(int port) {
  Memory::Prepare();
  MainThread::Reset();
  TempFolder folder;
  Folders::SetData(folder.path);
  QuarnConfig::Use(QuarnConfig{.ServerAddress = "ws://127.0.0.1", .ServiceName = "Dovi", .Port = port});
  QuarnServer::Wakeup();
  Login start, login;
  RunFrames(start, 30, [] { return false; });  // the login scene comes up

  double begin = Now();
  QuarnServer::Connect();
  RunFrames(login, 300, QuarnServer::IsOnline);
  if (QuarnServer::IsOnline()) login.whole = Now() - begin;
  RunFrames(login, 70, [] { return false; });  // the first save follows within a second
  Frame::Reset();
  return login;
}

// In a process of its own: what it gives goes through a pipe.
template <class Work>
pid_t Fork(int out, Work work) {
  pid_t process = fork();
  if (process != 0) return process;
  auto result = work();
  _exit(write(out, &result, sizeof result) == sizeof result ? 0 : 1);
}

void Print(const char* name, double seconds, double aim) {
  bench::Rows::Print(name, fmt::format("{:.1f} ms", seconds * 1000), fmt::format("< {:.0f} ms", aim * 1000),
                     seconds < aim);
}

// Each login is the first of its process, as a player's is: it registers, and nothing is warm.
void Run() {
  int results[2];
  if (pipe(results) != 0) return;
  pid_t server = fork();
  if (server == 0) Serve(results[1]);
  int port = 0;
  if (read(results[0], &port, sizeof port) != sizeof port) return;

  std::vector<double> whole, longest;
  for (int i = 0; i < 7; ++i) {
    pid_t player = Fork(results[1], [&] { return Measure(port); });
    Login login;
    if (read(results[0], &login, sizeof login) != sizeof login) return;
    waitpid(player, nullptr, 0);
    whole.push_back(login.whole);
    longest.push_back(login.longest);
  }
  kill(server, SIGKILL);
  waitpid(server, nullptr, 0);
  std::sort(whole.begin(), whole.end());
  std::sort(longest.begin(), longest.end());
  Print("from connecting to online, 500 entities and 200 KB", whole[3], 0.15);
  Print("longest frame of such a login", longest[3], kFrame);
}

}  // namespace
}  // namespace server_client

int main() { server_client::Run(); }
