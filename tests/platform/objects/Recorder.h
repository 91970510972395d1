// Components that write down what happens to them, and a world of its own for each test.
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <functional>
#include <string>

#include "platform/MainThread.h"
#include "platform/objects/Frame.h"
#include "platform/time/Clock.h"

namespace platform {

inline std::string told;
inline void Tell(const std::string& what) { told += (told.empty() ? "" : " ") + what; }
// What was written down since the last call.
inline std::string Told() { return std::exchange(told, {}); }

class WorldTest : public testing::Test {
 protected:
  WorldTest() { Clean(); }
  ~WorldTest() override { Clean(); }

  static void Step(int frames = 1, double length = 0.1) {
    for (int i = 0; i < frames; ++i) Frame::Run(length);
  }

 private:
  static void Clean() {
    Frame::Reset();
    MainThread::Reset();
    Clock::Reset(DateTime::Of(2026, 1, 1));
    Told();
  }
};

struct Recorder : Component {
  std::string id;
  bool tellsFrames = true;
  std::function<void(const std::string& callback)> act;  // does something in the middle of a callback

  void OnCreate() override { Note("create"); }
  void OnEnable() override { Note("enable"); }
  void OnStart() override { Note("start"); }
  void OnFrame() override {
    if (tellsFrames) Note("frame");
  }
  void OnLateFrame() override {
    if (tellsFrames) Note("late");
  }
  void OnDisable() override { Note("disable"); }
  void OnDestroy() override { Note("destroy"); }
  void OnPause(bool paused) override { Note(paused ? "pause" : "resume"); }
  void OnQuit() override { Note("quit"); }
  void OnResize() override { Note("resize"); }

 private:
  void Note(const std::string& what) {
    Tell(id + "." + what);
    if (act) act(what);
  }
};

inline Recorder& Record(Node& node, std::string id, bool frames = true) {
  return node.Add<Recorder>([&](Recorder& recorder) {
    recorder.id = std::move(id);
    recorder.tellsFrames = frames;
  });
}

}  // namespace platform
