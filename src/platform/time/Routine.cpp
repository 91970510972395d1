#include "platform/time/Routine.h"

#include <fmt/format.h>

#include "platform/Log.h"
#include "platform/time/Clock.h"

namespace platform {
namespace detail {

// One started routine with those that it waits for, innermost last.
struct RunningRoutine : std::enable_shared_from_this<RunningRoutine> {
  RoutineRunner* runner = nullptr;
  Routine root;
  std::vector<std::coroutine_handle<Routine::promise_type>> stack;
  bool hasOwner = false;
  Lifeline owner;
  std::function<bool()> mayRun;
  Wait wait;
  double wakeAt = 0;
  bool executing = false;
  bool ended = false;

  // Every level may be the member of another object; the end of any ends the whole.
  bool MayGoOn() const {
    if (ended || (hasOwner && !owner.IsAlive()) || (mayRun && !mayRun())) return false;
    for (auto& level : stack)
      if (level.promise().hasSelf && !level.promise().self.IsAlive()) return false;
    return true;
  }

  void SetWait(Wait next) {
    wait = std::move(next);
    auto times = runner->clock();
    wakeAt = (wait.kind == Wait::Kind::RealSeconds ? times.real : times.scaled) + wait.seconds;
  }

  bool IsDue(const RoutineRunner::Times& now) {
    constexpr double kRounding = 1e-9;
    switch (wait.kind) {
      case Wait::Kind::Seconds: return now.scaled >= wakeAt - kRounding;
      case Wait::Kind::RealSeconds: return now.real >= wakeAt - kRounding;
      case Wait::Kind::Until:
        try {
          return wait.until();
        } catch (...) {
          LogFailedRoutine();
          return true;
        }
      default: return true;
    }
  }

  // Runs until something is waited for. A child that ends lets its parent go on at once.
  void Resume() {
    executing = true;
    while (!ended && !stack.empty()) {
      auto level = stack.back();
      size_t depth = stack.size();
      level.resume();
      if (ended) break;
      if (level.done())
        stack.pop_back();
      else if (stack.size() == depth)
        break;  // it waits; a child just begun runs on at once
    }
    executing = false;
    if (stack.empty()) ended = true;
    if (ended) Free();
  }

  void End() {
    ended = true;
    if (!executing) Free();
  }

  void Free() {
    stack.clear();
    wait = {};
    mayRun = nullptr;
    Routine gone = std::move(root);  // destroys the whole chain, children first held by their parents
  }
};

void LogFailedRoutine() {
  try {
    throw;
  } catch (const std::exception& error) {
    Log::Exception(fmt::format("A routine failed: {}", error.what()));
  } catch (...) {
    Log::Exception("A routine failed.");
  }
}

}  // namespace detail

void Routine::promise_type::WaitAwaiter::await_suspend(std::coroutine_handle<promise_type> handle) {
  handle.promise().running->SetWait(std::move(wait));
}

void Routine::promise_type::ChildAwaiter::await_suspend(std::coroutine_handle<promise_type> handle) {
  auto* running = handle.promise().running;
  child.handle.promise().running = running;
  running->stack.push_back(child.handle);
}

bool RoutineHandle::IsRunning() const {
  auto held = routine.lock();
  return held && held->MayGoOn();
}

void RoutineHandle::Stop() {
  if (auto held = routine.lock()) held->End();
  routine.reset();
}

RoutineRunner::RoutineRunner(std::function<Times()> clock) : clock(std::move(clock)) {}

RoutineRunner::~RoutineRunner() { StopAll(); }

RoutineHandle RoutineRunner::Start(Routine routine, const Tracked* owner, std::function<bool()> mayRun) {
  RoutineHandle handle;
  if (!routine.handle) return handle;
  auto running = std::make_shared<detail::RunningRoutine>();
  running->runner = this;
  running->root = std::move(routine);
  running->stack.push_back(running->root.handle);
  running->root.handle.promise().running = running.get();
  running->mayRun = std::move(mayRun);
  if (owner) {
    running->hasOwner = true;
    running->owner = owner->Life();
  }
  handle.routine = running;
  routines.push_back(running);
  if (running->MayGoOn())
    running->Resume();
  else
    running->End();
  return handle;
}

void RoutineRunner::Run(bool endOfFrame) {
  // Those begun meanwhile stand behind `count` and wait for the next step.
  size_t count = routines.size();
  ++depth;
  for (size_t i = 0; i < count; ++i) {
    auto running = routines[i];
    if (running->executing) continue;  // a step inside a step leaves the outer one alone
    if (!running->MayGoOn()) {
      running->End();
      continue;
    }
    if ((running->wait.kind == Wait::Kind::EndOfFrame) != endOfFrame) continue;
    if (running->IsDue(clock())) running->Resume();
  }
  if (--depth == 0) std::erase_if(routines, [](auto& running) { return running->ended && !running->executing; });
}

void RoutineRunner::Step() { Run(false); }
void RoutineRunner::EndOfFrame() { Run(true); }

void RoutineRunner::StopAll() {
  auto all = routines;
  for (auto& running : all) running->End();
}

void RoutineRunner::StopAllOf(const Tracked& owner) {
  auto all = routines;
  for (auto& running : all)
    if (running->hasOwner && running->owner == owner.Life()) running->End();
}

size_t RoutineRunner::Count() const {
  return static_cast<size_t>(
      std::count_if(routines.begin(), routines.end(), [](auto& running) { return !running->ended; }));
}

RoutineRunner& FrameRoutines() {
  static RoutineRunner& runner =
      *new RoutineRunner([] { return RoutineRunner::Times{Clock::Time(), Clock::RealTime()}; });
  return runner;
}

}  // namespace platform
