#include "economy/DebugFile.h"

#include <fmt/format.h>

#include <cstdio>

#include "platform/device/Folders.h"
#include "platform/time/Clock.h"

namespace economy {

DebugFile::DebugFile(std::string_view fileName, std::string_view title) : path(Folders::Data() / fileName) {
  hasBegun = Write("w", fmt::format("=== {} Log Started {} ===\n", title, Clock::LocalNow().General()));
}

bool DebugFile::Line(std::string_view message) {
  if (isGivenUp) return true;
  auto now = Clock::LocalNow().Split();
  isGivenUp = !hasBegun ||
              !Write("a", fmt::format("[{:02}:{:02}:{:02}] {}\n", now.hour, now.minute, now.second, message));
  return !isGivenUp;
}

bool DebugFile::Write(const char* mode, std::string_view text) {
  std::FILE* file = std::fopen(path.c_str(), mode);
  if (!file) return false;
  bool written = std::fwrite(text.data(), 1, text.size(), file) == text.size();
  return std::fclose(file) == 0 && written;
}

}  // namespace economy
