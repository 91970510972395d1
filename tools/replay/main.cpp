// Plays recorded matches again, on one app, and compares the hash of every round.
#include <fmt/format.h>
#include <sys/wait.h>
#include <unistd.h>

#include <iostream>
#include <map>

#include "framework/util/Numbers.h"
#include "platform/Log.h"
#include "platform/device/Folders.h"
#include "platform/device/Preferences.h"
#include "tools/replay/Replay.h"

namespace {

constexpr const char* kHelp =
    R"(Feeds the frames of matches that a game server wrote down to one app in this program, with frame lengths,
delays, cuts and restarts drawn from a seed. Every round must end with the recorded hash, and the match as the
game server's referee has it; ends with 1 if one doesn't.

  replay LOG... [--seed N] [--runs M] [--jobs J]

  LOG        DIR/matches/*.log of dev_server --data DIR, or of soak --logs DIR
  --seed N   of the first run (1); the next run has the next, and the next log
  --runs M   so many in all (one for each log)
  --jobs J   at a time (one for each processor)

One log with one seed is always the same run, and tells what happened in it.
)";

struct Sums {
  int runs = 0, rounds = 0, differences = 0, errors = 0;
};

struct Options {
  std::vector<std::string> files;
  unsigned seed = 1;
  int runs = 0;
  int jobs = static_cast<int>(std::max(1u, std::thread::hardware_concurrency()));
};

std::optional<Options> Read(int count, char** arguments) {
  Options options;
  for (int i = 1; i < count; ++i) {
    std::string name = arguments[i];
    if (name[0] != '-') {
      options.files.push_back(name);
      continue;
    }
    auto number = i + 1 < count ? framework::ParseDouble(arguments[++i]) : std::nullopt;
    if (!number || *number < 0) return std::nullopt;
    if (name == "--seed")
      options.seed = static_cast<unsigned>(*number);
    else if (name == "--runs")
      options.runs = static_cast<int>(*number);
    else if (name == "--jobs")
      options.jobs = std::max(1, static_cast<int>(*number));
    else
      return std::nullopt;
  }
  if (options.files.empty()) return std::nullopt;
  if (!options.runs) options.runs = static_cast<int>(options.files.size());
  options.jobs = std::min(options.jobs, options.runs);
  return options;
}

// Every so many-th run, in a process of its own: an app has the whole program to itself.
Sums Work(const Options& options, const std::vector<framework::MatchLog>& logs, int first) {
  std::string name = (std::filesystem::temp_directory_path() / "replay-XXXXXX").string();
  platform::Folders::SetData(mkdtemp(name.data()));
  platform::Log::SetConsole(false);
  Sums sums;
  for (int i = first; i < options.runs; i += options.jobs) {
    unsigned seed = options.seed + static_cast<unsigned>(i);
    size_t which = static_cast<size_t>(i) % logs.size();
    replay::Outcome outcome = replay::Run(logs[which], seed);
    ++sums.runs;
    sums.rounds += outcome.rounds;
    sums.differences += static_cast<int>(outcome.differences.size());
    sums.errors += static_cast<int>(outcome.errors.size());
    if (options.runs > 1 && outcome.differences.empty()) continue;
    std::string text =
        fmt::format("replay {} --seed {}\n  {}\n", options.files[which], seed, outcome.troubles);
    for (auto& difference : outcome.differences) text += "  " + difference + "\n";
    for (size_t error = 0; error < std::min<size_t>(outcome.errors.size(), 10); ++error)
      text += "  in the app's log: " + outcome.errors[error] + "\n";
    std::cout << text << std::flush;
  }
  platform::Preferences::Save();  // or their writer comes back to a folder that is being removed
  std::error_code ignored;
  std::filesystem::remove_all(name, ignored);
  return sums;
}

}  // namespace

int main(int count, char** arguments) {
  auto options = Read(count, arguments);
  if (!options) {
    std::cout << kHelp;
    return 2;
  }
  std::vector<framework::MatchLog> logs;
  std::map<std::string, int> modes;
  for (auto& file : options->files) {
    auto log = framework::MatchLog::Read(file);
    if (!log) {
      std::cerr << file << " is no match's log.\n";
      return 2;
    }
    ++modes[platform::TextOf(platform::Find(log->match, "ModeName"))];
    logs.push_back(*std::move(log));
  }

  auto begin = std::chrono::steady_clock::now();
  std::vector<std::pair<pid_t, int>> workers;
  for (int job = 0; job < options->jobs; ++job) {
    int ends[2];
    if (pipe(ends) != 0) return 2;
    pid_t process = fork();
    if (process == 0) {
      Sums sums = Work(*options, logs, job);
      _exit(write(ends[1], &sums, sizeof sums) == sizeof sums ? 0 : 1);
    }
    close(ends[1]);
    workers.emplace_back(process, ends[0]);
  }
  Sums all;
  int broken = 0;
  for (auto [process, output] : workers) {
    Sums sums;
    if (read(output, &sums, sizeof sums) != sizeof sums) ++broken;
    waitpid(process, nullptr, 0);
    all.runs += sums.runs;
    all.rounds += sums.rounds;
    all.differences += sums.differences;
    all.errors += sums.errors;
  }
  std::string names;
  for (auto& [mode, matches] : modes)
    names += fmt::format("{}{} {}", names.empty() ? "" : ", ", matches, mode);
  fmt::print(
      "{} runs over {} matches ({}): {} rounds compared, {} differences, {} lines of errors, {:.1f} s.\n",
      all.runs, logs.size(), names, all.rounds, all.differences, all.errors,
      std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count());
  if (broken) fmt::print("{} of the processes broke off.\n", broken);
  return all.differences || broken ? 1 : 0;
}
