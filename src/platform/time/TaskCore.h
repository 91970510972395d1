// What stands behind Task.h: the state of a task, and what happens where something waits for it.
#pragma once

#include <coroutine>
#include <functional>
#include <memory>
#include <optional>
#include <utility>
#include <variant>

#include "platform/time/Routine.h"

namespace platform {

enum class Ending : uint8_t { Open, Done, Cancelled, Failed };

// How a task ended, and the result if it was done.
template <class T>
struct Outcome {
  using Value = std::conditional_t<std::is_void_v<T>, std::monostate, T>;
  Ending ending = Ending::Open;
  std::optional<Value> value;

  explicit operator bool() const { return value.has_value(); }
  bool IsCancelled() const { return ending == Ending::Cancelled; }
  Value& operator*() { return *value; }
  const Value& operator*() const { return *value; }
  Value* operator->() { return &*value; }
  const Value* operator->() const { return &*value; }
};

namespace detail {

class TaskCore;

class TaskListener : public Link {
 public:
  virtual void OnEnded() = 0;

 protected:
  ~TaskListener() = default;
};

// Calls a function when a task ends, at once if it has; never when this is destroyed before.
class TaskNotice final : public TaskListener {
 public:
  TaskNotice(std::shared_ptr<TaskCore> task, std::function<void()> call);
  void OnEnded() override;

 private:
  std::shared_ptr<TaskCore> task;
  std::function<void()> call;
};

// Shared by all who have to do with a task. A coroutine's frame belongs to this, not to those who
// wait for it: it is destroyed where it stands as soon as the task has ended, or at its next
// co_await if it is running.
class TaskCore : public std::enable_shared_from_this<TaskCore>, private LifeWatch {
 public:
  virtual ~TaskCore() = default;

  Ending HowEnded() const { return ending; }
  bool IsOpen() const { return ending == Ending::Open; }
  bool End(Ending how);  // only the first ending counts; false for all others
  void Listen(TaskListener& listener) { listener.JoinAtEndOf(listeners); }
  // Ends as cancelled when the other ends, however that does.
  void EndWith(std::shared_ptr<TaskCore> other);

  // --- For the coroutine that makes the result
  void Begin(std::coroutine_handle<> itsFrame);
  void EndWithObject(const Lifeline& object);
  bool Pause();  // false when the task has ended meanwhile; the frame is then gone
  void GoOn() { isRunning = true; }
  void Resume();
  void Finish(Ending how);  // ran to its end

  // Destroys all coroutines. Whoever waits for one isn't told.
  static void StopAll();

 private:
  struct InRing : Link {
    TaskCore* core = nullptr;
  };
  void OnGone() override { End(Ending::Cancelled); }
  void DestroyFrame();

  Ending ending = Ending::Open;
  bool isRunning = false;
  std::coroutine_handle<> frame;
  InRing unfinished;
  Link listeners;
  std::unique_ptr<TaskNotice> notice;
};

template <class T>
struct TaskState : TaskCore {
  std::optional<typename Outcome<T>::Value> value;

  template <class... Result>
  bool Set(Result&&... result) {
    if (!IsOpen()) return false;
    value.emplace(std::forward<Result>(result)...);
    return End(Ending::Done);
  }
};

// --- Waiting: kSettled asks for the outcome, whatever it is; else only a result lets the waiting code go on.

template <class T, bool kSettled>
struct TaskAwaiter : TaskListener {
  explicit TaskAwaiter(std::shared_ptr<TaskState<T>> task) : task(std::move(task)) {}

  bool MayGoOn() const { return kSettled || task->HowEnded() == Ending::Done; }
  bool await_ready() const noexcept { return false; }
  std::conditional_t<kSettled, Outcome<T>, T> await_resume() {
    // A result that cannot be copied goes to the first who asks.
    auto take = [this]() -> decltype(auto) {
      if constexpr (std::is_copy_constructible_v<typename Outcome<T>::Value>)
        return std::as_const(*task->value);
      else
        return std::move(*task->value);
    };
    if constexpr (kSettled) {
      Outcome<T> outcome{task->HowEnded(), std::nullopt};
      if (outcome.ending == Ending::Done) outcome.value.emplace(take());
      return outcome;
    } else if constexpr (!std::is_void_v<T>) {
      return take();
    }
  }

  std::shared_ptr<TaskState<T>> task;
};

template <class T, bool kSettled>
struct TaskInTask final : TaskAwaiter<T, kSettled> {
  using TaskAwaiter<T, kSettled>::TaskAwaiter;

  template <class Promise>
  bool await_suspend(std::coroutine_handle<Promise> handle) {
    waiting = handle.promise().state.get();
    if (!waiting->Pause()) return true;
    if (this->task->IsOpen()) {
      this->task->Listen(*this);
      return true;
    }
    if (!this->MayGoOn()) {
      waiting->End(this->task->HowEnded());
      return true;
    }
    waiting->GoOn();
    return false;
  }
  void OnEnded() override {
    if (this->MayGoOn())
      waiting->Resume();
    else
      waiting->End(this->task->HowEnded());
  }

  TaskCore* waiting = nullptr;  // this stands in its frame
};

template <class T, bool kSettled>
struct TaskInRoutine final : TaskAwaiter<T, kSettled> {
  using TaskAwaiter<T, kSettled>::TaskAwaiter;

  bool await_suspend(std::coroutine_handle<Routine::promise_type> handle) {
    routine = handle.promise().running;
    if (!this->task->IsOpen()) return !GoOnAtOnce(*routine, this->MayGoOn());
    this->task->Listen(*this);
    WaitOutside(*routine);
    return true;
  }
  void OnEnded() override { GoOnFromOutside(*routine, this->MayGoOn()); }

  RunningRoutine* routine = nullptr;
};

}  // namespace detail
}  // namespace platform
