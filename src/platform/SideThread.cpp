#include "platform/SideThread.h"

#include <pthread.h>

namespace platform {

void SideThread::Do(std::function<void()> work, bool isUrgent) {
  {
    std::lock_guard guard(lock);
    waiting.insert(isUrgent ? waiting.begin() : waiting.end(), std::move(work));
  }
  if (!thread.joinable()) thread = std::thread([this] { Run(); });
  wake.notify_one();
}

void SideThread::Stop() {
  if (!thread.joinable()) return;
  {
    std::lock_guard guard(lock);
    stopping = true;
    waiting.clear();
  }
  wake.notify_one();
  thread.join();
  stopping = false;
}

void SideThread::Run() {
  pthread_setname_np(pthread_self(), name);
  for (std::unique_lock guard(lock); !stopping;) {
    if (waiting.empty()) {
      wake.wait(guard);
      continue;
    }
    auto work = std::move(waiting.front());
    waiting.pop_front();
    guard.unlock();
    work();
    work = nullptr;  // what it held goes here too
    guard.lock();
  }
}

}  // namespace platform
