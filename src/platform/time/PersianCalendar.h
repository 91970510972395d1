// The Solar Hijri calendar, by which players count their days and the boards their months.
#pragma once

#include "platform/time/DateTime.h"

namespace platform {

struct PersianDate {
  int year = 1, month = 1, day = 1;  // Farvardin is 1

  static PersianDate Of(DateTime time);
  DateTime Begin() const;  // midnight; a month beyond 12 is one of the next years
  auto operator<=>(const PersianDate&) const = default;
};

// Players' days end at two midnights: presents and quotas begin anew at UTC's, boards and seasons at that of
// their own time, which is so far ahead of UTC.
inline constexpr TimeSpan kBoardsAhead{270 * 60 * TimeSpan::kTicksPerSecond};
DateTime NextMidnight(DateTime utc);  // whichever of both comes first

}  // namespace platform
