#include "tools/soak/Trials.h"

#include <fmt/format.h>

#include <fstream>
#include <map>

#include "app/Start.h"
#include "dev_server/Control.h"
#include "dev_server/services/Matches.h"
#include "economy/CurrencyManager.h"
#include "framework/data/SampleContent.h"
#include "match/DoviGameSession.h"
#include "platform/Log.h"
#include "platform/MainThread.h"
#include "platform/device/Files.h"
#include "platform/device/Preferences.h"
#include "platform/net/NetThread.h"
#include "platform/time/Clock.h"
#include "platform/ui/Headless.h"
#include "platform/ui/Label.h"
#include "server_client/core/QuarnServer.h"
#include "shell/ShellScenes.h"
#include "tools/soak/Player.h"
#include "tools/soak/Visitor.h"
#include "ui_kit/TabBar.h"

namespace soak {
namespace {

using dev_server::AnswerFault;
namespace QuarnServer = server_client::QuarnServer;

constexpr double kPatience = 100;  // after which nobody may wait any more
constexpr double kLongFrame = 0.1;
constexpr size_t kRounds = 3;  // nothing is asked in many more places

// What becomes of an answer. Whatever is answered otherwise was not done.
struct Kind {
  const char* name;
  AnswerFault fault;
  bool wasDone = false;
  bool goesElsewhere = false;  // the player doesn't wait for it
};

const std::vector<Kind>& Kinds() {
  static const std::vector<Kind> all = {
      {"an error", {.refuse = true}},
      {"{}", {.instead = JsonObject()}},
      {"a wrong type",
       {.instead = ParseJsonObject(
            R"({"Status":[7],"Success":"x","success":{},"Data":7,"Item":"x","Items":{"a":1},"Order":[],"rows":"x"})")}},
      {"it twice", {.repeat = true}, true},
      {"it late", {.delay = 15}, true},
      {"nothing", {.drop = true}, true},
      {"it late, elsewhere", {.delay = 15}, true, true},
      {"nothing, elsewhere", {.drop = true}, true, true},
  };
  return all;
}

// How the app says that something was not done.
constexpr std::string_view kFailures[] = {"انجام نشد", "دریافت نشد", "ناموفق", "پرداخت نشد"};

// What looks like a finding and is none.
struct Exception {
  const char *place, *reason;
};
constexpr Exception kExceptions[] = {
    {"brings up BoosterStatusPanel", "what has come late is shown in its turn, to whoever is at home"},
    {"/v1/", "web pages are waited for by the network's clock, which doesn't run ahead with the app's"},
    {"Match.Make gets it late, elsewhere",
     "a match that was made before it was called off is paid for: it is played"},
    {"elsewhere at ChestPanel/ChestUnlockBar/Action: can't leave MenuScreen/ChestPanel",
     "a chest's panel can't be closed while its request runs, for 15 s at most"},
    {"brings up FriendlyLobby", "a room that was asked for opens wherever the player is by then"},
    {"leaves \"در حال جستجو", "a search lasts until there are players, and can be called off"},
    {"ChatRoom.Leave gets an error at FriendsTab/Friend/Invite", "the invitation had gone out by then"},
    {"پیش از تکرار", "whoever is asked to look before trying again isn't told that it failed"},
};

class Answers : public Tracked {
 public:
  explicit Answers(const Options& options)
      : options(options),
        kind(Kinds()[options.seed % Kinds().size()]),
        round(options.seed / Kinds().size() % kRounds),
        visitor(options.seed),
        player(options.seed),
        server({.data = options.data,
                .sample = framework::SampleContent::Read(),
                .botWait = 1,
                .startDelay = 1,
                .seed = options.seed}),
        gate(server, 0),
        control(server, &gate) {}

  void Run() {
    TrustOnly(Files::Read(options.data / "certificate.pem").value_or(""));
    app::UseServer(fmt::format("ws://127.0.0.1:{}", gate.Port()));
    Preferences::SetInt("TermsAccepted", 1);
    Preferences::SetInt("HasShownFirstAvatar_Simple", 1);
    app::RegisterScenes();
    shell::MakeKeptObjects();
    if (options.isShort) Enter();
    server.faults.choose = [this](std::string_view request) { return Spoil(request); };

    // What is asked at the start needs a start for each.
    for (size_t before = 1; spoilt.size() != before && !options.isShort;) {
      before = spoilt.size();
      Enter();
    }
    for (const char* order :
         {round % 2 ? "give all -4900 900 900 90" : "give all 9000 900 900 90", "win all 7"})
      control.Run(order);
    Explore();
    for (int matches = options.isShort ? 1 : 4; matches > 0 && !IsEnough(); --matches) {
      Enter();
      visitor.Forget("Play");
      Explore();
    }
    if (spoilt.empty()) Report("no answer went wrong");
  }

  JsonObject Result() const {
    return {{"Done", JsonObject{{"taps", visitor.Tapped()}, {"wrong answers", spoilt.size()}}},
            {"Problem", fmt::format("{}", fmt::join(findings, "\n"))}};
  }

 private:
  bool IsEnough() const { return options.isShort && spoilt.size() >= 15; }

  // --- The server
  // One answer at a time, each where it is asked for the first time, in later rounds for the second, ...
  std::optional<AnswerFault> Spoil(std::string_view request) {
    std::string name(request);
    std::set<std::string>& known = places[name];
    if (isWatching || !known.insert(place).second || known.size() != round + 1) return {};
    isWatching = true;
    spoilt.push_back(name);
    diary << "  " << name << " gets " << kind.name << std::endl;
    return kind.fault;
  }

  // --- The app
  void Live(double seconds, double frame = Headless::kFrame) {
    constexpr double kMatchFrame = 1.0 / 30;  // a match that gets longer ones thinks that it lags behind
    auto* session = Scenes::Root().GetInChildren<match::DoviGameSession>();
    for (Ref<match::DoviGameSession> match = session; seconds > 0; seconds -= frame) {
      if (match) player.Play(*match), frame = std::min(frame, kMatchFrame);
      Frame::Run(frame);
      server.Advance(Clock::UnscaledTime() -
                     std::exchange(livedUntil, Clock::UnscaledTime()));  // a tap takes its frames, too
      NetThread::Settle();
    }
  }

  void Enter() {
    place = "start";
    if (auto* me = server.world.FindAccount(QuarnServer::AccountId()))
      if (auto* match = server.Get<dev_server::Matches>().Of(*me)) match->GiveUp(*match->MemberOf(*me));
    QuarnServer::Disconnect(true);
    Scenes::Load("LoginScene");
    for (int i = 0; i < 6; ++i) {
      for (int seconds = 0; seconds < 30 && !IsInMenu(); ++seconds) Live(1);
      Live(2);
      bool wasSpoilt = isWatching;
      if (isWatching) Watch({});
      if (IsInMenu()) return;
      if (!Headless::Tap("Retry")) Headless::Tap("RetryBusy");
      if (!wasSpoilt) place += " anew";
    }
    Report("doesn't get to the menu");
  }
  static bool IsInMenu() { return Scenes::Active() == "Menu" && QuarnServer::IsOnline(); }

  // Until nothing is left that hasn't been tapped.
  void Explore() {
    int tab = 0;
    while (!IsEnough()) {
      if (Control* next = visitor.Next()) {
        Touch(*next);
      } else if (auto popups = OpenPopups(); !popups.empty()) {
        if (!Leaves(*popups.back())) Enter();
      } else if (auto& bar = ui_kit::TabBar::Current; bar && tab < 2 * ui_kit::TabBar::kTabCount) {
        place = fmt::format("tab {}", tab);
        bar->OpenTab(tab++ % ui_kit::TabBar::kTabCount);
        Live(1);
        if (isWatching) Watch({});
      } else {
        return;
      }
    }
  }

  void Touch(Control& control) {
    place = NameOf(control.node);
    std::vector<Ref<Control>> free;
    for (auto& one : VisibleControls())
      if (one->IsInteractable()) free.push_back(one);
    size_t open = OpenPopups().size();
    diary << place << std::endl;
    possessedBefore = std::exchange(possessed, Possessions());
    visitor.Tap(control);
    Live(1);
    bool hasEnded = Headless::IsVisible("WinPanel") || Headless::IsVisible("LosePanel");  // of itself
    if (OpenPopups().size() > open + 1 + hasEnded) Report("opens two dialogs at once");
    if (isWatching) Watch(free);
  }

  // --- What a player would be left with
  void Watch(const std::vector<Ref<Control>>& free) {
    bool goesElsewhere =
        kind.goesElsewhere && Scenes::Active() == "Menu" && place != "start" && GoElsewhere();
    size_t open = OpenPopups().size();
    std::string scene = Scenes::Active();
    std::set<std::string> said = TextsSeen(), last;
    for (double seconds = 0; seconds < kPatience; ++seconds) {
      Live(1, kLongFrame);
      if (seconds == kPatience - 20) last = TextsSeen();
      for (const std::string& text : TextsSeen())
        if (said.insert(text).second) Hear(text, goesElsewhere);
    }
    if (goesElsewhere && Scenes::Active() != scene) Report("leads away to " + Scenes::Active());
    if (goesElsewhere && OpenPopups().size() > open)
      Report("brings up " + OpenPopups().back()->node.name + " behind the player's back");

    bool wasDone = kind.wasDone || Possessions() != possessedBefore;  // another request may have gone well
    for (auto& control : free)
      if (!wasDone && control && control->node.IsVisible() && !control->IsInteractable())
        Report("locks " + NameOf(control->node));
    for (auto& what : StillWaiting(last)) Report("leaves " + what);
    CheckMoney();
    isWatching = false;
  }

  // A new word. What was paid or given can't have failed.
  void Hear(const std::string& text, bool isElsewhere) {
    bool isFailure = std::ranges::any_of(kFailures, [&](auto word) { return text.find(word) != text.npos; });
    if (!isFailure) return;
    if (kind.wasDone && Possessions() != possessed) Report("says \"" + text + "\", though it was done");
    if (isElsewhere && IsToast(text)) Report("says \"" + text + "\" to somebody who is elsewhere by now");
  }

  static bool IsToast(const std::string& text) {
    Node* label = Headless::Find(text);
    for (Node* at = label; at; at = at->Parent())
      if (at->name.find("Toast") != at->name.npos || at->name.find("Notice") != at->name.npos) return true;
    return false;
  }

  // What the server has written down for the player.
  std::string Possessions() {
    auto* me = server.world.FindAccount(QuarnServer::AccountId());
    return me ? WriteJson(me->client) + WriteJson(me->profile) : "";
  }

  bool GoElsewhere() {
    for (auto popups = OpenPopups(); !popups.empty(); popups = OpenPopups())
      if (!Leaves(*popups.back())) return false;
    auto& bar = ui_kit::TabBar::Current;
    int tab = bar ? bar->CurrentTab() : 0;
    bool leaves = bar && soak::Touch(bar->TabButton((tab + 1) % ui_kit::TabBar::kTabCount));
    Live(1);
    return leaves && bar && bar->CurrentTab() != tab;
  }

  bool Leaves(ui_kit::AutoPanelAnimator& popup) {
    Ref<Node> panel = popup.node;
    std::string name = NameOf(*panel);
    for (int i = 0; i < 3; ++i) {
      visitor.TryToLeave(popup);
      Live(1);
      if (!panel || !panel->IsVisible()) return true;
    }
    Report("can't leave " + name);
    return false;
  }

  void CheckMoney() {
    const dev_server::Account* account = server.world.FindAccount(QuarnServer::AccountId());
    if (!account || !QuarnServer::IsOnline()) return;
    const Json& purse = account->client.at("Resource");
    int64_t coins = IntOf(Find(purse, "Coin")), cash = IntOf(Find(purse, "Cash"));
    if (coins != economy::CurrencyManager::Coin() || cash != economy::CurrencyManager::Cash())
      Report(fmt::format("shows {} coins and {} notes in place of {} and {}",
                         economy::CurrencyManager::Coin(), economy::CurrencyManager::Cash(), coins, cash));
  }

  void Report(const std::string& what) {
    std::string request = isWatching ? spoilt.back() : "nothing spoilt";
    std::string line = fmt::format("{} gets {} at {}: {}", request, kind.name, place, what);
    for (auto& exception : kExceptions)
      if (line.find(exception.place) != line.npos) return;
    if (std::ranges::find(findings, line) != findings.end()) return;
    findings.push_back(line);
    diary << "  ! " << what << std::endl;
    std::string file = (options.data / fmt::format("{}.", findings.size())).string();
    Headless::SavePicture(file + "png");
    Files::Replace(file + "txt", line + "\n" + Headless::VisibleTree());
  }

  Options options;
  const Kind& kind;
  size_t round;
  std::ofstream diary{options.data / "visit.txt"};
  Visitor visitor;
  Player player;
  dev_server::Server server;
  dev_server::Gate gate;
  dev_server::Control control;
  std::string place;                                    // what was tapped last
  std::map<std::string, std::set<std::string>> places;  // where each request was asked
  std::vector<std::string> spoilt;
  std::string possessed, possessedBefore;  // before that tap, and the one before it
  double livedUntil = 0;
  bool isWatching = false;  // an answer has gone wrong, and its consequences are awaited
  std::vector<std::string> findings;
};

}  // namespace

JsonObject RunAnswers(const Options& options) {
  Headless::Reset({.utc = Clock::UtcNow()});
  Log::SetConsole(false);
  JsonObject result;
  {
    Answers answers(options);
    answers.Run();
    result = answers.Result();
    Frame::Quit();
  }
  NetThread::Stop();
  return result;
}

}  // namespace soak
