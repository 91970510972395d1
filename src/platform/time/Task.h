// Calls whose result comes later, written as coroutines: a member or a free function, never a lambda, its
// parameters by value. Main thread only.
//
//   Task<Score> Ratings::Load(std::string id, Cancellation stop) {
//     Completion<Json> reply(stop);                   // ends as cancelled when `stop` does
//     Request(id, Bind(this, [reply](const Json& answer) { reply.Set(answer); }));
//     co_return ScoreOf(co_await reply);
//   }
//
// A task runs at once up to its first wait, whether anybody waits for it or not. Those who wait go on inside
// the completion, before the completing call returns.
//
// `co_await task` gives the result. Where there is none, because the task was cancelled or failed, the task
// that waits ends there in the same way, and a waiting routine ends that level; their locals are destroyed as
// usual. `co_await task.Settled()` gives an Outcome in every case. A task that is a member ends with its
// object, and whoever waits for it finds it cancelled. A failure is logged where it happened.
#pragma once

#include <vector>

#include "platform/time/TaskCore.h"

namespace platform {

// A task without its result's type.
class AnyTask {
 public:
  bool IsOpen() const { return core->IsOpen(); }
  bool IsDone() const { return core->HowEnded() == Ending::Done; }
  bool IsCancelled() const { return core->HowEnded() == Ending::Cancelled; }
  const std::shared_ptr<detail::TaskCore>& Core() const { return core; }

 protected:
  explicit AnyTask(std::shared_ptr<detail::TaskCore> core) : core(std::move(core)) {}
  std::shared_ptr<detail::TaskCore> core;
};

// A cheap handle. Letting go of it doesn't end the task.
template <class T = void>
class Task : public AnyTask {
 public:
  struct promise_type;

  // Only of one that is done.
  const typename Outcome<T>::Value& Result() const { return *State()->value; }

  struct Settling {
    std::shared_ptr<detail::TaskState<T>> state;
    auto operator co_await() const { return detail::TaskInTask<T, true>(state); }
    auto ForRoutine() const { return detail::TaskInRoutine<T, true>(state); }
  };
  Settling Settled() const { return {State()}; }
  auto operator co_await() const { return detail::TaskInTask<T, false>(State()); }
  auto ForRoutine() const { return detail::TaskInRoutine<T, false>(State()); }

 protected:
  explicit Task(std::shared_ptr<detail::TaskState<T>> state) : AnyTask(std::move(state)) {}
  std::shared_ptr<detail::TaskState<T>> State() const {
    return std::static_pointer_cast<detail::TaskState<T>>(core);
  }
};

// Asks operations to end: they end as cancelled at what they wait for. Copies are the same cancellation.
// Cancel runs those who wait before it returns: change your own state first.
class Cancellation {
 public:
  Cancellation();
  // A new one that ends with this one, and by itself after so many seconds of real time.
  Cancellation Linked(std::optional<double> seconds = {}) const;

  void Cancel() const;
  bool IsCancelled() const;
  // `co_await stop.Check()` ends here when it is cancelled, and goes on at once otherwise.
  Task<> Check() const;
  // Calls once when it is cancelled, at once if it is; not any more when what is returned has been let go.
  [[nodiscard]] std::shared_ptr<void> OnCancel(std::function<void()> call) const;

  struct State;

 private:
  template <class>
  friend class Completion;
  std::shared_ptr<State> state;
  std::shared_ptr<detail::TaskCore> Core() const;
};

// A task that is completed by hand, as from a reply. Only the first completion
// counts. Copies are the same one.
template <class T = void>
class Completion : public Task<T> {
 public:
  Completion() : Task<T>(std::make_shared<detail::TaskState<T>>()) {}
  explicit Completion(const Cancellation& stop) : Completion() { this->core->EndWith(stop.Core()); }

  template <class... Result>
  bool Set(Result&&... result) const {
    return this->State()->Set(std::forward<Result>(result)...);
  }
  bool Cancel() const { return this->core->End(Ending::Cancelled); }
};

// What routines wait for, as a task: co_await After(RealSeconds(10), stop). Tasks may also await it as it is.
Task<> After(Wait wait, Cancellation stop = {});

// Until all have ended, one way or another.
Task<> WaitForAll(std::vector<AnyTask> tasks);
template <class T>
Task<> WaitForAll(const std::vector<Task<T>>& tasks) {
  return WaitForAll(std::vector<AnyTask>(tasks.begin(), tasks.end()));
}
// Until the first has ended; gives its place in the list.
Task<size_t> WaitForAny(std::vector<AnyTask> tasks);

// --- The coroutine's side

namespace detail {

void LogFailedTask();

template <class T>
struct TaskPromise {
  std::shared_ptr<TaskState<T>> state = std::make_shared<TaskState<T>>();
  bool failed = false;

  std::suspend_never initial_suspend() noexcept { return {}; }
  struct Final {
    bool await_ready() const noexcept { return false; }
    template <class Promise>
    void await_suspend(std::coroutine_handle<Promise> handle) const noexcept {
      auto state = handle.promise().state;  // outlives the frame
      state->Finish(handle.promise().failed ? Ending::Failed : Ending::Done);
    }
    void await_resume() const noexcept {}
  };
  Final final_suspend() noexcept { return {}; }
  void unhandled_exception() {
    LogFailedTask();
    failed = true;
  }

  template <class Awaitable>
  Awaitable&& await_transform(Awaitable&& awaitable) {
    return std::forward<Awaitable>(awaitable);
  }
  Task<> await_transform(Wait wait) { return After(std::move(wait)); }
};

template <class T>
struct TaskReturn : TaskPromise<T> {
  template <class Result>
  void return_value(Result&& result) {
    this->state->value.emplace(std::forward<Result>(result));
  }
};
template <>
struct TaskReturn<void> : TaskPromise<void> {
  void return_void() { state->value.emplace(); }
};

}  // namespace detail

template <class T>
struct Task<T>::promise_type : detail::TaskReturn<T> {
  promise_type() = default;
  template <class First, class... Rest>
  explicit promise_type(First& first, Rest&...) {
    if constexpr (std::is_base_of_v<Tracked, std::remove_cv_t<First>>)
      this->state->EndWithObject(static_cast<const Tracked&>(first).Life());
  }
  Task get_return_object() {
    this->state->Begin(std::coroutine_handle<promise_type>::from_promise(*this));
    return Task(this->state);
  }
};

}  // namespace platform
