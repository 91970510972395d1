#include "platform/time/PersianCalendar.h"

#include <gtest/gtest.h>

namespace platform {
namespace {

TEST(PersianCalendarTest, KnowsItsYears) {
  struct Case {
    DateTime day;
    PersianDate date;
  };
  for (auto [day, date] : {Case{DateTime::Of(2024, 3, 20), {1403, 1, 1}},
                           Case{DateTime::Of(2025, 3, 20), {1403, 12, 30}},  // a leap year's last
                           Case{DateTime::Of(2025, 3, 21), {1404, 1, 1}},
                           Case{DateTime::Of(2026, 9, 22), {1405, 6, 31}},
                           Case{DateTime::Of(2026, 9, 23), {1405, 7, 1}},
                           Case{DateTime::Of(2026, 12, 31, 23, 59), {1405, 10, 10}},
                           Case{DateTime::Of(1979, 2, 11), {1357, 11, 22}}})
    EXPECT_EQ(PersianDate::Of(day), date) << day.Iso();
  for (int day = 0; day < 20'000; ++day) {
    DateTime time{DateTime::Of(1990, 1, 1).ticks + day * 86'400 * TimeSpan::kTicksPerSecond};
    ASSERT_EQ(PersianDate::Of(time).Begin(), time) << time.Iso();
  }
  EXPECT_EQ((PersianDate{1404, 13, 1}.Begin()), DateTime::Of(2026, 3, 21));
}

}  // namespace
}  // namespace platform
