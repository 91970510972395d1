// One log for the whole program. Any thread may write; every line reaches the console and each listener.
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "platform/Namespaces.h"

namespace platform {

enum class LogType { Log, Warning, Error, Exception, Assert };

namespace Log {

// Never hand these a token, a key or a receipt: players share their log files.
void Info(std::string_view text);
void Warning(std::string_view text);
void Error(std::string_view text);
void Assert(std::string_view text);  // what must always hold does not
void Exception(std::string_view text);

// Called on the logging thread, one line at a time, in the order of the lines. Must not log itself.
using Listener = std::function<void(LogType type, std::string_view text)>;
int AddListener(Listener listener);
void RemoveListener(int id);

// Console output can be silenced for benchmarks and tests that provoke errors; listeners still hear.
void SetConsole(bool on);

// The calling thread's stack as text, innermost frame first.
std::string StackTrace(int skip = 1);

}  // namespace Log
}  // namespace platform
