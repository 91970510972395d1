// The golden path: a season's thirty levels, two won hands each, with a present for everybody and one for
// owners of the golden pass. How far the player has come and what was taken stands in the server's trees.
#pragma once

#include <string>

#include "platform/objects/Event.h"

namespace economy::ZiviveRaruManager {

inline constexpr int MAX_LEVEL = 30, WINS_PER_LEVEL = 2;
inline constexpr int kMostHands = 99'999;  // a month has no time for more

std::string CurrentSeason();
int HandsWon();             // 0 to kMostHands
int CurrentLevel();         // 0 to 30
int ProgressToNextLevel();  // in hands; at the end of the path it stays full
bool IsPremium();           // owns the golden pass

bool IsRewardClaimed(int level, bool checkPremium);
bool CanBeClaimed(int level, bool premium);  // now
bool HasAnyUnclaimedReward();                // that can be

void Initialize();
void Refresh();
Event<>& OnDataUpdated();

// One claim at a time. While another one runs, and for a level that isn't reached, neither is called.
bool IsBusy();
void ClaimReward(int level, bool isPremium, Callback<> onSuccess, Callback<> onError);
void BuyGoldenPass();

}  // namespace economy::ZiviveRaruManager
