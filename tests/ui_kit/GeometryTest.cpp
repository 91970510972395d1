#include <gtest/gtest.h>

#include "ui_kit/T2DPhysicsCore.h"

namespace ui_kit::T2DPhysicsCore {
namespace {

TEST(GeometryTest, LinesAndCirclesMeetWhereTheyShould) {
  Vec2 at;
  EXPECT_TRUE(LineIntersection({0, 0}, {4, 4}, {0, 4}, {4, 0}, at));
  EXPECT_EQ(at, (Vec2{2, 2}));
  EXPECT_TRUE(LineIntersection({0, 0}, {4, 0}, {4, 0}, {4, 9}, at)) << "ends belong to them";
  EXPECT_FALSE(LineIntersection({0, 0}, {4, 4}, {0, 1}, {4, 5}, at)) << "parallel";
  EXPECT_FALSE(LineIntersection({0, 0}, {1, 1}, {0, 4}, {4, 0}, at)) << "too short";

  auto [far, near] = CalculateMovementVector({-10, 0}, {10, 0}, {0, 0}, 5);
  EXPECT_EQ(far, (Vec2{5, 0}));
  EXPECT_EQ(near, (Vec2{-5, 0}));
  EXPECT_EQ(CalculateMovementVector({-10, 9}, {10, 9}, {0, 0}, 5).first, (Vec2{10, 9}));

  EXPECT_TRUE(FindCircleContactPoints({0, 0}, 3, {5, 0}, 2).empty()) << "they only touch";
  EXPECT_TRUE(FindCircleContactPoints({0, 0}, 9, {1, 0}, 2).empty()) << "one within the other";
  auto points = FindCircleContactPoints({0, 0}, 3, {4, 0}, 3);
  ASSERT_EQ(points.size(), 2u);
  EXPECT_EQ(points[0], (Vec2{2, 0}));
}

}  // namespace
}  // namespace ui_kit::T2DPhysicsCore
