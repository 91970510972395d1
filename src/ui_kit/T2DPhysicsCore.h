// Where lines and circles meet.
#pragma once

#include <utility>
#include <vector>

#include "platform/Geometry.h"

namespace ui_kit::T2DPhysicsCore {

// Of two stretches, their ends included. Parallel ones never meet.
bool LineIntersection(Vec2 p1, Vec2 p2, Vec2 p3, Vec2 p4, Vec2& intersection);
// Of the line through both points with a circle, the one further along first; p2 twice where they miss.
std::pair<Vec2, Vec2> CalculateMovementVector(Vec2 p1, Vec2 p2, Vec2 center, float radius);
// On the line between the centres of two circles that overlap; none where they only touch, or one lies within
// the other.
std::vector<Vec2> FindCircleContactPoints(Vec2 circleACenter, float circleARadius, Vec2 circleBCenter,
                                          float circleBRadius);

}  // namespace ui_kit::T2DPhysicsCore
