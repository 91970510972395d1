#include "platform/draw/Drafts.h"

#include <pthread.h>

#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

namespace platform::Drafts {
namespace {

struct Studio {
  struct Work {
    std::shared_ptr<Draft> draft;
    std::function<Pixels()> draw;
  };
  std::mutex lock;
  std::condition_variable wake;
  std::deque<Work> waiting;
  bool stopping = false;
  std::thread thread;

  static Studio& I() {
    static auto& studio = *new Studio;
    return studio;
  }

  void Run() {
    pthread_setname_np(pthread_self(), "DRAFTS");
    for (std::unique_lock guard(lock); !stopping;) {
      if (waiting.empty()) {
        wake.wait(guard);
        continue;
      }
      Work work = std::move(waiting.front());
      waiting.pop_front();
      guard.unlock();
      // Nobody may want it any more.
      if (work.draft.use_count() > 1) work.draft->pixels = work.draw();
      work.draft->isDone = true;
      guard.lock();
    }
  }
};

}  // namespace

std::shared_ptr<Draft> Begin(std::function<Pixels()> draw, bool isUrgent) {
  Studio& studio = Studio::I();
  auto draft = std::make_shared<Draft>();
  {
    std::lock_guard guard(studio.lock);
    studio.waiting.insert(isUrgent ? studio.waiting.begin() : studio.waiting.end(), {draft, std::move(draw)});
  }
  if (!studio.thread.joinable()) studio.thread = std::thread([&studio] { studio.Run(); });
  studio.wake.notify_one();
  return draft;
}

void Stop() {
  Studio& studio = Studio::I();
  if (!studio.thread.joinable()) return;
  {
    std::lock_guard guard(studio.lock);
    studio.stopping = true;
    studio.waiting.clear();
  }
  studio.wake.notify_one();
  studio.thread.join();
  studio.stopping = false;
}

}  // namespace platform::Drafts
