// Owns the clan service, connects it with the clan tab's view, and refreshes both: access every 15 s, the own
// clan's details every `memberRefreshSeconds`. Shows the number of unread messages on the menu's tab bar.
#pragma once

#include "clans/ClanMenuView.h"

namespace clans {

class ClanMenuController : public Component {
 public:
  Ref<ClanMenuView> view;
  Ref<Label> unreadCountText;        // its node is the badge
  double memberRefreshSeconds = 30;  // at least 10

  ClanService& Service() const { return *service; }  // from OnCreate on

  void OnCreate() override;
  void OnStart() override;
  void OnFrame() override;
  void OnDisable() override;
  void OnPause(bool paused) override;

 private:
  void ReadClans(bool isInFront);
  void FollowAccess();
  Task<> RefreshAccess();
  void RefreshBadge();
  void JoinGame(const std::string& code);
  void OpenProfile(const std::string& accountId);
  void CopyClanInvite(const std::string& tag);

  std::unique_ptr<ClanService> service;
  std::string accessAccount;
  double nextAccessRefresh = 0, nextDetails = 0;  // times, by Clock::RealTime
  bool refreshingAccess = false, hasSuggestions = false, wasMember = false;
};

// Builds the tab's page, and its windows in `overlays`.
ClanMenuController& ClanMenuLayout(Node& page, Node& overlays);

}  // namespace clans
