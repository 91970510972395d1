// The program itself, over a real connection.
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>

#include "framework/net/GameConnection.h"
#include "platform/MainThread.h"
#include "platform/net/Http.h"
#include "platform/net/NetThread.h"
#include "tests/dev_server/TestPlayer.h"

namespace dev_server {
namespace {

bool WaitFor(const std::function<bool()>& condition, double limit = 10) {
  auto now = [] { return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count(); };
  for (double end = now() + limit; now() < end; MainThread::WaitForPending(0.02)) {
    MainThread::RunPending();
    if (condition()) return true;
  }
  return false;
}

// The server as a process of its own, on ports of its own.
class Program {
 public:
  explicit Program(std::vector<std::string> options) {
    const char* build = std::getenv("DOVI_BUILD_DIR");
    auto folder = build ? std::filesystem::path(build) : std::filesystem::read_symlink("/proc/self/exe").parent_path();
    options.insert(options.begin(), {(folder / "dev_server").string(), "--with-parent", "--control", "0"});
    std::vector<char*> arguments;
    for (auto& option : options) arguments.push_back(option.data());
    arguments.push_back(nullptr);
    int pipes[2];
    EXPECT_EQ(pipe(pipes), 0);
    process = fork();
    if (process == 0) {
      dup2(pipes[1], 1);
      close(pipes[0]);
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
  }
  ~Program() {
    if (process > 0) Stop();
  }
  int Stop() {
    kill(process, SIGTERM);
    int status = -1;
    waitpid(std::exchange(process, -1), &status, 0);
    std::fclose(output);
    return status;
  }
  std::string Tell(const std::string& command) {
    struct Waiter : Tracked {
      std::optional<std::string> answer;
    } waiter;
    Http::Post({.url = "http://127.0.0.1:" + std::to_string(control) + "/"}, command,
               Bind(waiter, [&](const HttpResponse& response) { waiter.answer = response.body; }));
    EXPECT_TRUE(WaitFor([&] { return waiter.answer.has_value(); })) << command;
    return waiter.answer.value_or("");
  }

  int port = 0, control = 0;

 private:
  pid_t process = -1;
  FILE* output = nullptr;
};

struct Client : Tracked {
  explicit Client(int port) : port(port) {
    connection.OnRecievedString.Add(Bind(this, [this](const std::string& text) { heard.push_back(ParseJsonObject(text)); }));
    connection.OnDisconnect.Add(Bind(this, [this](DisconnectReason reason) { lost = reason; }));
    Connect();
  }
  void Connect() {
    lost.reset();
    connection.Connect("ws://127.0.0.1", port, "test");
  }
  bool IsConnected() const { return connection.Status() == GameConnection::ConnectionStatus::Connected; }
  JsonObject Ask(const std::string& name, const JsonObject& input) {
    std::string id = Util::CalculateMD5Hash(Util::NewGuid()).substr(0, 10);
    connection.Send(WriteJson(JsonObject{{"type", "Request"}, {"data", JsonObject{{"name", name}, {"id", id}, {"input", input}}}}),
                    true, true);
    connection.Flush();
    JsonObject result;
    EXPECT_TRUE(WaitFor([&] {
      for (auto& message : heard)
        if (Text(Part(message, "data"), "id") == id) {
          result = Part(Part(message, "data"), "result");
          return true;
        }
      return false;
    })) << name;
    return result;
  }
  bool Hears(std::string_view type) {
    return WaitFor([&] { return std::ranges::any_of(heard, [&](auto& message) { return Text(message, "type") == type; }); });
  }

  int port;
  GameConnection connection;
  std::vector<JsonObject> heard;
  std::optional<DisconnectReason> lost;
};

TEST(ProgramTest, ServesClientsAndFailsWhenTold) {
  MainThread::Reset();
  Program program({"--port", "0", "--speed", "10"});
  ASSERT_GT(program.port, 0);
  {
    Client client(program.port);
    ASSERT_TRUE(WaitFor([&] { return client.IsConnected(); }));
    std::string token = Text(client.Ask("Register", {}), "LoginToken");
    JsonObject login{{"LoginToken", token}, {"Version", 1.0}, {"OfflineData", JsonObject()}};
    EXPECT_THAT(client.Ask("Login", login), HoldsJson(R"({"Status":"Success"})"));
    EXPECT_THAT(client.Ask("Content", {}), HoldsJson(R"({"AccountId":"acc-1001"})"));

    EXPECT_THAT(program.Tell("maintenance 60"), testing::HasSubstr("Done"));
    EXPECT_TRUE(client.Hears("Maintenance.Start"));
    program.Tell("maintenance off");

    // A broken link is resumed, and what was said meanwhile still comes.
    program.Tell("cut all");
    program.Tell(R"(push acc-1001 {"type":"Timer.OnFinished","data":{"id":"1"}})");
    EXPECT_TRUE(client.Hears("Timer.OnFinished"));
    EXPECT_FALSE(client.lost);

    program.Tell("end acc-1001");
    EXPECT_TRUE(WaitFor([&] { return client.lost.has_value(); }));
    program.Tell("network refuse");
    client.Connect();
    EXPECT_TRUE(WaitFor([&] { return client.lost.has_value(); }));
    program.Tell("network ok");
    client.Connect();
    ASSERT_TRUE(WaitFor([&] { return client.IsConnected(); }));
    EXPECT_THAT(client.Ask("Login", login), HoldsJson(R"({"Status":"Success"})"));
    EXPECT_THAT(ParseJsonObject(program.Tell("status")), HoldsJson(R"({"Players":[{"AccountId":"acc-1001"}],"Mismatches":0})"));
  }
  EXPECT_EQ(program.Stop(), 0);
  Http::Stop();
  NetThread::Stop();
}

}  // namespace
}  // namespace dev_server
