#include "match/CatchUpMode.h"

#include <algorithm>
#include <utility>

#include "platform/Namespaces.h"
#include "platform/time/Clock.h"

namespace match {
namespace {

constexpr double kMinimumSafeEnterThreshold = 1.5;
constexpr int kCalmTicks = 25;  // more in one frame, and the client was behind

}  // namespace

// The server's time comes in steps of a tenth of a second. A device that draws 30 frames a second would never
// have enough calm ones in a row between two of them.
double CatchUpMode::Level() const {
  constexpr double kUsualFrame = 1.0 / 60;
  return exitThresholdSeconds + 2 * std::max(0.0, Clock::DeltaTime() - kUsualFrame);
}

double CatchUpMode::Threshold() const {
  return hasBudget ? Level() : std::max<double>(enterThresholdSeconds, kMinimumSafeEnterThreshold);
}

void CatchUpMode::MarkWork() {
  hadWork = isOn = true;
  stableFrames = 0;
  if (!std::exchange(hasBudget, true)) startedAt = Clock::RealTime();
}

void CatchUpMode::CountTick() {
  if (++ticksThisFrame > kCalmTicks) isOn = true;
}

void CatchUpMode::SetBacklog(double seconds) {
  backlogSeconds = seconds;
  ticks = ticksThisFrame;
  if (hasBudget && seconds > Level()) MarkWork();
}

bool CatchUpMode::EndFrame() {
  bool isBusy = IsStillBusy();
  bool isCalm = std::exchange(ticksThisFrame, 0) <= kCalmTicks;
  if (!isCalm) return false;
  if (isBusy) isOn = true;
  return !isBusy && Leave();
}

bool CatchUpMode::IsStillBusy() {
  bool worked = std::exchange(hadWork, false);
  if (!hasBudget) return false;
  if (worked || backlogSeconds > Level()) {
    stableFrames = 0;
    return true;
  }
  if (Clock::RealTime() - startedAt < minimumHoldSeconds) return true;
  if (++stableFrames < stableFramesBeforeExit) return true;
  return hasBudget = false;
}

bool CatchUpMode::Leave() { return std::exchange(isOn, false); }

}  // namespace match
