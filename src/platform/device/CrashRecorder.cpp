#include "platform/device/CrashRecorder.h"

#include <execinfo.h>
#include <fcntl.h>
#include <unistd.h>

#include <csignal>
#include <stdexcept>

namespace platform::CrashRecorder {
namespace {

// Prepared beforehand: a signal handler may not allocate.
char path[4096];

void Record(int signal) {
  int file = open(path, O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600);
  if (file >= 0) {
    char line[] = "Signal 00\n";
    line[7] = static_cast<char>('0' + signal / 10 % 10);
    line[8] = static_cast<char>('0' + signal % 10);
    [[maybe_unused]] auto written = write(file, line, sizeof line - 1);
    void* frames[64];
    backtrace_symbols_fd(frames, backtrace(frames, 64), file);
    close(file);
  }
  raise(signal);  // the default handling is back in place
}

}  // namespace

void Install(const std::filesystem::path& folder) {
  std::string file = (folder / "crash.txt").string();
  if (file.size() >= sizeof path || access(folder.c_str(), W_OK) != 0)
    throw std::runtime_error("the crash recorder has no folder to write to");
  std::copy(file.begin(), file.end(), path);
  path[file.size()] = 0;
  void* warmUp[1];
  backtrace(warmUp, 1);  // loads what it needs now, not in the handler
  struct sigaction action {};
  action.sa_handler = Record;
  action.sa_flags = static_cast<int>(SA_RESETHAND | SA_NODEFER);
  for (int signal : {SIGSEGV, SIGBUS, SIGILL, SIGFPE, SIGABRT}) sigaction(signal, &action, nullptr);
}

}  // namespace platform::CrashRecorder
