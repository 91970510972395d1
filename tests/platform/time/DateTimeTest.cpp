#include "platform/time/DateTime.h"

#include <gtest/gtest.h>

#include <cmath>
#include <ctime>

#include "platform/time/Clock.h"
#include "platform/ui/Headless.h"

namespace platform {
namespace {

TEST(DateTime, ReadsTheFormsInWhichDatesTravel) {
  const std::pair<const char*, const char*> cases[] = {
      {"2026-01-02T03:04:05.1234567Z", "2026-01-02T03:04:05.1234567Z"},
      {"2026-01-02T03:04:05.12", "2026-01-02T03:04:05.1200000Z"},
      {"2026-01-02 03:04", "2026-01-02T03:04:00.0000000Z"},
      {"2024-02-29", "2024-02-29T00:00:00.0000000Z"},
      {"2026-01-01T01:30:00+03:30", "2025-12-31T22:00:00.0000000Z"},
      {"2026-01-01T01:30:00.123456789-0100", "2026-01-01T02:30:00.1234567Z"},
      {" 12/25/2026 6:05:09 PM ", "2026-12-25T18:05:09.0000000Z"},
      {"12/25/2026 12:00:00 AM", "2026-12-25T00:00:00.0000000Z"},
      {"1/2/2026 12:30:00 PM", "2026-01-02T12:30:00.0000000Z"},
      {"1/2/2026", "2026-01-02T00:00:00.0000000Z"},
      {"01/02/2026 13:00:00 +03:30", "2026-01-02T09:30:00.0000000Z"},
      {"1/2/2026 1:00:00 PM -01:00", "2026-01-02T14:00:00.0000000Z"},
  };
  for (auto [text, iso] : cases) {
    auto date = DateTime::Parse(text);
    ASSERT_TRUE(date) << text;
    EXPECT_EQ(date->Iso(), iso) << text;
  }
  for (const char* bad :
       {"", "2026", "2026-02-29", "2026-01-261", "2026-257-01", "13/1/2026", "0000-01-01",
        "2026-01-01T24:00:00", "2026-01-01T10:61", "1/2/2026 13:00:00 PM", "2026-01-01T10:00 XM",
        "2026-01-01x", "2026-01-01T10:00:00.", "2026-01-01T10:00:00+99:00", "0001-01-01T00:00:00+01:00",
        "99999999999999999999-01-01"})
    EXPECT_FALSE(DateTime::Parse(bad)) << bad;
}

TEST(DateTime, WritesTheGeneralForm) {
  EXPECT_EQ(DateTime::Of(2026, 12, 25, 18, 5, 9).General(), "12/25/2026 6:05:09 PM");
  EXPECT_EQ(DateTime::Of(2026, 1, 2).General(), "1/2/2026 12:00:00 AM");
  EXPECT_EQ(DateTime().General(), "1/1/0001 12:00:00 AM");
  EXPECT_EQ(DateTime::Of(2026, 8, 6).Split().weekday, 4);
  EXPECT_EQ(DateTime::FromUnixSeconds(0).ticks, 621355968000000000);
  EXPECT_EQ(DateTime::FromUnixSeconds(1e300).Split().year, 9999);
  EXPECT_EQ(DateTime::FromUnixSeconds(-1e300).ticks, 0);
}

TEST(TimeSpan, ReadsAndWritesItsText) {
  const std::pair<const char*, int64_t> cases[] = {
      {"00:00:00", 0},
      {"01:02:03", 37230000000},
      {"-1.02:03:04.0500000", -937840500000},
      {"10.00:00:00", 8640000000000},
      {"00:00:00.0000001", 1},
  };
  for (auto [text, ticks] : cases) {
    EXPECT_EQ(TimeSpan{ticks}.Text(), text);
    EXPECT_EQ(TimeSpan::Parse(text), TimeSpan{ticks}) << text;
  }
  EXPECT_EQ(TimeSpan::Parse("3"), TimeSpan{3 * 864000000000});
  EXPECT_EQ(TimeSpan::Parse("5:06"), TimeSpan{183600000000});
  EXPECT_EQ(TimeSpan{INT64_MIN}.Text(), "-10675199.02:48:05.4775808");
  for (const char* bad : {"", "-", "24:00:00", "1:60:00", "1:2:3.", "999999999", "99999999.00:00:00", "a"})
    EXPECT_FALSE(TimeSpan::Parse(bad)) << bad;
}

TEST(Clock, StandsStillWithinAFrameAndFollowsScaleAndSteps) {
  Clock::Reset(DateTime::Of(2026, 1, 1));
  Clock::SetTimeScale(0.5f);
  Clock::BeginFrame(2.0);
  Clock::SetTimeScale(0);
  Clock::BeginFrame(1.0);
  EXPECT_DOUBLE_EQ(Clock::Time(), 1);
  EXPECT_DOUBLE_EQ(Clock::RealTime(), 3);
  EXPECT_EQ(Clock::DeltaTime(), 0);
  EXPECT_EQ(Clock::UnscaledDeltaTime(), 1);
  EXPECT_EQ(Clock::FrameCount(), 2);
  EXPECT_EQ(Clock::UtcNow(), DateTime::Of(2026, 1, 1, 0, 0, 3));

  Headless::Reset({.timeZone = "<+0330>-3:30"});
  EXPECT_EQ((Clock::LocalNow() - Clock::UtcNow()).Seconds(), 3.5 * 3600);
  Headless::Reset({.timeZone = "CET-1CEST,M3.5.0,M10.5.0/3"});
  EXPECT_EQ(Clock::Local(DateTime::Of(2026, 7, 1)), DateTime::Of(2026, 7, 1, 2));
  EXPECT_EQ(Clock::Local(DateTime::Of(2026, 12, 1)), DateTime::Of(2026, 12, 1, 1));

  Clock::Reset();
  Clock::BeginFrame();
  EXPECT_NEAR(Clock::UtcNow().UnixSeconds(), static_cast<double>(std::time(nullptr)), 2);
}

}  // namespace
}  // namespace platform
