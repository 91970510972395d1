#include "platform/time/Routine.h"

#include <fmt/format.h>

#include "platform/Log.h"
#include "platform/time/Clock.h"

namespace platform {
namespace detail {

// How many routines each owner runs: most run none, and hiding or destroying them need
// not look at all routines.
static std::unordered_map<const Tracked*, int>& Owners() {
  static auto& owners = *new std::unordered_map<const Tracked*, int>;
  return owners;
}

// One started routine with those that it waits for, innermost last.
struct RunningRoutine : std::enable_shared_from_this<RunningRoutine> {
  struct Owner final : LifeWatch {
    void OnGone() override { routine->End(); }
    void Set(const Tracked& owner) {
      object = &owner;
      ++Owners()[object];
      Watch(owner.Life());
    }
    void Forget() {
      Leave();
      if (!object) return;
      if (auto found = Owners().find(std::exchange(object, nullptr)); --found->second == 0)
        Owners().erase(found);
    }
    RunningRoutine* routine = nullptr;
    const Tracked* object = nullptr;
  };

  RoutineRunner* runner = nullptr;
  Routine root;
  std::vector<std::coroutine_handle<Routine::promise_type>> stack;
  Owner owner;
  std::function<bool()> mayRun;
  Wait wait;
  double wakeAt = 0;
  uint64_t waitsSinceStep = 0;
  int64_t waitsSinceFrame = 0;
  bool waitsOutside = false;
  bool executing = false;
  bool levelEnds = false;  // the innermost goes no further
  bool ended = false;

  void Push(std::coroutine_handle<Routine::promise_type> level) {
    stack.push_back(level);
    auto& promise = level.promise();
    promise.running = promise.self.running = this;
    if (promise.self.isGone) End();
  }

  bool MayGoOn() const { return !ended && (!mayRun || mayRun()); }

  // Asks whether the next step is due. What is asked may stop the routine, which then ends afterwards.
  bool IsTimeToGoOn(bool endOfFrame) {
    executing = true;
    bool mayGoOn = MayGoOn();
    bool due = mayGoOn && IsDue(endOfFrame);
    executing = false;
    if (!mayGoOn || ended) End();
    return due && !ended;
  }

  void SetWait(Wait next) {
    wait = std::move(next);
    auto now = runner->clock();
    wakeAt = (wait.kind == Wait::Kind::RealSeconds ? now.real : now.scaled) + wait.seconds;
    waitsSinceStep = runner->steps;
    waitsSinceFrame = now.frame;
  }

  bool IsDue(bool endOfFrame) {
    constexpr double kRounding = 1e-9;
    if (waitsOutside || waitsSinceStep == runner->steps) return false;
    if (endOfFrame != (wait.kind == Wait::Kind::EndOfFrame)) return false;
    if (endOfFrame) return true;
    auto now = runner->clock();
    if (now.frame != 0 && now.frame == waitsSinceFrame) return false;
    switch (wait.kind) {
      case Wait::Kind::Seconds: return now.scaled >= wakeAt - kRounding;
      case Wait::Kind::RealSeconds: return now.real >= wakeAt - kRounding;
      case Wait::Kind::Until: try { return wait.until();
        } catch (...) {
          LogFailedRoutine();
          return levelEnds = true;
        }
      default: return true;
    }
  }

  // Runs until something is waited for. A child that ends lets its parent go on at once.
  void Resume() {
    auto keep = shared_from_this();
    executing = true;
    while (!ended && !stack.empty()) {
      auto level = stack.back();
      size_t depth = stack.size();
      if (!levelEnds) level.resume();
      if (ended) break;
      if (std::exchange(levelEnds, false) || level.done())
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
    auto keep = shared_from_this();
    owner.Forget();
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

void EndRoutine(RunningRoutine& routine) { routine.End(); }

void WaitOutside(RunningRoutine& routine) { routine.waitsOutside = true; }

bool GoOnAtOnce(RunningRoutine& routine, bool mayGoOn) {
  if (!mayGoOn) routine.levelEnds = true;
  return mayGoOn && !routine.ended;
}

void GoOnFromOutside(RunningRoutine& routine, bool mayGoOn) {
  routine.waitsOutside = false;
  if (!routine.MayGoOn()) return routine.End();
  if (!mayGoOn) routine.levelEnds = true;
  routine.Resume();
}

}  // namespace detail

void Routine::promise_type::Self::OnGone() {
  isGone = true;
  if (running) detail::EndRoutine(*running);
}

void Routine::promise_type::WaitAwaiter::await_suspend(std::coroutine_handle<promise_type> handle) {
  handle.promise().running->SetWait(std::move(wait));
}

void Routine::promise_type::ChildAwaiter::await_suspend(std::coroutine_handle<promise_type> handle) {
  handle.promise().running->Push(child.handle);
}

bool RoutineHandle::IsRunning() const {
  auto held = routine.lock();
  return held && !held->ended;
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
  running->mayRun = std::move(mayRun);
  running->owner.routine = running.get();
  if (owner) {
    if (!owner->IsAlive()) return handle;
    running->owner.Set(*owner);
  }
  handle.routine = running;
  routines.push_back(running);
  running->Push(running->root.handle);
  if (running->MayGoOn())
    running->Resume();
  else
    running->End();
  return handle;
}

void RoutineRunner::Run(bool endOfFrame) {
  // Those begun meanwhile stand behind `count` and wait for the next step.
  size_t count = routines.size();
  ++steps;
  ++depth;
  for (size_t i = 0; i < count; ++i) {
    auto running = routines[i];
    if (running->executing || running->ended) continue;  // a step inside a step leaves the outer one alone
    if (running->IsTimeToGoOn(endOfFrame)) running->Resume();
  }
  if (--depth == 0)
    std::erase_if(routines, [](auto& running) { return running->ended && !running->executing; });
}

void RoutineRunner::Step() { Run(false); }
void RoutineRunner::EndOfFrame() { Run(true); }

void RoutineRunner::StopAll() {
  auto all = routines;
  for (auto& running : all) running->End();
}

void RoutineRunner::StopAllOf(const Tracked& owner) {
  if (!detail::Owners().contains(&owner)) return;
  // By index: what ends may begin others.
  for (size_t i = 0; i < routines.size(); ++i)
    if (routines[i]->owner.object == &owner) std::shared_ptr(routines[i])->End();
}

size_t RoutineRunner::Count() const {
  return static_cast<size_t>(
      std::count_if(routines.begin(), routines.end(), [](auto& running) { return !running->ended; }));
}

RoutineRunner& FrameRoutines() {
  static RoutineRunner& runner = *new RoutineRunner([] {
    return RoutineRunner::Times{Clock::Time(), Clock::RealTime(), Clock::FrameCount()};
  });
  return runner;
}

}  // namespace platform
