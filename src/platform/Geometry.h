// Plain maths for places, colours and turns. Y points up, angles are in degrees, counter-clockwise.
#pragma once

#include <algorithm>
#include <cmath>

#include "platform/Namespaces.h"

namespace platform {

struct Vec2 {
  float x = 0, y = 0;
  bool operator==(const Vec2&) const = default;
  Vec2 operator+(Vec2 o) const { return {x + o.x, y + o.y}; }
  Vec2 operator-(Vec2 o) const { return {x - o.x, y - o.y}; }
  Vec2 operator*(float f) const { return {x * f, y * f}; }
  Vec2 operator*(Vec2 o) const { return {x * o.x, y * o.y}; }
  Vec2 operator-() const { return {-x, -y}; }
  Vec2& operator+=(Vec2 o) { return *this = *this + o; }
  float Length() const { return std::sqrt(x * x + y * y); }
};

struct Vec3 {
  float x = 0, y = 0, z = 0;
  bool operator==(const Vec3&) const = default;
};

struct Quaternion {
  float x = 0, y = 0, z = 0, w = 1;
  bool operator==(const Quaternion&) const = default;
};

// Colours are plain (not premultiplied), 0..1.
struct Color {
  float r = 1, g = 1, b = 1, a = 1;
  bool operator==(const Color&) const = default;
  Color WithAlpha(float alpha) const { return {r, g, b, alpha}; }
};

inline float Lerp(float a, float b, float t) { return a + (b - a) * t; }
inline Vec2 Lerp(Vec2 a, Vec2 b, float t) { return a + (b - a) * t; }
inline Color Lerp(Color a, Color b, float t) {
  return {Lerp(a.r, b.r, t), Lerp(a.g, b.g, t), Lerp(a.b, b.b, t), Lerp(a.a, b.a, t)};
}

// From the lower left corner. Its left and lower edges are inside, the others are not.
struct Rect {
  float x = 0, y = 0, width = 0, height = 0;
  bool operator==(const Rect&) const = default;
  float Right() const { return x + width; }
  float Top() const { return y + height; }
  Vec2 Center() const { return {x + width / 2, y + height / 2}; }
  Vec2 Size() const { return {width, height}; }
  bool Contains(Vec2 p) const { return p.x >= x && p.x < Right() && p.y >= y && p.y < Top(); }
};

// x' = a x + c y + tx, y' = b x + d y + ty
struct Affine {
  float a = 1, b = 0, c = 0, d = 1, tx = 0, ty = 0;

  Vec2 Apply(Vec2 p) const { return {a * p.x + c * p.y + tx, b * p.x + d * p.y + ty}; }
  // First `inner`, then this.
  Affine operator*(const Affine& inner) const {
    Vec2 t = Apply({inner.tx, inner.ty});
    return {a * inner.a + c * inner.b,
            b * inner.a + d * inner.b,
            a * inner.c + c * inner.d,
            b * inner.c + d * inner.d,
            t.x,
            t.y};
  }
  // Of a flat one (scale 0) the zero transform.
  Affine Inverse() const {
    float det = a * d - b * c;
    if (det == 0) return {0, 0, 0, 0, 0, 0};
    float s = 1 / det;
    return {d * s, -b * s, -c * s, a * s, (c * ty - d * tx) * s, (b * tx - a * ty) * s};
  }
  static Affine Turn(float degrees) {
    float radians = degrees * 0.017453292519943295f;
    float sine = std::sin(radians), cosine = std::cos(radians);
    return {cosine, sine, -sine, cosine, 0, 0};
  }
  float Angle() const { return std::atan2(b, a) * 57.29577951308232f; }
  // Lengths of a unit to the right and of one upwards; the second is below 0 in a mirror.
  Vec2 Lengths() const { return {std::hypot(a, b), std::copysign(std::hypot(c, d), a * d - b * c)}; }
};

// Where something stands, how far it is turned and how large it is: one value to keep and to move to.
struct Pose {
  Vec2 position;
  float turn = 0;  // degrees
  Vec2 scale{1, 1};
};
// Turns the shorter way round.
inline Pose Lerp(const Pose& a, const Pose& b, float t) {
  return {Lerp(a.position, b.position, t), a.turn + std::remainder(b.turn - a.turn, 360.f) * t,
          Lerp(a.scale, b.scale, t)};
}

}  // namespace platform
