// The two roads between threads: to the main thread, and to a worker of one's own.
#pragma once

#include <chrono>
#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <thread>

#include "platform/Namespaces.h"

namespace framework {

namespace Util {

// Any thread. Runs in the next frame, in the order of posting; one that fails is logged.
void Run_mainThread(std::function<void()> action);

// A thread by the name of "QUARN". A failing action is logged and ends it. Whoever starts it joins it.
[[nodiscard]] std::thread Run_newThread(std::function<void()> action);

}  // namespace Util

// Runs tasks one at a time, in the order in which they were queued, on one worker. The worker ends after a
// while without work; the next task starts a new one.
class SingleThreadPool {
 public:
  explicit SingleThreadPool(std::chrono::milliseconds idle = std::chrono::seconds(10)) : idle(idle) {}
  ~SingleThreadPool() { Dispose(); }
  SingleThreadPool(const SingleThreadPool&) = delete;

  // Any thread; returns at once. A failing task is logged and the next one runs.
  void TaskQueue(std::function<void()> action);

  // Returns when every queued task has run and the worker is gone. Not from a task of its own.
  void Dispose();

 private:
  void Work();

  const std::chrono::milliseconds idle;
  std::mutex lockObject;
  std::condition_variable wake;
  std::deque<std::function<void()>> actions;
  std::thread thread;
  bool threadIsAlive = false;
  bool ending = false;
};

}  // namespace framework
