#include "tools/soak/Trials.h"

#include <fmt/format.h>

#include <algorithm>
#include <fstream>
#include <set>

#include "dev_server/DataTrees.h"
#include "economy/CurrencyManager.h"
#include "platform/Log.h"
#include "platform/device/Files.h"
#include "platform/net/NetThread.h"
#include "platform/ui/Headless.h"
#include "platform/ui/Label.h"
#include "tools/soak/Encounters.h"
#include "tools/soak/Look.h"
#include "tools/soak/Visitor.h"
#include "ui_kit/Doors.h"
#include "ui_kit/TabBar.h"

namespace soak {
namespace {

// What looks like a finding and is none.
struct Exception {
  const char *finding, *reason, *event = "", *page = "";
};
constexpr Exception kExceptions[] = {
    {"PrivateTablePanel/FreeRooms", "opening this page makes a room"},
    {"Ticket/Texts/RoomCode", "opening this page makes a room"},
    {"Seat", "whoever comes anew takes the first free seat", "a friend goes"},
    {"Seat", "the same", "a friend invites to a match"},
    {"without a word", "the player has read it and chosen", "the player takes the account back"},
    {"ClanUnreadBadge", "the way to a clan's pages leads through its chat, which is read then"},
    {"when seen again", "whoever goes to another tab leaves the voice room", "", "voice room"},
    {"", "in a room, the list of rooms stands still", "a friend opens a voice room", "voice room"},
    {"VoiceRoom/Texts/Name", "the same", "who opened the voice room leaves it", "voice room"},
    {"", "the list is read anew every half minute", "somebody is forgiven", "clan blacklist"},
    {"", "the same", "a member is shut out", "clan blacklist"},
    {"Clan/", "clans to choose from are searched for once after each login"},
    {"Facts/MemberCount", "the same"},
    {"", "it shows what this player wants", "the clan has another name and emblem", "clan settings"},
    {"", "the menu offers what it did when it opened", "a member ", "clan member"},
    {"", "the same", "the player is no admin any more", "clan member"},
    {"PlayerClanBGPanel", "a profile shows the clan of the moment in which it was opened"},
    {"Portrait/Level/LevelText", "and the level, unless that player's app tells of another",
     "a friend sends coins"},
    {"در حال آماده‌سازی پیامک", "web pages are waited for by the network's clock, which doesn't run ahead"},
};

constexpr int kWatched = 6;  // seconds after an event

// Every name and text that the server holds.
void Collect(const Json& from, std::set<std::string>& facts) {
  if (from.is_object())
    for (auto& member : from.get_object()) Collect(member.value(), facts);
  else if (from.is_array())
    for (auto& one : from.get_array()) Collect(one, facts);
  else if (from.is_string() && from.get_string().size() >= 6)
    facts.insert(TextOf(&from));
}

class Meeting {
 public:
  Meeting(const Options& options, const Encounter& encounter)
      : options(options), page(encounter.page), event(encounter.event), visitor(options.seed) {}
  ~Meeting() { Log::RemoveListener(listener); }

  void Run() {
    if (Begin()) {
      Compare();
      if (Begin()) TapOn();
    }
    stage.reset();
  }

  JsonObject Result() {
    constexpr size_t kEnough = 12;  // of a page that is another one altogether
    if (size_t more = findings.size(); more > kEnough) {
      findings.resize(kEnough);
      findings.push_back(fmt::format("... and {} more", more - kEnough));
    }
    return {{"Done", JsonObject{{"taps", visitor.Tapped()}}},
            {"Problem", fmt::format("{}", fmt::join(findings, "\n"))}};
  }

 private:
  // The page lies open, and nothing has happened yet.
  bool Begin() {
    int access = page.access != kAnyAccess    ? page.access
                 : event.access != kAnyAccess ? event.access
                                              : dev_server::User;
    stage.reset();
    stage.emplace(static_cast<dev_server::Access>(access),
                  DateTime::Parse(event.begin ? event.begin : "2027-05-12T15:00:00Z").value());
    stage->deviceError = event.deviceError;
    if (page.before) ((*stage).*page.before)();
    diary << "--- " << page.name << ", " << event.name << std::endl;
    stage->StartApp();
    if (Open()) return true;
    Keep("stayed");
    return false;
  }

  // What the page shows now, what it shows when the player comes again, and what it shows in an app that has
  // just been started.
  void Compare() {
    auto popups = OpenPopups();
    std::string place = Place();
    std::set<std::string> said = TextsSeen(), words, factsBefore, facts;
    Collect(dev_server::Save(stage->server.world), factsBefore);
    Ref<Node> scene = *Scenes::Root().Child(0);
    event.happen(*stage);
    for (int i = 0; i < 2 * kWatched; ++i) {
      stage->Live(0.5);
      for (const std::string& text : TextsSeen())
        if (said.insert(text).second) words.insert(text);
    }
    bool wasLedAway = !scene;
    if (words.empty() && (Place() != place || wasLedAway))
      Report(fmt::format("leads from {} to {} without a word", place, Place()));
    if (event.leadsAway) {
      if (!wasLedAway && words.empty()) Report("says nothing");
      return Keep("stayed");
    }
    // What came by itself has been read.
    for (auto now = OpenPopups(); !now.empty() && std::ranges::find(popups, now.back()) == popups.end();
         now = OpenPopups())
      if (!PutAway()) break;
    // A page that was closed with a word has nothing to show any more.
    bool isClosed =
        std::ranges::any_of(popups, [](auto& popup) { return !popup || !popup->node.IsVisible(); });
    Look stayed(Scenes::Root());
    Keep("stayed");

    Collect(dev_server::Save(stage->server.world), facts);
    for (auto& [at, text] : stayed.Texts())
      for (const std::string& fact : factsBefore)
        if (!facts.contains(fact) && text.find(fact) != text.npos)
          Report(fmt::format("{} shows \"{}\", which is over", at, text));
    CheckMoney();

    // The player goes and comes again.
    std::vector<std::string> before = findings;
    if (PutAllAway()) {
      for (int tab : {ui_kit::TabBar::kShop, ui_kit::TabBar::kHome})
        if (auto& bar = ui_kit::TabBar::Current) bar->OpenTab(tab), stage->Live(0.7);
      if (!wasLedAway) Open();
    }
    stage->Live(kWatched);
    if (wasLedAway) PutAllAway();
    Look again(Scenes::Root());
    Keep("again");

    stage->StartApp();
    // Where the page can't be opened any more, the player should have been led back as far.
    if (wasLedAway)
      PutAllAway();
    else
      Open();
    findings = before;
    stage->Live(kWatched);
    if (wasLedAway) PutAllAway();
    Look anew(Scenes::Root());
    Keep("anew");
    for (auto& line : stayed.DifferencesTo(anew))
      if (!isClosed) Report(line);
    for (auto& line : again.DifferencesTo(anew))
      if (std::ranges::find(findings, line) == findings.end()) Report("when seen again: " + line);
  }

  // The player hasn't noticed it yet, and goes on.
  void TapOn() {
    event.happen(*stage);
    for (int taps = 0; taps < 8; ++taps) {
      Control* next = visitor.Next();
      if (!next) break;
      diary << NameOf(next->node) << std::endl;
      visitor.Tap(*next);
      stage->Live(0.5 + 0.5 * (taps % 3));
    }
    stage->Live(5);
    std::set<std::string> before = TextsSeen();
    stage->Live(20);
    for (auto& what : StillWaiting(before)) Report("leaves " + what + " after some taps");
    if (Scenes::Active() != "Menu") return;
    PutAllAway();
    if (stage->IsInMenu()) CheckMoney();
  }

  // --- The way to the page
  bool Open() {
    if (!stage->IsInMenu() && !stage->IsAtTable()) return Report("gets nowhere"), false;
    if (!PutAllAway()) return false;
    for (const char* step : page.way)
      if (!Take(step)) return Report(fmt::format("\"{}\" can't be tapped", step)), false;
    stage->Live(2);
    return true;
  }
  bool PutAllAway() {
    while (!OpenPopups().empty())
      if (!PutAway()) return false;
    return true;
  }
  bool PutAway() {
    Ref<Node> popup = OpenPopups().back()->node;
    std::string name = popup->name;
    for (int i = 0; i < 3; ++i) {
      visitor.TryToLeave(*popup->Get<ui_kit::AutoPanelAnimator>());
      stage->Live(0.8);
      if (!popup || !popup->IsVisible()) return true;
    }
    return Report("can't leave " + name), false;
  }

  // "Settings": a name or a text; "@roya": her name, whatever it is now; "@roya>Chat": the button in her row;
  // "?roya": her profile, which many pages open; "#table": the private table at which she waits.
  bool Take(std::string step) {
    for (Neighbour* who : {&stage->roya, &stage->kaveh, &stage->shadi, &stage->arman})
      if (step == "?" + who->key) {
        Scenes::Find<ui_kit::ProfileOpener>()->OpenProfileFromNetwork(who->id);
        return stage->Live(0.7), true;
      }
    if (step == "#table") {
      Scenes::Find<ui_kit::FriendlyRooms>()->JoinFromInvite(stage->tableCode);
      return stage->Live(0.7), true;
    }
    for (Neighbour* who : {&stage->roya, &stage->kaveh, &stage->shadi})
      if (size_t at = step.find("@" + who->key); at != step.npos)
        step.replace(at, who->key.size() + 1, who->Account().nickname);
    size_t inRow = step.find('>');
    Node* node = nullptr;
    for (int i = 0; i < 10 && !node; ++i) {
      if (i) stage->Live(0.3);
      node = FindSeen(step.substr(0, inRow));
      if (inRow == step.npos) continue;
      while (node && !node->Find(step.substr(inRow + 1))) node = node->Parent();
      if (node) node = node->Find(step.substr(inRow + 1));
    }
    if (!node || !Touch(*node)) return false;
    stage->Live(0.7);
    return true;
  }
  static Node* FindSeen(const std::string& name) {
    for (auto& label : Scenes::Root().GetAllInChildren<Label>(false))
      if (label->Text() == name && IsSeen(label->node)) return &label->node;
    return Headless::Find(name);
  }

  // --- What is found
  static std::string Place() {
    std::string place = Scenes::Active();
    if (auto& bar = ui_kit::TabBar::Current) place += fmt::format(" tab {}", bar->CurrentTab());
    for (auto& popup : OpenPopups()) place += "/" + popup->node.name;
    return place;
  }
  void CheckMoney() {
    int64_t coins = dev_server::DataTrees::Coin(stage->Me()), cash = dev_server::DataTrees::Cash(stage->Me());
    if (coins != economy::CurrencyManager::Coin() || cash != economy::CurrencyManager::Cash())
      Report(fmt::format("shows {} coins and {} notes in place of {} and {}",
                         economy::CurrencyManager::Coin(), economy::CurrencyManager::Cash(), coins, cash));
  }
  void Keep(const char* name) {
    Files::Replace(options.data / fmt::format("{}.txt", name), Headless::VisibleTree());
    if (options.hasScreens) Headless::SavePicture((options.data / fmt::format("{}.png", name)).string());
  }
  void Report(const std::string& what) {
    for (auto& exception : kExceptions)
      if (what.find(exception.finding) != what.npos &&
          std::string_view(event.name).starts_with(exception.event) &&
          (!*exception.page || std::string_view(page.name) == exception.page))
        return;
    if (std::ranges::find(findings, what) == findings.end()) findings.push_back(what);
  }

  const Options& options;
  const Page& page;
  const Event& event;
  std::ofstream diary{options.data / "visit.txt"};
  int listener = Log::AddListener([this](LogType, std::string_view line) { diary << "  " << line << '\n'; });
  Visitor visitor;
  std::optional<Stage> stage;
  std::vector<std::string> findings;
};

// Neighbouring seeds bring other pages and other events, so that a few of them are a sample of all.
const Encounter& Chosen(unsigned seed) {
  constexpr size_t kStep = 7919;  // a prime: each has its turn
  return Encounters()[seed * kStep % Encounters().size()];
}

}  // namespace

size_t CompanySize() { return Encounters().size(); }

std::string CompanyName(unsigned seed) {
  return fmt::format("{}, {}", Chosen(seed).page.name, Chosen(seed).event.name);
}

JsonObject RunCompany(const Options& options) {
  Log::SetConsole(false);
  Meeting meeting(options, Chosen(options.seed));
  meeting.Run();
  Frame::Reset();
  NetThread::Stop();
  return meeting.Result();
}

}  // namespace soak
