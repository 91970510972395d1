// The queue by which other threads have work done on the main thread.
#pragma once

#include <functional>

#include "platform/Namespaces.h"

namespace platform::MainThread {

// Any thread. The action runs on the main thread in the next run of the queue, after all posted before it.
// An action posted by an action runs one frame later. A failing action is logged and the next one runs.
void Post(std::function<void()> action);

bool IsCurrent();

// The frame calls this after the normal updates; programs without frames call it in their own loop.
void RunPending();
// For programs without frames: sleeps until something is posted, at most so long.
void WaitForPending(double seconds);

// Makes the calling thread the main thread and forgets what was posted. Called at start and by test hosts.
void Reset();

}  // namespace platform::MainThread
