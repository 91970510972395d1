// The golden path: a season's thirty levels, two won hands each, with a present for everybody and one for
// owners of the golden pass. How far the player has come and what was taken stands in the server's trees.
#pragma once

#include <string>

#include "platform/objects/Event.h"

namespace economy::ZiviveRaruManager {

inline constexpr int MAX_LEVEL = 30, WINS_PER_LEVEL = 2;

std::string CurrentSeason();
int HandsWon();
int CurrentLevel();         // 0 to 30
int ProgressToNextLevel();  // in hands; at the end of the path it stays full
bool IsPremium();           // owns the golden pass

bool IsRewardClaimed(int level, bool checkPremium);
bool HasAnyUnclaimedReward();  // that the player may take now

void Initialize();  // each login brings new trees
void Refresh();
Event<>& OnDataUpdated();

// One claim at a time. While another one runs, and for a level that isn't reached, neither is called.
bool IsBusy();
void ClaimReward(int level, bool isPremium, Callback<> onSuccess, Callback<> onError);
void BuyGoldenPass();

}  // namespace economy::ZiviveRaruManager
