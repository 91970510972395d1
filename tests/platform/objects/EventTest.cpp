#include "platform/objects/Event.h"

#include "Recorder.h"
#include "platform/Log.h"
#include "platform/objects/Global.h"

namespace platform {
namespace {

struct Owner : Tracked {};

TEST_F(WorldTest, SubscribersAreCalledInOrderFromTheListAsItWas) {
  Event<int> event;
  Owner owner;
  auto gone = std::make_unique<Owner>();
  Subscription third;
  event.Add(Bind(owner, [&](int n) {
    Tell("first" + std::to_string(n));
    event.Remove(third);
    event.Add(Bind(owner, [](int) { Tell("new"); }));
    gone.reset();
  }));
  event.Add(Bind(owner, [](int) {
    Tell("failing");
    throw std::runtime_error("subscriber");
  }));
  third = event.Add(Bind(owner, [](int) { Tell("removed"); }));
  event.Add(Bind(*gone, [](int) { Tell("orphan"); }));
  event.Add(Bind(owner, [](int) { Tell("last"); }));

  std::string logged;
  Log::SetConsole(false);
  int listener = Log::AddListener([&](LogType, std::string_view text) { logged = text; });
  event(1);
  Log::RemoveListener(listener);
  Log::SetConsole(true);
  EXPECT_EQ(Told(), "first1 failing last");
  EXPECT_THAT(logged, testing::HasSubstr("EventTest.cpp"));
  EXPECT_THAT(logged, testing::HasSubstr("subscriber"));
}

TEST_F(WorldTest, ASubscriberMayTakeItselfAwayOrEndTheEvent) {
  auto event = std::make_unique<Event<>>();
  Owner owner;
  Subscription self = event->Add(Bind(owner, [&] {
    event->Remove(self);
    event->Remove(self);
    Tell("once");
  }));
  (*event)();
  (*event)();
  EXPECT_FALSE(event->HasSubscribers());
  event->Add(Bind(owner, [&, text = std::string("a text too long for the small buffer")] {
    event.reset();
    Tell(text);
  }));
  (*event)();
  EXPECT_EQ(Told(), "once a text too long for the small buffer");
}

TEST_F(WorldTest, ListeningEndsWithTheComponent) {
  Event<> event;
  Node& node = Scenes::Root().AddChild("Node");
  Recorder& recorder = Record(node, "r", false);
  recorder.Listen(event, [] { Tell("heard"); });
  event();  // also while it sleeps
  EXPECT_EQ(Told(), "heard");
  node.Destroy();
  event();
  EXPECT_EQ(Told(), "");
  EXPECT_FALSE(event.HasSubscribers());
}

struct Counters {
  int value = 5;
};
Global<Counters> counters;

TEST_F(WorldTest, ResettingGlobalsMakesThemNewAndSilencesWhatWasBoundToThem) {
  Event<> event;
  counters->value = 9;
  event.Add(Bind(counters, [] { Tell("late answer"); }));
  event();
  ResetGlobals();
  event();
  EXPECT_EQ(counters->value, 5);
  EXPECT_EQ(Told(), "late answer");
}

}  // namespace
}  // namespace platform
