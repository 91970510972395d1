// A separate text log for faults in purchases: "shop_debug.txt" in the data folder. Main thread only.
#pragma once

#include <filesystem>
#include <string_view>

#include "platform/Namespaces.h"

namespace ui_kit::FileLogger {

void Log(std::string_view message);  // a failure is logged to the console
void ClearLog();                     // leaves a header line
std::filesystem::path GetLogPath();

}  // namespace ui_kit::FileLogger
