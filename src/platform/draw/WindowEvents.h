// The window's events, for the input.
#pragma once

#include <functional>

#include "platform/Geometry.h"

union SDL_Event;

namespace platform::Display {

// Hands over every event that came since the last call, in order. The display has dealt with the window's own
// by then (closing, new size, focus, background). Without a window there are none.
void PollEvents(const std::function<void(const SDL_Event&)>& handler);

// A place in a mouse event, from the upper left corner, as a pixel from the lower left corner.
Vec2 EventToScreen(float x, float y);

}  // namespace platform::Display
