// The window and its events, for the input and the program.
#pragma once

#include <functional>

#include "platform/draw/Picture.h"

union SDL_Event;

namespace platform::Display {

// Hands over every event that came since the last call, in order. The display has dealt with the window's own
// by then (closing, new size, focus, background). Without a window there are none.
void PollEvents(const std::function<void(const SDL_Event&)>& handler);

void SetIcon(const Picture& picture);  // of the window, in the desktop's lists

Vec2 WindowSize();  // in the units of events
// Events count from the window's upper left corner, the screen's pixels from the lower left one.
Vec2 EventToScreen(Vec2 place);
Vec2 ScreenToEvent(Vec2 pixel);

}  // namespace platform::Display
