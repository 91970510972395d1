// Four players' apps in a friendly room.
#include "platform/device/Files.h"
#include "platform/text/Utf.h"
#include "tests/support/Puppet.h"

namespace {

using namespace platform;

#define DO(app, order) ASSERT_NE((app).Do(order), "") << order

void Enter(Puppet& app) {
  DO(app, "scene Menu");
  DO(app, "see DailyRewardPanel");
  DO(app, "live 0.8");
  DO(app, "tap DailyRewardPanel/CloseButton");
}

void OpenPage(Puppet& app) {
  DO(app, "see PrivateTable");
  DO(app, "live 0.3");
  DO(app, "tap PrivateTable");
  DO(app, "live 0.5");
}

void Join(Puppet& app, const std::string& code) {
  OpenPage(app);
  DO(app, "tap JoinCode");
  DO(app, "type " + code);
  DO(app, "tap JoinRoom");
  DO(app, "see FriendlyLobby");
}

TEST(RoomTest, FriendsComeGoAndPlay) {
  ServerProgram server({"--start-delay", "0"});
  TempFolder data;
  auto open = [&](const char* name) { return std::make_unique<Puppet>(server, data.path / name); };
  auto host = open("host"), ali = open("ali"), mina = open("mina"), reza = open("reza");
  for (auto* app : {&host, &ali, &mina, &reza}) Enter(**app);
  server.Tell("give all 0 0 300");  // experience: rooms are made from the third level on

  OpenPage(*host);
  DO(*host, "tap CreateRoom");
  DO(*host, "see FriendlyLobby");
  std::string code = host->Do("text RoomCode").substr(3);
  for (auto* app : {&ali, &mina, &reza}) Join(**app, code);

  DO(*host, "tap Hands۳");

  // A guest's leaving keeps the room, and so does the end of the host's app.
  DO(*ali, "tap LeaveRoom");
  DO(*ali, "miss FriendlyLobby");
  Join(*ali, code);
  host->Kill();
  host = open("host");
  Enter(*host);
  OpenPage(*host);
  DO(*host, "tap Resume");
  DO(*host, "see FriendlyLobby");
  for (auto* app : {&ali, &mina, &reza}) EXPECT_NE((*app)->Do("see FriendlyLobby"), "");

  DO(*host, "see همه سر میز نشسته‌اند");
  DO(*host, "live 0.5");
  DO(*host, "tap StartGame");
  for (auto* app : {&host, &ali, &mina, &reza}) DO(**app, "scene GameScene - Copy");
  // The apps write down for how many hands they play.
  DO(*host, "live 1.5");
  for (auto* name : {"host", "ali", "mina", "reza"})
    EXPECT_NE(
        Files::Read(data.path / name / "preferences.json").value_or("").find("\"ActiveMatchWinsNeeded\": 3,"),
        std::string::npos)
        << name;
}

TEST(RoomTest, ItsCreatorIsItsHostByWhateverWayAndClosesIt) {
  ServerProgram server;
  TempFolder data;
  auto open = [&](const char* name) { return std::make_unique<Puppet>(server, data.path / name); };
  auto host = open("host"), ali = open("ali");
  for (auto* app : {&host, &ali}) Enter(**app);
  server.Tell("give all 0 0 300");
  OpenPage(*host);
  DO(*host, "tap CreateRoom");
  DO(*host, "see FriendlyLobby");
  std::string code = host->Do("text RoomCode").substr(3);
  Join(*ali, code);

  host->Kill();
  host = open("host");
  Enter(*host);
  Join(*host, PersianDigits(LowerAscii(code)));  // by hand, instead of taking up the offer
  DO(*host, "see StartGame");
  DO(*host, "live 0.5");
  DO(*host, "tap LeaveRoom");
  DO(*ali, "see FriendlyNotice");
  DO(*ali, "miss FriendlyLobby");
}

}  // namespace
