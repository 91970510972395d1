#include "platform/motion/Tween.h"

#include "platform/Log.h"
#include "platform/draw/Graphic.h"
#include "platform/motion/Animator.h"
#include "platform/objects/Census.h"
#include "platform/objects/Frame.h"
#include "platform/time/Clock.h"

namespace platform {

namespace detail {

enum class TweenKind {
  None,
  Move,
  MoveX,
  MoveY,
  MoveWorld,
  Pose,
  Along,
  Scale,
  Turn,
  TurnY,
  Fade,
  Tint,
  Resize,
  Shake,
  Number
};

struct RunningTween {
  uint64_t id = 0;
  Ref<Node> node;
  TweenKind kind = TweenKind::None;
  Ease ease = Ease::Linear;
  float overshoot = 1;
  float seconds = 0;
  double begins = 0;  // on its clock, its delay included
  bool unscaled = false;
  bool thereAndBack = false;
  int rounds = 1;  // 0: endless
  bool started = false;
  bool ended = false;

  Vec2 from, to;
  Pose fromPose, toPose;
  Color fromColor, toColor;
  BezierPath path;
  Ref<FadeGroup> group;
  Ref<Graphic> graphic;
  std::function<void(float)> step;
  std::function<void()> onStart, then;

  double Now() const { return unscaled ? Clock::UnscaledTime() : Clock::Time(); }
  void Start();
  void Show(float progress);
  void Advance();
  void Cancel();
};

namespace {

// In the order in which they were started.
std::vector<std::shared_ptr<RunningTween>>& Tweens() {
  static auto& tweens = *new std::vector<std::shared_ptr<RunningTween>>;
  return tweens;
}
uint64_t lastId = 0;

template <class Call, class... Args>
void Guarded(const Call& call, Args... args) {
  if (!call) return;
  try {
    call(args...);
  } catch (const std::exception& error) {
    Log::Exception(std::string("A tween's callback failed: ") + error.what());
  } catch (...) {
    Log::Exception("A tween's callback failed.");
  }
}

}  // namespace

void RunningTween::Start() {
  started = true;
  node->TellIfLeftAsleep();
  switch (kind) {
    case TweenKind::None:
    case TweenKind::Along:
    case TweenKind::Number: break;
    case TweenKind::Move:
    case TweenKind::MoveX:
    case TweenKind::MoveY: from = node->Position(); break;
    case TweenKind::Shake:
      // A new one takes the place of the old, so that both know the same rest.
      for (auto& other : Tweens())
        if (other.get() != this && other->kind == kind && other->started && other->node.Get() == node.Get())
          other->Cancel();
      from = node->Position();
      break;
    case TweenKind::MoveWorld: from = node->WorldPosition(); break;
    case TweenKind::Pose: fromPose = node->WorldPose(); break;
    case TweenKind::Scale: from = node->Scale(); break;
    case TweenKind::Turn: from.x = node->Turn(); break;
    case TweenKind::TurnY: from.x = node->TurnY(); break;
    case TweenKind::Resize: from = node->RectSize(); break;
    case TweenKind::Fade:
      group = node->GetOrAdd<FadeGroup>();
      from.x = group->Alpha();
      break;
    case TweenKind::Tint:
      graphic = node->Get<Graphic>();
      if (graphic) fromColor = graphic->color;
      break;
  }
}

void RunningTween::Show(float progress) {
  float t = Eased(ease, progress, overshoot);
  float clamped = std::clamp(t, 0.f, 1.f);
  switch (kind) {
    case TweenKind::None: break;
    case TweenKind::Move: node->SetPosition(Lerp(from, to, t)); break;
    case TweenKind::MoveX: node->SetPosition({Lerp(from.x, to.x, t), node->Position().y}); break;
    case TweenKind::MoveY: node->SetPosition({node->Position().x, Lerp(from.y, to.y, t)}); break;
    case TweenKind::MoveWorld: node->SetWorldPosition(Lerp(from, to, t)); break;
    case TweenKind::Pose: node->SetWorldPose(Lerp(fromPose, toPose, t)); break;
    case TweenKind::Along: node->SetWorldPosition(path.At(t)); break;
    case TweenKind::Scale: node->SetScale(Lerp(from, to, t)); break;
    case TweenKind::Turn: node->SetTurn(Lerp(from.x, to.x, t)); break;
    case TweenKind::TurnY: node->SetTurnY(Lerp(from.x, to.x, t)); break;
    case TweenKind::Resize: node->SetRectSize(Lerp(from, to, t)); break;
    case TweenKind::Fade:
      if (group) group->SetAlpha(Lerp(from.x, to.x, clamped));
      break;
    case TweenKind::Tint:
      if (graphic) graphic->SetColor(Lerp(fromColor, toColor, clamped));
      break;
    case TweenKind::Shake: {
      float rest = 1 - progress, angle = progress * seconds * 60;
      node->SetPosition(from + Vec2{std::sin(angle * 1.1f), std::cos(angle * 0.83f)} * (to.x * rest * rest));
      break;
    }
    case TweenKind::Number: Guarded(step, Lerp(from.x, to.x, t)); break;
  }
}

void RunningTween::Advance() {
  if (!node) {
    ended = true;
    return;
  }
  double elapsed = Now() - begins;
  if (elapsed < 0) return;
  if (!started) {
    Start();
    Guarded(onStart);
    if (ended || !node) return;
  }
  double ways = seconds > 0 ? elapsed / seconds : 1e9;
  int lastWay = rounds * (thereAndBack ? 2 : 1);
  bool done = rounds != Tween::kEndless && ways >= lastWay;
  // Endless without a length would never stand still.
  if (seconds <= 0 && rounds == Tween::kEndless) done = true;
  if (done) {
    Show(thereAndBack ? 0 : 1);
    if (ended || !node) return;  // by its own last step
    ended = true;
    Guarded(then);
    return;
  }
  double way = std::floor(ways);
  auto progress = static_cast<float>(ways - way);
  bool back = thereAndBack && std::fmod(way, 2) >= 1;
  Show(back ? 1 - progress : progress);
}

void RunningTween::Cancel() {
  if (ended) return;
  ended = true;
  if (kind == TweenKind::Shake && started && node) node->SetPosition(from);
}

namespace {

// Without those that only wait to call somebody: for many an answer that means minutes.
size_t CountMotions() {
  return static_cast<size_t>(std::ranges::count_if(
      Tweens(), [](auto& tween) { return tween->node && tween->kind != TweenKind::None; }));
}

void StepTweens() {
  auto& tweens = Tweens();
  // Those started by a callback have their first step in the next frame.
  size_t count = tweens.size();
  bool gaps = false;
  for (size_t i = 0; i < count; ++i) {
    // Callbacks may start more and so move the list, never the tween itself.
    RunningTween& tween = *tweens[i];
    if (!tween.ended) tween.Advance();
    gaps |= tween.ended;
  }
  if (gaps) std::erase_if(tweens, [](auto& tween) { return tween->ended; });
}

[[maybe_unused]] const bool kInstalled = (Frame::Install(Frame::Phase::Motion,
                                                         [] {
                                                           StepTweens();
                                                           StepAnimators();
                                                         }),
                                          Census::Count("tweens", CountMotions), true);

}  // namespace
}  // namespace detail

using detail::TweenKind;

Tween::Tween(Node& node) : tween(std::make_shared<detail::RunningTween>()) {
  tween->id = ++detail::lastId;
  tween->node = node;
  tween->begins = Clock::Time();
  detail::Tweens().push_back(tween);
}

namespace {
void Aim(detail::RunningTween& tween, TweenKind kind, Vec2 to, float seconds) {
  tween.kind = kind;
  tween.to = to;
  tween.seconds = seconds;
}
}  // namespace

Tween& Tween::Move(Vec2 to, float seconds) { return Aim(*tween, TweenKind::Move, to, seconds), *this; }
Tween& Tween::MoveX(float to, float seconds) {
  return Aim(*tween, TweenKind::MoveX, {to, 0}, seconds), *this;
}
Tween& Tween::MoveY(float to, float seconds) {
  return Aim(*tween, TweenKind::MoveY, {0, to}, seconds), *this;
}
Tween& Tween::MoveWorld(Vec2 to, float seconds) {
  return Aim(*tween, TweenKind::MoveWorld, to, seconds), *this;
}
Tween& Tween::MoveWorld(const Pose& to, float seconds) {
  tween->toPose = to;
  return Aim(*tween, TweenKind::Pose, {}, seconds), *this;
}
Tween& Tween::Along(const BezierPath& worldPath, float seconds) {
  tween->path = worldPath;
  return Aim(*tween, TweenKind::Along, {}, seconds), *this;
}
Tween& Tween::Scale(Vec2 to, float seconds) { return Aim(*tween, TweenKind::Scale, to, seconds), *this; }
Tween& Tween::Turn(float to, float seconds) { return Aim(*tween, TweenKind::Turn, {to, 0}, seconds), *this; }
Tween& Tween::TurnY(float to, float seconds) {
  return Aim(*tween, TweenKind::TurnY, {to, 0}, seconds), *this;
}
Tween& Tween::Fade(float to, float seconds) { return Aim(*tween, TweenKind::Fade, {to, 0}, seconds), *this; }
Tween& Tween::Tint(Color to, float seconds) {
  tween->toColor = to;
  return Aim(*tween, TweenKind::Tint, {}, seconds), *this;
}
Tween& Tween::Resize(Vec2 to, float seconds) { return Aim(*tween, TweenKind::Resize, to, seconds), *this; }
Tween& Tween::Shake(float distance, float seconds) {
  return Aim(*tween, TweenKind::Shake, {distance, 0}, seconds), *this;
}
Tween& Tween::SetNumber(float from, float to, float seconds, std::function<void(float)> step) {
  tween->from = {from, 0};
  tween->step = std::move(step);
  return Aim(*tween, TweenKind::Number, {to, 0}, seconds), *this;
}

Tween& Tween::Ease(platform::Ease ease, float overshoot) {
  tween->ease = ease;
  tween->overshoot = overshoot;
  return *this;
}
Tween& Tween::Delay(float seconds) {
  tween->begins += seconds;
  return *this;
}
Tween& Tween::Loop(int times) {
  tween->rounds = times;
  return *this;
}
Tween& Tween::ThereAndBack(int times) {
  tween->rounds = times;
  tween->thereAndBack = true;
  return *this;
}
Tween& Tween::Unscaled() {
  if (!tween->unscaled) tween->begins += Clock::UnscaledTime() - Clock::Time();
  tween->unscaled = true;
  return *this;
}

Tween& Tween::SetOnStart(std::function<void()> call) {
  tween->onStart = std::move(call);
  return *this;
}
Tween& Tween::AddThen(std::function<void()> call) {
  if (tween->then)
    tween->then = [first = std::move(tween->then), second = std::move(call)] {
      first();
      second();
    };
  else
    tween->then = std::move(call);
  return *this;
}

uint64_t Tween::Id() const { return tween->id; }

void CancelTweens(const Node& node) {
  for (auto& tween : detail::Tweens())
    if (tween->node.Get() == &node) tween->Cancel();
}
void CancelTween(uint64_t id) {
  for (auto& tween : detail::Tweens())
    if (tween->id == id) tween->Cancel();
}
bool IsTweening(const Node& node) {
  return std::ranges::any_of(detail::Tweens(), [&](auto& t) { return !t->ended && t->node.Get() == &node; });
}
bool IsTweening(uint64_t id) {
  return std::ranges::any_of(detail::Tweens(), [&](auto& t) { return !t->ended && t->node && t->id == id; });
}
size_t TweenCount() {
  return static_cast<size_t>(
      std::ranges::count_if(detail::Tweens(), [](auto& t) { return !t->ended && t->node; }));
}

}  // namespace platform
