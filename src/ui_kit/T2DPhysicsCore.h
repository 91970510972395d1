// Intersections of lines and circles.
#pragma once

#include <utility>
#include <vector>

#include "platform/Geometry.h"

namespace ui_kit::T2DPhysicsCore {

// Of two segments, end points included. False for parallel ones.
bool LineIntersection(Vec2 p1, Vec2 p2, Vec2 p3, Vec2 p4, Vec2& intersection);
// Of the line through p1 and p2 with a circle, the one further towards p2 first; p2 twice where there is
// none.
std::pair<Vec2, Vec2> CalculateMovementVector(Vec2 p1, Vec2 p2, Vec2 center, float radius);
// Two points on the line between the centres of overlapping circles. None where they only touch, or where one
// contains the other.
std::vector<Vec2> FindCircleContactPoints(Vec2 circleACenter, float circleARadius, Vec2 circleBCenter,
                                          float circleBRadius);

}  // namespace ui_kit::T2DPhysicsCore
