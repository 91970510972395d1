#include "platform/time/Task.h"

#include "../objects/Recorder.h"
#include "platform/Log.h"

namespace platform {
namespace {

struct Local {
  std::string name;
  ~Local() { Tell("~" + name); }
};

Task<int> Double(Completion<int> reply) {
  Local local{"double"};
  co_return 2 * co_await reply;
}

Task<std::string> Text(Task<int> number) { co_return "n" + std::to_string(co_await number); }

TEST_F(WorldTest, TheWaiterGoesOnInsideTheCompletionAndOnlyTheFirstCounts) {
  Completion<int> reply;
  auto text = Text(Double(reply));
  EXPECT_TRUE(text.IsOpen());
  EXPECT_TRUE(reply.Set(21));
  EXPECT_EQ(text.Result(), "n42");
  EXPECT_FALSE(reply.Set(5));
  EXPECT_FALSE(reply.Cancel());
  EXPECT_EQ(Text(Double(reply)).Result(), "n42");  // asked again later
}

Task<> Settles(Task<int> task) {
  auto outcome = co_await task.Settled();
  Tell(outcome ? "done" : outcome.IsCancelled() ? "cancelled" : "failed");
}

Task<int> Fails() {
  throw std::runtime_error("as tested");
  co_return 1;
}

TEST_F(WorldTest, CancelledAndFailedAreOutcomesOfTheirOwnThatEndWhoeverWaits) {
  Completion<int> reply;
  Settles(Double(reply));
  reply.Cancel();
  EXPECT_EQ(Told(), "~double cancelled");
  Log::SetConsole(false);
  auto text = Text(Fails());
  Settles(Fails());
  Log::SetConsole(true);
  EXPECT_FALSE(text.IsOpen() || text.IsDone() || text.IsCancelled());
  EXPECT_EQ(Told(), "failed");
}

Task<int> Ask(Cancellation stop) {
  co_await stop.Check();
  Tell("asked");
  co_return co_await Completion<int>(stop);
}

TEST_F(WorldTest, ACancellationReachesAllLinkedToItAndKeepsItsTimeLimit) {
  Cancellation session;
  Cancellation call = session.Linked(0.25), other = session.Linked();
  auto released = other.OnCancel([] { Tell("never"); });
  auto kept = other.OnCancel([] { Tell("heard"); });
  released.reset();
  Settles(Ask(call));
  Step(2);
  EXPECT_EQ(Told(), "asked");
  Step();
  EXPECT_EQ(Told(), "cancelled");
  EXPECT_FALSE(session.IsCancelled());
  session.Cancel();
  EXPECT_EQ(Told(), "heard");
  Settles(Ask(session.Linked()));
  EXPECT_EQ(Told(), "cancelled");  // and nothing was asked
}

Task<> All(std::vector<Task<int>> tasks) {
  co_await WaitForAll(tasks);
  Tell("all");
}
Task<> Any(std::vector<AnyTask> tasks) { Tell(std::to_string(co_await WaitForAny(tasks))); }

TEST_F(WorldTest, GroupsWaitForAllOrForTheFirst) {
  Completion<int> a, b, c;
  All({a, b, c});
  All({});
  EXPECT_EQ(Told(), "all");
  Any({a, After(RealSeconds(0.15))});
  Any({a, b});
  c.Cancel();
  b.Set(1);
  EXPECT_EQ(Told(), "1");
  Step(2);
  EXPECT_EQ(Told(), "1");
  a.Set(1);
  EXPECT_EQ(Told(), "all");
}

struct Service : Component {
  Completion<int> reply;
  Task<int> Call() {
    Local local{"call"};
    co_return co_await reply;
  }
  Task<int> DestroysItself() {
    Local local{"self"};
    co_await NextFrame();
    node.Destroy();
    Tell("runs on");
    co_await reply;
    Tell("never");
    co_return 1;
  }
  Routine Watch(Task<int> task) {
    Local local{"watch"};
    Tell("got " + std::to_string(co_await task));
  }
  Routine WatchAll(Task<int> first, Task<int> second) {
    co_await Watch(first);
    co_await Watch(second);
    Tell(co_await second.Settled() ? "done" : "none");
  }
};

TEST_F(WorldTest, AMemberTaskEndsWithItsObject) {
  Node& node = Scenes::Root().AddChild("Service");
  Service& service = node.Add<Service>();
  node.SetActive(true);
  Completion<int> reply = service.reply;
  Settles(service.Call());
  Settles(service.DestroysItself());
  Step();
  EXPECT_EQ(Told(), "~call cancelled cancelled runs on ~self");
  reply.Set(3);
  EXPECT_EQ(Told(), "");
}

TEST_F(WorldTest, RoutinesWaitForTasks) {
  Node& node = Scenes::Root().AddChild("Service");
  Service& service = node.Add<Service>();
  node.SetActive(true);
  Completion<int> first, second;
  auto handle = service.Run(service.WatchAll(first, second));
  Step(2);
  first.Set(7);
  EXPECT_EQ(Told(), "got 7 ~watch");
  second.Cancel();  // ends the level that waits for it, and the one above goes on
  EXPECT_EQ(Told(), "~watch none");
  EXPECT_FALSE(handle.IsRunning());

  Completion<int> late;
  service.Run(service.Watch(late));
  node.SetActive(false);
  EXPECT_TRUE(late.Set(1));
  EXPECT_EQ(Told(), "~watch");
}

Task<int> Sum(int count) {
  int sum = 0;
  for (int i = 0; i < count; ++i) {
    Completion<int> one;
    one.Set(1);
    sum += co_await one;
  }
  co_return sum;
}

TEST_F(WorldTest, ManyFinishedTasksInARowNeedNoStack) { EXPECT_EQ(Sum(300000).Result(), 300000); }

}  // namespace
}  // namespace platform
