// How long players wait while others pay and register, on a server that knows ten thousand of them.
#include <deque>

#include "bench/Rows.h"
#include "dev_server/Server.h"
#include "framework/data/SampleContent.h"
#include "framework/net/GameConnection.h"
#include "platform/MainThread.h"
#include "platform/net/NetThread.h"
#include "tests/support/ServerProgram.h"

namespace dev_server {
namespace {

using namespace bench;

constexpr int kAccounts = 10'000, kPlayers = 100;

// As after a season: everybody has friends and a history, and has talked.
std::vector<std::string> MakeWorld(const std::filesystem::path& folder) {
  World world;
  JsonObject sample = SampleContent::Read();
  DateTime now = DateTime::Of(2026, 12, 31);
  world.Settle(sample, now);
  std::vector<std::string> tokens;
  JsonArray members(
      4, {{"Info", {{"AccountId", "acc-1001"}, {"Nickname", "Sara"}, {"Avatar", std::string(200, 'a')}}}});
  for (int i = 0; i < kAccounts; ++i) {
    Account& account = world.NewAccount(sample, now);
    account.client["Resource"].as_object()["Cash"] = 1'000'000;
    for (int k = 0; k < 10; ++k) account.matches.push_back({{"Id", "m-0001"}, {"Members", members}});
    for (int k = 0; k < 10; ++k)
      world.chatRooms["pv_" + account.id + "_acc-" + std::to_string(i)].push_back(
          {world.NewId("chat"), "normal", "سلام، یک دست بازی می‌کنی؟", account.id,
           now});
    tokens.push_back(account.token);
  }
  Store store(folder);
  World none;
  store.Read(none);
  store.Write(world);
  return tokens;
}

// One player, who asks one thing after the other and counts how long each answer takes.
struct Player : Tracked {
  explicit Player(int port) {
    connection.OnRecievedString.Add(Bind(this, [this](const std::string& text) {
      if (text.starts_with(R"({"type":"Response")")) Answered();
    }));
    connection.OnRecievedBytes.Add(Bind(this, [this](const Bytes&) { Answered(); }));
    connection.Connect("ws://127.0.0.1", port, "bench");
  }
  void Answered() {
    if (!std::exchange(waits, false)) return;
    longest = std::max(longest, Now() - asked);
    ++answers;
  }
  void Ask(const std::string& name, const std::string& input) {
    Begin();
    connection.Send(R"({"type":"Request","data":{"name":")" + name + R"(","id":"1","input":)" + input + "}}",
                    false, false);
  }
  void Pay() {
    Begin();
    connection.Send(ByteWriter()
                        .Byte(1)
                        .ShortText("Manager")
                        .ShortText("Economy")
                        .ShortText("1A2B3C4D")
                        .ShortText("ExchangeCashForCoin")
                        .Byte(9)
                        .Text(R"({"CashToSpend":1})")
                        .Byte(0)
                        .data,
                    false, false);
  }
  void Begin() { waits = true, asked = Now(); }

  GameConnection connection;
  bool waits = false;
  double asked = 0, longest = 0;
  int answers = 0;
};

void Run(
    double seconds, const std::function<bool()>& done = [] { return false; }) {
  for (double end = Now() + seconds; Now() < end && !done(); MainThread::WaitForPending(0.0005))
    MainThread::RunPending();
}

const bench::Rows rows([] {
  MainThread::Reset();
  TempFolder folder;
  auto tokens = MakeWorld(folder.path);
  ServerProgram server({"--data", folder.path.string()});
  std::deque<Player> players;
  auto all = [&](auto ask) {
    for (size_t i = 0; i < players.size(); ++i) ask(players[i], i);
    Run(20, [&] { return std::ranges::none_of(players, &Player::waits); });
  };
  for (int i = 0; i < kPlayers; ++i) players.emplace_back(server.port);
  Run(10, [&] {
    return std::ranges::all_of(players, [](auto& player) {
      return player.connection.Status() == GameConnection::ConnectionStatus::Connected;
    });
  });
  all([&](Player& player, size_t i) {
    player.Ask("Login", R"({"LoginToken":")" + tokens[i * 50] + R"(","Version":1.0,"OfflineData":{}})");
  });
  all([](Player& player, size_t) { player.Ask("Content", "{}"); });

  // The players take turns, `rate` of them in a second; one more only asks for the time. The longest wait and
  // how many were answered in a second.
  auto measure = [&](int rate, double seconds, auto act) {
    for (Player& player : players) player.longest = 0, player.answers = 0;
    double begin = Now();
    Player& witness = players.front();
    for (int i = 0; i < rate * seconds; ++i) {
      Run(begin + i / static_cast<double>(rate) - Now());
      Player& player = players[1 + static_cast<size_t>(i) % (players.size() - 1)];
      if (!player.waits) act(player);
      if (i % 10 == 0 && !witness.waits) witness.Ask("ServerTime", "{}");
    }
    Run(5, [&] { return std::ranges::none_of(players, &Player::waits); });
    int answers = 0;
    for (Player& player : players) answers += &player == &witness ? 0 : player.answers;
    return std::pair(std::ranges::max_element(players, {}, &Player::longest)->longest, answers / seconds);
  };
  auto quiet = measure(200, 2, [](Player& player) { player.Ask("ServerTime", "{}"); });
  auto print = [&](const char* what, std::pair<double, double> busy) {
    bench::Rows::Print(
        fmt::format("longest wait among 10,000 accounts while 200 {} each second", what),
        fmt::format("{:.0f} ms (while nobody does {:.0f} ms)", 1000 * busy.first, 1000 * quiet.first),
        "50 ms",
        busy.first <= 0.05 && busy.second >= 195 &&
            server.Tell("status").find("refused") == std::string::npos);
  };
  print("pay", measure(200, 10, [](Player& player) { player.Pay(); }));
  print("register", measure(200, 2, [](Player& player) { player.Ask("Register", "{}"); }));

  server.Tell("win all 7 5");
  double begin = Now();
  server.Tell("forward month");
  double stop = Now() - begin;
  bench::Rows::Print("everybody's wait when a month ends for 100 of 10,000 accounts",
                     fmt::format("{:.0f} ms", 1000 * stop), "50 ms", stop <= 0.05);
  players.clear();
  NetThread::Stop();
});

}  // namespace
}  // namespace dev_server
