#include "realtime/Space.h"

#include <fmt/format.h>

#include "framework/util/Util.h"

namespace realtime {
namespace {

constexpr float kDegrees = 57.29578f;

float Circle(float degrees) {
  float within = std::fmod(degrees, 360.0f);
  return within < 0 ? within + 360 : within;
}

// A place beyond the range of numbers counts as lying in the last cell; one that is no number, at zero.
int32_t Corner(float at, int32_t size) {
  double index = std::floor(at / static_cast<float>(size));
  if (std::isnan(index)) return 0;
  double corner = index * size;
  double furthest = 2147483647.0 - size;
  return static_cast<int32_t>(std::clamp(corner, -furthest, furthest));
}

}  // namespace

Vec3 ToEuler(Quaternion q) {
  float up = 2 * (q.w * q.x - q.y * q.z);
  if (std::abs(up) > 0.9999995f) {  // looking straight up or down: y and z turn about the same axis
    float y = 2 * std::atan2(q.y, q.w) * kDegrees;
    return {Circle(std::copysign(90.0f, up)), Circle(y), 0};
  }
  return {Circle(std::asin(up) * kDegrees),
          Circle(std::atan2(2 * (q.w * q.y + q.x * q.z), 1 - 2 * (q.x * q.x + q.y * q.y)) * kDegrees),
          Circle(std::atan2(2 * (q.w * q.z + q.x * q.y), 1 - 2 * (q.x * q.x + q.z * q.z)) * kDegrees)};
}

Quaternion FromEuler(Vec3 degrees) {
  Vec3 half = degrees * (0.5f / kDegrees);
  float sx = std::sin(half.x), cx = std::cos(half.x);
  float sy = std::sin(half.y), cy = std::cos(half.y);
  float sz = std::sin(half.z), cz = std::cos(half.z);
  return {cy * sx * cz + sy * cx * sz, sy * cx * cz - cy * sx * sz, cy * cx * sz - sy * sx * cz,
          cy * cx * cz + sy * sx * sz};
}

Quaternion Slerp(Quaternion from, Quaternion to, float t) {
  float cosine = Dot(from, to);
  float side = cosine < 0 ? -1.0f : 1.0f;  // the shorter way round
  cosine = std::min(std::abs(cosine), 1.0f);
  float a = 1 - t, b = t;
  if (cosine < 0.9995f) {
    float angle = std::acos(cosine);
    a = std::sin(a * angle) / std::sin(angle);
    b = std::sin(b * angle) / std::sin(angle);
  }
  b *= side;
  Quaternion mixed{from.x * a + to.x * b, from.y * a + to.y * b, from.z * a + to.z * b,
                   from.w * a + to.w * b};
  float length = std::sqrt(Dot(mixed, mixed));
  if (length == 0) return from;
  return {mixed.x / length, mixed.y / length, mixed.z / length, mixed.w / length};
}

Vec3 Cell::Center() const {
  float half = static_cast<float>(size) / 2;
  return {static_cast<float>(x) + half, static_cast<float>(y) + half, static_cast<float>(z) + half};
}

Cell CellOf(Vec3 point, int32_t size) {
  Cell cell{0, Corner(point.x, size), Corner(point.y, size), Corner(point.z, size), size};
  char text[64];
  auto end = fmt::format_to(text, "x={}y={}z={}s={}", cell.x, cell.y, cell.z, size);
  cell.id = Util::CalculateHashLong({text, static_cast<size_t>(end - text)});
  return cell;
}

}  // namespace realtime
