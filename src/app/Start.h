// What is created and registered before the first frame.
#pragma once

#include "app/Options.h"

namespace app {

// Tests call it too, after resetting their host.
void RegisterScenes();
bool UseServer(const std::string& address);

}  // namespace app
