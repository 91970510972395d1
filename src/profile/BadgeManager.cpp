#include "profile/BadgeManager.h"

#include "profile/MonthlyPrizePanelUI.h"
#include "server_client/core/Entity.h"
#include "server_client/core/News.h"
#include "server_client/core/QuarnServer.h"

namespace profile {

const std::vector<BadgeDefinition>& BadgeDatabase::Badges() {
  using enum BadgePriority;
  static const std::vector<BadgeDefinition> kBadges{
      {"monthly_1", "قهرمان ماه", "Pictures/Badges/Monthly1", Monthly},
      {"monthly_2", "نفر دوم ماه", "Pictures/Badges/Monthly2", Monthly},
      {"monthly_3", "نفر سوم ماه", "Pictures/Badges/Monthly3", Monthly},
      {"weekly_1", "قهرمان هفته", "Pictures/Badges/Weekly1", Weekly},
      {"weekly_2", "نفر دوم هفته", "Pictures/Badges/Weekly2", Weekly},
      {"weekly_3", "نفر سوم هفته", "Pictures/Badges/Weekly3", Weekly},
      {"daily_1", "قهرمان روز", "Pictures/Badges/Daily1", Daily},
      {"daily_2", "نفر دوم روز", "Pictures/Badges/Daily2", Daily},
      {"daily_3", "نفر سوم روز", "Pictures/Badges/Daily3", Daily},
      {"first_win", "نخستین برد", "Pictures/Badges/FirstWin"},
      {"wins_100", "صد برد", "Pictures/Badges/AllTricks"},
      {"games_500", "کهنه‌کار: پانصد بازی", "Pictures/Badges/Veteran"}};
  return kBadges;
}

const BadgeDefinition* BadgeDatabase::GetBadge(std::string_view badgeId) {
  auto found = std::ranges::find(Badges(), badgeId, &BadgeDefinition::BadgeId);
  return found == Badges().end() ? nullptr : &*found;
}

void BadgeManager::OnStart() {
  CheckAndClaimPendingBadges();
  server_client::Follow(*this, server_client::News::Time, [this] { CheckAndClaimPendingBadges(); });
}

void BadgeManager::CheckAndClaimPendingBadges() {
  if (!QuarnServer::IsConnected()) return;
  bool hasPrizePanel = MonthlyPrizePanelUI::Instance;
  auto answered = [this](const RPCCallBack& result) {
    JsonObject reply = result.Success ? ParseJsonObject(result.Value) : JsonObject();
    if (TextOf(Find(reply, "Status")) != "Success") return;
    MyBadges.clear();
    FlexData counts = QuarnServer::ProfileFlexData()["Badges"];
    if (const Json* badges = Find(reply, "Badges"); badges && badges->is_object())
      for (auto& [id, value] : badges->get_object()) {
        int count = Int32Of(&value);
        MyBadges[std::string(id)] = count;
        counts[std::string(id)].SetInt(count);
      }
    const Json* prizes = Find(reply, "MonthlyPrizes");
    if (prizes && prizes->is_array() && MonthlyPrizePanelUI::Instance)
      MonthlyPrizePanelUI::Instance->ShowIfAny(prizes->get_array());
  };
  QuarnServer::EntityManager::Call("Manager>Leaderboard", "CheckAndClaimBadges", Bind(this, answered),
                                   {FlexData::Parse(JsonObject{{"PrizePanel", hasPrizePanel}})});
}

std::vector<BadgeCount> BadgesInOrder(const FlexData& counts) {
  std::vector<BadgeCount> badges;
  for (auto& badge : BadgeDatabase::Badges()) badges.push_back({&badge, counts[badge.BadgeId].asIntDef(0)});
  std::ranges::stable_sort(
      badges, {}, [](const BadgeCount& entry) { return std::pair(entry.count <= 0, entry.badge->Priority); });
  return badges;
}

}  // namespace profile
