/*
 * Plays one match with a server and one to four apps, each a process of its own, and finds out
 * whether they agreed. Run brings everybody to a table, then either makes random trouble until all
 * are done and judges, or kills one app late in the match and checks its return. What the apps
 * report comes in through Pump, and Hear turns it into flags and counts; each wait is an Until
 * that keeps pumping. Problems are collected as text, which Result hands over after Run.
 */
#include "tools/soak/Trials.h"

#include <fmt/format.h>

#include <deque>
#include <map>
#include <random>
#include <sstream>

#include "card_core/rules/GameModes.h"
#include "framework/data/SampleContent.h"
#include "platform/Log.h"
#include "platform/MainThread.h"
#include "platform/net/Http.h"
#include "platform/net/NetThread.h"
#include "tools/soak/GameServer.h"

namespace soak {
namespace {

using namespace platform;
using card_core::GameMode;

// Net_PlayCard stands here twice, so 2 draws in 9 pick it.
constexpr const char* kMoves[] = {"Net_PlayCard",    "Net_PlayCard",      "Net_PlaceBid",
                                  "Net_ChooseTrump", "Net_DiscardKitty",  "Net_ZodarPlay",
                                  "Net_ReDeal",      "Net_ZodarCallLiar", "Net_PlayerSuspended"};
// Seconds of the match, and real ones, without a single turn: a busy machine takes its time.
constexpr double kStuck = 1500, kReallyStuck = 60;
constexpr double kPatience = 150;  // seconds of the match for which the server surely keeps an empty table

// What an honest run may bring into the apps' logs.
struct Expected {
  const char* line;
  bool needsRogue;
  const char* reason;
};
constexpr Expected kExpected[] = {
    {"arguments that don't fit", true, "the rogue's calls, and what everybody's app has to say to them"},
};

// Neighbouring seeds play different modes. Some tables only have an older name.
std::string ModeOf(unsigned seed) {
  // Counts back from the end of the list: with ten names, seed 0 takes the last, seed 1 the one
  // before it and seed 10 the last again.
  std::vector<const char*> names;
  for (const GameMode& mode : card_core::GameModes::All())
    if (std::string_view(mode.MatchName) != "main") names.push_back(mode.Name);
  return names[names.size() - 1 - seed % names.size()];
}

double Now() {
  return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

struct Person {
  int number = 0;
  std::unique_ptr<Program> program;
  bool isRogue = false;
  bool isKilled = false;  // and not started anew yet
  bool isOnline = false, isWaiting = false, isAtTable = false, isDone = false;
  bool wasOver = false;
  double troubledUntil = 0, killedAt = 0;  // on the match's clock
  std::string table, was;                  // the last reports of these kinds
  std::string state;
};

class Trial : public Tracked {
 public:
  Trial(const Options& options, bool isReturn)
      : options(options),
        isReturn(isReturn),
        random(options.seed),
        speed(options.speed),
        begun(Now()),
        server(options.data, ServerOptions(options)) {}

  void Run() {
    mode = !options.mode.empty() ? options.mode : isReturn ? "Shelem" : ModeOf(options.seed);
    // One to four people in a common match, and with a chance of one in four the first is a rogue.
    // The draws come in a fixed order, so adding one here would change what each seed leads to.
    size_t count = isReturn ? 3 : 1 + Draw(4);
    hasRogue = !isReturn && Draw(4) == 0;
    if (!server.Start()) return Fail("The server doesn't start.");
    for (size_t i = 0; i < count; ++i) {
      Person& person = people.emplace_back();
      person.number = static_cast<int>(i);
      person.isRogue = hasRogue && i == 0;
      StartClient(person);
    }
    if (!Until([&] { return All(&Person::isOnline); }, 30)) return Fail("Somebody doesn't get online.");
    if (mode == "Friendly")
      MeetInRoom();
    else
      SayToAll("play " + mode);
    if (!Until([&] { return All(&Person::isAtTable); }, 30))
      return Fail("Somebody doesn't get to the table.");

    // From here on tableAt isn't 0, by which Hear knows that a later "online" comes from an app
    // started anew. The clocks for a standstill start here too; counted from 0, the real one could
    // be over its limit at once.
    tableAt = turnAt = GameTime();
    reallyTurnAt = Now();
    if (isReturn) return ReturnInTenthMinute();
    double nextTrouble = GameTime() + 5 + Draw(20);
    while (!All(&Person::isDone)) {
      Pump(0.02);
      if (!crashed.empty()) return Fail(crashed + " crashed.");
      // Both limits must be passed: at speed 30 the 1500 match seconds are over after 50 real
      // ones, so the 60 real seconds decide; at speed 1 the 1500 do.
      if (GameTime() - turnAt > kStuck && Now() - reallyTurnAt > kReallyStuck) return FailStuck();
      if (GameTime() >= nextTrouble) {
        nextTrouble = GameTime() + 3 + Draw(40);
        MakeTrouble();
      }
    }
    Judge();
  }

  JsonObject Result() {
    if (errorCount)
      Fail(fmt::format("The apps' logs tell of {} errors.\n{}", errorCount, fmt::join(errors, "\n")));
    int64_t minutes = tableAt > 0 ? std::lrint((GameTime() - tableAt) / 60) : 0;
    return {{"Said", fmt::format("{:<10} {} people, {} rounds in {} minutes{}", mode, people.size(), rounds,
                                 minutes, said)},
            {"Done", JsonObject{{mode, 1}, {"looks at a screen that agreed with its match", looks}}},
            {"Troubles", boost::json::value_from(troubles)},
            {"Problem", problem}};
  }

 private:
  // From 0 to limit - 1; limit must not be 0. A plain remainder gives the same numbers with every
  // standard library, which the library's distributions don't promise.
  int Draw(size_t limit) { return static_cast<int>(random() % limit); }
  double GameTime() const { return clock + (Now() - begun) * speed; }
  void SetSpeed(double newSpeed) {
    // GameTime must be read before begun and speed change, as it uses both: 10 real seconds at
    // speed 30 make 300, and 5 more at speed 1 then make 305.
    clock = GameTime();
    begun = Now();
    speed = newSpeed;
    server.Tell(fmt::format("speed {}", speed));
    SayToAll(fmt::format("speed {}", speed));
  }

  void Fail(const std::string& what) { problem += (problem.empty() ? "" : "\n") + what; }

  void FailStuck() {
    SayToAll("state");
    // The condition is never met, so this only pumps for one real second, in which the answers to
    // "state" can come in.
    Until([] { return false; }, 1);
    std::string states;
    for (const Person& person : people)
      if (!person.isDone) states += fmt::format(" Player {}: {}.", person.number, person.state);
    Fail("The match stands still, or an app of its people." + states);
  }

  // --- The programs
  static std::vector<std::string> ServerOptions(const Options& options) {
    // Static, as the constructor calls it while the trial is still being built. The wait for bots
    // grows with the speed: 45 at speed 30, which on a clock of that speed is 1.5 real seconds.
    std::vector<std::string> all = {
        "--seed",     std::to_string(options.seed),          "--speed", fmt::format("{}", options.speed),
        "--bot-wait", fmt::format("{}", 1.5 * options.speed)};  // all people shall find the same table
    if (options.isShort) all.insert(all.end(), {"--do", ShortTables()});
    return all;
  }
  static std::string ShortTables() {
    JsonObject sample = framework::SampleContent::Read();
    // A copy, in which each table gets one hand per round before it is written out as a command
    // for the server. Without a TablesConfig in the sample it stays null, and as_array below
    // throws.
    Json tables;
    for (const Json& entity : sample["Content"].as_object()["Entities"].as_array())
      if (TextOf(Find(entity, "name")) == "TablesConfig")
        tables = *Find(Find(entity, "properties")->as_array()[0], "data");
    for (Json& table : tables.as_array()) table.as_object()["handsPerRound"] = 1;
    return "entity Manager TablesConfig TablesData String " + WriteJson(tables);
  }

  void StartClient(Person& person) {
    person.isOnline = person.isAtTable = person.isKilled = false;
    std::string name = fmt::format("player{}", person.number);
    std::vector<std::string> arguments = {
        Program::File("soak"),          "--client", std::to_string(server.Port()), "--data",
        (options.data / name).string(), "--speed",  fmt::format("{}", speed),      "--seed",
        std::to_string(random())};
    if (person.isRogue) arguments.push_back("--rogue");
    if (options.hasScreens) arguments.push_back("--screens");
    person.program = std::make_unique<Program>(arguments, options.data / (name + ".errors"));
  }

  void Kill(Person& person) {
    // Tells Pump that this end was meant and is no crash.
    person.isKilled = true;
    person.isAtTable = false;
    person.killedAt = GameTime();
    person.program->Kill();
  }

  void SayToAll(const std::string& line) {
    for (Person& person : people) person.program->Say(line);
  }

  // --- What they say
  bool Until(const std::function<bool()>& reached, double limit) {
    // The limit is in real seconds, whatever the speed. The condition is looked at before the
    // first pump, so one already met costs no time.
    for (double end = Now() + limit; !reached(); Pump(0.005))
      if (Now() > end) return false;
    return true;
  }
  bool All(bool Person::*state) const {
    return std::all_of(people.begin(), people.end(), [&](const Person& person) { return person.*state; });
  }

  void Pump(double seconds) {
    std::vector<const Program*> programs = {&server.Its()};
    for (Person& person : people) programs.push_back(person.program.get());
    Program::WaitForAny(programs, seconds);
    MainThread::RunPending();
    server.Hear();
    if (server.Its().HasEnded()) crashed = "The server";
    for (Person& person : people) {
      while (auto line = person.program->Hear()) Hear(person, *line);
      if (person.program->HasEnded() && !person.isKilled)
        crashed = fmt::format("The app of player {}", person.number);
    }
    for (size_t i = 0; i < waiting.size(); ++i) {
      if (waiting[i].first > GameTime()) continue;
      auto action = std::move(waiting[i].second);
      // i steps back because the next action moves into this place; at 0 it wraps round, and ++i
      // brings it to 0 again.
      waiting.erase(waiting.begin() + static_cast<ptrdiff_t>(i--));
      action();
    }
  }
  void After(double seconds, std::function<void()> action) {
    waiting.emplace_back(GameTime() + seconds, std::move(action));
  }

  void Hear(Person& person, const std::string& line) {
    size_t space = line.find(' ');
    std::string word = line.substr(0, space), rest = space == line.npos ? "" : line.substr(space + 1);
    if (word == "online") {
      person.isOnline = true;
      if (tableAt == 0) return;
      person.isDone = true;  // started anew when the match was over
      // Whoever was dead for longer than the server surely waits, 160 match seconds for instance,
      // counts as one who gave up; Judge needs this number when a match was abandoned.
      if (GameTime() - person.killedAt > kPatience) ++troubles["gave up"];
    } else if (word == "table") {
      person.isAtTable = true;
      person.table = rest;
    } else if (word == "room") {
      room = rest;
    } else if (word == "waiting") {
      person.isWaiting = true;
    } else if (word == "was") {
      person.was = rest;
    } else if (word == "state") {
      person.state += (person.state.empty() ? "" : "; ") + rest;
    } else if (word == "turn") {
      turnAt = GameTime();
      reallyTurnAt = Now();
    } else if (word == "round") {
      // Several apps may report the same round, so the highest number counts and not the number of
      // reports.
      rounds = std::max(rounds, std::atoi(rest.c_str()));
    } else if (word == "left") {
      person.isDone = true;
      ++troubles["gave up"];
    } else if (word == "over" || word == "missed") {
      person.isDone = true;
      person.wasOver = word == "over";
    } else if (word == "agrees") {
      ++looks;
    } else if (word == "differs") {
      if (difference.empty()) difference = fmt::format("Player {} sees {}", person.number, rest);
    } else if (word == "error") {
      // An error is passed over only if it contains an expected line and, where that is needed,
      // the trial has a rogue. All others are counted, but only the first 20 are kept in words.
      for (auto& expected : kExpected)
        if (rest.find(expected.line) != rest.npos && (hasRogue || !expected.needsRogue)) return;
      ++errorCount;
      if (errors.size() < 20) errors.push_back(fmt::format("player {}: {}", person.number, rest));
    }
  }

  void MeetInRoom() {
    people[0].program->Say("host");
    Until([&] { return !room.empty() && people[0].isWaiting; }, 10);  // whoever comes first is the host
    for (size_t i = 1; i < people.size(); ++i) people[i].program->Say("join " + room);
    Until([&] { return All(&Person::isWaiting); }, 10);
    people[0].program->Say("start");
  }

  // --- What happens to people
  void MakeTrouble() {
    Person& person = people[static_cast<size_t>(Draw(people.size()))];
    double now = GameTime();
    // Among several people, one who is neither done nor in trouble must remain: with three, one
    // done and one offline, the third is spared. A person who plays alone is troubled all the
    // same.
    bool isAlone = std::count_if(people.begin(), people.end(), [&](const Person& other) {
                     return !other.isDone && other.troubledUntil < now;
                   }) <= 1;
    if (person.isDone || !person.isAtTable || person.troubledUntil > now) return;
    if (isAlone && people.size() > 1) return;
    double seconds = 1 + Draw(50);
    // Cases that return act through the server and mark nobody; those that break strike this
    // person, who is then left in peace for a while.
    switch (Draw(9)) {
      case 0:
        server.Tell("cut " + AnybodysAccount());
        ++troubles["cuts"];
        return;
      case 1:  // nobody reaches the server
        seconds = 1 + Draw(8);
        server.Tell("network refuse");
        After(seconds, [this] { server.Tell("network ok"); });
        ++troubles["outages"];
        return;
      case 2:
        person.program->Say(fmt::format("offline {}", seconds));
        ++troubles["outages"];
        break;
      case 3:
        Kill(person);
        After(seconds, [this, &person] { StartClient(person); });
        ++troubles["restarts"];
        break;
      case 4:
        // Up to 50 * 5 = 250 match seconds, more than the 150 of kPatience, hence only while
        // others play on.
        if (!isAlone && Draw(2)) seconds *= 5;  // perhaps for too long
        person.program->Say(fmt::format("silent {}", seconds));
        ++troubles["silences"];
        break;
      case 5:
        person.program->Say(fmt::format("sleep {}", seconds));
        ++troubles["naps"];
        break;
      case 6:  // a move gets lost between the server and everybody
        server.Tell(fmt::format("lose {}", kMoves[Draw(std::size(kMoves))]));
        ++troubles["lost moves"];
        return;
      case 7:  // the server stands still
        server.Tell("time hold");
        After(1 + Draw(10), [this] { server.Tell("time go"); });
        ++troubles["halts of the server"];
        return;
      case 8:
        server.Tell(Draw(2) ? "answer * late 2 5" : "answer * twice 5");
        ++troubles["bad answers"];
        return;
    }
    // Ten match seconds more to recover: 20 seconds offline from 100 on keep this person from
    // being picked again until 130.
    person.troubledUntil = GameTime() + seconds + 10;
  }

  std::string AnybodysAccount() {
    JsonObject status = server.Tell("status");
    const Json* players = Find(status, "Players");
    if (!players || players->as_array().empty()) return "all";
    const JsonArray& list = players->get_array();
    return TextOf(Find(list[random() % list.size()], "AccountId"));
  }

  // --- The tenth minute, and the round in it to its end
  void ReturnInTenthMinute() {
    Person& person = people[0];
    Person& witness = people[1];
    // 585 match seconds are 9:45 of the match, and at speed 30 they take 19.5 real seconds.
    if (!Until([&] { return GameTime() - tableAt > 585; }, 600) || person.isDone)
      return Fail("The match was over too soon.");
    Kill(person);
    double killed = GameTime();
    Until([&] { return GameTime() - killed > 40; }, 60);
    // This comes before the new start, since StartClient hands the speed over and the way back is
    // to be measured in real seconds.
    SetSpeed(1);
    StartClient(person);
    if (!Until([&] { return person.isAtTable; }, 30)) return Fail("Nobody came back to the table.");
    double seconds = 0, time = 0;
    // The report begins with the seconds that the return took, then the time in the match; the
    // rest is what the app has at the table. Without its first word it must equal what the witness
    // had at that time.
    std::istringstream(person.table) >> seconds >> time;
    said = fmt::format("; an app that died in minute {:.0f} was back at the table in {:.2f} s", time / 60,
                       seconds);
    if (seconds > 3) Fail("That takes too long.");

    witness.program->Say(fmt::format("at {}", time));
    Until([&] { return !witness.was.empty(); }, 10);
    std::string own = person.table.substr(person.table.find(' ') + 1);
    if (own != witness.was)
      return Fail(fmt::format("Back at the table with \"{}\", where others have \"{}\".", own, witness.was));
    SetSpeed(options.speed);
    int before = rounds;
    if (!Until([&] { return rounds > before; }, 60)) return Fail("The match stands still.");
    // Gives reports of the round's end one real second to arrive before the server is asked about
    // mismatches.
    Until([] { return false; }, 1);
    if (IntOf(Find(server.Tell("status"), "Mismatches"))) Fail("Out of step.");
  }

  // --- The end
  void Judge() {
    JsonObject status;
    auto count = [&](std::string_view name) {
      const Json* counts = Find(status, "Counts");
      return counts ? IntOf(Find(*counts, name)) : 0;
    };
    int64_t reachedEnd =
        std::count_if(people.begin(), people.end(), [](const Person& one) { return one.wasOver; });
    // What an app says in the last moment of a connection may go with it; a report is told only once.
    int64_t reports = reachedEnd * rounds - troubles["cuts"] - troubles["outages"];
    // An app that has just caught up with the end may still have its last words on the way.
    Until(
        [&] {
          // Asked anew on each pass; the verdicts below use the last answer, even when time ran
          // out.
          status = server.Tell("status");
          return IntOf(Find(status, "RunningMatches")) == 0 && count("hashes") >= reports &&
                 (mode == "Friendly" || count("claims") >= reachedEnd);
        },
        10);
    // A friendly match must bring no claims. In others everybody who reached the end must have
    // claimed, and there can't be more claims than people: of four with three at the end, 3 or 4
    // are right.
    int64_t claims = count("claims");
    if (IntOf(Find(status, "RunningMatches")) != 0) Fail("The server goes on with a match that is over.");
    if (IntOf(Find(status, "Mismatches"))) {
      Fail("Out of step.");
    } else if (count("abandoned") && troubles["gave up"] < static_cast<int64_t>(people.size())) {
      Fail("The server broke the match off.");
    } else if (count("undecided")) {
      Fail("The server doesn't know who has won.");
    } else if (count("hashes") < reports) {
      Fail("Not everybody has told how each round ended.");
    } else if (mode == "Friendly" ? claims > 0
                                  : claims < reachedEnd || claims > static_cast<int64_t>(people.size())) {
      Fail(fmt::format("{} people reached the end, {} claimed their reward.", reachedEnd, claims));
    } else if (count("repeated claims") > troubles["restarts"]) {
      // Each restart excuses one repetition, since an app started anew may claim once more.
      Fail("Rewards were claimed twice.");
    } else if (count("false claims")) {
      Fail("Two teams have won.");
    } else if (!hasRogue && count("early ends") + count("unpaid calls") + count("refused") > 0) {
      Fail("The server refused what honest apps sent.");
    } else if (!difference.empty()) {
      Fail(difference);
    }
    for (Person& person : people)
      if (!person.program->Close(10))
        Fail(fmt::format("The app of player {} didn't end well.", person.number));
  }

  Options options;
  bool isReturn;
  std::mt19937 random;
  double speed, begun, clock = 0;
  std::string mode;
  // Declared before the people, so that their programs are destroyed before the server is.
  GameServer server;
  std::deque<Person> people;
  std::vector<std::pair<double, std::function<void()>>> waiting;
  std::map<std::string, int> troubles;
  int errorCount = 0, looks = 0;
  std::vector<std::string> errors;  // the first ones
  std::string crashed, room, difference, said, problem;
  double tableAt = 0, turnAt = 0, reallyTurnAt = 0;
  int rounds = 0;
  bool hasRogue = false;
};

}  // namespace

static JsonObject Run(const Options& options, bool isReturn) {
  JsonObject result;
  {
    Trial trial(options, isReturn);
    trial.Run();
    result = trial.Result();
  }
  // Stopped only when the trial is destroyed, as its members may use the network until then.
  Http::Stop();
  NetThread::Stop();
  return result;
}
JsonObject RunMatch(const Options& options) { return Run(options, false); }
JsonObject RunReturn(const Options& options) { return Run(options, true); }

}  // namespace soak
