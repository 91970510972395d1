// The daily reward: a calendar of seven days, one claim a day. The server keeps the calendar and pays the
// rewards; a day begins at midnight UTC.
#pragma once

#include <string>
#include <vector>

#include "platform/objects/Event.h"
#include "platform/time/DateTime.h"

namespace economy::DailyRewardManager {

struct DayReward {
  int day = 0, coinAmount = 0, cashAmount = 0;
  std::string description;
};
enum class DayStatus { Claimed, Current, Locked };

// Reads the calendar from the server, and raises OnRewardAvailable if today's reward can be claimed.
void Initialize();
void ClaimReward();

int CurrentDay();  // 8 after the last
bool IsCompleted();
bool IsRewardAvailable();  // as of the last Initialize or ClaimReward
const std::vector<DayReward>& GetAllRewards();
const DayReward* GetRewardForDay(int day);
DayStatus GetDayStatus(int day);
TimeSpan GetTimeUntilReset();

Event<>& OnRewardAvailable();
Event<const DayReward*>& OnRewardClaimed();  // none for a day that isn't in the list
Event<>& OnClaimFailed();  // it can be tried again, unless IsRewardAvailable says that it was taken meanwhile
Event<>& OnAllRewardsClaimed();
Event<>& OnRewardsUpdated();  // the server has sent other amounts

}  // namespace economy::DailyRewardManager
