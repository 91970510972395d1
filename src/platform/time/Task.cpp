#include "platform/time/Task.h"

#include <fmt/format.h>

#include "platform/Log.h"

namespace platform {
namespace detail {
namespace {

// All coroutines that have not run to their end.
Link& Unfinished() {
  static Link& ring = *new Link;
  return ring;
}

}  // namespace

TaskNotice::TaskNotice(std::shared_ptr<TaskCore> of, std::function<void()> call)
    : task(std::move(of)), call(std::move(call)) {
  if (task->IsOpen())
    task->Listen(*this);
  else
    OnEnded();
}

void TaskNotice::OnEnded() {
  auto held = std::exchange(call, nullptr);  // the call may destroy this
  held();
}

bool TaskCore::End(Ending how) {
  if (!IsOpen()) return false;
  auto keep = shared_from_this();
  ending = how;
  Leave();
  notice.reset();
  if (!isRunning) DestroyFrame();
  while (!listeners.IsAlone()) {
    auto& listener = static_cast<TaskListener&>(listeners.Next());
    listener.Leave();
    listener.OnEnded();
  }
  return true;
}

void TaskCore::EndWith(std::shared_ptr<TaskCore> other) {
  if (!other->IsOpen())
    End(Ending::Cancelled);
  else
    notice = std::make_unique<TaskNotice>(std::move(other), [this] { End(Ending::Cancelled); });
}

void TaskCore::Begin(std::coroutine_handle<> itsFrame) {
  frame = itsFrame;
  isRunning = true;
  unfinished.core = this;
  unfinished.JoinAtEndOf(Unfinished());
}

void TaskCore::EndWithObject(const Lifeline& object) {
  if (object.IsAlive())
    Watch(object);
  else
    ending = Ending::Cancelled;
}

bool TaskCore::Pause() {
  isRunning = false;
  if (IsOpen()) return true;
  DestroyFrame();
  return false;
}

void TaskCore::Resume() {
  isRunning = true;
  frame.resume();
}

void TaskCore::Finish(Ending how) {
  isRunning = false;
  if (!End(how)) DestroyFrame();
}

void TaskCore::DestroyFrame() {
  unfinished.Leave();
  if (frame) std::exchange(frame, {}).destroy();
}

void TaskCore::StopAll() {
  while (!Unfinished().IsAlone()) {
    auto task = static_cast<InRing&>(Unfinished().Next()).core->shared_from_this();
    task->unfinished.Leave();
    if (task->IsOpen()) task->ending = Ending::Cancelled;
    while (!task->listeners.IsAlone()) task->listeners.Next().Leave();
    if (!task->isRunning) task->DestroyFrame();
  }
}

void LogFailedTask() {
  try {
    throw;
  } catch (const std::exception& error) {
    Log::Exception(fmt::format("A task failed: {}", error.what()));
  } catch (...) {
    Log::Exception("A task failed.");
  }
}

}  // namespace detail

struct Cancellation::State final : detail::TaskCore {
  RoutineHandle timer;
  ~State() override { timer.Stop(); }
};

namespace {

Routine CancelLater(double seconds, std::weak_ptr<Cancellation::State> state) {
  co_await RealSeconds(seconds);
  if (auto held = state.lock()) held->End(Ending::Cancelled);
}

Routine SetAfter(Wait wait, Completion<> done) {
  co_await std::move(wait);
  done.Set();
}

}  // namespace

Cancellation::Cancellation() : state(std::make_shared<State>()) {}

Cancellation Cancellation::Linked(std::optional<double> seconds) const {
  Cancellation linked;
  linked.state->EndWith(state);
  if (seconds && !linked.IsCancelled())
    linked.state->timer = FrameRoutines().Start(CancelLater(*seconds, linked.state));
  return linked;
}

void Cancellation::Cancel() const { state->End(Ending::Cancelled); }
bool Cancellation::IsCancelled() const { return !state->IsOpen(); }
std::shared_ptr<detail::TaskCore> Cancellation::Core() const { return state; }

Task<> Cancellation::Check() const {
  Completion<> check(*this);
  check.Set();
  return check;
}

std::shared_ptr<void> Cancellation::OnCancel(std::function<void()> call) const {
  return std::make_shared<detail::TaskNotice>(state, std::move(call));
}

Task<> After(Wait wait, Cancellation stop) {
  Completion<> done(stop);
  if (done.IsOpen()) FrameRoutines().Start(SetAfter(std::move(wait), done));
  return done;
}

Task<> WaitForAll(std::vector<AnyTask> tasks) {
  for (auto& task : tasks) {
    Completion<> ended;
    detail::TaskNotice notice(task.Core(), [ended] { ended.Set(); });
    co_await ended;
  }
}

Task<size_t> WaitForAny(std::vector<AnyTask> tasks) {
  Completion<size_t> first;
  std::vector<std::unique_ptr<detail::TaskNotice>> notices;
  for (size_t i = 0; i < tasks.size(); ++i)
    notices.push_back(std::make_unique<detail::TaskNotice>(tasks[i].Core(), [first, i] { first.Set(i); }));
  co_return co_await first;
}

}  // namespace platform
