#include "shell/login/BanDetails.h"

#include <gtest/gtest.h>

namespace shell::BanDetails {
namespace {

const DateTime kNow = DateTime::Of(2026, 1, 1, 12);

TEST(BanDetailsTest, FindsTheEndInWhateverTheServerWrites) {
  DateTime end = DateTime::Of(2026, 1, 1, 13);
  struct Case {
    const char* result;
    std::optional<DateTime> end;
  };
  for (auto& [result, expected] : std::initializer_list<Case>{
           {R"({"BanUntil":1767272400})", end},
           {R"({"banuntil":"1767272400000"})", end},
           {R"({"ExpiresAt":"2026-01-01T13:00:00"})", end},
           {R"({"LimitUntil":"2026-01-01T16:30:00+03:30"})", end},
           {R"({"RemainingSeconds":"3600"})", end},
           {R"({"BanInfo":{"RemainingSeconds":3600}})", end},
           {R"({"BanUntil":null,"Limit":{"endtime":1,"EndDateTime":1767272400}})", end},
           {R"({"RemainingSeconds":60,"BanUntil":1767272400})", end},
           {R"({"RemainingSeconds":-5})", {}},
           {R"({"RemainingSeconds":400000000})", {}},
           {R"({"BanUntil":"soon"})", {}},
           {R"({"BanUntil":9223372036854775807})", {}},
           {R"({"Ban":"1767272400"})", {}}})
    EXPECT_EQ(FindBanEnd(ParseJsonObject(result), kNow), expected) << result;
}

TEST(BanDetailsTest, ReadsReasonAndDurationFromAnyPlace) {
  const char* kThreeDays = "مدت محدودیت: ۳ روز";
  struct Case {
    const char *result, *duration, *message;
  };
  for (
      auto& [result, duration, message] : std::initializer_list<Case>{
          {R"({"Reason":{"reason":"SWEARWORD","time":"3d"}})", kThreeDays,
           "حساب شما به‌دلیل استفاده از الفاظ نامناسب محدود شده است"},
          {R"({"Reason":"  {\"Reason\":\"تقلب\",\"Time\":\" 3 D \"}"})", kThreeDays,
           "حساب شما به‌دلیل تقلب محدود شده است"},
          {R"({"Reason":"تقلب","time":"3d"})", kThreeDays,
           "حساب شما به‌دلیل تقلب محدود شده است"},
          {R"({"time":"0d"})", "", "حساب شما محدود شده است"},
          {R"({"time":"3x"})", "", "حساب شما محدود شده است"},
          {R"({"time":"99999999999d"})", "", "حساب شما محدود شده است"}}) {
    Ban ban = Read(ParseJsonObject(result), kNow);
    EXPECT_EQ(ban.durationLabel, duration) << result;
    EXPECT_EQ(ban.message, message) << result;
  }
}

TEST(BanDetailsTest, CountsDaysFromTheFirstOn) {
  struct Case {
    double seconds;
    const char* text;
  };
  for (auto [seconds, text] :
       {Case{86'399, "\u206623:59:59\u2069"}, Case{86'400, "1 روز \u206600:00:00\u2069"},
        Case{180'061, "2 روز \u206602:01:01\u2069"}})
    EXPECT_EQ(Countdown(kNow + TimeSpan::FromSeconds(seconds), kNow), text);
}

}  // namespace
}  // namespace shell::BanDetails
