// A ban that the banned player doesn't notice: what they write reaches nobody, but stays on their own device
// for a day and is shown among the others' messages.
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

// Rooms are named by their ids, the chat of a clan by "clan:" and the clan's id. Each account on the device
// gets back only its own, the 40 newest of a room, oldest first.
Entry Remember(std::string_view roomKey, std::string_view type, std::string_view body);
std::vector<Entry> Get(std::string_view roomKey);
void Forget(std::string_view roomKey, std::string_view id);

// The server refuses a message first and tells of the ban a moment later. To be run by the caller; `done`
// hears whether the ban has come within so many seconds.
Routine WaitForActivation(double timeout, Callback<bool> done);

}  // namespace social::ChatShadowBan
