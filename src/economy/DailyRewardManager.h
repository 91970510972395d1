// The present of each day: seven days with more and more in them. The server keeps the calendar and hands out
// what is in it; a day begins at midnight UTC.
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

// Reads the calendar anew, and says so when there is something to be had.
void Initialize();
void ClaimReward();

int CurrentDay();  // 8 after the last
bool IsCompleted();
bool IsRewardAvailable();  // as last looked up by one of the two above
const std::vector<DayReward>& GetAllRewards();
const DayReward* GetRewardForDay(int day);
DayStatus GetDayStatus(int day);
TimeSpan GetTimeUntilReset();

Event<>& OnRewardAvailable();
Event<const DayReward*>& OnRewardClaimed();  // none for a day that isn't in the list
Event<>& OnClaimFailed();  // it can be tried again, unless IsRewardAvailable says that it was taken meanwhile
Event<>& OnAllRewardsClaimed();
Event<>& OnRewardsUpdated();  // the server has other presents than the app knew

}  // namespace economy::DailyRewardManager
