// Plays whole matches, or goes shopping, with real apps and a real game server, or lives in shared worlds,
// without a screen, on troubled networks.
#include <fmt/format.h>

#include <csignal>
#include <fstream>
#include <iostream>
#include <map>
#include <sstream>

#include "framework/util/Numbers.h"
#include "platform/Log.h"
#include "platform/text/Utf.h"
#include "tools/soak/Answers.h"
#include "tools/soak/Client.h"
#include "tools/soak/Company.h"
#include "tools/soak/Program.h"
#include "tools/soak/Shopper.h"
#include "tools/soak/Shopping.h"
#include "tools/soak/Trial.h"
#include "tools/soak/Worlds.h"

namespace {

using namespace platform;

constexpr const char* kHelp =
    R"(Plays whole matches of every mode: a game server, and an app without a screen for each person. People
look away, lose their connection, die and come back. After every round all apps must have the same cards and
scores. Ends with 1 if any match went out of step, stood still or was paid wrongly.

  soak --matches N     so many matches (12: one of each mode and one of friends)
       --seed S        the first one's seed (1); the next has the next. A seed decides mode, people, cards
                       and troubles: --matches 1 --seed S plays a match again
       --mode NAME     only this mode, such as Shelem, Zodar or Friendly
       --short         one round decides, where the mode allows it
       --screens       people see the table and play by taps and drags; what it shows must agree with the
                       match
       --speed X       how fast all clocks run (30)
       --jobs J        matches at a time (a third of the processors)
       --logs DIR      keeps what the servers wrote down: DIR/SEED/matches/*.log, for tools/replay.
                       Without it only failed matches are kept
       --no-return     leaves out the last trial: an app dies in the tenth minute of a match and is started
                       anew; it is to be back within 3 seconds

  soak --purchases N   in place of matches so many shopping trips: two players tap whatever costs or brings
                       something, while links are cut, answers late, lost, refused or repeated, apps and the
                       server killed. At the end each payment must have been credited once, every coin be
                       accounted for, and everything still work. --seed, --speed, --jobs and --logs as above

  soak --worlds N      in place of matches so many shared worlds: up to 24 clients on slow and broken links
                       make things, set their values, hide and destroy them, leave, vanish and return, while
                       stored worlds are loaded. At the end everybody must see what the owners last set.
                       --seed and --jobs as above

  soak --answers [N]   in place of matches so many visits (24) to every page, popup and button of the menu and
                       the table, while one answer of the server after another goes wrong: an error, {}, a
                       wrong type, twice, late, never. Nobody may be left with a locked button, a spinner, a
                       popup without a way out or a false word about money. --seed, --short and --jobs as above

  soak --company [N]   in place of matches so many encounters (all): a page lies open while somebody throws the
                       player out, writes, renames, withdraws, leaves ..., or a day, a week or a season ends.
                       It must then show the same as the same page opened anew, nobody may be led away
                       without a word, and a few more taps must do no harm. A seed is one encounter: with
                       --screens and --logs its DIR/SEED holds pictures of both pages. --jobs as above
       --only TEXT     those with this in their name, such as "voice room," or "midnight"
)";

struct Orders : soak::Options {
  int matches = 12, purchases = 0, worlds = 0, answers = 0, company = 0;
  int jobs = std::max(1u, std::thread::hardware_concurrency() / 3);
  std::filesystem::path logs;
  std::string only;
  bool measuresReturn = true;
  // What this program tells itself.
  bool isTrial = false, isShopping = false, isAnswering = false, isCompany = false, isClient = false,
       isShopper = false;
};

std::optional<Orders> Read(int count, char** arguments) {
  Orders orders;
  for (int i = 1; i < count; ++i) {
    std::string_view name = arguments[i];
    if (name == "--short") {
      orders.isShort = true;
    } else if (name == "--screens") {
      orders.hasScreens = true;
    } else if (name == "--no-return") {
      orders.measuresReturn = false;
    } else if (name == "--return") {
      orders.isReturn = true;
    } else if (name == "--trial") {
      orders.isTrial = true;
    } else if (name == "--answering") {
      orders.isAnswering = true;
    } else if (name == "--answers") {
      auto number = i + 1 < count ? framework::ParseInt(arguments[i + 1]) : std::nullopt;
      orders.answers = number.value_or(24);
      i += number.has_value();
    } else if (name == "--in-company") {
      orders.isCompany = true;
    } else if (name == "--company") {
      auto number = i + 1 < count ? framework::ParseInt(arguments[i + 1]) : std::nullopt;
      orders.company = number.value_or(static_cast<int>(soak::CompanySize()));
      i += number.has_value();
    } else if (name == "--shopping") {
      orders.isShopping = true;
    } else if (name == "--world") {
      orders.isWorld = true;
    } else if (name == "--rogue") {
      orders.isRogue = true;
    } else if (i + 1 == count) {
      return std::nullopt;
    } else if (name == "--mode") {
      orders.mode = arguments[++i];
    } else if (name == "--only") {
      orders.only = arguments[++i];
    } else if (name == "--logs") {
      orders.logs = arguments[++i];
    } else if (name == "--data") {
      orders.data = arguments[++i];
    } else {
      auto number = framework::ParseDouble(arguments[++i]);
      if (!number || *number < 0) return std::nullopt;
      if (name == "--matches") {
        orders.matches = static_cast<int>(*number);
      } else if (name == "--purchases") {
        orders.purchases = static_cast<int>(*number);
      } else if (name == "--worlds") {
        orders.worlds = static_cast<int>(*number);
      } else if (name == "--seed") {
        orders.seed = static_cast<unsigned>(*number);
      } else if (name == "--speed") {
        orders.speed = std::max(*number, 0.1);
      } else if (name == "--jobs") {
        orders.jobs = std::max(1, static_cast<int>(*number));
      } else if (name == "--client" || name == "--shopper") {
        (name == "--client" ? orders.isClient : orders.isShopper) = true;
        orders.port = static_cast<int>(*number);
      } else {
        return std::nullopt;
      }
    }
  }
  return orders;
}

// "3 Coup, 1 Zodar"
std::string List(const std::map<std::string, int64_t>& counts) {
  std::string text;
  for (auto& [name, count] : counts) text += fmt::format("{}{} {}", text.empty() ? "" : ", ", count, name);
  return text.empty() ? "nothing" : text;
}

// All trials, each in a program of its own.
class Soak {
 public:
  explicit Soak(Orders given) : orders(std::move(given)) {
    orders.isShopping = orders.purchases > 0;
    orders.isWorld = orders.worlds > 0;
    orders.isAnswering = orders.answers > 0;
    orders.isCompany = orders.company > 0;
    isMany = orders.isWorld || orders.isCompany || orders.isShopping || orders.isAnswering;
    isKept = !orders.logs.empty();
    if (isKept) return;
    std::string name = (std::filesystem::temp_directory_path() / "soak-XXXXXX").string();
    orders.logs = mkdtemp(name.data());
  }

  int Run() {
    // Whoever reads what was freed shall stumble over it, and not find it as it was. It costs next to
    // nothing.
    if (orders.isCompany || orders.isAnswering)
      setenv("GLIBC_TUNABLES", "glibc.malloc.perturb=165:glibc.malloc.tcache_count=0", 0);
    if (orders.isCompany)
      for (int i = 0; i < orders.company; ++i)
        if (unsigned seed = orders.seed + static_cast<unsigned>(i);
            soak::CompanyName(seed).find(orders.only) != std::string::npos)
          chosen.push_back(seed);
    int next = 0, all = orders.isWorld       ? orders.worlds
                        : orders.isCompany   ? static_cast<int>(chosen.size())
                        : orders.isAnswering ? orders.answers
                        : orders.isShopping  ? orders.purchases
                                             : orders.matches + orders.measuresReturn;
    while (next < all || !running.empty()) {
      while (next < all && running.size() < static_cast<size_t>(orders.jobs)) Start(next++);
      std::vector<const soak::Program*> programs;
      for (auto& trial : running) programs.push_back(trial.program.get());
      soak::WaitForAny(programs, 1);
      std::erase_if(running, [&](Trial& trial) {
        std::optional<std::string> line;
        do {  // a server that is part of the trial has its own things to say
          line = trial.program->Hear();
        } while (line && !line->starts_with('{'));
        if (!line && !trial.program->HasEnded()) return false;
        // Sanitizers may still find something at its very end.
        bool isWell = trial.program->Finish();
        JsonObject result = line && isWell ? ParseJsonObject(*line) : JsonObject();
        isMany ? TakeOneOfMany(trial, result) : Take(trial, result);
        return true;
      });
    }
    return isMany ? SumMany() : Sum();
  }

 private:
  struct Trial {
    unsigned seed;
    std::filesystem::path data;
    std::unique_ptr<soak::Program> program;
  };

  void Start(int index) {
    bool isReturn = !isMany && index == orders.matches;
    unsigned seed =
        orders.isCompany ? chosen[static_cast<size_t>(index)] : orders.seed + static_cast<unsigned>(index);
    auto data = orders.logs / (isReturn ? "return" : std::to_string(seed));
    std::error_code ignored;
    std::filesystem::remove_all(data, ignored);
    std::filesystem::create_directories(data, ignored);
    std::vector<std::string> arguments = {soak::OwnFile().string(), "--trial", "--data", data.string()};
    auto add = [&](std::initializer_list<std::string> more) { arguments.insert(arguments.end(), more); };
    add({"--seed", std::to_string(seed), "--speed", fmt::format("{}", orders.speed)});
    if (orders.isWorld) {
      add({"--world"});
    } else if (orders.isAnswering) {
      add({"--answering"});
      if (orders.isShort) add({"--short"});
    } else if (orders.isCompany) {
      add({"--in-company"});
      if (orders.hasScreens) add({"--screens"});
    } else if (orders.isShopping) {
      add({"--shopping"});
    } else if (isReturn) {
      add({"--return"});
    } else {
      if (!orders.mode.empty()) add({"--mode", orders.mode});
      if (orders.isShort) add({"--short"});
      if (orders.hasScreens) add({"--screens"});
    }
    running.push_back({seed, data, std::make_unique<soak::Program>(arguments, data / "soak.errors")});
  }

  void Take(const Trial& trial, const JsonObject& result) {
    std::string problem = ProblemIn(result), mode = TextOf(Find(result, "Mode")),
                troubles = AddTroubles(result);
    errors += IntOf(Find(result, "Errors"));
    looks += IntOf(Find(result, "Looks"));
    fmt::print("seed {:<4} {:<10} {} people, {} rounds in {} minutes{}{}{}\n", trial.seed, mode,
               IntOf(Find(result, "People")), IntOf(Find(result, "Rounds")), IntOf(Find(result, "Minutes")),
               troubles, problem.empty() ? "" : ": ", problem);
    if (const Json* lines = Find(result, "ErrorLines"))
      for (const Json& line : lines->get_array()) fmt::print("          {}\n", TextOf(&line));
    if (const Json* measured = Find(result, "ReturnSeconds")) {
      double seconds = NumberOf(measured);
      fmt::print("An app that died in minute {:.0f} and was started anew was at its table in {:.2f} s.\n",
                 NumberOf(Find(result, "ReturnMinute")), seconds);
      if (seconds > 3 && problem.empty()) problem = "That takes too long.";
    }
    ++played[mode];
    outOfStep += Find(result, "OutOfStep") != nullptr;
    End(trial, problem);
    if (result.empty()) ShowErrors(trial);
  }

  // There are thousands of these: only what went wrong is worth a line.
  void TakeOneOfMany(const Trial& trial, const JsonObject& result) {
    std::string problem = ProblemIn(result), troubles = AddTroubles(result);
    for (const char* what : {"Taps", "Paid", "Clients", "Deeds", "Spoilt"})
      done[what] += IntOf(Find(result, what));
    if (!problem.empty() && orders.isCompany) Sort(trial.seed, problem);
    if (!problem.empty() && orders.isCompany)
      problem = fmt::format("{}:\n            {}", soak::CompanyName(trial.seed), problem);
    if (!problem.empty()) fmt::print("seed {:<6} {}{}\n", trial.seed, problem, troubles);
    if (++ended % 500 == 0) fmt::print("{} ended, {} differences\n", ended, failed);
    End(trial, problem);
    if (result.empty()) ShowErrors(trial);
  }

  // The last words of one that broke off.
  static void ShowErrors(const Trial& trial) {
    constexpr size_t kMost = 40;
    std::ifstream file(trial.data / "soak.errors");
    std::vector<std::string> lines;
    for (std::string line; std::getline(file, line) && lines.size() < kMost;)
      if (!lines.empty() || line.find("ERROR: ") != line.npos || line.find("runtime error") != line.npos)
        lines.push_back(line);
    fmt::print("{}\n", fmt::join(lines, "\n"));
  }

  // The same difference is seen on many pages.
  void Sort(unsigned seed, const std::string& problem) {
    std::istringstream lines(problem);
    for (std::string line; std::getline(lines, line);) seedsOf[std::string(Trim(line))].push_back(seed);
  }

  static std::string ProblemIn(const JsonObject& result) {
    return result.empty() ? "It broke off." : TextOf(Find(result, "Problem"));
  }
  std::string AddTroubles(const JsonObject& result) {
    std::string troubles;
    if (const Json* counts = Find(result, "Troubles"))
      for (auto& [name, count] : counts->get_object()) {
        total[std::string(name)] += IntOf(&count);
        troubles += fmt::format(", {} {}", IntOf(&count), std::string(name));
      }
    return troubles;
  }
  void End(const Trial& trial, const std::string& problem) {
    if (!problem.empty()) {
      ++failed;
      fmt::print("          Its logs: {}\n", trial.data.string());
    } else if (!isKept) {
      std::error_code ignored;
      std::filesystem::remove_all(trial.data, ignored);
    }
    std::fflush(stdout);
  }

  int SumMany() {
    std::error_code ignored;
    if (!isKept && !failed) std::filesystem::remove_all(orders.logs, ignored);
    std::vector<std::pair<std::string, std::vector<unsigned>>> sorted(seedsOf.begin(), seedsOf.end());
    std::ranges::stable_sort(sorted, std::greater(), [](auto& one) { return one.second.size(); });
    for (auto& [what, seeds] : sorted)
      fmt::print("{:>5} x {}  (seed {}: {})\n", seeds.size(), what, seeds[0], soak::CompanyName(seeds[0]));
    if (orders.isWorld)
      fmt::print("{} worlds with {} clients, who did {} things.\n", ended, done["Clients"], done["Deeds"]);
    else if (orders.isAnswering)
      fmt::print("{} visits with {} taps, while {} answers went wrong.\n", ended, done["Taps"],
                 done["Spoilt"]);
    else if (orders.isCompany)
      fmt::print("{} pages lay open while something happened, and {} taps followed.\n", ended, done["Taps"]);
    else
      fmt::print("{} trips with {} taps and {} payments.\n", ended, done["Taps"], done["Paid"]);
    fmt::print("Survived: {}.\nDifferences: {}.\n", List(total), failed);
    return failed ? 1 : 0;
  }

  int Sum() {
    std::error_code ignored;
    if (!isKept && !failed) std::filesystem::remove_all(orders.logs, ignored);
    if (orders.hasScreens) fmt::print("Screens that agreed with their match: {}.\n", looks);
    fmt::print(
        "Played: {}.\nSurvived: {}. Error lines in the apps' logs: {}.\nOut of step: {}. Failed: {}.\n",
        List(played), List(total), errors, outOfStep, failed);
    return failed ? 1 : 0;
  }

  Orders orders;
  bool isMany = false;  // short trials by the thousand
  bool isKept = false;
  std::vector<unsigned> chosen;  // encounters
  std::vector<Trial> running;
  std::map<std::string, int64_t> played, total;          // matches by mode, troubles by kind
  std::map<std::string, std::vector<unsigned>> seedsOf;  // by what was found in company
  std::map<std::string, int64_t> done;                   // in shops and worlds
  int64_t errors = 0, looks = 0;
  int outOfStep = 0, failed = 0, ended = 0;
};

}  // namespace

int main(int count, char** arguments) {
  auto orders = Read(count, arguments);
  if (!orders) {
    std::cout << kHelp;
    return 2;
  }
  std::signal(SIGPIPE, SIG_IGN);  // who writes to a process that is gone shall learn of it
  if (orders->isClient) return soak::RunClient(*orders);
  if (orders->isShopper) return soak::RunShopper(*orders);
  if (orders->isTrial) {
    std::cout << WriteJson(orders->isWorld       ? soak::RunWorld(*orders)
                           : orders->isAnswering ? soak::RunAnswers(*orders)
                           : orders->isCompany   ? soak::RunCompany(*orders)
                           : orders->isShopping  ? soak::RunShopping(*orders)
                                                 : soak::RunTrial(*orders))
              << std::endl;
    return 0;
  }
  return Soak(*std::move(orders)).Run();
}
