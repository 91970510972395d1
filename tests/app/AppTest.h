// The whole app, driven as a player does, against a game server in the same program that answers as the test
// says.
#pragma once

#include "app/Start.h"
#include "platform/device/Preferences.h"
#include "platform/net/NetThread.h"
#include "shell/ShellScenes.h"
#include "tests/server_client/core/ServerStand.h"
#include "tests/support/TestHost.h"

namespace app {

using namespace platform;
using namespace platform::Headless;
using namespace framework;
using server_client::ServerStand;
namespace QuarnServer = server_client::QuarnServer;

class AppTest : public TestHost {
 protected:
  AppTest() {
    Log::SetConsole(false);
    RegisterScenes();
    shell::MakeKeptObjects();
    Preferences::SetInt("TermsAccepted", 1);
    Preferences::SetInt("HasShownFirstAvatar_Simple", 1);
  }
  ~AppTest() override {
    Log::RemoveListener(listener);
    Log::SetConsole(true);
    framework::QuarnConfig::Use({});
  }

  void Start() {
    Scenes::Load("LoginScene");
    Advance(0.05);
  }
  void GoToMenu() {
    Start();
    ASSERT_TRUE(Comes("Menu")) << VisibleTree();
    Advance(1);  // everything has arrived
  }
  // A new player on a real server is greeted with the day's present.
  static void CloseThePresent() {
    ASSERT_TRUE(Shows("DailyRewardPanel"));
    Advance(0.7);
    ASSERT_TRUE(Tap("DailyRewardPanel/CloseButton"));
    Advance(0.5);
  }
  static bool Comes(const std::string& scene) {
    return WaitFor([&] { return Scenes::Active() == scene; });
  }
  static bool Shows(std::string_view name) {
    return WaitFor([&] { return IsVisible(name); });
  }
  // So many seconds of the app's clock, each frame with a little real time for the connection.
  static void Live(double seconds) {
    for (int frames = static_cast<int>(seconds / kFrame); frames > 0; --frames) {
      Advance(0);
      MainThread::WaitForPending(0.001);
    }
  }
  // Nobody listens any more. The client looks for the server for half a minute before it says so.
  void StopServer() {
    stand.server.SetFault(SessionServer::Fault::Refuse);
    NetThread::SetSpeed(60);
    EXPECT_TRUE(WaitFor([] { return !QuarnServer::IsOnline(); }));
    NetThread::SetSpeed(1);
  }
  void LoginGets(std::string reply) {
    stand.answers["Login"] = [reply](auto&) { return ParseJsonObject(reply); };
  }
  void MatchRuns() { stand.MatchRuns("m1", "match_coup"); }
  size_t Logins() const { return stand.Inputs("Login").size(); }
  bool Logged(std::string_view text) const {
    return std::ranges::any_of(log, [&](auto& line) { return line.find(text) != std::string::npos; });
  }

  ServerStand stand;
  std::vector<std::string> log;
  int listener = Log::AddListener([this](LogType, std::string_view line) { log.emplace_back(line); });
};

}  // namespace app
