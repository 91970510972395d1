// What one player can do about being friends with another, the same on every page. How they stand to each
// other afterwards is told as News::Friends; where the other was faster, a sentence says so.
#pragma once

#include "server_client/services/Friends.h"

namespace profile {

enum class Friendship { Ask, TakeBack, Accept, Reject, End };
void Change(Friendship step, const std::string& accountId, Callback<bool> done = {});

}  // namespace profile
