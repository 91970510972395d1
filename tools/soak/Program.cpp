#include "tools/soak/Program.h"

#include <fcntl.h>
#include <poll.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

namespace soak {

std::filesystem::path OwnFile() { return std::filesystem::read_symlink("/proc/self/exe"); }

Program::Program(std::vector<std::string> arguments, const std::filesystem::path& errors) {
  std::vector<char*> pointers;
  for (std::string& argument : arguments) pointers.push_back(argument.data());
  pointers.push_back(nullptr);
  int toIt[2], fromIt[2];
  if (pipe2(toIt, O_CLOEXEC) != 0 || pipe2(fromIt, O_CLOEXEC) != 0) {
    ended = true;
    return;
  }
  process = fork();
  if (process == 0) {
    prctl(PR_SET_PDEATHSIG, SIGKILL);
    int errorOutput = open(errors.c_str(), O_WRONLY | O_CREAT | O_APPEND, 0600);
    dup2(toIt[0], STDIN_FILENO);
    dup2(fromIt[1], STDOUT_FILENO);
    dup2(errorOutput, STDERR_FILENO);
    execv(pointers[0], pointers.data());
    _exit(127);
  }
  close(toIt[0]);
  close(fromIt[1]);
  input = toIt[1];
  output = fromIt[0];
  fcntl(output, F_SETFL, O_NONBLOCK);
}

Program::~Program() {
  Kill();
  if (input >= 0) close(input);
  close(output);
}

void Program::Say(std::string_view line) {
  std::string text = std::string(line) + '\n';
  if (!ended && write(input, text.data(), text.size()) < 0) ended = true;
}

std::optional<std::string> Program::Hear() {
  while (true) {
    if (size_t end = heard.find('\n'); end != std::string::npos) {
      std::string line = heard.substr(0, end);
      heard.erase(0, end + 1);
      return line;
    }
    char buffer[4096];
    ssize_t count = read(output, buffer, sizeof buffer);
    if (count == 0) ended = true;
    if (count <= 0) return std::nullopt;
    heard.append(buffer, static_cast<size_t>(count));
  }
}

void Program::Kill() {
  if (process <= 0) return;
  kill(process, SIGKILL);
  Finish();
}

bool Program::Finish() {
  if (process <= 0) return false;
  int status = 0;
  waitpid(std::exchange(process, -1), &status, 0);
  ended = true;
  return WIFEXITED(status) && WEXITSTATUS(status) == 0;
}

bool Program::Close(double seconds) {
  close(std::exchange(input, -1));
  int status = 0;
  for (; seconds > 0 && process > 0; seconds -= 0.005) {
    if (waitpid(process, &status, WNOHANG) == process) {
      process = -1;
      ended = true;
      return WIFEXITED(status) && WEXITSTATUS(status) == 0;
    }
    usleep(5000);
  }
  return false;
}

void WaitForAny(const std::vector<const Program*>& programs, double seconds) {
  std::vector<pollfd> places;
  for (const Program* program : programs)
    if (!program->HasEnded()) places.push_back({program->Output(), POLLIN, 0});
  poll(places.data(), places.size(), static_cast<int>(std::ceil(seconds * 1000)));
}

}  // namespace soak
