#include "tools/soak/Trials.h"

#include <fmt/format.h>

#include <array>
#include <map>
#include <random>
#include <sstream>

#include "platform/MainThread.h"
#include "platform/device/Files.h"
#include "platform/net/Http.h"
#include "platform/net/NetThread.h"
#include "tools/soak/Books.h"
#include "tools/soak/GameServer.h"

namespace soak {
namespace {

using namespace platform;

double Now() {
  return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

struct Person {
  std::string name;
  std::unique_ptr<Program> program;
  bool isKilled = false, isSettled = false;
  std::string stuck, account;
  int64_t coins = 0, cash = 0;
};

class Shopping {
 public:
  explicit Shopping(const Options& options)
      : options(options),
        random(options.seed),
        server(options.data,
               {"--speed", fmt::format("{}", options.speed), "--seed", std::to_string(options.seed)}) {}

  void Run() {
    if (!server.Start()) return Fail("The server doesn't start.");
    for (size_t i = 0; i < people.size(); ++i) {
      people[i].name = fmt::format("player{}", i);
      StartApp(people[i]);
    }
    int enough = 15 + Draw(45);
    if (!Until([&] { return taps >= enough; }, 120)) return Fail("Nobody buys anything.");
    Calm();
    for (Person& person : people) person.program->Say("settle");
    Until([&] { return std::ranges::all_of(people, &Person::isSettled) || !problem.empty(); }, 240);
    for (Person& person : people)
      if (!person.isSettled) return Fail(person.name + " is stuck: " + person.stuck);
    Audit();
  }

  JsonObject Result() {
    return {{"Done", JsonObject{{"taps", taps}, {"payments", paid}}},
            {"Troubles", boost::json::value_from(troubles)},
            {"Problem", problem}};
  }

 private:
  int Draw(size_t limit) { return static_cast<int>(random() % limit); }
  void Fail(const std::string& what) {
    if (problem.empty()) problem = what;
  }

  void StartApp(Person& person) {
    person.isKilled = false;
    std::vector<std::string> command = {
        Program::File("soak"),      "--shopper", std::to_string(server.Port()),    "--data",
        options.data / person.name, "--speed",   fmt::format("{}", options.speed), "--seed",
        std::to_string(random())};
    person.program = std::make_unique<Program>(command, options.data / (person.name + ".errors"));
  }

  // --- What they say
  bool Until(const std::function<bool()>& reached, double seconds) {
    for (double end = Now() + seconds; !reached() && problem.empty();) {
      if (Now() > end) return false;
      double next = waiting.empty() ? 0.05 : std::clamp(waiting.begin()->first - Now(), 0.0, 0.05);
      Program::WaitForAny({&server.Its(), people[0].program.get(), people[1].program.get()}, next);
      MainThread::RunPending();
      server.Hear();
      for (Person& person : people) Hear(person);
      while (!waiting.empty() && waiting.begin()->first <= Now()) waiting.extract(waiting.begin()).mapped()();
    }
    return problem.empty();
  }

  void Hear(Person& person) {
    while (auto line = person.program->Hear()) {
      std::istringstream words(*line);
      std::string word;
      words >> word;
      if (word == "menu" && !isCalm) {  // as after an evening of won matches
        server.Tell("give all 0 0 300");
        server.Tell("win all 4");
      } else if (word == "tap") {
        ++taps;
        // Most of what a tap starts is over within some hundredths of a second.
        if (!isCalm && Draw(8) == 0)
          waiting.emplace(Now() + Draw(40) * 0.001, [this, &person] { MakeTrouble(person); });
      } else if (word == "settled") {
        words >> person.account >> person.coins >> person.cash;
        person.isSettled = true;
      } else if (word == "leak") {
        Fail(person.name + ": " + line->substr(5));
      } else if (word == "stuck") {
        person.stuck = line->substr(6);
        Fail(person.name + " is stuck: " + person.stuck);
      }
    }
    if (person.program->HasEnded() && !person.isKilled && !person.isSettled) Fail(person.name + " crashed.");
  }

  // --- What happens to them
  void MakeTrouble(Person& person) {
    auto tell = [&](const char* name, const std::string& command) {
      server.Tell(command);
      ++troubles[name];
    };
    switch (Draw(10)) {
      case 0: return tell("cuts", "cut all");
      case 1: return tell("ended sessions", "end all");
      case 2: return tell("late answers", fmt::format("answer * late {} {}", 1 + Draw(20), 1 + Draw(4)));
      case 3: return tell("repeated answers", fmt::format("answer * twice {}", 1 + Draw(6)));
      case 4: return tell("lost answers", fmt::format("answer * never {}", 1 + Draw(3)));
      case 5: return tell("refusals", fmt::format("answer * refused {}", 1 + Draw(4)));
      case 6:
        tell("outages", "network refuse");
        waiting.emplace(Now() + Draw(500) * 0.001, [this] { server.Tell("network ok"); });
        return;
      case 7:
        server.Kill();
        ++troubles["server kills"];
        if (!server.Start()) Fail("The server doesn't start again.");
        return;
      default:
        if (person.isKilled) return;
        person.isKilled = true;
        person.program->Kill();
        ++troubles["app kills"];
        StartApp(person);
    }
  }

  void Calm() {
    isCalm = true;
    waiting.clear();
    server.Tell("network ok");
    server.Tell("answers ok");
  }

  // --- The end
  void Audit() {
    auto status = server.Tell("status");
    if (IntOf(Find(*Find(status, "Counts"), "refused"))) Fail("The server refused what honest apps sent.");
    auto file = options.data / "all.json";
    server.Tell("save " + file.string());
    auto world = ParseJson(Files::Read(file).value_or(""));
    if (!world) return Fail("The server's world can't be read.");
    if (std::string wrong = CheckGifts(*world); !wrong.empty()) Fail(wrong);
    for (Person& person : people) {
      auto store = ParseJson(Files::Read(options.data / person.name / "test-store.json").value_or("[]"));
      if (!store) return Fail("The store's books can't be read.");
      paid += static_cast<int>(store->as_array().size());
      if (std::string wrong = CheckBooks(*world, *store, person.account, person.coins, person.cash);
          !wrong.empty())
        Fail(person.name + ": " + wrong);
    }
  }

  Options options;
  std::mt19937 random;
  GameServer server;
  std::array<Person, 2> people;
  std::multimap<double, std::function<void()>> waiting;
  std::map<std::string, int> troubles;
  int taps = 0, paid = 0;
  bool isCalm = false;
  std::string problem;
};

}  // namespace

JsonObject RunShopping(const Options& options) {
  std::error_code ignored;
  std::filesystem::create_directories(options.data, ignored);
  JsonObject result;
  {
    Shopping shopping(options);
    shopping.Run();
    result = shopping.Result();
  }
  Http::Stop();
  NetThread::Stop();
  return result;
}

}  // namespace soak
