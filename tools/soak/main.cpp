// Plays whole matches, or goes shopping, with real apps and a real game server, or lives in shared worlds,
// without a screen, on troubled networks.
#include <fmt/format.h>

#include <fstream>
#include <iostream>
#include <map>
#include <sstream>

#include "framework/util/Numbers.h"
#include "platform/Log.h"
#include "platform/text/Utf.h"
#include "tests/support/Program.h"
#include "tools/soak/Client.h"
#include "tools/soak/Shopper.h"
#include "tools/soak/Trials.h"

namespace {

using namespace platform;

// The numbers in brackets are written by hand: those of the trials must agree with Kinds(), the
// others with the defaults in Orders and Options.
constexpr const char* kHelp =
    R"(Tries the game by the hundred, each trial with a seed of its own, and ends with 1 if anything went wrong.
The same seed is the same trial again. Whatever an app asks that the game server doesn't know is a fault, too.

  soak --matches [N]   whole matches of every mode (12): a game server, and an app without a screen for each
                       person. People look away, lose their connection, die and come back. After every round
                       all apps must have the same cards and scores
       --mode NAME     only this mode, such as Shelem, Zodar or Friendly
       --short         one round decides, where the mode allows it
       --screens       people see the table and play by taps and drags; what it shows must agree with the
                       match

  soak --returns [N]   an app dies in the tenth minute of a match and is started anew (1): it must be at its
                       table within 3 seconds

  soak --purchases [N] shopping trips (12): two players tap whatever costs or brings something, while links
                       are cut, answers late, lost, refused or repeated, apps and the server killed. At the
                       end each payment must have been credited once, every coin be accounted for, and
                       everything still work

  soak --worlds [N]    shared worlds (12): up to 24 clients on slow and broken links make things, set their
                       values, hide and destroy them, leave, vanish and return, while stored worlds are
                       loaded. At the end everybody must see what the owners last set

  soak --answers [N]   visits to every page, popup and button of the menu and the table (24), while one answer
                       of the server after another goes wrong: an error, {}, a wrong type, twice, late, never.
                       Nobody may be left with a locked button, a spinner, a popup without a way out or a
                       false word about money
       --short         only the first 15 answers

  soak --company [N]   encounters (all): a page lies open while somebody throws the player out, writes,
                       renames, withdraws, leaves ..., or a day, a week or a season ends. It must then show
                       the same as the same page opened anew, nobody may be led away without a word, and a few
                       more taps must do no harm
       --only TEXT     those with this in their name, such as "voice room," or "midnight"
       --screens       with --logs: pictures of both pages in DIR/SEED

For all of them:
       --seed S        the first one's seed (1); the next has the next
       --speed X       how fast all clocks run (30)
       --jobs J        so many at a time (a third of the processors)
       --logs DIR      keeps what each has left in DIR/SEED, such as matches/*.log for tools/replay. Without
                       it only that of failed ones is kept
)";

// What can be tried.
struct Kind {
  // To add a kind of trial, an entry in Kinds() is enough for reading, running and summing up;
  // kHelp needs its own lines.
  const char *option, *noun;
  size_t usual;  // how many without a number
  JsonObject (*run)(const soak::Options& options);
  // Without it trials have no name, so --only with any text leaves none of them.
  std::string (*nameOf)(unsigned seed) = nullptr;
};
// Built at the first call and kept until the program ends, so pointers and references to its
// entries, as in Orders and Soak, stay valid.
const std::vector<Kind>& Kinds() {
  static const std::vector<Kind> all = {
      {"--matches", "matches", 12, soak::RunMatch},
      {"--returns", "returns", 1, soak::RunReturn},
      {"--purchases", "trips", 12, soak::RunShopping},
      {"--worlds", "worlds", 12, soak::RunWorld},
      {"--answers", "visits", 24, soak::RunAnswers},
      {"--company", "encounters", soak::CompanySize(), soak::RunCompany, soak::CompanyName},
  };
  return all;
}

struct Orders : soak::Options {
  // The first entry, matches, is what runs when no kind is given. It stands before `count`, whose
  // default is read from it.
  const Kind* kind = &Kinds()[0];
  size_t count = kind->usual;
  // With 16 processors 5 at a time. With fewer than three, or where the number is unknown and
  // given as 0, the division yields 0 and max makes it 1.
  size_t jobs = std::max(1u, std::thread::hardware_concurrency() / 3);
  std::filesystem::path logs;
  std::string only;
  // What this program tells itself: to be one of the trials, or a player's app in one.
  bool isTrial = false;
  // Set by --client and --shopper; main then runs this one app instead of any trial.
  int (*app)(const soak::Options& options) = nullptr;
};

// Gives nothing where an argument is unknown, or its value is missing or negative; main then shows
// the help. Where an option is given twice, the later one holds, which Soak::Start relies on.
std::optional<Orders> Read(const std::vector<std::string>& arguments) {
  Orders orders;
  // These tables point into `orders`, so reading an option writes straight to its field.
  const std::map<std::string_view, bool*> switches = {{"--short", &orders.isShort},
                                                      {"--screens", &orders.hasScreens},
                                                      {"--trial", &orders.isTrial},
                                                      {"--rogue", &orders.isRogue}};
  const std::map<std::string_view, std::function<void(const std::string&)>> texts = {
      {"--mode", [&](auto& text) { orders.mode = text; }},
      {"--only", [&](auto& text) { orders.only = text; }},
      {"--logs", [&](auto& text) { orders.logs = text; }},
      {"--data", [&](auto& text) { orders.data = text; }}};
  // Speed and jobs have lower bounds: with 0 jobs Soak::Run would start nothing and wait without
  // end.
  const std::map<std::string_view, std::function<void(double)>> numbers = {
      {"--seed", [&](double number) { orders.seed = static_cast<unsigned>(number); }},
      {"--speed", [&](double number) { orders.speed = std::max(number, 0.1); }},
      {"--jobs", [&](double number) { orders.jobs = std::max<size_t>(1, static_cast<size_t>(number)); }},
      {"--client", [&](double port) { orders.port = static_cast<int>(port), orders.app = soak::RunClient; }},
      {"--shopper",
       [&](double port) { orders.port = static_cast<int>(port), orders.app = soak::RunShopper; }}};
  for (size_t i = 0; i < arguments.size(); ++i) {
    const std::string& name = arguments[i];
    bool hasNext = i + 1 < arguments.size();
    // Looked up before it is known whether this option takes a number. A negative one is therefore
    // refused after any option, also after one that takes a text.
    auto number = hasNext ? framework::ParseDouble(arguments[i + 1]) : std::nullopt;
    if (number && *number < 0) return std::nullopt;
    auto kind = std::ranges::find(Kinds(), name, &Kind::option);
    if (kind != Kinds().end()) {
      orders.kind = &*kind;
      // "--matches 30" gives 30 and skips the number; "--matches --short" finds none, takes the
      // usual 12 and reads "--short" next.
      orders.count = number ? static_cast<size_t>(*number) : kind->usual;
      i += number.has_value();
    } else if (auto on = switches.find(name); on != switches.end()) {
      *on->second = true;
    } else if (auto text = texts.find(name); text != texts.end() && hasNext) {
      text->second(arguments[++i]);
    } else if (auto set = numbers.find(name); set != numbers.end() && number) {
      set->second(*number);
      ++i;
    } else {
      // Also reached by a known option whose text or number is missing.
      return std::nullopt;
    }
  }
  return orders;
}

// "3 Coup, 1 Zodar"
std::string List(const std::map<std::string, int64_t>& counts) {
  std::string text;
  // Kinds with a count of 0 are left out, and if that leaves none the answer is "nothing".
  for (auto& [name, count] : counts)
    if (count) text += fmt::format("{}{} {}", text.empty() ? "" : ", ", count, name);
  return text.empty() ? "nothing" : text;
}
std::string Survived(const std::map<std::string, int64_t>& troubles) {
  return troubles.empty() ? "" : "; survived " + List(troubles);
}

// All trials, each in a program of its own.
class Soak {
 public:
  Soak(Orders given, std::vector<std::string> arguments)
      : orders(std::move(given)), kind(*orders.kind), arguments(std::move(arguments)) {
    // Asked before the temporary folder is filled in, after which `logs` is never empty.
    isKept = !orders.logs.empty();
    if (isKept) return;
    std::string name = (std::filesystem::temp_directory_path() / "soak-XXXXXX").string();
    // mkdtemp writes the chosen letters over the X's in `name` itself, which is why it gets
    // data().
    orders.logs = mkdtemp(name.data());
  }

  // Keeps up to `jobs` trials running until no seed is left, and takes the result of each as it
  // ends. The setting for malloc acts on the programs started from here, since glibc reads it when
  // a program starts; one that is already in the environment stays.
  int Run() {
    // Whoever reads what was freed shall stumble over it, and not find it as it was. It costs next to nothing.
    setenv("GLIBC_TUNABLES", "glibc.malloc.perturb=165:glibc.malloc.tcache_count=0", 0);
    // Filled from the highest down and used from the end: seed 1 and count 3 give 3, 2, 1, and 1
    // starts first.
    std::vector<unsigned> seeds;  // the next one last
    for (size_t i = orders.count; i-- > 0;)
      if (unsigned seed = orders.seed + static_cast<unsigned>(i);
          NameOf(seed).find(orders.only) != std::string::npos)
        seeds.push_back(seed);
    while (!seeds.empty() || !running.empty()) {
      // Start sees the last seed before the loop's step removes it.
      for (; !seeds.empty() && running.size() < orders.jobs; seeds.pop_back()) Start(seeds.back());
      std::vector<const Program*> programs;
      for (auto& trial : running) programs.push_back(trial.program.get());
      Program::WaitForAny(programs, 1);
      // True drops the trial, and its Program with it, and so makes room for the next one.
      std::erase_if(running, [&](Trial& trial) {
        std::optional<std::string> line;
        do {  // a server that is part of the trial has its own things to say
          // The result is the first line that begins with a brace; lines before it are thrown
          // away.
          line = trial.program->Hear();
        } while (line && !line->starts_with('{'));
        // No result yet, but still running: asked again next time. One that has ended without a
        // result goes on as broken off.
        if (!line && !trial.program->HasEnded()) return false;
        // Sanitizers may still find something at its very end.
        bool isWell = trial.program->Finish() == 0;
        // A result counts only with exit code 0. Otherwise an empty object stands for it, which
        // Take reports as broken off, even if the trial had already written that all went well.
        Take(trial, line && isWell ? ParseJsonObject(*line) : JsonObject());
        return true;
      });
    }
    return Sum();
  }

 private:
  struct Trial {
    unsigned seed;
    std::filesystem::path data;
    std::unique_ptr<Program> program;
  };

  std::string NameOf(unsigned seed) const { return kind.nameOf ? kind.nameOf(seed) : ""; }

  void Start(unsigned seed) {
    auto data = orders.logs / std::to_string(seed);
    std::error_code ignored;
    // What an earlier run left under this seed must go: RunTrial appends to server.errors and
    // reads all of it, and would report old complaints as new.
    std::filesystem::remove_all(data, ignored);
    std::filesystem::create_directories(data, ignored);
    std::vector<std::string> command = {Program::File("soak")};
    // The given arguments come first, so that the seed added below wins: "--matches 30 --seed 5"
    // becomes "--matches 30 --seed 5 --trial --seed 7 --data ...", and Read keeps 7. The 30 has no
    // effect in a trial.
    command.insert(command.end(), arguments.begin(), arguments.end());
    command.insert(command.end(), {"--trial", "--seed", std::to_string(seed), "--data", data});
    running.push_back({seed, data, std::make_unique<Program>(command, data / "soak.errors")});
  }

  // There may be thousands: only what went wrong, or has something to say, is worth a line.
  void Take(const Trial& trial, const JsonObject& result) {
    std::map<std::string, int64_t> troubles;
    // Once for this trial's own line and once for the sum at the end.
    Add(result, "Troubles", troubles);
    Add(result, "Troubles", survived);
    Add(result, "Done", done);
    // RunTrial puts "Problem" into each result, so an empty one can only mean that none was
    // received in good order.
    std::string problem = result.empty() ? "It broke off." : TextOf(Find(result, "Problem")),
                said = TextOf(Find(result, "Said"));
    if (!problem.empty() || !said.empty())
      fmt::print("seed {:<6} {}{}{}\n", trial.seed, NameOf(trial.seed), said, Survived(troubles));
    if (++ended % 500 == 0) fmt::print("{} ended, {} failed\n", ended, failed);
    if (!problem.empty()) {
      ++failed;
      std::istringstream lines(problem);
      // Each line is a fault of its own in `seedsOf`, so a trial with two lines is listed under
      // both but counted once in `failed`.
      for (std::string line; std::getline(lines, line); seedsOf[line].push_back(trial.seed))
        fmt::print("            {}\n", line);
      if (result.empty()) ShowErrors(trial);
      fmt::print("            Its logs: {}\n", trial.data.string());
    } else if (!isKept) {
      std::error_code ignored;
      std::filesystem::remove_all(trial.data, ignored);
    }
    // Shows progress at once also where the output goes to a file or a pipe.
    std::fflush(stdout);
  }
  // A result without this entry adds nothing.
  static void Add(const JsonObject& result, const char* name, std::map<std::string, int64_t>& to) {
    if (const Json* counts = Find(result, name))
      for (auto& [what, count] : counts->get_object()) to[std::string(what)] += IntOf(&count);
  }

  // The last words of one that broke off.
  static void ShowErrors(const Trial& trial) {
    // Passes over everything before the first line that looks like a sanitizer's report, then
    // shows that one and what follows, 40 lines at most.
    constexpr size_t kMost = 40;
    std::ifstream file(trial.data / "soak.errors");
    std::vector<std::string> lines;
    for (std::string line; std::getline(file, line) && lines.size() < kMost;)
      if (!lines.empty() || line.find("ERROR: ") != line.npos || line.find("runtime error") != line.npos)
        lines.push_back(line);
    fmt::print("{}\n", fmt::join(lines, "\n"));
  }

  int Sum() {
    std::error_code ignored;
    // The temporary folder stays if any trial failed, as the lines above have pointed into it.
    if (!isKept && !failed) std::filesystem::remove_all(orders.logs, ignored);
    // The same fault is seen in many trials.
    std::vector<std::pair<std::string, std::vector<unsigned>>> sorted(seedsOf.begin(), seedsOf.end());
    // The most frequent first; those seen equally often stay in the alphabetical order of the map.
    std::ranges::stable_sort(sorted, std::greater(), [](auto& one) { return one.second.size(); });
    // A fault seen once has been shown already. The seed is that of the first trial to end with
    // it, not necessarily the lowest.
    for (auto& [what, seeds] : sorted)
      if (seeds.size() > 1) fmt::print("{:>5} x {}  (seed {})\n", seeds.size(), what, seeds[0]);
    fmt::print("{} {}: {}{}.\nFailed: {}.\n", ended, kind.noun, List(done), Survived(survived), failed);
    return failed ? 1 : 0;
  }

  // Must stay before `kind`, which the constructor reads from it: members are set up in the order
  // in which they are declared.
  Orders orders;
  const Kind& kind;
  std::vector<std::string> arguments;  // ours, which hold for each trial, too
  bool isKept = false;
  std::vector<Trial> running;
  std::map<std::string, int64_t> survived, done;         // by kind
  std::map<std::string, std::vector<unsigned>> seedsOf;  // by what went wrong
  int failed = 0, ended = 0;
};

// One trial, and whether its apps have asked the game server for anything that it doesn't know.
JsonObject RunTrial(const Orders& orders) {
  // A server of its own writes there, too.
  auto file = orders.data / "server.errors";
  // Opened for appending, so that neither writer overwrites what the other has written.
  std::ofstream complaints(file, std::ios::app);
  // Catches what a server within this process complains of. It writes to `complaints` and so has
  // to be removed while that still exists.
  int listener = Log::AddListener([&](LogType type, std::string_view line) {
    if (type != LogType::Log && line.starts_with("[Server]")) complaints << line << std::endl;
  });
  JsonObject result = orders.kind->run(orders);
  Log::RemoveListener(listener);
  std::string problem = TextOf(Find(result, "Problem"));
  // The file is still open for writing, but endl has flushed each line, so all of them are found.
  std::ifstream lines(file);
  // Each complaint about something unknown becomes a line of the problem, unless the same text is
  // already in it.
  for (std::string line; std::getline(lines, line);)
    if (line.find(" the unknown \"") != line.npos && problem.find(line) == problem.npos)
      problem += (problem.empty() ? "" : "\n") + line;
  // Set even when empty: a result without any entry would be taken for a trial that broke off.
  result["Problem"] = problem;
  return result;
}

}  // namespace

// The same program in three roles: a player's app, one trial, or the one that starts the trials.
// The first two are started with arguments that the help doesn't name. It ends with 2 for
// arguments it can't read, as 1 stands for failed trials.
int main(int count, char** arguments) {
  std::vector<std::string> given(arguments + 1, arguments + count);
  auto orders = Read(given);
  if (!orders) return std::cout << kHelp, 2;
  if (orders->app) return orders->app(*orders);
  // Ends with 0 even if the trial found a problem, which is told in the JSON; any other code makes
  // Soak discard the result.
  if (orders->isTrial) return std::cout << WriteJson(RunTrial(*orders)) << std::endl, 0;
  return Soak(*std::move(orders), std::move(given)).Run();
}
