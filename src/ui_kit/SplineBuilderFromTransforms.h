// A curved way across the screen, laid out by three objects.
#pragma once

#include "platform/motion/AnimationCurve.h"
#include "platform/objects/Node.h"

namespace ui_kit {

class SplineBuilderFromTransforms : public Component {
 public:
  Ref<Node> startPoint, middlePoint, endPoint;
  float middleCurveIntensity = 0.5f;  // 0: straight; 1: towards the middle point itself
  bool updateEveryFrame = false;      // follows points that move

  // Lays a smooth curve through the three points.
  void BuildSpline();
  // A place on it, t from 0 to 1, in this node's own coordinates.
  Vec2 EvaluateSplinePosition(float t) const;

  // The simpler curve from the start to the end that only bends towards the middle point; places on the canvas.
  // (0, 0) while a point is missing.
  Vec2 GetPointOnSpline(float t) const;
  Vec2 CalculateActualMiddlePoint() const;  // to which it bends

  void OnEnable() override { BuildSpline(); }
  void OnFrame() override {
    if (updateEveryFrame) BuildSpline();
  }

 private:
  AnimationCurve x, y;
};

}  // namespace ui_kit
