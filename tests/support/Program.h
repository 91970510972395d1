// Another program, started without a shell: paths and arguments may hold any character. Tests and tools start
// all their programs with it.
#pragma once

#include <fcntl.h>
#include <poll.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cmath>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

class Program {
 public:
  // `command`: the program's file and its arguments. What it writes to its error output is added to the file
  // `errors`; without one it goes where ours goes, and with "/dev/stdout" it is heard with the rest.
  // `handles`: how many files and links it may have open at a time, 0 for as many as we may.
  explicit Program(std::vector<std::string> command, const std::filesystem::path& errors = {},
                   rlim_t handles = 0) {
    std::vector<char*> arguments;
    for (std::string& argument : command) arguments.push_back(argument.data());
    arguments.push_back(nullptr);
    int toIt[2], fromIt[2];
    if (pipe2(toIt, O_CLOEXEC) != 0 || pipe2(fromIt, O_CLOEXEC) != 0) return;
    signal(SIGPIPE, SIG_IGN);  // Say notices that it has ended
    process = fork();
    if (process == 0) {
      signal(SIGPIPE, SIG_DFL);
      prctl(PR_SET_PDEATHSIG, SIGKILL);
      dup2(toIt[0], STDIN_FILENO);
      dup2(fromIt[1], STDOUT_FILENO);
      if (!errors.empty())
        dup2(open(errors.c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0600), STDERR_FILENO);
      if (rlimit limit{handles, handles}; handles) setrlimit(RLIMIT_NOFILE, &limit);
      execv(arguments[0], arguments.data());
      _exit(127);
    }
    close(toIt[0]);
    close(fromIt[1]);
    input = toIt[1];
    output = fromIt[0];
    fcntl(output, F_SETFL, O_NONBLOCK);
    hasEnded = process < 0;
  }
  ~Program() {
    Kill();
    close(input);
    close(output);
  }
  Program(const Program&) = delete;

  // A program that was built beside this one.
  static std::string File(std::string_view name) {
    return std::filesystem::read_symlink("/proc/self/exe").replace_filename(name);
  }

  void Say(std::string_view line) {
    std::string text = std::string(line) + '\n';
    if (!hasEnded && write(input, text.data(), text.size()) < 0) hasEnded = true;
  }
  // The next line that it has written; none if there is nothing new.
  std::optional<std::string> Hear() {
    while (true) {
      if (size_t end = heard.find('\n'); end != std::string::npos) {
        std::string line = heard.substr(0, end);
        heard.erase(0, end + 1);
        return line;
      }
      char buffer[4096];
      ssize_t count = read(output, buffer, sizeof buffer);
      if (count == 0) hasEnded = true;
      if (count <= 0) return std::nullopt;
      heard.append(buffer, static_cast<size_t>(count));
    }
  }
  // Waits for it; none once the program has ended.
  std::optional<std::string> HearNext() {
    while (true) {
      if (auto line = Hear(); line || hasEnded) return line;
      WaitForAny({this}, 1);
    }
  }
  // Sleeps until one of them writes something, at most so many seconds.
  static void WaitForAny(const std::vector<const Program*>& programs, double seconds) {
    std::vector<pollfd> places;
    for (const Program* program : programs)
      if (!program->hasEnded) places.push_back({program->output, POLLIN, 0});
    poll(places.data(), places.size(), static_cast<int>(std::ceil(seconds * 1000)));
  }

  pid_t Id() const { return process; }        // -1 once its end was waited for
  bool HasEnded() const { return hasEnded; }  // as seen by the last Hear
  void Signal(int signal) const {
    if (process > 0) kill(process, signal);
  }
  void Kill() {
    Signal(SIGKILL);
    Finish();
  }
  // Waits for its end. What it ended with: 0 when all went well, -1 when it was killed.
  int Finish() {
    if (process <= 0) return -1;
    int status = 0;
    waitpid(std::exchange(process, -1), &status, 0);
    hasEnded = true;
    return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
  }
  // Closes its input, by which our apps know that they are to end, and waits at most so many seconds. Whether
  // it ended well.
  bool Close(double seconds) {
    close(std::exchange(input, -1));
    for (; seconds > 0; seconds -= 0.005, usleep(5000)) {
      siginfo_t end{};
      if (waitid(P_PID, static_cast<id_t>(process), &end, WEXITED | WNOHANG | WNOWAIT) != 0) return false;
      if (end.si_pid == process) return Finish() == 0;
    }
    return false;
  }

  struct Ended {
    int code;
    std::string output;  // with its complaints
  };
  static Ended Run(std::vector<std::string> command) {
    Program program(std::move(command), "/dev/stdout");
    std::string output;
    while (auto line = program.HearNext()) output += *line + '\n';
    output += program.heard;
    return {program.Finish(), output};
  }

 private:
  pid_t process = -1;
  int input = -1, output = -1;
  std::string heard;
  bool hasEnded = true;
};
