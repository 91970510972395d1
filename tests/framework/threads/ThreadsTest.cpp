#include "framework/threads/Threads.h"

#include <gtest/gtest.h>
#include <pthread.h>

#include <atomic>
#include <future>

#include "platform/Log.h"
#include "platform/MainThread.h"
#include "tests/support/TestHost.h"

using namespace framework;
using namespace std::chrono_literals;

namespace {

TEST(MainThreadQueue, KeepsOrderAcrossFailuresAndRunsNewActionsAFrameLater) {
  MainThread::Reset();
  Log::SetConsole(false);
  std::string log;
  Util::Run_newThread([&log] {
    Util::Run_mainThread([&log] { log += 'a'; });
    Util::Run_mainThread([] { throw std::runtime_error("provoked"); });
    Util::Run_mainThread([&log] {
      log += 'b';
      Util::Run_mainThread([&log] { log += 'd'; });
    });
    Util::Run_mainThread([&log] { log += 'c'; });
  }).join();
  EXPECT_EQ(log, "");
  MainThread::RunPending();
  EXPECT_EQ(log, "abc");
  MainThread::RunPending();
  EXPECT_EQ(log, "abcd");
  Log::SetConsole(true);
}

class MainThreadProcessTest : public TestHost {
 protected:
  Routine Count() {
    while (true) {
      ++steps;
      co_await NextFrame();
    }
  }
  Tracked owner;
  int steps = 0;
};

TEST_F(MainThreadProcessTest, ServesCodeWithoutAnObjectOfItsOwn) {
  std::vector<std::string> heard;
  int listener = Log::AddListener([&](LogType type, std::string_view text) {
    heard.push_back(std::to_string(static_cast<int>(type)) + std::string(text.substr(0, text.find("\\n"))));
  });
  Log::SetConsole(false);
  auto elsewhere = [](auto work) { std::thread(work).join(); };
  elsewhere([] {
    EXPECT_EQ(Util::mainThreadProcess(), nullptr) << "other threads make none";
    Util::Log("too early");
  });
  MainThread::RunPending();
  Util::Log("here");
  elsewhere([] { Util::LogError(std::runtime_error("there")); });
  EXPECT_THAT(heard, testing::ElementsAre("0here"));
  MainThread::RunPending();
  EXPECT_THAT(heard, testing::ElementsAre("0here", "3there"));
  Log::RemoveListener(listener);
  Log::SetConsole(true);

  MainThreadProcess& process = *Util::mainThreadProcess();
  std::string order;
  process.onUpdate.Add(Bind(owner, [&] { order += 'u'; }));
  process.onApplicationQuit.Add(Bind(owner, [&] { order += 'q'; }));
  process.RegisterTask([&] { order += 'a'; });
  RoutineHandle routine = Util::StartRoutine(Count());
  Frame::Run();
  Util::StopRoutine(routine);
  Frame::Run();
  EXPECT_EQ(steps, 2);
  Frame::Quit();
  EXPECT_EQ(order, "auuq");
  EXPECT_EQ(Util::mainThreadProcess(), nullptr);
}

TEST(SingleThreadPool, RunsTasksInOrderOnOneNamedWorker) {
  Log::SetConsole(false);
  std::vector<int> order;
  std::set<std::thread::id> workers;
  char name[16] = {};
  {
    SingleThreadPool pool;
    pool.TaskQueue([&] { pthread_getname_np(pthread_self(), name, sizeof name); });
    for (int i = 0; i < 100; ++i)
      pool.TaskQueue([&, i] {
        workers.insert(std::this_thread::get_id());
        order.push_back(i);
        if (i % 10 == 0) throw std::runtime_error("provoked");
      });
  }  // waits for all of them
  ASSERT_EQ(order.size(), 100u);
  EXPECT_TRUE(std::is_sorted(order.begin(), order.end()));
  EXPECT_EQ(workers.size(), 1u);
  EXPECT_STREQ(name, "QUARN");
  Log::SetConsole(true);
}

TEST(SingleThreadPool, NoTaskIsLeftBehindWhenTheIdleWorkerEnds) {
  // An idle time of nothing makes each task meet a worker that is ending.
  SingleThreadPool pool(0ms);
  std::atomic<int> done = 0;
  for (int i = 0; i < 2000; ++i) {
    std::promise<void> ran;
    pool.TaskQueue([&] {
      ++done;
      ran.set_value();
    });
    ASSERT_EQ(ran.get_future().wait_for(10s), std::future_status::ready);
  }
  pool.Dispose();
  pool.TaskQueue([&] { ++done; });
  pool.Dispose();
  EXPECT_EQ(done, 2001);
}

}  // namespace
