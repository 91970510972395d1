// A number that rolls to its new value, and counts up while what was won flies in.
#pragma once

#include <functional>

#include "platform/objects/Node.h"

namespace ui_kit {

// A rise waits a moment and rolls; the first value, and any that is lower, stands there at once. It writes to
// the label on its own node unless it is told how to show a number.
class RollingNumber : public Component {
 public:
  std::function<void(int)> show;
  bool rolls = true;  // off: rises are there at once too
  float wait = 0.8f, seconds = 0.5f;

  void Set(int value);
  int Shown() const { return shown; }  // -1: nothing yet

  // After a match: the number begins without the reward that `final` already holds, and follows the tokens.
  // What comes or goes meanwhile moves its end.
  void PrepareReward(int final, int reward);
  void SetRewardProgress(float progress);  // 1 ends it
  bool IsRewardAnimating() const { return isRewarding; }

  void OnDisable() override;

 private:
  void Show(int value);
  int Between(float part) const;
  int shown = -1, from = 0, target = 0;
  bool isRewarding = false;
  uint64_t roll = 0;
};

// 12,500 in the manner of the counters; from a million on "2.5M".
std::string CounterText(int number);

}  // namespace ui_kit
