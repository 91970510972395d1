// The program itself, over a real connection.
#include <chrono>

#include "framework/net/GameConnection.h"
#include "platform/MainThread.h"
#include "platform/net/Http.h"
#include "platform/net/NetThread.h"
#include "tests/dev_server/TestPlayer.h"
#include "tests/support/ServerProgram.h"

namespace dev_server {
namespace {

bool WaitFor(const std::function<bool()>& condition, double limit = 30) {
  auto now = [] {
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
  };
  for (double end = now() + limit; now() < end; MainThread::WaitForPending(0.02)) {
    MainThread::RunPending();
    if (condition()) return true;
  }
  return false;
}

struct Client : Tracked {
  explicit Client(int port) : port(port) {
    connection.OnRecievedString.Add(
        Bind(this, [this](const std::string& text) { heard.push_back(ParseJsonObject(text)); }));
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
    connection.Send(WriteJson(JsonObject{{"type", "Request"},
                                         {"data", JsonObject{{"name", name}, {"id", id}, {"input", input}}}}),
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
    return WaitFor([&] {
      return std::ranges::any_of(heard, [&](auto& message) { return Text(message, "type") == type; });
    });
  }

  int port;
  GameConnection connection;
  std::vector<JsonObject> heard;
  std::optional<DisconnectReason> lost;
};

TEST(ProgramTest, ServesClientsAndFailsWhenTold) {
  MainThread::Reset();
  ServerProgram program({"--speed", "10"});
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
    EXPECT_THAT(ParseJsonObject(program.Tell("status")),
                HoldsJson(R"({"Players":[{"AccountId":"acc-1001"}],"Mismatches":0})"));
  }
  EXPECT_EQ(program.Stop(), 0);
  Http::Stop();
  NetThread::Stop();
}

TEST(ProgramTest, EndsByItselfOnceItIsNoLongerNeeded) {
  MainThread::Reset();
  for (bool isAsked : {false, true}) {
    SCOPED_TRACE(isAsked);
    ServerProgram program({"--linger", isAsked ? "1000" : "0.5"});
    {
      Client client(program.port);
      ASSERT_TRUE(WaitFor([&] { return client.IsConnected(); }));
      if (isAsked) program.Signal(SIGUSR1);
      EXPECT_FALSE(WaitFor([&] { return client.lost.has_value(); }, 1.5));
      client.connection.Disconnect(true);
    }
    if (isAsked) {
      EXPECT_TRUE(
          WaitFor([&] { return program.Tell("status").find(R"("Connections":0)") != std::string::npos; }));
      program.Signal(SIGUSR1);
    }
    EXPECT_EQ(program.Wait(), 0);
  }
  Http::Stop();
  NetThread::Stop();
}

}  // namespace
}  // namespace dev_server
