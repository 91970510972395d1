#include "dev_server/services/Referee.h"

#include <fcntl.h>
#include <fmt/format.h>
#include <poll.h>
#include <signal.h>
#include <spawn.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include "platform/MainThread.h"

namespace dev_server {

std::filesystem::path Referee::Program() {
  std::error_code error;
  return std::filesystem::read_symlink("/proc/self/exe", error).parent_path() / "referee";
}

void Referee::Look(Match& match) {
  if (inPlace) return match.Judge(inPlace(match.SoFar()));
  waiting.push_back(match.weak_from_this());
  if (waiting.size() == 1) Next();
}

void Referee::Next() {
  while (!waiting.empty()) {
    auto match = waiting.front().lock();
    if (match && !match->IsOver()) {
      auto tell = Bind(this, [this](const Finish& finish) {
        if (auto match = waiting.front().lock()) match->Judge(finish);
        waiting.pop_front();
        Next();
      });
      return worker.TaskQueue([log = match->SoFar(), tell = Callback<const Finish&>(tell)] {
        MainThread::Post([finish = Play(log), tell] { tell(finish); });
      });
    }
    waiting.pop_front();
  }
}

namespace {

constexpr size_t kLongestAnswer = 1 << 16;

// What a program writes within the time that it has.
std::string Hear(int output, double patience) {
  using namespace std::chrono;
  auto end = steady_clock::now() + duration<double>(patience);
  std::string heard;
  char part[4096];
  pollfd wait{output, POLLIN, 0};
  while (heard.size() < kLongestAnswer) {
    auto left = duration_cast<milliseconds>(end - steady_clock::now()).count();
    if (left <= 0 || poll(&wait, 1, static_cast<int>(left)) <= 0) break;
    ssize_t size = read(output, part, sizeof part);
    if (size <= 0) return heard;
    heard.append(part, static_cast<size_t>(size));
  }
  return "";
}

// None where the program can't be started.
std::optional<std::string> Ask(const MatchLog& match, const std::filesystem::path& program, double patience) {
  int input = memfd_create("match", MFD_CLOEXEC), output[2];
  if (input < 0) return std::nullopt;
  if (pipe2(output, O_CLOEXEC) != 0) return close(input), std::nullopt;
  match.Write(fmt::format("/proc/self/fd/{}", input));

  posix_spawn_file_actions_t files;
  posix_spawn_file_actions_init(&files);
  posix_spawn_file_actions_adddup2(&files, input, STDIN_FILENO);
  posix_spawn_file_actions_adddup2(&files, output[1], STDOUT_FILENO);
  posix_spawn_file_actions_addclosefrom_np(&files, 3);
  std::string name = program.string();
  char* arguments[] = {name.data(), nullptr};
  pid_t process = 0;
  bool runs = posix_spawn(&process, name.c_str(), &files, nullptr, arguments, environ) == 0;
  posix_spawn_file_actions_destroy(&files);
  close(input);
  close(output[1]);

  std::string heard = runs ? Hear(output[0], patience) : "";
  close(output[0]);
  if (!runs) return std::nullopt;
  kill(process, SIGKILL), waitpid(process, nullptr, 0);
  return heard;
}

}  // namespace

Referee::Finish Referee::Play(const MatchLog& match, const std::filesystem::path& program, double patience) {
  using namespace std::chrono;
  // It may be missing for a moment while it is built anew, and so may handles or memory.
  auto end = steady_clock::now() + duration<double>(patience);
  std::optional<std::string> heard;
  while (!(heard = Ask(match, program, patience)) && steady_clock::now() < end)
    std::this_thread::sleep_for(100ms);
  auto finish = ParseJson(heard.value_or(""));
  if (!finish || !finish->is_object()) return std::nullopt;
  return finish->get_object();
}

}  // namespace dev_server
