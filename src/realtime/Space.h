// Places and turns in space, and the cells of the grids by which neighbours are found.
#pragma once

#include <cstdint>

#include "platform/Geometry.h"

namespace realtime {

inline Vec3 operator+(Vec3 a, Vec3 b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
inline Vec3 operator-(Vec3 a, Vec3 b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
inline Vec3 operator*(Vec3 a, float f) { return {a.x * f, a.y * f, a.z * f}; }
inline float Dot(Vec3 a, Vec3 b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
inline float Dot(Quaternion a, Quaternion b) { return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w; }
inline float Distance(Vec3 a, Vec3 b) { return std::sqrt(Dot(a - b, a - b)); }
// Closer than a hundred-thousandth.
inline bool AreSame(Vec3 a, Vec3 b) { return Dot(a - b, a - b) < 9.9999994e-11f; }

// Turns travel as angles in degrees, each from 0 to 360: about z first, then x, then y.
Vec3 ToEuler(Quaternion turn);
Quaternion FromEuler(Vec3 degrees);
Quaternion Slerp(Quaternion from, Quaternion to, float t);

struct Box {
  Vec3 center;
  float half = 0;
  bool Touches(const Box& other) const {
    float reach = half + other.half;
    Vec3 apart = center - other.center;
    return std::abs(apart.x) <= reach && std::abs(apart.y) <= reach && std::abs(apart.z) <= reach;
  }
};

// The cube of that size, on a regular grid, in which a point lies.
struct Cell {
  int64_t id = 0;  // no two cells share one, whatever their sizes
  int32_t x = 0, y = 0, z = 0;
  int32_t size = 0;
  Vec3 Center() const;
};
Cell CellOf(Vec3 point, int32_t size);

}  // namespace realtime
