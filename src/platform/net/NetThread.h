// The one thread that carries every link, session and timer of the network, so that
// none of them needs a lock.
#pragma once

#include <functional>
#include <memory>

#include "platform/Namespaces.h"

namespace platform {

namespace NetThread {

// Starts the thread unless it runs; whatever opens a link calls it first. Main thread. The app's quitting
// stops it.
void Start();
// Runs what was posted, lets closing links send the rest of their data for a moment, cuts all others and
// joins the thread. Must come before main returns; a later Start begins anew.
void Stop();

// Any thread; runs in order. Without a running thread the work is dropped.
void Post(std::function<void()> work);
// Posts and waits until the work is done; on the network thread itself it runs at once.
// False when it was dropped.
bool Run(std::function<void()> work);
bool IsCurrent();
// Returns when the thread has nothing left to do but wait: what this program has sent to itself has arrived
// by then. For tests whose frames take no real time. Main thread.
void Settle();

// Monotonic seconds. Tests make this and every timer started from now on run faster.
double Now();
void SetSpeed(double factor);

}  // namespace NetThread

// One timer, used and destroyed on the network thread. Letting go of it cancels it.
class NetTimer {
 public:
  NetTimer() = default;
  ~NetTimer();
  NetTimer(const NetTimer&) = delete;
  // In place of what it was waiting for.
  void After(double seconds, std::function<void()> work);
  void Cancel();

 private:
  struct Impl;
  std::shared_ptr<Impl> impl;
};

}  // namespace platform
