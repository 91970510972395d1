// Work on other threads, and what they hand back to the main thread.
#pragma once

#include <chrono>
#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <thread>

#include "platform/objects/Node.h"

namespace framework {

// The main thread's queue as an object of the scene, for code that has no component of its own.
class MainThreadProcess : public Component {
 public:
  Event<> onUpdate;  // every frame, after the posted actions
  Event<> onApplicationQuit;

  void RegisterTask(std::function<void()> action);  // any thread; the same as Util::Run_mainThread

  void OnCreate() override;
  void OnDestroy() override;
  void OnLateFrame() override { onUpdate(); }
  void OnQuit() override { onApplicationQuit(); }
};

namespace Util {

// Any thread. Runs in the next frame, in the order of posting; one that fails is logged.
void Run_mainThread(std::function<void()> action);

// A thread by the name of "QUARN". A failing action is logged and ends it. Whoever starts it joins it.
[[nodiscard]] std::thread Run_newThread(std::function<void()> action);

// The one process. The main thread makes it where there is none; other threads get none then, and so does
// everybody while the app ends.
MainThreadProcess* mainThreadProcess();
inline void Init() { mainThreadProcess(); }

// A timed routine for code without a component: it runs on the process, and nowhere
// else than the main thread.
RoutineHandle StartRoutine(Routine routine);
inline void StopRoutine(RoutineHandle routine) { routine.Stop(); }

// An entry in the log, with the stack of whoever calls. From other threads it takes the way over the main
// thread, and is dropped where there is no process yet.
void Log(std::string_view text);
void LogError(const std::exception& error);

}  // namespace Util

// Runs tasks one at a time, in the order in which they were queued, on one worker. The worker ends after a
// while without work; the next task starts a new one.
class SingleThreadPool {
 public:
  explicit SingleThreadPool(std::chrono::milliseconds idle = std::chrono::seconds(10)) : idle(idle) {}
  ~SingleThreadPool() { Dispose(); }
  SingleThreadPool(const SingleThreadPool&) = delete;

  // Any thread; returns at once. A failing task is logged and the next one runs.
  void TaskQueue(std::function<void()> action);

  // Returns when every queued task has run and the worker is gone. Not from a task of its own.
  void Dispose();

 private:
  void Work();

  const std::chrono::milliseconds idle;
  std::mutex lockObject;
  std::condition_variable wake;
  std::deque<std::function<void()>> actions;
  std::thread thread;
  bool threadIsAlive = false;
  bool ending = false;
};

}  // namespace framework
