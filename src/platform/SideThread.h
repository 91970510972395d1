// Work beside the main thread, one thing after another.
#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <thread>

#include "platform/Namespaces.h"

namespace platform {

class SideThread {
 public:
  explicit SideThread(const char* name) : name(name) {}

  // Urgent work comes first, the other in the order of asking. It may touch nothing
  // that other threads change.
  void Do(std::function<void()> work, bool isUrgent = false);
  // Drops what hasn't begun. Must come before main returns.
  void Stop();

 private:
  void Run();

  const char* const name;
  std::mutex lock;
  std::condition_variable wake;
  std::deque<std::function<void()>> waiting;
  bool stopping = false;
  std::thread thread;
};

}  // namespace platform
