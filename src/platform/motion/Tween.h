// Motion of nodes.
//
//   Tween(panel).Move({0, 0}, 0.35f).Ease(Ease::OutQuint).Then([this] { ShowRewards(); });
//   Tween(toast).Delay(3).Then([this] { HideToast(); });      // a delayed call
#pragma once

#include <concepts>
#include <functional>
#include <memory>

#include "platform/motion/Ease.h"
#include "platform/objects/Node.h"

namespace platform {

namespace detail {
struct RunningTween;

// A Callback, a bound lambda, or any lambda: a tween ends with its node, so what it calls does too.
template <class... Args, class F>
std::function<void(Args...)> CallOf(F&& call) {
  if constexpr (std::invocable<std::decay_t<F>&, Args...>)
    return std::forward<F>(call);
  else
    return Callback<Args...>(std::forward<F>(call));
}
}  // namespace detail

// One property of one node on its way to a value, which it starts from wherever it is when its delay is over.
// It runs on although the node is hidden and ends silently when the node is destroyed. A new tween does not
// end older ones; of two on one property the younger is seen.
class Tween {
 public:
  explicit Tween(Node& node);
  Tween(const Tween&) = delete;

  // --- What changes. One of these a tween; with none it is a delayed call.
  Tween& Move(Vec2 to, float seconds);  // the position within the parent
  Tween& MoveX(float to, float seconds);
  Tween& MoveY(float to, float seconds);
  Tween& MoveWorld(Vec2 to, float seconds);
  Tween& MoveWorld(const Pose& to, float seconds);  // turns and grows on the way
  Tween& Along(const BezierPath& worldPath, float seconds);
  Tween& Scale(Vec2 to, float seconds);
  Tween& Scale(float to, float seconds) { return Scale(Vec2{to, to}, seconds); }
  Tween& Turn(float toDegrees, float seconds);
  Tween& TurnY(float toDegrees, float seconds);  // about the vertical axis
  Tween& Fade(float toAlpha, float seconds);     // of the node's FadeGroup, added when missing
  Tween& Tint(Color to, float seconds);          // of the node's first graphic
  Tween& Resize(Vec2 to, float seconds);
  Tween& Shake(float distance, float seconds);  // dies down, and ends where it began, also when cancelled
  // Calls `step` with the number each frame, at the end with exactly the last.
  template <class F>
  Tween& Number(float from, float to, float seconds, F&& step) {
    return SetNumber(from, to, seconds, detail::CallOf<float>(std::forward<F>(step)));
  }

  // --- How
  Tween& Ease(platform::Ease ease, float overshoot = 1);
  Tween& Delay(float seconds);
  Tween& Loop(int times = kEndless);          // begins again
  Tween& ThereAndBack(int times = kEndless);  // one time is both ways
  Tween& Unscaled();                          // goes on whatever the time scale

  // --- What follows. None of these run once the tween is cancelled.
  template <class F>
  Tween& OnStart(F&& call) {
    return SetOnStart(detail::CallOf<>(std::forward<F>(call)));
  }
  template <class F>
  Tween& Then(F&& call) {
    return AddThen(detail::CallOf<>(std::forward<F>(call)));
  }

  uint64_t Id() const;
  static constexpr int kEndless = 0;

 private:
  Tween& SetNumber(float from, float to, float seconds, std::function<void(float)> step);
  Tween& SetOnStart(std::function<void()> call);
  Tween& AddThen(std::function<void()> call);
  std::shared_ptr<detail::RunningTween> tween;
};

// Ends every tween and delayed call on this node where it stands. No completion runs.
void CancelTweens(const Node& node);
void CancelTween(uint64_t id);
bool IsTweening(const Node& node);
bool IsTweening(uint64_t id);
size_t TweenCount();

}  // namespace platform
