// The server's settings for the free competition: who may take part, and what others are told.
#pragma once

#include <optional>
#include <set>
#include <string>

#include "platform/objects/Callback.h"

namespace profile {

struct FreeCompetitionConfig {
  bool isActive = true;
  int requiredLevel = 2;
  // Shown to players who may not enter. "{level}" becomes the required level. Empty: the menu's own notice.
  std::string lockedTitle, lockedMessage, disabledTitle, disabledMessage;
  std::set<std::string> allowedUsers;  // unique ids that may enter also when it isn't active

  bool IsAllowedUser(std::string_view uniqueId) const;

  // Reads it from the server. `onLoaded` gets the last settings that were read, or none when there are none.
  static void Fetch(Callback<const FreeCompetitionConfig*> onLoaded = {});
  static const std::optional<FreeCompetitionConfig>& Cached();
};

}  // namespace profile
