// The player's experience points (XP), trophies and level, and the level of any XP.
#pragma once

#include "platform/objects/Event.h"

namespace economy::ProgressManager {

int32_t XP();
int32_t Trophy();
int32_t CurrentLevel();
Event<int32_t>& OnXpChanged();  // with the new total
Event<int32_t>& OnTrophyChanged();

void Init();  // listens to logins from now on; may be called again
bool IsInitialized();

// Synchronises the data tree with the server, raises both events, and then calls `onComplete`. It never
// completes while the connection is lost.
void Refresh(Callback<> onComplete = {});

int32_t GetLevelFromTotalXP(int32_t totalXP);
int32_t GetTotalXpRequiredForLevel(int32_t targetLevel);  // at which that level begins

}  // namespace economy::ProgressManager
