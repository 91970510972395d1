#include "Recorder.h"
#include "platform/Log.h"
#include "platform/objects/Views.h"

namespace platform {
namespace {

// The whole life of a small scene, as one reads it.
TEST_F(WorldTest, CallbacksOfASceneFromItsBuildingToItsEnd) {
  Node* panel = nullptr;
  Scenes::Register("Menu", [&](Node& root) {
    Node& top = root.AddChild("Top");
    Record(top, "top");
    Record(top.AddChild("Left"), "left");
    panel = &top.AddChild("Panel");
    panel->SetActive(false);
    Record(*panel, "panel");
    Record(top.AddChild("Right"), "right");
    Tell("built");
    top.SetActive(true);  // wakes with the scene all the same
  });
  Scenes::Register("Match", [&](Node& root) { Record(root.AddChild("Table"), "table"); });
  Scenes::Load("Match");
  Scenes::Load("Menu");  // the last wins
  Step();
  EXPECT_EQ(Told(), "built top.create left.create right.create top.enable left.enable right.enable");

  Step();
  EXPECT_EQ(
      Told(),
      "top.start left.start right.start top.frame left.frame right.frame top.late left.late right.late");

  panel->SetActive(true);
  EXPECT_EQ(Told(), "panel.create panel.enable");
  panel->Parent()->FindChild("Right")->SetSiblingIndex(0);
  Step();  // in the order of creation, wherever they stand now
  EXPECT_EQ(
      Told(),
      "panel.start top.frame left.frame right.frame panel.frame top.late left.late right.late panel.late");

  Ref<Node> held = panel;
  Node& top = *panel->Parent();
  top.SetActive(false);
  EXPECT_EQ(Told(), "top.disable left.disable right.disable panel.disable");
  Step();
  EXPECT_EQ(Told(), "");
  top.SetActive(true);
  EXPECT_EQ(Told(), "top.enable left.enable right.enable panel.enable");

  top.FindChild("Left")->Destroy();
  EXPECT_EQ(Told(), "left.disable left.destroy");

  Scenes::Load("Match");
  Step();
  EXPECT_EQ(Told(),
            "top.frame right.frame panel.frame top.late right.late panel.late "
            "top.disable right.disable panel.disable top.destroy right.destroy panel.destroy "
            "table.create table.enable");
  EXPECT_EQ(held, nullptr);
  Frame::Pause(true);
  Frame::Quit();
  EXPECT_EQ(Told(), "table.pause table.quit table.disable table.destroy");
}

TEST_F(WorldTest, ARefReadsAsNoneAsSoonAsTheDestroyingCallReturns) {
  Node& top = Scenes::Root().AddChild("Top");
  Ref<Node> child = top.AddChild("Child");
  Ref<Recorder> recorder = Record(*child, "r", false);
  top.SetActive(true);
  recorder->act = [&](const std::string& what) {
    if (what == "destroy") Tell(recorder && child ? "still there" : "gone early");
  };
  top.Destroy();
  EXPECT_EQ(child, nullptr);
  EXPECT_EQ(recorder, nullptr);
  EXPECT_EQ(Told(), "r.create r.enable r.disable r.destroy still there");

  // What takes over the freed place is not mistaken for it.
  Step();
  Scenes::Root().AddChild("New").AddChild("New");
  EXPECT_EQ(child, nullptr);
}

TEST_F(WorldTest, AnObjectMayDestroyItselfOrOthersInAnyCallback) {
  for (std::string callback : {"create", "enable", "start", "frame", "late", "disable"}) {
    SCOPED_TRACE(callback);
    Node& top = Scenes::Root().AddChild("Top");
    Node& first = top.AddChild("First");
    Node& second = top.AddChild("Second");
    Recorder& killer = Record(first, "first");
    Record(second, "second");
    killer.act = [&, once = true](const std::string& what) mutable {
      if (what != callback || !std::exchange(once, false)) return;
      first.Destroy();
      second.Destroy();
      Tell("after");
    };
    top.SetActive(true);
    Step();
    if (callback == "disable") top.SetActive(false);
    Step();
    EXPECT_EQ(top.ChildCount(), 0u);
    std::string all = Told();
    EXPECT_TRUE(all.ends_with("after") || all.ends_with("top.destroy")) << all;
    // Every one that was created ends once, whatever happens around it.
    for (std::string id : {"first", "second"}) {
      auto count = [&](std::string what) {
        size_t found = 0;
        for (size_t at = 0; (at = all.find(id + what, at)) != std::string::npos; ++at) ++found;
        return found;
      };
      EXPECT_EQ(count(".create"), count(".destroy")) << all;
      EXPECT_EQ(count(".enable"), count(".disable")) << all;
    }
    top.Destroy();
    Step();
  }
}

TEST_F(WorldTest, SwitchingWithinSwitchingKeepsEnableAndDisableInPairs) {
  Node& top = Scenes::Root().AddChild("Top");
  Node& child = top.AddChild("Child");
  Recorder& outer = Record(top, "top", false);
  Record(child, "child", false);
  outer.act = [&](const std::string& what) {
    if (what == "enable") child.SetActive(false);  // before its own turn comes
    if (what == "disable") top.SetActive(true);    // shown again while being hidden
  };
  top.SetActive(true);
  EXPECT_EQ(Told(), "top.create child.create top.enable");
  child.SetActive(true);
  EXPECT_EQ(Told(), "child.enable");
  top.SetActive(false);
  EXPECT_EQ(Told(), "top.disable top.enable child.disable");
  EXPECT_TRUE(top.IsVisible());
}

TEST_F(WorldTest, NothingIsCreatedBeforeItsNodeWakes) {
  Node& panel = Scenes::Root().AddChild("Panel");
  Recorder& recorder = Record(panel, "panel", false);
  Record(panel.AddChild("Row"), "row", false);
  EXPECT_EQ(recorder.Run(Routine()).IsRunning(), false);
  panel.Remove(recorder);
  panel.Destroy();
  Step();
  EXPECT_EQ(Told(), "");

  // On an object already awake the fields are set before the first callback.
  Node& awake = Scenes::Root().AddChild("Awake");
  awake.SetActive(true);
  Record(awake, "late", false);
  EXPECT_EQ(Told(), "late.create late.enable");
}

TEST_F(WorldTest, AFailingCallbackStopsNobodyElse) {
  Log::SetConsole(false);
  Node& top = Scenes::Root().AddChild("Top");
  Record(top, "bad").act = [](const std::string& what) {
    if (what != "late") throw std::runtime_error("bad");
  };
  Record(top, "good");
  Scenes::Register("Broken", [](Node& root) {
    Record(root.AddChild("Half"), "half", false);
    throw 7;
  });
  top.SetActive(true);
  Step();
  Scenes::Load("Broken");
  Step();
  Log::SetConsole(true);
  EXPECT_EQ(Told(),
            "bad.create good.create bad.enable good.enable bad.start good.start bad.frame good.frame "
            "bad.late good.late bad.frame good.frame bad.late good.late "
            "bad.disable good.disable bad.destroy good.destroy half.create half.enable");
  EXPECT_EQ(Scenes::Active(), "Broken");
}

TEST_F(WorldTest, KeptObjectsSurviveASceneChangeAndTheRestIsGoneBeforeTheNewOneIsBuilt) {
  Ref<Node> old;
  Scenes::Register("A", [&](Node& root) {
    old = root.AddChild("Old");
    Record(*old, "old", false).act = [](const std::string& what) {
      if (what == "disable") EXPECT_TRUE(Scenes::IsUnloading());
    };
    Record(root.AddChild("Keeper"), "keeper", false).act = [](const std::string&) {};
  });
  Scenes::Register("B", [&](Node&) {
    Tell(old ? "old is there" : "old is gone");
    EXPECT_FALSE(Scenes::IsUnloading());
  });
  Scenes::Load("A");
  Step();
  Scenes::Root().FindChild("Keeper")->KeepAcrossScenes();
  Scenes::Load("B");
  Step();
  EXPECT_EQ(Told(),
            "old.create keeper.create old.enable keeper.enable old.start keeper.start old.disable "
            "old.destroy old is gone");
  EXPECT_NE(Scenes::Find<Recorder>(), nullptr);
}

TEST_F(WorldTest, NothingThatLivesGetsUnderWhatIsBeingDestroyed) {
  Node &dying = Scenes::Root().AddChild("Dying"), &living = Scenes::Root().AddChild("Living");
  Record(living, "living", false);
  Record(dying, "dying", false).act = [&](const std::string& what) {
    if (what == "destroy") living.SetParent(dying.AddChild("Late"));
  };
  living.SetActive(true);
  dying.SetActive(true);
  dying.Destroy();
  Told();
  Step();
  Frame::Focus(true);
  EXPECT_EQ(Told(), "living.start");
  EXPECT_EQ(living.Parent(), &Scenes::Root());
}

TEST_F(WorldTest, WhatALastCallbackBuildsGoesWithTheOldScene) {
  Scenes::Register("A", [](Node& root) {
    Record(root, "old", false).act = [](const std::string& what) {
      if (what != "destroy") return;
      Node& late = Scenes::Root().AddChild("Late");
      Record(late, "late", false);
      late.SetActive(true);
    };
  });
  Scenes::Register("B", [](Node& root) { Record(root, "new", false); });
  Scenes::Load("A");
  Step();
  Scenes::Load("B");
  Told();
  Step(2);
  EXPECT_EQ(Told(),
            "old.start old.disable old.destroy late.create late.enable late.disable late.destroy new.create "
            "new.enable new.start");
}

TEST_F(WorldTest, APackagedViewIsBuiltByItsPathAndAMissingOneIsNone) {
  Views::Register("Chat/Panel", [](Node& parent) -> Node& { return parent.AddChild("Panel"); });
  Node* panel = Views::Make("Chat/Panel", Scenes::Root());
  ASSERT_NE(panel, nullptr);
  EXPECT_FALSE(panel->IsActive());
  EXPECT_EQ(Views::Make("Chat/Nothing", Scenes::Root()), nullptr);
}

TEST_F(WorldTest, MovingUnderAHiddenParentHidesAndKeepsThePlaceOnScreen) {
  Node& from = Scenes::Root().AddChild("From");
  from.SetAnchor({0, 0}).SetPosition({200, 300}).SetScale(2).SetTurn(30);
  Node& to = Scenes::Root().AddChild("To");
  to.SetAnchor({1, 1}).SetPosition({-50, -70}).SetTurn(-45);
  Node& moved = from.AddChild("Moved");
  moved.SetPosition({10, 20}).SetTurn(15);
  Record(moved, "moved", false);
  from.SetActive(true);
  Vec2 corner = moved.LocalToWorld({50, 50});
  moved.SetParent(to, true);
  EXPECT_EQ(Told(), "moved.create moved.enable moved.disable");
  Vec2 now = moved.LocalToWorld({50, 50});
  EXPECT_NEAR(now.x, corner.x, 0.01);
  EXPECT_NEAR(now.y, corner.y, 0.01);
  to.SetParent(moved);  // a node never goes under itself
  EXPECT_EQ(to.Parent(), &Scenes::Root());
}

TEST_F(WorldTest, OnResizeComesOnceForEachNewSize) {
  Node& top = Scenes::Root().AddChild("Top");
  top.Stretch();
  Record(top, "top", false);
  top.SetActive(true);
  Step();
  Told();
  Scenes::SetCanvasSize({500, 500});
  Step(3);
  EXPECT_EQ(Told(), "top.resize");
  Scenes::SetCanvasSize({1080, 1920});
}

}  // namespace
}  // namespace platform
