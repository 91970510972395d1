#include "platform/time/DateTime.h"

#include <fmt/format.h>

#include <charconv>

#include "platform/text/Utf.h"

namespace platform {
namespace {

constexpr int64_t kSecond = TimeSpan::kTicksPerSecond;
constexpr int64_t kDay = 86400 * kSecond;
constexpr int64_t kUnixEpochDays = 719162;
constexpr int64_t kMostDays = 10'675'198;  // of a span
constexpr int64_t kLastDay = 3'652'058;    // of the year 9999

// Reads a text from left to right; once something is missing, everything after it fails too.
struct Reader {
  std::string_view rest;
  bool ok = true;

  bool Take(char c) {
    if (rest.empty() || rest.front() != c) return false;
    rest.remove_prefix(1);
    return true;
  }
  void Expect(char c) { ok = Take(c) && ok; }
  int64_t Number(size_t maxDigits = 9) {
    size_t digits = 0;
    int64_t value = 0;
    while (digits < maxDigits && digits < rest.size() && rest[digits] >= '0' && rest[digits] <= '9')
      value = value * 10 + (rest[digits++] - '0');
    if (digits == 0) ok = false;
    rest.remove_prefix(digits);
    return value;
  }
  // The digits behind the point, as ticks; more than seven are cut off.
  int64_t Fraction() {
    int64_t value = 0;
    int digits = 0;
    for (; !rest.empty() && rest.front() >= '0' && rest.front() <= '9'; rest.remove_prefix(1), ++digits)
      if (digits < 7) value = value * 10 + (rest.front() - '0');
    if (digits == 0) ok = false;
    for (; digits < 7; ++digits) value *= 10;
    return value;
  }
};

bool IsDate(int64_t year, int64_t month, int64_t day) {
  using namespace std::chrono;
  return year >= 1 && year <= 9999 && month <= 12 && day <= 31 &&
         year_month_day{std::chrono::year(static_cast<int>(year)),
                        std::chrono::month(static_cast<unsigned>(month)),
                        std::chrono::day(static_cast<unsigned>(day))}
             .ok();
}

}  // namespace

TimeSpan TimeSpan::FromSeconds(double seconds) {
  if (std::isnan(seconds)) return {};
  constexpr double kLimit = 9.2e18;  // just within 64 bits
  return {static_cast<int64_t>(
      std::llround(std::clamp(seconds * static_cast<double>(kSecond), -kLimit, kLimit)))};
}

std::string TimeSpan::Text() const {
  uint64_t size = ticks < 0 ? 0 - static_cast<uint64_t>(ticks) : static_cast<uint64_t>(ticks);
  uint64_t seconds = size / kSecond;
  std::string text = ticks < 0 ? "-" : "";
  if (uint64_t days = seconds / 86400) text += fmt::format("{}.", days);
  text += fmt::format("{:02}:{:02}:{:02}", seconds / 3600 % 24, seconds / 60 % 60, seconds % 60);
  if (uint64_t fraction = size % kSecond) text += fmt::format(".{:07}", fraction);
  return text;
}

std::optional<TimeSpan> TimeSpan::Parse(std::string_view text) {
  Reader in{Trim(text)};
  bool negative = in.Take('-');
  int64_t days = 0;
  int64_t hours = in.Number();
  if (in.rest.empty() && in.ok && hours <= kMostDays) {  // a number alone means days
    TimeSpan whole{hours * kDay};
    return negative ? -whole : whole;
  }
  if (in.Take('.')) {
    days = hours;
    hours = in.Number();
  }
  in.Expect(':');
  int64_t minutes = in.Number();
  int64_t seconds = in.Take(':') ? in.Number() : 0;
  int64_t fraction = in.Take('.') ? in.Fraction() : 0;
  if (!in.ok || !in.rest.empty() || hours > 23 || minutes > 59 || seconds > 59 || days > kMostDays)
    return std::nullopt;
  TimeSpan span{days * kDay + ((hours * 60 + minutes) * 60 + seconds) * kSecond + fraction};
  return negative ? -span : span;
}

DateTime DateTime::FromUnixSeconds(double seconds) {
  // Whatever a server sends, the result is a date that can be written.
  if (std::isnan(seconds)) seconds = 0;
  seconds = std::clamp(seconds, -static_cast<double>(kUnixEpochDays) * 86400, 253402300799.0);
  return {kUnixEpochDays * kDay + static_cast<int64_t>(std::llround(seconds * 1e6)) * 10};
}

DateTime DateTime::Of(int year, int month, int day, int hour, int minute, int second) {
  using namespace std::chrono;
  auto days = sys_days(std::chrono::year(year) / month / day).time_since_epoch().count();
  return {(days + kUnixEpochDays) * kDay + ((hour * 60 + minute) * 60 + second) * kSecond};
}

double DateTime::UnixSeconds() const {
  return static_cast<double>(ticks - kUnixEpochDays * kDay) / static_cast<double>(kSecond);
}

DateTime::Fields DateTime::Split() const {
  using namespace std::chrono;
  sys_days date{days{ticks / kDay - kUnixEpochDays}};
  year_month_day parts{date};
  int64_t rest = ticks % kDay;
  auto seconds = static_cast<int>(rest / kSecond);
  return {int(parts.year()),
          int(unsigned(parts.month())),
          int(unsigned(parts.day())),
          seconds / 3600,
          seconds / 60 % 60,
          seconds % 60,
          rest % kSecond,
          int(weekday(date).c_encoding())};
}

std::string DateTime::Iso() const {
  Fields f = Split();
  return fmt::format("{:04}-{:02}-{:02}T{:02}:{:02}:{:02}.{:07}Z", f.year, f.month, f.day, f.hour, f.minute,
                     f.second, f.fraction);
}

std::string DateTime::General() const {
  Fields f = Split();
  return fmt::format("{}/{}/{:04} {}:{:02}:{:02} {}", f.month, f.day, f.year,
                     f.hour % 12 == 0 ? 12 : f.hour % 12, f.minute, f.second, f.hour < 12 ? "AM" : "PM");
}

std::optional<DateTime> DateTime::Parse(std::string_view text) {
  Reader in{Trim(text)};
  int64_t first = in.Number();
  int64_t year, month, day, hour = 0, minute = 0, second = 0, fraction = 0, offset = 0;
  if (in.Take('/')) {  // month/day/year, then perhaps a time with AM or PM
    month = first;
    day = in.Number();
    in.Expect('/');
    year = in.Number();
  } else {
    year = first;
    in.Expect('-');
    month = in.Number();
    in.Expect('-');
    day = in.Number();
  }
  if (in.Take('T') || in.Take(' ')) {
    hour = in.Number();
    in.Expect(':');
    minute = in.Number();
    if (in.Take(':')) second = in.Number();
    if (in.Take('.')) fraction = in.Fraction();
    in.Take(' ');
    bool afternoon = EqualIgnoringAsciiCase(in.rest.substr(0, 2), "PM");
    if (afternoon || EqualIgnoringAsciiCase(in.rest.substr(0, 2), "AM")) {
      if (hour < 1 || hour > 12) return std::nullopt;
      hour = hour % 12 + (afternoon ? 12 : 0);
      in.rest.remove_prefix(2);
      in.Take(' ');
    }
    if (!in.Take('Z') && !in.rest.empty()) {
      bool west = in.Take('-');
      if (!west) in.Expect('+');
      int64_t hours = in.Number(2);
      in.Take(':');
      int64_t minutes = in.rest.empty() ? 0 : in.Number(2);
      offset = (hours * 60 + minutes) * (west ? -60 : 60);
      if (hours > 14 || minutes > 59) return std::nullopt;
    }
  }
  if (!in.ok || !in.rest.empty() || !IsDate(year, month, day) || hour > 23 || minute > 59 || second > 59)
    return std::nullopt;
  DateTime result = Of(static_cast<int>(year), static_cast<int>(month), static_cast<int>(day),
                       static_cast<int>(hour), static_cast<int>(minute), static_cast<int>(second));
  result.ticks += fraction - offset * kSecond;
  if (result.ticks < 0 || result.ticks >= (kLastDay + 1) * kDay) return std::nullopt;
  return result;
}

}  // namespace platform
