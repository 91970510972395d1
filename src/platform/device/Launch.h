// Starting other programs: never through a shell.
#pragma once

#include <string>
#include <vector>

#include "platform/Namespaces.h"

namespace platform {

// The program's name, looked up in the PATH, and its arguments as they are. It runs on by itself, without our
// files and our console. False when it cannot be started.
bool Launch(const std::vector<std::string>& command);

}  // namespace platform
