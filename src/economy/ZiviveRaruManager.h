// The golden path, this game's season pass: thirty levels of two won hands each, with a free reward and one
// for owners of the golden pass. The server keeps the progress and the claimed rewards in the player's data
// trees.
#pragma once

#include <string>

#include "platform/objects/Event.h"

namespace economy::ZiviveRaruManager {

inline constexpr int MAX_LEVEL = 30, WINS_PER_LEVEL = 2;

std::string CurrentSeason();
int HandsWon();             // in this season
int CurrentLevel();         // 0 to 30
int ProgressToNextLevel();  // 0 or 1 hands; 2 at the last level
bool IsPremium();           // owns the golden pass

std::string ClaimedFreeStr();  // the levels whose reward was taken: ",1,2,5,"
std::string ClaimedPremiumStr();
bool IsRewardClaimed(int level, bool checkPremium);
bool CanBeClaimed(int level, bool premium);  // reached, not claimed, and with the pass if it needs it
bool HasAnyUnclaimedReward();

void Initialize();
void Refresh();
Event<>& OnDataUpdated();

// Only one claim runs at a time: during another one, and for a level that isn't reached, nothing is called.
bool IsBusy();
void ClaimReward(int level, bool isPremium, Callback<> onSuccess, Callback<> onError);
void BuyGoldenPass();

}  // namespace economy::ZiviveRaruManager
