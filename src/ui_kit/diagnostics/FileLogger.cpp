#include "ui_kit/diagnostics/FileLogger.h"

#include <fmt/format.h>

#include <cerrno>
#include <cstdio>

#include "platform/Log.h"
#include "platform/device/Folders.h"
#include "platform/time/Clock.h"

namespace ui_kit::FileLogger {
namespace {

bool Write(const char* mode, std::string_view text) {
  std::FILE* file = std::fopen(GetLogPath().c_str(), mode);
  if (!file) return false;
  bool written = std::fwrite(text.data(), 1, text.size(), file) == text.size();
  return std::fclose(file) == 0 && written;
}

}  // namespace

std::filesystem::path GetLogPath() { return Folders::Data() / "shop_debug.txt"; }

void Log(std::string_view message) {
  auto now = Clock::LocalNow().Split();
  if (!Write("a", fmt::format("[{:02}:{:02}:{:02}] {}\n", now.hour, now.minute, now.second, message)))
    platform::Log::Error(fmt::format("FileLogger failed: {}", std::strerror(errno)));
}

void ClearLog() { Write("w", "=== Shop Debug Log ===\n"); }

}  // namespace ui_kit::FileLogger
