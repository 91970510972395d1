#include "ui_kit/SplineBuilderFromTransforms.h"

namespace ui_kit {
namespace {

// At the middle it runs as the line from end to end does.
AnimationCurve Smooth(float start, float middle, float end) {
  float begins = 2 * (middle - start), passes = end - start, ends = 2 * (end - middle);
  return {{{0, start, begins, begins}, {0.5f, middle, passes, passes}, {1, end, ends, ends}}};
}

}  // namespace

void SplineBuilderFromTransforms::BuildSpline() {
  if (!startPoint || !middlePoint || !endPoint) return;
  Vec2 start = node.WorldToLocal(startPoint->WorldPosition());
  Vec2 middle = node.WorldToLocal(middlePoint->WorldPosition());
  Vec2 end = node.WorldToLocal(endPoint->WorldPosition());
  x = Smooth(start.x, middle.x, end.x);
  y = Smooth(start.y, middle.y, end.y);
}

Vec2 SplineBuilderFromTransforms::EvaluateSplinePosition(float t) const {
  return x.keys.empty() ? GetPointOnSpline(t) : Vec2{x.At(t), y.At(t)};
}

Vec2 SplineBuilderFromTransforms::CalculateActualMiddlePoint() const {
  if (!startPoint || !middlePoint || !endPoint) return {};
  Vec2 straight = Lerp(startPoint->WorldPosition(), endPoint->WorldPosition(), 0.5f);
  return Lerp(straight, middlePoint->WorldPosition(), std::clamp(middleCurveIntensity, 0.f, 1.f));
}

Vec2 SplineBuilderFromTransforms::GetPointOnSpline(float t) const {
  if (!startPoint || !endPoint) return {};
  Vec2 start = startPoint->WorldPosition(), middle = CalculateActualMiddlePoint(),
       end = endPoint->WorldPosition();
  return Lerp(Lerp(start, middle, t), Lerp(middle, end, t), t);
}

}  // namespace ui_kit
