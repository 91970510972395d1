#include "platform/ui/ScrollView.h"

#include "platform/draw/Graphic.h"
#include "platform/motion/Ease.h"
#include "platform/time/Clock.h"
#include "platform/ui/Layout.h"

namespace platform {
namespace {

constexpr float kStandstill = 2;  // units a second
constexpr double kTrail = 0.1;    // seconds
constexpr float kFlying = 150;    // units a second: a finger that stops this means nothing else

// Beyond its edge the content follows the finger less and less.
float Rubber(float beyond, float view) {
  if (view <= 0) return 0;
  float share = 1 - 1 / (std::abs(beyond) * 0.55f / view + 1);
  return std::copysign(share * view, beyond);
}

// In a popup that opens out of nothing no place can be told from another.
bool IsFlat(const Node& node) {
  const Affine& place = node.ToWorld();
  return place.a * place.d == place.b * place.c;
}

}  // namespace

Rect ScrollView::ViewRect() const {
  Rect view = content && content->Parent() ? content->Parent()->LocalRect() : node.LocalRect();
  float hidden = std::min(covered, view.height);
  return {view.x, view.y + hidden, view.width, view.height - hidden};
}

Rect ScrollView::ContentRect() const {
  const Node& parent = *content->Parent();
  Rect own = content->LocalRect();
  Vec2 corner = parent.WorldToLocal(content->LocalToWorld({own.x, own.y}));
  return {corner.x, corner.y, own.width * content->Scale().x, own.height * content->Scale().y};
}

Vec2 ScrollView::HiddenSize() const {
  if (!content) return {};
  Rect view = ViewRect(), all = ContentRect();
  return {std::max(0.f, all.width - view.width), std::max(0.f, all.height - view.height)};
}

Vec2 ScrollView::Overshoot(Vec2 movement) const {
  if (!content || edge == Edge::Free) return {};
  Rect view = ViewRect(), all = ContentRect();
  all.x += movement.x;
  all.y += movement.y;
  Vec2 back;
  if (vertical) {
    // What is smaller than the view hangs from its top.
    float top = view.Top() - all.Top(), bottom = view.y - all.y;
    back.y = top > 0 || all.height <= view.height ? top : std::min(bottom, 0.f);
  }
  if (horizontal) {
    // And what is narrower stands at the right, where reading begins.
    float left = view.x - all.x, right = view.Right() - all.Right();
    back.x = right > 0 || all.width <= view.width ? right : std::min(left, 0.f);
  }
  return back;
}

void ScrollView::MoveBy(Vec2 movement) {
  if (!horizontal) movement.x = 0;
  if (!vertical) movement.y = 0;
  content->SetPosition(content->Position() + movement);
}

Vec2 ScrollView::Normalized() const {
  if (!content) return {0, 1};
  Rect view = ViewRect(), all = ContentRect();
  Vec2 hidden = HiddenSize();
  return {hidden.x > 0 ? (view.x - all.x) / hidden.x : 0, hidden.y > 0 ? (view.y - all.y) / hidden.y : 1};
}

void ScrollView::SetNormalized(Vec2 value) {
  if (!content) return;
  LayoutNow(node);
  velocity = {};
  Vec2 hidden = HiddenSize(), now = Normalized();
  value = {std::clamp(value.x, 0.f, 1.f), std::clamp(value.y, 0.f, 1.f)};
  MoveBy(Vec2{hidden.x * (now.x - value.x), hidden.y * (now.y - value.y)});
  MoveBy(Overshoot());
}

void ScrollView::Show(Node& child, float margin) {
  if (!content || !child.IsInside(*content)) return;
  LayoutNow(node);
  Rect view = ViewRect(), own = child.LocalRect();
  const Node& parent = *content->Parent();
  Vec2 low = parent.WorldToLocal(child.LocalToWorld({own.x, own.y}));
  Vec2 high = parent.WorldToLocal(child.LocalToWorld({own.Right(), own.Top()}));
  auto needed = [margin](float from, float to, float viewFrom, float viewTo) {
    if (to + margin > viewTo) return viewTo - to - margin;
    if (from - margin < viewFrom) return viewFrom - from + margin;
    return 0.f;
  };
  MoveBy({needed(low.x, high.x, view.x, view.Right()), needed(low.y, high.y, view.y, view.Top())});
  MoveBy(Overshoot());
}

void ScrollView::Stop() { velocity = {}; }

void ScrollView::Shift(Vec2 by) {
  if (!content) return;
  content->SetPosition(content->Position() + by);
  startPosition += by;
  if (dragging && Overshoot() == Vec2{}) {  // it may have hung back behind the finger, beyond an edge
    startPosition = content->Position();
    grabbed = finger;
  }
  lastPosition += by;
  for (auto& [time, place] : trail) place += by;
}

void ScrollView::OnDisable() {
  dragging = false;
  velocity = {};
}

void ScrollView::OnPossibleDrag(Pointer& pointer) {
  if (velocity.Length() > kFlying) pointer.eligibleForClick = false;
  velocity = {};
}

void ScrollView::OnBeginDrag(Pointer& pointer) {
  if (!content) return;
  bool sideways = std::abs(pointer.movement.x) > std::abs(pointer.movement.y);
  if (handsOver && (sideways ? !horizontal : !vertical)) pointer.HandOver();
  dragging = true;
  grabbed = finger = pointer.position;
  startPosition = lastPosition = content->Position();
  trail.clear();
  Remember();
  onBeginDrag();
}

void ScrollView::OnDrag(Pointer& pointer) {
  if (!dragging || !content) return;
  finger = pointer.position;
  const Node& parent = *content->Parent();  // which a keyboard may have moved since
  Vec2 moved = parent.WorldToLocal(finger) - parent.WorldToLocal(grabbed);
  Vec2 wanted = startPosition + moved - content->Position();
  Vec2 back = Overshoot(wanted);
  wanted += back;
  if (edge == Edge::Elastic) {
    Rect view = ViewRect();
    wanted = wanted - Vec2{Rubber(back.x, view.width), Rubber(back.y, view.height)};
  }
  MoveBy(wanted);
}

void ScrollView::Remember() {
  double now = Clock::UnscaledTime();
  trail.emplace_back(now, content->Position());
  std::erase_if(trail, [now](auto& moment) { return moment.first < now - kTrail; });
}

void ScrollView::OnEndDrag(Pointer&) {
  if (!dragging) return;
  dragging = false;
  if (!inertia || !content || trail.empty()) return;
  // It runs on as fast as it was moved; a finger that rested before it lifted leaves it where it is.
  auto [since, from] = trail.front();
  auto length = static_cast<float>(std::max(Clock::UnscaledTime() - since, 1.0 / 60));
  velocity = (content->Position() - from) * (1 / length);
}

void ScrollView::OnWheel(Pointer& pointer, Vec2 steps) {
  if (!content) return;
  Vec2 hidden = HiddenSize();
  if ((!vertical || hidden.y <= 0) && (!horizontal || hidden.x <= 0)) return pointer.HandOver();
  Vec2 movement = vertical ? Vec2{-steps.x, -steps.y} : Vec2{-steps.x - steps.y, 0};
  velocity = {};
  MoveBy(movement * wheelStep);
  MoveBy(Overshoot());
}

void ScrollView::Melt() {
  auto* mask = content->Parent()->Get<Mask>();
  if (!mask || !vertical) return;
  Rect view = ViewRect(), all = ContentRect();
  mask->SetFades(std::clamp(all.Top() - view.Top(), 0.f, fade), std::clamp(view.y - all.y, 0.f, fade));
}

void ScrollView::OnFrame() {
  if (!content || IsFlat(node)) return;
  float step = Clock::UnscaledDeltaTime();
  if (dragging) {
    Remember();
  } else if (step > 0) {
    Vec2 back = Overshoot(), movement;
    auto advance = [&](float beyond, float& speed) {
      if (edge == Edge::Elastic && std::abs(beyond) > 0.01f) {
        float moved = SmoothDamp(0, beyond, speed, 0.12f, step);
        return std::abs(beyond - moved) < 0.5f ? speed = 0, beyond : moved;
      }
      if (!inertia || std::abs(speed) < kStandstill) return speed = 0;
      speed *= std::pow(deceleration, step);
      return speed * step;
    };
    movement = {advance(back.x, velocity.x), advance(back.y, velocity.y)};
    if (movement != Vec2{}) MoveBy(movement);
    if (edge == Edge::Clamped) {
      Vec2 over = Overshoot();
      if (over.x != 0) velocity.x = 0;
      if (over.y != 0) velocity.y = 0;
      if (over != Vec2{}) MoveBy(over);
    }
  }
  if (fade > 0) Melt();
  if (content->Position() == lastPosition) return;
  lastPosition = content->Position();
  onScroll(Normalized());
}

void AutoScrollReset::ResetScrollToTop() {
  auto* list = node.Get<ScrollView>();
  if (!list || !list->content) return;
  Node& content = *list->content;
  list->Stop();
  content.SetPosition({content.Position().x, 0});
  // That is the top of whatever hangs from there. Where else it lies is known once the list is filled.
  isDue = content.AnchorMin().y < 1 || content.Pivot().y < 1;
}

void AutoScrollReset::OnLateFrame() {
  if (std::exchange(isDue, false)) node.Get<ScrollView>()->SetVertical(1);
}

}  // namespace platform
