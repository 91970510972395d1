// A ban from the chats that the player doesn't notice: messages reach nobody, but are kept on the device for
// a day and shown among the others.
#pragma once

#include <string>
#include <vector>

#include "platform/objects/Callback.h"
#include "platform/time/DateTime.h"
#include "platform/time/Routine.h"

namespace social::ChatShadowBan {

struct Entry {
  std::string Id;  // begins with "shadow_"
  std::string Type, Body;
  DateTime SentUtc;
};

bool IsActive();

// `roomKey` is a room's id, or "clan:" and the clan's id. Kept for each account: the 40 newest entries of a
// room, oldest first.
Entry Remember(std::string_view roomKey, std::string_view type, std::string_view body);
std::vector<Entry> Get(std::string_view roomKey);
void Forget(std::string_view roomKey, std::string_view id);

// The server refuses a message first and reports the ban a moment later. `done` hears whether the ban has
// become active within `timeout` seconds. Start it with Run().
Routine WaitForActivation(double timeout, Callback<bool> done);

}  // namespace social::ChatShadowBan
