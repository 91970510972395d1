#include "tools/soak/Client.h"

#include <fmt/format.h>
#include <poll.h>
#include <unistd.h>

#include <map>
#include <sstream>

#include "card_core/rules/GameModes.h"
#include "framework/data/QuarnConfig.h"
#include "platform/Log.h"
#include "platform/device/Device.h"
#include "platform/device/Folders.h"
#include "platform/net/NetThread.h"
#include "platform/objects/Frame.h"
#include "platform/time/Clock.h"
#include "server_client/core/QuarnServer.h"
#include "server_client/services/Match.h"
#include "shell/login/ConnectionMonitor.h"
#include "table/GameScene.h"
#include "tests/table/ScreenPlayer.h"
#include "tools/soak/LeakWatch.h"
#include "tools/soak/Player.h"

namespace soak {
namespace {

using namespace match;

constexpr double kFrame = 1.0 / 60;
constexpr double kPause = 0.004;  // real seconds in which nothing happens, between frames that come at once
constexpr double kRetry = 3;      // seconds between attempts to connect
constexpr char kTable[] = "GameScene - Copy";  // the scene in which the app stays when the link is lost

double Now() {
  return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

class Client : public Tracked {
 public:
  explicit Client(const Options& options)
      : options(options), speed(options.speed), player(options.seed), tapper(options.seed) {
    player.isRogue = options.isRogue;
  }

  int Run() {
    Log::SetConsole(false);
    Log::AddListener([](LogType type, std::string_view text) {
      if (type != LogType::Log && type != LogType::Warning) Say(fmt::format("error {}", text));
    });
    Folders::SetData(options.data);
    NetThread::SetSpeed(speed);
    auto config = QuarnConfig::Load().value_or(QuarnConfig());
    config.ServerAddress = "ws://127.0.0.1";
    config.Port = options.port;
    QuarnConfig::Use(config);
    Scenes::Register("Menu", [](Node&) {});
    Scenes::Register(kTable, [this](Node& root) { SetTable(root); });
    // The app's own way back: a new login, which finds the match or not.
    Scenes::Register("LoginScene", [](Node&) { QuarnServer::Disconnect(true); });
    Device::I().network = std::make_unique<Wire>(offlineUntil);
    Scenes::Load("Menu");
    QuarnServer::OnLoginToServer().Add(Bind(this, [this] { OnLogin(); }));

    double last = Now(), due = 0;
    while (!isDone) {
      TakeOrders(std::max(kPause, (kFrame - due) / speed));
      double now = Now();
      due += (now - std::exchange(last, now)) * speed;
      if (asleep > 0) {  // no frame runs, and the first one afterwards is as long as all of them
        if (due >= asleep) {
          Frame::Pause(false);
          Frame::Run(std::exchange(due, 0));
          asleep = 0;
        }
        continue;
      }
      for (; due >= kFrame && !asleep; due -= kFrame) OneFrame();
    }
    Frame::Quit();
    NetThread::Stop();
    return 0;
  }

 private:
  static void Say(std::string text) {
    std::replace(text.begin(), text.end(), '\n', ' ');
    text += '\n';
    if (write(STDOUT_FILENO, text.data(), text.size()) < 0) _exit(1);
  }

  // Sleeps until there is one, at most so long.
  void TakeOrders(double seconds) {
    pollfd place{STDIN_FILENO, POLLIN, 0};
    if (poll(&place, 1, static_cast<int>(std::lrint(seconds * 1000))) <= 0) return;
    char buffer[512];
    ssize_t count = read(STDIN_FILENO, buffer, sizeof buffer);
    if (count == 0) isDone = true;
    if (count > 0) heard.append(buffer, static_cast<size_t>(count));
    for (size_t end; (end = heard.find('\n')) != std::string::npos; heard.erase(0, end + 1))
      Obey(heard.substr(0, end));
  }

  void Obey(const std::string& line) {
    std::string order, what;
    std::istringstream(line) >> order >> what;
    double number = std::atof(what.c_str());
    if (order == "play") {
      mode = what;
      LookForMatch();
    } else if (order == "host") {
      OpenRoom();
    } else if (order == "join") {
      EnterRoom(what);
    } else if (order == "start") {
      if (auto& lobby = QuarnServer::CurrentLobby()) lobby->SendMessage("PLAY_WITH_BOT");
    } else if (order == "silent") {
      silentUntil = Clock::Time() + number;
    } else if (order == "sleep") {
      Frame::Pause(true);
      asleep = number;
    } else if (order == "offline") {
      QuarnServer::Disconnect(false);
      connectsAt = offlineUntil = Clock::Time() + number;
    } else if (order == "speed") {
      speed = number;
      NetThread::SetSpeed(speed);
    } else if (order == "at") {
      asked.push_back(number);
    } else if (order == "state") {
      SayState();
    }
  }

  // For whoever wants to know why nothing goes on.
  void SayState() {
    Say(fmt::format("state {}{}{}{}{}", Scenes::Active(), QuarnServer::IsConnected() ? ", connected" : "",
                    QuarnServer::IsConnecting() ? ", connecting" : "",
                    QuarnServer::IsOnline() ? ", online" : "",
                    QuarnServer::IsBoundMatchGone() ? ", match gone" : ""));
    if (session)
      Say(fmt::format("state session{}{}{} at {:.1f} of {:.1f}", session->IsInit() ? ", bound" : "",
                      session->HasSessionStarted() ? ", started" : "",
                      session->IsCatchingUp() ? ", catching up" : "", session->SimulateTime(),
                      session->SimulateTime() + session->CatchUpBacklogSeconds()));
  }

  // --- The way to the table
  void OnLogin() {
    if (Scenes::Active() == kTable) {
      if (shell::ConnectionMonitor::IsTableDead()) Leave("missed");
    } else if (QuarnServer::HasGameSession()) {
      Scenes::Load(kTable);
    } else if (hasTable) {
      Leave("left");  // away for too long: the table has given the match up
    } else {
      if (!std::exchange(wasOnline, true) || mode.empty()) Say("online");
      LookForMatch();
    }
  }

  void LookForMatch() {
    if (mode.empty() || !QuarnServer::IsOnline() || QuarnServer::HasGameSession()) return;
    TableConfigManager::FetchTablesConfig(Bind(this, [this](bool) {
      FlexData input;
      input.Set("ModeName", mode);
      for (const GameModeConfig& table : TableConfigManager::LoadedModes())
        if (table.modeName == mode) {
          CurrentTable->CurrentMode = table;
          TableConfigManager::SaveActiveMode(table);
          input.Set("WinsNeeded", table.handsPerRound);
          table.DeclareSettings(input);
        }
      Make(GameModes::Find(mode)->MatchName, input);
    }));
  }

  void Make(std::string_view matchName, const FlexData& input) {
    QuarnServer::Match::Make(matchName, input,
                             Bind(this,
                                  [](const QuarnServer::MatchResult& result) {
                                    if (result.Status == QuarnServer::Status::Success)
                                      Scenes::Load(kTable);
                                    else
                                      Say("error No match: " + result.Error);
                                  }),
                             Bind(this, [](const QuarnServer::LobbyRef&) { Say("waiting"); }));
  }

  void OpenRoom() {
    constexpr int kHands = 1;
    auto friendly = QuarnServer::EntityManager::GetEntity("FriendlyMatch", "Manager");
    if (!friendly) return Say("error There are no rooms.");
    friendly->RPC("GenerateRoomCode",
                  Bind(this,
                       [this](const RPCCallBack& reply) {
                         std::string code = TextOf(Find(ParseJsonObject(reply.Value), "roomCode"));
                         Say("room " + code);
                         EnterRoom(code);
                       }),
                  {kHands});
  }

  void EnterRoom(const std::string& code) {
    CurrentTable->IsFriendlyMatch = true;
    FlexData input;
    input.Set("RoomCode", code);
    Make("FriendlyMatch", input);
  }

  void SetTable(Node& root) {
    history.clear();
    isAtTable = false;
    hasTable = true;
    session = &root.AddChild("Session").Add<DoviGameSession>(
        [](DoviGameSession& s) { s.desyncSamplePercent = 100; });
    if (options.hasScreens && !options.isRogue) ui = table::MatchScreen(root, *session);
    // An app that has caught up tells its turn once more. Only while cards are played does that change
    // nothing.
    session->OnTurnChanged.Add(Bind(this, [this](int seat) {
      Say("turn");
      if (session->CurrentPhase() != GamePhase::Playing && session->CurrentPhase() != GamePhase::ZodarPlaying)
        return;
      history[session->SimulateTime()] = fmt::format("{} {:08x}", seat, session->ComputeRoundStateHash());
    }));
    session->OnRoundOver.Add(
        Bind(this, [this](int) { Say(fmt::format("round {}", session->CurrentHand())); }));
    session->OnZodarShowdown.Add(
        Bind(this, [this](const ZodarShowdown&) { Say(fmt::format("round {}", session->CurrentHand())); }));
  }

  std::string StateAt(double time) const {
    auto after = history.upper_bound(time);
    return after == history.begin() ? "nothing" : std::prev(after)->second;
  }

  // --- At the table
  void OneFrame() {
    Frame::Run(kFrame);
    double now = Clock::Time();
    if (!QuarnServer::IsOnline() && now >= connectsAt) Reconnect(now);
    player.isSilent = now < silentUntil;
    if (!session) {
      if (hasTable && Scenes::Active() == "Menu") Leave("left");
      return;
    }
    if (ui)
      Look(now);
    else
      player.Play(*session);

    bool isUpToDate =
        session->HasSessionStarted() && !session->IsCatchingUp() && session->CatchUpBacklogSeconds() < 1;
    if (isUpToDate && !std::exchange(isAtTable, true)) {
      double time = session->SimulateTime();
      Say(fmt::format("table {:.3f} {} {}", Clock::Now(), time, StateAt(time)));
    }
    std::erase_if(asked, [&](double time) {
      if (session->SimulateTime() < time) return false;
      Say(fmt::format("was {} {}", time, StateAt(time)));
      return true;
    });
    if (session->IsFinishedGame()) Leave("over");
  }

  // Plays with eyes and a finger alone.
  void Look(double now) {
    if (!player.isSilent) tapper.Play();
    // On a busy machine a table may show a moment later what is: a difference has to last.
    constexpr double kDoubt = 0.5;
    if (watch.IsQuiet(*session)) looksAgainAt = now + (table::DifferencesOf(*ui).empty() ? 0 : kDoubt);
    if (looksAgainAt && now >= *looksAgainAt && watch.IsStillQuiet()) {
      std::string difference = table::DifferencesOf(*ui);
      Say(difference.empty() ? "agrees" : "differs " + difference);
    }
    if (!watch.IsStillQuiet() || (looksAgainAt && now >= *looksAgainAt)) looksAgainAt.reset();
    constexpr double kPatience = 15;
    bool isLinked = QuarnServer::IsOnline() && !session->IsServerSilent();
    if (player.isSilent || !isLinked || !session->IsLocalCardTurn()) turnSince = now;
    if (now - turnSince < kPatience) return;
    turnSince = now;
    Say("differs a hand from which nothing can be played");
  }

  void Leave(const char* why) {
    if (std::exchange(hasTable, false)) Say(why);
    mode.clear();
    Scenes::Load("Menu");
  }

  // An attempt may take its time; one that gets nowhere makes way for the next.
  void Reconnect(double now) {
    bool isUnderWay = QuarnServer::IsConnected() || QuarnServer::IsConnecting();
    connectsAt = now + kRetry;
    constexpr double kPatience = 5;
    if (isUnderWay && Now() - triedAt < kPatience) return;
    triedAt = Now();
    QuarnServer::Connect();
  }

  // Without a connection the device knows it.
  struct Wire : Network {
    explicit Wire(const double& offlineUntil) : offlineUntil(offlineUntil) {}
    Reachability Reachable() override {
      return Clock::Time() < offlineUntil ? Reachability::None : Reachability::LocalNetwork;
    }
    const double& offlineUntil;
  };

  Options options;
  double speed;
  LeakWatch leaks{[](const std::string& what) { Say("error " + what); }};
  Player player;
  table::ScreenPlayer tapper;
  table::QuietWatch watch;
  Ref<table::DoviUIManager> ui;
  std::optional<double> looksAgainAt;  // at the table that is quiet now
  double turnSince = 0;
  Ref<DoviGameSession> session;
  std::string mode, heard;
  std::map<double, std::string> history;  // what changed on the table, by the match's time
  std::vector<double> asked;
  double silentUntil = 0, asleep = 0, connectsAt = 0, triedAt = 0, offlineUntil = 0;
  bool isDone = false, wasOnline = false, isAtTable = false, hasTable = false;
};

}  // namespace

int RunClient(const Options& options) { return Client(options).Run(); }

}  // namespace soak
