#include "economy/SpecialOfferCampaign.h"

#include <fmt/format.h>

#include <climits>
#include <regex>
#include <set>

#include "platform/text/Utf.h"

namespace economy {
namespace {

constexpr int64_t kHour = 3600 * TimeSpan::kTicksPerSecond;
constexpr int kMostHours = 876000;  // a hundred years
const DateTime kEndOfTime{DateTime::Of(9999, 12, 31, 23, 59, 59).ticks + TimeSpan::kTicksPerSecond - 1};

bool IsHttps(std::string_view address) {
  constexpr std::string_view kScheme = "https://";
  return address.size() > kScheme.size() &&
         EqualIgnoringAsciiCase(address.substr(0, kScheme.size()), kScheme) && address[kScheme.size()] != '/';
}

}  // namespace

bool SpecialOfferCampaign::TryUtc(std::string_view given, DateTime& utc) {
  static const std::regex plain(R"(\d{1,2}/\d{1,2}/\d{4} \d{1,2}:\d{2}:\d{2})");
  utc = {};
  std::string text(Trim(given));
  size_t time = text.find('T');
  bool hasZone = time != text.npos &&
                 (text.ends_with('Z') || text.ends_with('z') || text.find_first_of("+-", time) != text.npos);
  if (!hasZone && !std::regex_match(text, plain)) return false;
  if (text.ends_with('z')) text.back() = 'Z';
  auto read = DateTime::Parse(text);
  if (read) utc = *read;
  return read.has_value();
}

bool SpecialOfferCampaign::TryGetWindow(DateTime now, DateTime& windowStart, DateTime& windowEnd,
                                        std::string* reason) const {
  auto no = [&](std::string why) {
    if (reason) *reason = std::move(why);
    return false;
  };
  if (reason) reason->clear();
  if (!IsActive) return no("IsPanelActive is false or its property is missing");
  if (IsBlank(OfferId)) return no("OfferId is empty");
  if (IsBlank(SKU)) return no("SKU is empty");
  if (IsBlank(Image)) return no("Image is empty");
  DateTime start, end = kEndOfTime;
  if (!TryUtc(StartTime, start)) return no("Invalid StartTime: [" + StartTime + "]");
  if (now < start) return no("Not started; StartTime=" + start.Iso());
  if (!IsBlank(EndTime) && (!TryUtc(EndTime, end) || end <= start))
    return no("Invalid EndTime: [" + EndTime + "]");
  if (now >= end) return no("EndTime reached: " + end.Iso());
  if (EqualIgnoringAsciiCase(ScheduleMode, "Fixed")) {
    if (IsBlank(EndTime)) return no("Fixed schedule requires EndTime");
    windowStart = start;
    windowEnd = end;
    return true;
  }
  if (!EqualIgnoringAsciiCase(ScheduleMode, "Cycle") || ActiveHours < 1 || ActiveHours > kMostHours ||
      InactiveHours < 0 || InactiveHours > kMostHours || RepeatCount < 0)
    return no(fmt::format("Invalid schedule: Mode=[{}] ActiveHours={} InactiveHours={} RepeatCount={}",
                          ScheduleMode, ActiveHours, InactiveHours, RepeatCount));
  int64_t period = (ActiveHours + InactiveHours) * kHour;
  int64_t index = (now - start).ticks / period, active = ActiveHours * kHour;
  if (RepeatCount > 0 && index >= RepeatCount) return no("RepeatCount exhausted");
  if ((now - start).ticks % period >= active) return no("Currently in inactive part of cycle");
  windowStart = start + TimeSpan{index * period};
  windowEnd = std::min(end, windowStart + TimeSpan{active});
  return true;
}

std::optional<SpecialOfferData> SpecialOfferCampaign::Select(
    std::span<const SpecialOfferCampaign> offers, DateTime now, const TextPredicate& hasPurchased,
    const TextPredicate& ownsProduct, const TextPredicate& productExists,
    const std::function<void(const std::string&)>& report) {
  std::optional<SpecialOfferData> best;
  int64_t bestPriority = INT64_MIN;
  std::set<std::string> seen;
  auto passOver = [&](const std::string& line) {
    if (report) report(line);
  };
  for (const SpecialOfferCampaign& offer : offers) {
    const std::string& id = offer.OfferId;
    DateTime start, end;
    std::string reason;
    if (IsBlank(id) || !seen.insert(id).second) {
      passOver("Missing or duplicate OfferId: " + id);
    } else if (!offer.TryGetWindow(now, start, end, &reason)) {
      passOver(id + ": " + reason + "; serverUTC=" + now.Iso());
    } else if (offer.Priority <= bestPriority) {
      continue;
    } else if (offer.IsOneTimePurchase && hasPurchased(id)) {
      passOver(id + " already purchased");
    } else if (ownsProduct(offer.SKU)) {
      passOver(id + " SKU already owned or ownership unavailable: " + offer.SKU);
    } else if (!productExists(offer.SKU)) {
      passOver(id + " SKU missing from shop: " + offer.SKU);
    } else if (!IsHttps(offer.Image)) {
      passOver(id + " invalid HTTPS image URL");
    } else {
      bestPriority = offer.Priority;
      best = SpecialOfferData{.isActive = true,
                              .offerId = id,
                              .productId = offer.SKU,
                              .startTimeUtc = start,
                              .endTimeUtc = end,
                              .imageUrl = offer.Image,
                              .buttonText = offer.ButtonText,
                              .rewardCoins = offer.RewardCoins,
                              .rewardCash = offer.RewardCash,
                              .isOneTimePurchase = offer.IsOneTimePurchase};
    }
  }
  return best;
}

}  // namespace economy
