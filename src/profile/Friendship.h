// Sends, withdraws, accepts and rejects friend requests and ends friendships, for all pages. Pages update by
// News::Friends. When a request fails, a message tells the player why.
#pragma once

#include "server_client/services/Friends.h"

namespace profile {

enum class Friendship { Ask, TakeBack, Accept, Reject, End };
void Change(Friendship step, const std::string& accountId, Callback<bool> done = {});

}  // namespace profile
