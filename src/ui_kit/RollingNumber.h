// A counter that counts up to its new value.
#pragma once

#include <functional>

#include "platform/objects/Node.h"

namespace ui_kit {

// Counts up to a higher value after `wait` seconds; the first value and any lower one are shown at once.
// Writes to the label on its node, unless `show` is set.
class RollingNumber : public Component {
 public:
  std::function<void(int)> show;
  bool rolls = true;  // false: higher values are shown at once too
  float wait = 0.8f, seconds = 0.5f;

  void Set(int value);
  int Shown() const { return shown; }  // -1: nothing yet

  // After a match: shows `final` without the reward at first, then follows the progress of the flying tokens.
  // A change of the balance meanwhile changes the final number.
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

// "12,500"; from a million on "2.5M".
std::string CounterText(int number);

}  // namespace ui_kit
