// How long a player waits between connecting and being online, and how long the picture stands still for it.
#include <thread>

#include "bench/Processes.h"
#include "bench/Rows.h"
#include "framework/data/QuarnConfig.h"
#include "platform/MainThread.h"
#include "platform/Memory.h"
#include "platform/device/Folders.h"
#include "platform/objects/Frame.h"
#include "server_client/core/QuarnServer.h"
#include "tests/platform/device/TempFolder.h"

namespace server_client {
namespace {

using namespace bench;

constexpr double kFrame = 1 / 60.0;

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

struct Login {
  double whole = 1e3, longest = 0;  // seconds
};

// Frames at their time, and how long the main thread works on one.
void RunFrames(Login& login, int count, const std::function<bool()>& done) {
  double next = Now();
  for (int i = 0; i < count && !done(); ++i) {
    std::this_thread::sleep_for(std::chrono::duration<double>(next - Now()));
    next += kFrame;
    double begin = Worked();
    Frame::Run(kFrame);
    login.longest = std::max(login.longest, Worked() - begin);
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

void Print(const char* name, double seconds, double aim) {
  bench::Rows::Print(name, fmt::format("{:.1f} ms", seconds * 1000), fmt::format("< {:.0f} ms", aim * 1000),
                     seconds < aim);
}

// Each login is the first of its process, as a player's is: it registers, and nothing is warm.
void Run() {
  ContentServer server(MakeContent());
  std::vector<double> whole, longest;
  for (int i = 0; i < 7; ++i) {
    Login login;
    if (!server.Run(login, Measure)) return;
    whole.push_back(login.whole);
    longest.push_back(login.longest);
  }
  std::sort(whole.begin(), whole.end());
  std::sort(longest.begin(), longest.end());
  Print("from connecting to online, 500 entities and 200 KB", whole[3], 0.15);
  Print("longest frame of such a login", longest[3], kFrame);
}

}  // namespace
}  // namespace server_client

int main() { server_client::Run(); }
