// The only source of time. Main thread, but for Now().
#pragma once

#include <functional>
#include <optional>

#include "platform/time/DateTime.h"

namespace platform::Clock {

// All of these stand still within a frame.
double Time();          // scaled seconds since the start
float DeltaTime();      // the scaled length of this frame
double UnscaledTime();  // seconds since the start, whatever the time scale
float UnscaledDeltaTime();
double RealTime();  // like UnscaledTime; long pauses in the background count in full
int64_t FrameCount();
DateTime UtcNow();
DateTime LocalNow();
DateTime Local(DateTime utc);  // what the player's clock shows at that time, in summer or winter

float TimeScale();
void SetTimeScale(float scale);  // holds from the next frame on

// Seconds since the start that move within a frame: for budgets and for other threads.
double Now();

// The frame loop begins each frame here: with the time that has really passed, or with a step of its own.
void BeginFrame(std::optional<double> step = {});

// Test hosts: all clocks at zero, UTC at the given time; UTC then moves only with the steps.
void Reset(std::optional<DateTime> utc = {});
// In place of the real one behind Now(); none brings it back.
void SetNowSource(std::function<double()> source);

}  // namespace platform::Clock
