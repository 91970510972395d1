// Points in time and spans, in ticks of 100 nanoseconds, and the texts in which they travel.
#pragma once

#include <compare>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "platform/Namespaces.h"

namespace platform {

struct TimeSpan {
  int64_t ticks = 0;

  static constexpr int64_t kTicksPerSecond = 10'000'000;
  static TimeSpan FromSeconds(double seconds);
  double Seconds() const { return static_cast<double>(ticks) / kTicksPerSecond; }

  // "[-][d.]hh:mm:ss[.fraction]", the fraction with seven digits.
  std::string Text() const;
  static std::optional<TimeSpan> Parse(std::string_view text);

  auto operator<=>(const TimeSpan&) const = default;
  TimeSpan operator-() const { return {-ticks}; }
};

// Ticks since the first of January of the year 1. Whether it is UTC or local time is the holder's matter.
struct DateTime {
  int64_t ticks = 0;

  struct Fields {
    int year = 1, month = 1, day = 1, hour = 0, minute = 0, second = 0;
    int64_t fraction = 0;  // ticks within the second
    int weekday = 0;       // Sunday 0
  };

  static DateTime FromUnixSeconds(double seconds);
  static DateTime Of(int year, int month, int day, int hour = 0, int minute = 0, int second = 0);
  double UnixSeconds() const;
  Fields Split() const;

  std::string Iso() const;      // 2026-01-02T03:04:05.1234567Z, all seven digits
  std::string General() const;  // 12/25/2026 6:05:09 PM, whatever the locale
  // Reads both forms, an ISO text also without time, with a zone (turned into UTC) or with a space for the T.
  static std::optional<DateTime> Parse(std::string_view text);

  auto operator<=>(const DateTime&) const = default;
};

inline TimeSpan operator+(TimeSpan a, TimeSpan b) { return {a.ticks + b.ticks}; }
inline TimeSpan operator-(TimeSpan a, TimeSpan b) { return {a.ticks - b.ticks}; }
inline TimeSpan operator-(DateTime a, DateTime b) { return {a.ticks - b.ticks}; }
inline DateTime operator+(DateTime a, TimeSpan b) { return {a.ticks + b.ticks}; }
inline DateTime operator-(DateTime a, TimeSpan b) { return {a.ticks - b.ticks}; }

}  // namespace platform
