#include "tools/soak/Stage.h"

#include <fmt/format.h>

#include "app/Start.h"
#include "dev_server/DataTrees.h"
#include "dev_server/VoiceRelay.h"
#include "dev_server/services/Periods.h"
#include "dev_server/services/Services.h"
#include "framework/data/SampleContent.h"
#include "match/DoviGameSession.h"
#include "platform/MainThread.h"
#include "platform/device/Preferences.h"
#include "platform/net/NetThread.h"
#include "platform/time/Clock.h"
#include "platform/ui/Headless.h"
#include "server_client/core/QuarnServer.h"
#include "shell/ShellScenes.h"

namespace soak {

using namespace dev_server;
namespace QuarnServer = server_client::QuarnServer;

namespace {

Settings SettingsOf(DateTime begin) {
  static const JsonObject sample = framework::SampleContent::Read();
  return {.sample = sample, .botWait = 1, .startDelay = 1, .seed = 1, .begin = begin};
}

JsonObject About(const Neighbour& who) { return {{"AccountId", who.id}}; }

}  // namespace

Stage::Stage(Access access, DateTime begin)
    : server(SettingsOf(begin)),
      me(server, "me", "نیلوفر"),
      roya(server, "roya", "رؤیا"),
      kaveh(server, "kaveh", "کاوه"),
      shadi(server, "shadi", "شادی"),
      arman(server, "arman", "آرمان"),
      taraneh(server, "taraneh", "ترانه"),
      sepehr(server, "sepehr", "سپهر") {
  // A player who has been here for some weeks.
  server.Get<DataTrees>().Earn(Me(), {23'456, 789});
  server.Get<DataTrees>().AddProgress(Me(), 4321, 1234);
  me.Call("Manager>DailyReward>ClaimDailyReward");
  CountWonHands(server, Me(), 20);
  CountCups(server, Me(), 3'000);
  GiveChest(Me());

  for (Neighbour* friendly : {&roya, &kaveh}) {
    me.Ask("Friends.SendFriendRequest", About(*friendly));
    friendly->Ask("Friends.AcceptFriendRequest", About(me));
    server.Get<DataTrees>().AddProgress(friendly->Account(), 5000, 0);
    GrantGoldenPass(server, friendly->Account());
  }
  shadi.Ask("Friends.SendFriendRequest", About(me));
  me.Ask("Friends.SendFriendRequest", About(arman));

  dev_server::Clan& clan = server.world.clans["clan-company"];
  clan.id = "clan-company";
  clan.uniqueId = "PLNG7";
  clan.name = "پلنگ‌های دماوند";
  clan.type = 1;
  clan.created = server.Utc();
  clan.profile = {{"Description", "هر شب ساعت نه"}};
  clan.blocked = {arman.id};
  clan.client = {{"GoldenPassGifts", JsonObject{{"Items", ""}}}};
  auto join = [&](Neighbour& who, int as) {
    clan.members.push_back({who.id, as});
    who.Account().clanId = clan.id;
  };
  join(roya, access == Owner ? Admin : Owner);
  join(kaveh, User);
  join(taraneh, Pending);
  if (access != Exit) join(me, access);
  kaveh.Say({{"type", "Clan"},
             {"Data", JsonObject{{"Type", "NewMessage"},
                                 {"Data", JsonObject{{"Type", "text"}, {"Message", "کسی هست؟"}}}}}});

  OpenVoice(kaveh);
  Json made = roya.Call("Manager>FriendlyMatch>GenerateRoomCode");
  tableCode = TextOf(Find(made, "roomCode"));
  roya.Ask("Match.Make", {{"MatchName", "FriendlyMatch"}, {"flexData", JsonObject{{"RoomCode", tableCode}}}});
}

void Stage::OpenVoice(Neighbour& who) {
  Json made = who.Call("GameSetup>LiveKit>CreateVoiceRoom");
  std::string room = TextOf(&made);
  who.Call("GameSetup>LiveKit>JoinVoiceRoom", Json(room));
  if (voiceRoom.empty()) voiceRoom = room;
}

void Stage::SitDown() {
  for (Neighbour* who : {&kaveh, &me, &sepehr})
    who->Ask("Match.Make",
             {{"MatchName", "FriendlyMatch"}, {"flexData", JsonObject{{"RoomCode", tableCode}}}});
  roya.Say({{"type", "Lobby"}, {"Data", JsonObject{{"Type", "Message"}, {"Message", "PLAY_WITH_BOT"}}}});
}

void Stage::StartApp() {
  me.Leave();
  gate.reset();
  for (auto connections = server.Connections(); auto& one : connections)
    if (one->account == &Me()) server.Disconnect(*one);
  Headless::Reset({.utc = server.Utc() + TimeSpan::FromSeconds(deviceError), .keepData = !isFirst});
  gate.emplace(server, 0);
  server.Get<VoiceRelay>().Open();
  livedUntil = 0;
  app::UseServer(fmt::format("ws://127.0.0.1:{}", gate->Port()));
  if (std::exchange(isFirst, false)) {
    Preferences::SetInt("TermsAccepted", 1);
    Preferences::SetInt("HasShownFirstAvatar_Simple", 1);
  }
  app::RegisterScenes();
  shell::MakeKeptObjects();
  QuarnServer::SetLoginToken(Me().token);
  Scenes::Load("LoginScene");
  for (int i = 0; i < 40 && !IsInMenu() && !IsAtTable(); ++i) Live(0.5);
  Live(1.5);
}

bool Stage::IsInMenu() const { return Scenes::Active() == "Menu" && QuarnServer::IsOnline(); }
bool Stage::IsAtTable() const {
  return Scenes::Root().GetInChildren<match::DoviGameSession>() && QuarnServer::IsOnline();
}

void Stage::Sleep(double seconds) {
  Frame::Pause(true);
  Live(0.1);
  for (auto connections = server.Connections(); auto& one : connections)
    if (one->account == &Me()) one->link->End();
  Frame::Run(seconds);
  // A match of the others sends its time ten times a second: an hour of that is enough, then the date jumps.
  if (double rest = seconds - 3600; rest > 0) {
    server.Get<Periods>().Forward(rest);
    livedUntil += rest;
  }
  Frame::Pause(false);
  Return();
}

void Stage::Return() {
  // Links have a clock of their own, which takes real time.
  NetThread::SetSpeed(50);
  for (int i = 0; i < 1000 && !((IsInMenu() || IsAtTable()) && server.Find(me.id)); ++i) {
    MainThread::WaitForPending(0.003);
    Live(0.1);
  }
  NetThread::SetSpeed(1);
  Live(2);
}

void Stage::Live(double seconds) {
  constexpr double kFrame = 1.0 / 30;
  for (; seconds > 0; seconds -= kFrame) {
    Frame::Run(kFrame);
    server.Advance(Clock::UnscaledTime() - std::exchange(livedUntil, Clock::UnscaledTime()));
    NetThread::Settle();
  }
}

}  // namespace soak
