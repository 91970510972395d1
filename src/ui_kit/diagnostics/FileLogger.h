// A plain text log of its own for finding faults in purchases: "shop_debug.txt" in the data folder. Main
// thread.
#pragma once

#include <filesystem>
#include <string_view>

#include "platform/Namespaces.h"

namespace ui_kit::FileLogger {

void Log(std::string_view message);  // a failure is told on the console
void ClearLog();                     // but for a header line
std::filesystem::path GetLogPath();

}  // namespace ui_kit::FileLogger
