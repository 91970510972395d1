// Reads what the server tells about a ban, in any of the shapes in which it tells it.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "platform/Json.h"
#include "platform/time/DateTime.h"

namespace shell::BanDetails {

struct Ban {
  std::optional<DateTime> endsAt;  // UTC
  std::string durationLabel;       // "" where the reply names no duration
  std::string message;
};
Ban Read(const JsonObject& loginReply, DateTime utcNow);

std::optional<DateTime> FindBanEnd(const JsonObject& result, DateTime utcNow);
std::optional<DateTime> ParseBanEnd(const Json* token);
std::optional<DateTime> ParseRemainingSeconds(const Json* token, DateTime utcNow);
JsonObject GetLimitedAccountDetails(const JsonObject& result);
std::string FormatBanDuration(std::string_view text);  // "3d" -> a Persian line; "" where it says nothing
std::string FormatBanMessage(std::string_view reason);

// What stands under the message: the time that is left, or that it is over.
std::string Countdown(DateTime endsAt, DateTime utcNow);

}  // namespace shell::BanDetails
