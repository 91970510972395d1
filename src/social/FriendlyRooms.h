// What the chats ask of friendly rooms. Whoever runs those joins in at the start of the app; until then
// nothing happens.
#pragma once

#include <functional>
#include <string>

#include "platform/objects/Callback.h"

namespace social {

struct FriendlyRooms {
  static inline std::function<void(const std::string& code)> Join;
  // Makes a room and hands its code to `publish`; `completed` runs when the attempt has ended, in every case.
  static inline std::function<void(Callback<const std::string&> publish, Callback<> completed)> Create;
  static inline std::function<void(const std::string& text)> Notify;
};

}  // namespace social
