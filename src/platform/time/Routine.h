// Timed work written as a coroutine: a member or a free function, never a lambda, its parameters by value.
//
//   Routine VoiceLobby::Refresh() {
//     while (true) {
//       LoadRooms();
//       co_await Seconds(3);
//     }
//   }
//   refresh = Run(Refresh());        // its first step runs now
//
// References and iterators die at each co_await: hold a Ref, loop over a copy.
#pragma once

#include <concepts>
#include <coroutine>
#include <functional>
#include <memory>
#include <type_traits>
#include <vector>

#include "platform/objects/Ref.h"

namespace platform {

class RoutineRunner;

// What a routine waits for. Every wait but EndOfFrame lasts at least until the next frame.
struct Wait {
  enum class Kind { NextStep, Seconds, RealSeconds, EndOfFrame, Until };
  Kind kind = Kind::NextStep;
  double seconds = 0;
  std::function<bool()> until;
};
inline Wait NextFrame() { return {}; }
inline Wait Seconds(double seconds) { return {Wait::Kind::Seconds, seconds, {}}; }
inline Wait RealSeconds(double seconds) { return {Wait::Kind::RealSeconds, seconds, {}}; }
inline Wait EndOfFrame() { return {Wait::Kind::EndOfFrame, 0, {}}; }
inline Wait Until(std::function<bool()> condition) { return {Wait::Kind::Until, 0, std::move(condition)}; }

namespace detail {
struct RunningRoutine;
void LogFailedRoutine();
void EndRoutine(RunningRoutine& routine);

// For awaiters that resume a routine themselves (see TaskCore.h). Where it may not go on, the level that
// waits ends, and the one above it goes on.
void WaitOutside(RunningRoutine& routine);
bool GoOnAtOnce(RunningRoutine& routine, bool mayGoOn);
void GoOnFromOutside(RunningRoutine& routine, bool mayGoOn);
}  // namespace detail

class [[nodiscard]] Routine {
 public:
  struct promise_type {
    promise_type() = default;
    // A member routine ends with the object whose member it is.
    template <class First, class... Rest>
    explicit promise_type(First& first, Rest&...) {
      if constexpr (std::is_base_of_v<Tracked, std::remove_cv_t<First>>) {
        auto& life = static_cast<const Tracked&>(first).Life();
        if (life.IsAlive())
          self.Watch(life);
        else
          self.isGone = true;
      }
    }

    Routine get_return_object() { return Routine(std::coroutine_handle<promise_type>::from_promise(*this)); }
    std::suspend_always initial_suspend() noexcept { return {}; }
    std::suspend_always final_suspend() noexcept { return {}; }
    void return_void() {}
    void unhandled_exception() { detail::LogFailedRoutine(); }

    struct WaitAwaiter {
      Wait wait;
      bool await_ready() const noexcept { return false; }
      void await_suspend(std::coroutine_handle<promise_type> handle);
      void await_resume() const noexcept {}
    };
    struct ChildAwaiter;
    WaitAwaiter await_transform(Wait wait) { return {std::move(wait)}; }
    ChildAwaiter await_transform(Routine child);
    // Other awaitables (a Task) take over and resume the routine themselves.
    template <class Awaitable>
    requires requires(Awaitable&& a) { std::forward<Awaitable>(a).ForRoutine(); }
    auto await_transform(Awaitable&& awaitable) { return std::forward<Awaitable>(awaitable).ForRoutine(); }

    struct Self final : detail::LifeWatch {
      void OnGone() override;
      bool isGone = false;
      detail::RunningRoutine* running = nullptr;
    };
    Self self;
    detail::RunningRoutine* running = nullptr;
  };

  Routine() = default;
  Routine(Routine&& other) noexcept : handle(std::exchange(other.handle, {})) {}
  Routine& operator=(Routine&& other) noexcept {
    std::swap(handle, other.handle);
    return *this;
  }
  ~Routine() {
    if (handle) handle.destroy();
  }

 private:
  friend class RoutineRunner;
  friend struct detail::RunningRoutine;
  explicit Routine(std::coroutine_handle<promise_type> handle) : handle(handle) {}
  std::coroutine_handle<promise_type> handle;
};

struct Routine::promise_type::ChildAwaiter {
  Routine child;
  bool await_ready() const noexcept { return !child.handle || child.handle.done(); }
  void await_suspend(std::coroutine_handle<promise_type> handle);
  void await_resume() const noexcept {}
};
inline Routine::promise_type::ChildAwaiter Routine::promise_type::await_transform(Routine child) {
  return {std::move(child)};
}

// A started routine. Letting go of the handle does not stop it.
class RoutineHandle {
 public:
  bool IsRunning() const;
  // The code runs on to its next co_await, which never returns.
  void Stop();
  explicit operator bool() const { return IsRunning(); }

 private:
  friend class RoutineRunner;
  std::weak_ptr<detail::RunningRoutine> routine;
};

// Steps a set of routines on one clock, in the order in which they were started: the frame has one, and each
// game session has its own. A routine begun during a step is first stepped in the next one.
class RoutineRunner {
 public:
  struct Times {
    double scaled = 0, real = 0;
    int64_t frame = 0;  // NextFrame waits until this changes; where it never does, until the next step
  };
  explicit RoutineRunner(std::function<Times()> clock);
  ~RoutineRunner();

  // The first step runs now. It ends with `owner`, and while `mayRun` answers false at a step.
  RoutineHandle Start(Routine routine, const Tracked* owner = nullptr, std::function<bool()> mayRun = {});
  void Step();        // everything but what waits for the end of the frame
  void EndOfFrame();  // only that
  void StopAll();
  void StopAllOf(const Tracked& owner);
  size_t Count() const;

 private:
  friend struct detail::RunningRoutine;
  void Run(bool endOfFrame);
  std::function<Times()> clock;
  std::vector<std::shared_ptr<detail::RunningRoutine>> routines;
  int depth = 0;       // steps inside steps; the list shrinks only in the outermost
  uint64_t steps = 0;  // so that no routine goes on twice in one
};

// The runner on the frame's clock. Component::Run is the usual way in.
RoutineRunner& FrameRoutines();

}  // namespace platform
