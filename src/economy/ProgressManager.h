// The player's experience, trophies and level, and the curve that turns anybody's experience into a level.
#pragma once

#include "platform/objects/Event.h"

namespace economy::ProgressManager {

int32_t XP();
int32_t Trophy();
int32_t CurrentLevel();
Event<int32_t>& OnXpChanged();  // with the new total
Event<int32_t>& OnTrophyChanged();

void Init();  // follows the logins from now on; any number of calls
bool IsInitialized();

// Asks the server for news. Both events are raised, also without any, and then `onComplete` runs; never while
// the link is down.
void Refresh(Callback<> onComplete = {});

int32_t GetLevelFromTotalXP(int32_t totalXP);
int32_t GetTotalXpRequiredForLevel(int32_t targetLevel);  // at which that level begins

}  // namespace economy::ProgressManager
