#include "framework/threads/Threads.h"

#include <fmt/format.h>
#include <pthread.h>

#include "platform/Log.h"
#include "platform/MainThread.h"
#include "platform/objects/Frame.h"

namespace framework {
namespace {

std::atomic<MainThreadProcess*> process;

void WriteOnMainThread(void (*write)(std::string_view), std::string text) {
  bool isReady = Util::mainThreadProcess();
  if (MainThread::IsCurrent())
    write(text);
  else if (isReady)
    MainThread::Post([write, text = std::move(text)] { write(text); });
}

void RunGuarded(const std::function<void()>& action) {
  try {
    if (action) action();
  } catch (const std::exception& error) {
    Log::Exception(fmt::format("[Threads] A task failed: {}", error.what()));
  } catch (...) {
    Log::Exception("[Threads] A task failed.");
  }
}

}  // namespace

void MainThreadProcess::RegisterTask(std::function<void()> action) { MainThread::Post(std::move(action)); }
void MainThreadProcess::OnCreate() { process = this; }
void MainThreadProcess::OnDestroy() { process = nullptr; }

MainThreadProcess* Util::mainThreadProcess() {
  if (!process && MainThread::IsCurrent() && !Frame::IsQuitting()) {
    Node& node = Scenes::Kept().AddChild("QUARN_PROCESS");
    node.Add<MainThreadProcess>();
    node.SetActive(true);
  }
  return process;
}

RoutineHandle Util::StartRoutine(Routine routine) {
  MainThreadProcess* host = mainThreadProcess();
  return host ? host->Run(std::move(routine)) : RoutineHandle();
}

void Util::Log(std::string_view text) {
  WriteOnMainThread(Log::Info, fmt::format("{}\n{}", text, Log::StackTrace()));
}

void Util::LogError(const std::exception& error) {
  WriteOnMainThread(Log::Exception, fmt::format("{}\n{}", error.what(), Log::StackTrace()));
}

void Util::Run_mainThread(std::function<void()> action) { MainThread::Post(std::move(action)); }

std::thread Util::Run_newThread(std::function<void()> action) {
  mainThreadProcess();
  return std::thread([action = std::move(action)] {
    pthread_setname_np(pthread_self(), "QUARN");
    RunGuarded(action);
  });
}

void SingleThreadPool::TaskQueue(std::function<void()> action) {
  std::lock_guard guard(lockObject);
  actions.push_back(std::move(action));
  if (threadIsAlive) {
    wake.notify_one();
    return;
  }
  if (thread.joinable()) thread.join();  // the last worker, which has done all but return
  threadIsAlive = true;
  thread = Util::Run_newThread([this] { Work(); });
}

void SingleThreadPool::Work() {
  std::unique_lock lock(lockObject);
  while (true) {
    wake.wait_for(lock, idle, [this] { return ending || !actions.empty(); });
    if (actions.empty()) {
      // One step with the decision to end: a task that comes now finds no worker and starts the next.
      threadIsAlive = false;
      return;
    }
    auto action = std::move(actions.front());
    actions.pop_front();
    lock.unlock();
    RunGuarded(action);
    action = nullptr;
    lock.lock();
  }
}

void SingleThreadPool::Dispose() {
  std::thread worker;
  {
    std::lock_guard guard(lockObject);
    ending = true;
    worker = std::move(thread);
    wake.notify_one();
  }
  if (worker.joinable()) worker.join();
  std::lock_guard guard(lockObject);
  ending = false;
}

}  // namespace framework
