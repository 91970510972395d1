// The badges that players win on the leaderboards and by playing.
//
// The server grants them. BadgeManager claims new ones when the menu starts; the answer also names unclaimed
// monthly prizes, which MonthlyPrizePanelUI shows.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "framework/data/FlexData.h"
#include "platform/objects/Component.h"

namespace profile {

enum class BadgePriority { Monthly = 1, Weekly, Daily, Normal };  // lower ones are shown first

struct BadgeDefinition {
  std::string BadgeId;  // the server's id
  std::string DisplayName;
  const char* BadgeIcon;  // "Pictures/Badges/Monthly1"
  BadgePriority Priority = BadgePriority::Normal;
};

namespace BadgeDatabase {
const std::vector<BadgeDefinition>& Badges();
const BadgeDefinition* GetBadge(std::string_view badgeId);  // none for an unknown one
}  // namespace BadgeDatabase

class BadgeManager : public Component {
 public:
  static inline Ref<BadgeManager> Instance;

  std::map<std::string, int> MyBadges;  // how often each was won, as of the last claim

  void CheckAndClaimPendingBadges();

  void OnCreate() override { Instance = *this; }
  void OnStart() override;
};

// What the strip of a profile shows: badges that were won before those that weren't, then by priority.
struct BadgeCount {
  const BadgeDefinition* badge;
  int count;
};
std::vector<BadgeCount> BadgesInOrder(const FlexData& counts);

}  // namespace profile
