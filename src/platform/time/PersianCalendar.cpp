#include "platform/time/PersianCalendar.h"

namespace platform {
namespace {

constexpr int64_t kTicksPerDay = 86'400 * TimeSpan::kTicksPerSecond;
constexpr int64_t kFirstDay = 226'894;  // from the first of January of the year 1 to the first of Farvardin 1

int64_t FloorDivide(int64_t value, int64_t by) { return value / by - (value % by < 0); }

// Eight leap years in each 33.
int64_t DaysBefore(int64_t year) { return 365 * (year - 1) + FloorDivide(8 * year + 21, 33); }

// Six months of 31 days, then of 30.
int64_t DaysBeforeMonth(int64_t month) { return month <= 7 ? 31 * (month - 1) : 30 * (month - 1) + 6; }

}  // namespace

PersianDate PersianDate::Of(DateTime time) {
  int64_t days = FloorDivide(time.ticks, kTicksPerDay) - kFirstDay;
  int64_t year = 1 + FloorDivide(33 * days + 3, 12'053);
  int64_t day = days - DaysBefore(year);
  int64_t month = 1 + (day < 216 ? day / 31 : (day - 6) / 30);
  return {static_cast<int>(year), static_cast<int>(month),
          static_cast<int>(day - DaysBeforeMonth(month) + 1)};
}

DateTime PersianDate::Begin() const {
  int64_t wholeYear = year + FloorDivide(month - 1, 12);
  int64_t monthOfYear = month - 12 * FloorDivide(month - 1, 12);
  return {(kFirstDay + DaysBefore(wholeYear) + DaysBeforeMonth(monthOfYear) + day - 1) * kTicksPerDay};
}

DateTime NextMidnight(DateTime utc) {
  auto left = [](DateTime time) { return kTicksPerDay - time.ticks % kTicksPerDay; };
  return {utc.ticks + std::min(left(utc), left(utc + kBoardsAhead))};
}

}  // namespace platform
