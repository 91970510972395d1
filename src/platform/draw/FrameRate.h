// How many frames the loop of a running app makes in a second.
#pragma once

#include "platform/Namespaces.h"

namespace platform::Display {

// At least 1; 60 from the start, whatever the display's own rate.
void SetFrameRate(int framesPerSecond);

}  // namespace platform::Display
