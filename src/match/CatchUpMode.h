// Whether the match is catching up with its server: from the first frame that is far behind to the last that
// was not quite level.
#pragma once

namespace match {

class CatchUpMode {
 public:
  float enterThresholdSeconds = 1.5f;  // at least that
  float exitThresholdSeconds = 0.08f;
  int stableFramesBeforeExit = 3;
  float minimumHoldSeconds = 0.75f;  // of real time, before a calm frame counts

  bool IsOn() const { return isOn; }
  double BacklogSeconds() const { return backlogSeconds; }
  int ProcessedTicks() const { return ticks; }  // in the last frame

  // --- In every frame, in this order
  // A backlog above this counts as behind.
  double Threshold() const;
  void MarkWork();  // the frame began behind
  void CountTick();
  void SetBacklog(double seconds);              // what the frame leaves
  bool HasBudget() const { return hasBudget; }  // it works off a backlog, in small steps
  bool EndFrame();                              // true when the match has just come level

  void Enter() { isOn = true; }
  bool Leave();  // true when it was on

 private:
  double Level() const;
  bool IsStillBusy();

  bool isOn = false;
  bool hasBudget = false;
  bool hadWork = false;
  int stableFrames = 0;
  double startedAt = 0;  // real time
  double backlogSeconds = 0;
  int ticks = 0, ticksThisFrame = 0;
};

}  // namespace match
