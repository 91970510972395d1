// Writes down where the program was when it crashed.
#pragma once

#include <filesystem>

#include "platform/Namespaces.h"

namespace platform::CrashRecorder {

// From here on a crash leaves "crash.txt" in the folder: the signal and the addresses of the stack. The crash
// itself takes its usual course. Throws when the file cannot be made.
void Install(const std::filesystem::path& folder);

}  // namespace platform::CrashRecorder
