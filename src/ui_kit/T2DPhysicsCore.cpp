#include "ui_kit/T2DPhysicsCore.h"

namespace ui_kit::T2DPhysicsCore {
namespace {

float Dot(Vec2 a, Vec2 b) { return a.x * b.x + a.y * b.y; }
float Cross(Vec2 a, Vec2 b) { return a.x * b.y - a.y * b.x; }

}  // namespace

bool LineIntersection(Vec2 p1, Vec2 p2, Vec2 p3, Vec2 p4, Vec2& intersection) {
  Vec2 a = p2 - p1, b = p3 - p4, c = p1 - p3;
  float all = -Cross(a, b), first = -Cross(b, c), second = -Cross(c, a);
  auto lies = [all](float part) { return all > 0 ? part >= 0 && part <= all : part <= 0 && part >= all; };
  if (all == 0 || !lies(first) || !lies(second)) return false;
  intersection = p1 + a * (first / all);
  return true;
}

std::pair<Vec2, Vec2> CalculateMovementVector(Vec2 p1, Vec2 p2, Vec2 center, float radius) {
  Vec2 way = p2 - p1, from = p1 - center;
  float a = Dot(way, way), b = 2 * Dot(way, from), c = Dot(from, from) - radius * radius;
  float inner = b * b - 4 * a * c;
  if (a == 0 || inner < 0) return {p2, p2};
  float root = std::sqrt(inner);
  return {p1 + way * ((-b + root) / (2 * a)), p1 + way * ((-b - root) / (2 * a))};
}

std::vector<Vec2> FindCircleContactPoints(Vec2 a, float radiusA, Vec2 b, float radiusB) {
  float distance = (b - a).Length(), both = radiusA + radiusB;
  if (distance <= std::abs(radiusA - radiusB) || distance >= both) return {};
  return {a + (b - a) * (radiusA / both), b - (b - a) * (radiusB / both)};
}

}  // namespace ui_kit::T2DPhysicsCore
