// Brings the clan tab to life: its service, its view and the mark for unread messages on the menu's bar.
#pragma once

#include "clans/ClanMenuView.h"

namespace clans {

class ClanMenuController : public Component {
 public:
  Ref<ClanMenuView> view;
  Ref<Label> unreadCountText;        // on the badge that comes and goes with it
  double memberRefreshSeconds = 30;  // until the own clan's details are read again; 10 at least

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
  double nextAccessRefresh = 0, nextDetails = 0;  // in real time
  bool refreshingAccess = false;
  bool searchIsOld = true, isSearching = false;
  std::string clan;  // for which others were searched
};

// Fills the tab's page; windows go over everything.
ClanMenuController& ClanMenuLayout(Node& page, Node& overlays);

}  // namespace clans
