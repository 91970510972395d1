#include "platform/Log.h"

#include <cxxabi.h>
#include <dlfcn.h>
#include <execinfo.h>
#include <fmt/format.h>

#include <cstdio>
#include <cstdlib>

#include "platform/text/Utf.h"

namespace platform::Log {
namespace {

struct State {
  // Recursive, so that a listener that logs by mistake cannot hang the program.
  std::recursive_mutex lock;
  std::vector<std::pair<int, Listener>> listeners;
  int nextId = 1;
  bool console = true;
  bool telling = false;
};

// Never destroyed: late threads may log while the program ends.
State& Shared() {
  static State& state = *new State;
  return state;
}

// One line of bounded length, whatever the text holds: parts of it may come from other players.
std::string OneLine(std::string_view text) {
  constexpr size_t kLongest = 2000;  // bytes
  std::string line;
  for (size_t at = 0; at < text.size() && line.size() < kLongest;) {
    char32_t c = NextCodePoint(text, at);
    if (c == '\n')
      line += "\\n";
    else if (c < 0x20 || (c >= 0x7f && c < 0xa0))
      line += fmt::format("\\x{:02x}", static_cast<uint32_t>(c));
    else
      AppendUtf8(line, c);
  }
  return line.size() < kLongest ? line : line + "…";
}

void Write(LogType type, std::string_view written) {
  std::string text = OneLine(written);
  State& state = Shared();
  std::lock_guard guard(state.lock);
  if (state.console) {
    FILE* stream = type == LogType::Log ? stdout : stderr;
    std::fwrite(text.data(), 1, text.size(), stream);
    std::fputc('\n', stream);
    std::fflush(stream);
  }
  if (state.telling) return;
  state.telling = true;
  auto listeners = state.listeners;
  for (auto& [id, listener] : listeners) {
    try {
      listener(type, text);
    } catch (...) {
      std::fputs("A log listener failed.\n", stderr);
    }
  }
  state.telling = false;
}

}  // namespace

void Info(std::string_view text) { Write(LogType::Log, text); }
void Warning(std::string_view text) { Write(LogType::Warning, text); }
void Error(std::string_view text) { Write(LogType::Error, text); }
void Assert(std::string_view text) { Write(LogType::Assert, text); }
void Exception(std::string_view text) { Write(LogType::Exception, text); }

int AddListener(Listener listener) {
  State& state = Shared();
  std::lock_guard guard(state.lock);
  state.listeners.emplace_back(state.nextId, std::move(listener));
  return state.nextId++;
}

void RemoveListener(int id) {
  State& state = Shared();
  std::lock_guard guard(state.lock);
  std::erase_if(state.listeners, [id](auto& entry) { return entry.first == id; });
}

void SetConsole(bool on) {
  State& state = Shared();
  std::lock_guard guard(state.lock);
  state.console = on;
}

std::string StackTrace(int skip) {
  void* frames[48];
  int count = backtrace(frames, 48);
  std::string text;
  for (int i = skip + 1; i < count; ++i) {
    Dl_info info;
    if (!dladdr(frames[i], &info)) continue;
    if (info.dli_sname) {
      int status = 0;
      char* name = abi::__cxa_demangle(info.dli_sname, nullptr, nullptr, &status);
      text += fmt::format("at {}\n", status == 0 ? name : info.dli_sname);
      std::free(name);
    } else {
      auto offset = static_cast<char*>(frames[i]) - static_cast<char*>(info.dli_fbase);
      text += fmt::format("at {}+{:#x}\n", info.dli_fname, offset);
    }
  }
  return text;
}

}  // namespace platform::Log
