// How many frames the loop of a running app makes in a second.
#pragma once

#include "platform/Namespaces.h"

namespace platform::Display {

void SetFrameRate(
    int framesPerSecond);  // at least one; 60 from the start. The display's own rate plays no part

}  // namespace platform::Display
