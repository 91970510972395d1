#include "shell/login/BanDetails.h"

#include <fmt/format.h>

#include <charconv>

#include "platform/text/TextBlock.h"
#include "platform/text/Utf.h"
#include "ui_kit/Texts.h"

namespace shell::BanDetails {
namespace {

constexpr std::string_view kEndNames[] = {
    "BanUntilUtc",      "BanUntil",   "BanEndDateTime", "BanEndTime",         "BanExpireDateTime",
    "LimitEndDateTime", "LimitUntil", "LimitedUntil",   "LimitedEndDateTime", "EndDateTime",
    "ExpireAt",         "ExpiresAt",  "ExpirationDate"};
constexpr std::string_view kRemainingNames[] = {"BanRemainingSeconds", "LimitRemainingSeconds",
                                                "RemainingSeconds"};
constexpr std::string_view kNestedNames[] = {"Ban", "BanInfo", "Limit", "LimitedAccount"};
constexpr double kTenYears = 315'360'000;

const Json* FindIgnoringCase(const JsonObject& object, std::string_view name) {
  for (auto& member : object)
    if (EqualIgnoringAsciiCase(member.key(), name)) return &member.value();
  return nullptr;
}

std::optional<DateTime> FindIn(const JsonObject& object, DateTime utcNow) {
  for (auto name : kEndNames)
    if (auto end = ParseBanEnd(FindIgnoringCase(object, name))) return end;
  for (auto name : kRemainingNames)
    if (auto end = ParseRemainingSeconds(FindIgnoringCase(object, name), utcNow)) return end;
  return std::nullopt;
}

}  // namespace

std::optional<DateTime> FindBanEnd(const JsonObject& result, DateTime utcNow) {
  if (auto end = FindIn(result, utcNow)) return end;
  for (auto name : kNestedNames)
    if (const Json* nested = FindIgnoringCase(result, name); nested && nested->is_object())
      if (auto end = FindIn(nested->get_object(), utcNow)) return end;
  return std::nullopt;
}

std::optional<DateTime> ParseBanEnd(const Json* token) {
  auto text = TryText(token);
  if (!text) return std::nullopt;
  std::string_view digits = Trim(*text);
  int64_t unix = 0;
  auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), unix);
  if (error != std::errc() || end != digits.data() + digits.size()) return DateTime::Parse(*text);
  // Seconds since 1970, or milliseconds where the number is too large for them.
  double seconds = std::abs(static_cast<double>(unix)) < 1e11 ? static_cast<double>(unix)
                                                              : static_cast<double>(unix) / 1000;
  constexpr double kFirst = -62'135'596'800, kLast = 253'402'300'799;
  if (seconds < kFirst || seconds > kLast) return std::nullopt;
  return DateTime::FromUnixSeconds(seconds);
}

std::optional<DateTime> ParseRemainingSeconds(const Json* token, DateTime utcNow) {
  auto seconds = TryNumber(token);
  if (!seconds || !(*seconds >= 0 && *seconds <= kTenYears)) return std::nullopt;
  return utcNow + TimeSpan::FromSeconds(*seconds);
}

JsonObject GetLimitedAccountDetails(const JsonObject& result) {
  const Json* reason = FindIgnoringCase(result, "Reason");
  if (!reason) return result;
  if (reason->is_object()) return reason->get_object();
  auto parsed = ParseJson(TextOf(reason));
  return parsed && parsed->is_object() ? parsed->get_object() : result;
}

std::string FormatBanDuration(std::string_view text) {
  text = Trim(text);
  int number = 0;
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  if (error != std::errc() || number <= 0) return {};
  std::string unit = LowerAscii(Trim(text.substr(static_cast<size_t>(end - text.data()))));
  const char* word = unit == "d"   ? "روز"
                     : unit == "h" ? "ساعت"
                     : unit == "m" ? "دقیقه"
                     : unit == "w" ? "هفته"
                                   : nullptr;
  return word ? fmt::format("مدت محدودیت: {} {}", PersianDigits(std::to_string(number)), word)
              : std::string();
}

std::string FormatBanMessage(std::string_view reason) {
  if (IsBlank(reason)) return Texts::kAccountLimited;
  return fmt::format("حساب شما به‌دلیل {} محدود شده است",
                     EqualIgnoringAsciiCase(reason, "SwearWord") ? "استفاده از الفاظ نامناسب" : reason);
}

std::string Countdown(DateTime endsAt, DateTime utcNow) {
  int64_t seconds = (endsAt - utcNow).ticks / TimeSpan::kTicksPerSecond;
  if ((endsAt - utcNow).ticks <= 0) return Texts::kBanIsOver;
  // Read from the left: hours, minutes, seconds.
  std::string clock = IsolateLeftToRight(
      fmt::format("{:02}:{:02}:{:02}", seconds / 3600 % 24, seconds / 60 % 60, seconds % 60));
  int64_t days = seconds / 86400;
  return days > 0 ? fmt::format("{} روز {}", days, clock) : clock;
}

Ban Read(const JsonObject& result, DateTime utcNow) {
  JsonObject details = GetLimitedAccountDetails(result);
  std::string duration = TextOf(FindIgnoringCase(details, "time"));
  if (IsBlank(duration)) duration = TextOf(FindIgnoringCase(result, "time"));
  return {FindBanEnd(result, utcNow), FormatBanDuration(duration),
          FormatBanMessage(TextOf(FindIgnoringCase(details, "reason")))};
}

}  // namespace shell::BanDetails
