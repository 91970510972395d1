#include "platform/MainThread.h"

#include <fmt/format.h>

#include <condition_variable>

#include "platform/Log.h"

namespace platform::MainThread {
namespace {

struct State {
  std::mutex lock;
  std::condition_variable posted;
  std::vector<std::function<void()>> waiting;
  std::atomic<std::thread::id> thread{std::this_thread::get_id()};
};

State& Shared() {
  static State& state = *new State;
  return state;
}

// The main thread is the one that loads the program, unless Reset says otherwise.
[[maybe_unused]] const bool kLoaded = (Shared(), true);

}  // namespace

void Post(std::function<void()> action) {
  State& state = Shared();
  {
    std::lock_guard guard(state.lock);
    state.waiting.push_back(std::move(action));
  }
  state.posted.notify_one();
}

bool IsCurrent() { return Shared().thread.load() == std::this_thread::get_id(); }

void RunPending() {
  State& state = Shared();
  std::vector<std::function<void()>> actions;
  {
    std::lock_guard guard(state.lock);
    actions.swap(state.waiting);
  }
  for (auto& action : actions) {
    try {
      action();
    } catch (const std::exception& error) {
      Log::Exception(fmt::format("[MainThread] An action failed: {}", error.what()));
    } catch (...) {
      Log::Exception("[MainThread] An action failed.");
    }
    action = nullptr;  // what it held goes before the next action runs
  }
}

void WaitForPending(double seconds) {
  State& state = Shared();
  std::unique_lock guard(state.lock);
  state.posted.wait_for(guard, std::chrono::duration<double>(seconds),
                        [&] { return !state.waiting.empty(); });
}

void Reset() {
  State& state = Shared();
  std::vector<std::function<void()>> dropped;
  std::lock_guard guard(state.lock);
  state.thread = std::this_thread::get_id();
  dropped.swap(state.waiting);
}

}  // namespace platform::MainThread
