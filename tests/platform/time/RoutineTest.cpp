#include "platform/time/Routine.h"

#include "../objects/Recorder.h"
#include "platform/Log.h"
#include "platform/MainThread.h"

namespace platform {
namespace {

// Says when it goes: a routine's locals are destroyed where it ends.
struct Local {
  std::string name;
  ~Local() { Tell("~" + name); }
};

Routine Child() {
  Tell("child");
  co_await NextFrame();
  Tell("child2");
}

Routine Parent() {
  Local local{"parent"};
  Tell("parent");
  co_await Child();
  Tell("parent2");
  co_await EndOfFrame();
  Tell("parent3");
}

TEST_F(WorldTest, StepsFallWhereTheFrameSaysAndTheParentGoesOnWithTheChildsEnd) {
  Recorder& host = Record(Scenes::Root().AddChild("Host"), "host");
  host.node.SetActive(true);
  Told();
  Scenes::Root().AddChild("Other");
  host.act = [&](const std::string& what) {
    if (what == "start") host.Run(Parent());
  };
  Step();  // started before this frame's routines, so the next frame is the first to go on in
  EXPECT_EQ(Told(), "host.start parent child host.frame host.late");
  Step();
  EXPECT_EQ(Told(), "host.frame child2 parent2 host.late parent3 ~parent");
}

Routine Timed(Wait wait, std::string name) {
  co_await wait;
  Tell(name);
}

TEST_F(WorldTest, WhatCameInThePauseIsHeardBeforeAnybodyGivesUpWaiting) {
  FrameRoutines().Start(Timed(RealSeconds(10), "gives up"));
  Step();
  MainThread::Post([] { Tell("answer"); });
  Frame::Run(20);
  EXPECT_EQ(Told(), "answer gives up");
}

TEST_F(WorldTest, EveryKindOfWaitKeepsItsOwnClock) {
  bool open = false;
  Clock::SetTimeScale(0.5f);
  auto& run = FrameRoutines();
  run.Start(Timed(Seconds(0.2), "scaled"));
  run.Start(Timed(RealSeconds(0.2), "real"));
  run.Start(Timed(Until([&] { return open; }), "until"));
  run.Start(Timed(Seconds(0), "none"));
  Step();
  EXPECT_EQ(Told(), "none");
  Step();
  EXPECT_EQ(Told(), "real");
  open = true;
  Step();
  EXPECT_EQ(Told(), "until");
  Step();
  EXPECT_EQ(Told(), "scaled");
  EXPECT_EQ(run.Count(), 0u);
}

Routine Failing() {
  co_await NextFrame();
  throw std::runtime_error("as tested");
}

Routine AfterFailure() {
  co_await Failing();
  Tell("goes on");
  co_await Until([]() -> bool { throw 1; });
  Tell("never");
}

TEST_F(WorldTest, AnExceptionEndsItsLevelAndTheWaitingRoutineGoesOn) {
  Log::SetConsole(false);
  auto handle = FrameRoutines().Start(AfterFailure());
  Step(3);
  Log::SetConsole(true);
  EXPECT_EQ(Told(), "goes on");
  EXPECT_FALSE(handle.IsRunning());
}

struct Lobby : Component {
  RoutineHandle own;
  Routine Refresh() {
    Local local{"refresh"};
    while (true) {
      Tell("tick");
      co_await NextFrame();
    }
  }
  Routine StopsItself() {
    Local local{"self"};
    co_await NextFrame();
    own.Stop();
    Tell(own.IsRunning() ? "running" : "stopped");
    co_await NextFrame();
    Tell("never");
  }
  Routine DestroysItself() {
    Local local{"last"};
    co_await NextFrame();
    node.Destroy();
    Tell("runs on");
    co_await NextFrame();
    Tell("never");
  }
};

TEST_F(WorldTest, ARoutineEndsWithItsHostItsObjectOrByStop) {
  auto make = []() -> Lobby& {
    Node& node = Scenes::Root().AddChild("Lobby");
    Lobby& lobby = node.Add<Lobby>();
    node.SetActive(true);
    return lobby;
  };
  Lobby& host = make();
  Lobby& member = make();
  host.Run(member.Refresh());
  EXPECT_EQ(Told(), "tick");
  member.node.Destroy();  // the object whose member it is
  EXPECT_EQ(Told(), "~refresh");

  auto hidden = host.Run(host.Refresh());
  host.node.SetActive(false);
  host.node.SetActive(true);
  EXPECT_EQ(Told(), "tick ~refresh");
  EXPECT_FALSE(hidden.IsRunning());

  host.own = host.Run(host.StopsItself());
  Step(3);
  EXPECT_EQ(Told(), "stopped ~self");
  host.Run(host.DestroysItself());
  Step(3);
  EXPECT_EQ(Told(), "runs on ~last");
  EXPECT_EQ(FrameRoutines().Count(), 0u);
}

Routine Starter(RoutineRunner* runner) {
  co_await NextFrame();
  runner->Start(Timed(NextFrame(), "inner"));
  Tell("outer");
}

// A game session steps its routines on a clock of its own.
TEST_F(WorldTest, ARunnerOfItsOwnTakesOneStepATickInTheOrderOfStart) {
  double time = 0;
  RoutineRunner session([&] { return RoutineRunner::Times{time, time}; });
  session.Start(Starter(&session));
  session.Start(Timed(Seconds(0.04), "second"));
  for (int tick = 1; tick <= 3; ++tick) {
    time += 0.02;
    session.Step();
    Tell("|");
  }
  EXPECT_EQ(Told(), "outer | second inner | |");
  bool on = true;
  auto handle = session.Start(Timed(Seconds(0), "never"), nullptr, [&] { return on; });
  on = false;
  session.Step();
  EXPECT_FALSE(handle.IsRunning());
  EXPECT_EQ(Told(), "");
}

}  // namespace
}  // namespace platform
