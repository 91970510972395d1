// Who may take part in the free competition, as the server has it.
#pragma once

#include <optional>
#include <set>
#include <string>

#include "platform/objects/Callback.h"

namespace profile {

struct FreeCompetitionConfig {
  bool isActive = true;
  int requiredLevel = 2;
  // For whoever may not enter; "{level}" stands for the needed one. Empty: the menu's own words.
  std::string lockedTitle, lockedMessage, disabledTitle, disabledMessage;
  std::set<std::string> allowedUsers;  // take part although it is not active

  bool IsAllowedUser(std::string_view uniqueId) const;

  // Asks the server. The answer is what was read last; none where nothing ever was.
  static void Fetch(Callback<const FreeCompetitionConfig*> onLoaded = {});
  static const std::optional<FreeCompetitionConfig>& Cached();
};

}  // namespace profile
