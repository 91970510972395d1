#include "profile/ProfileParts.h"

#include "economy/DonationPanelUI.h"
#include "economy/HomeShortcuts.h"
#include "profile/AccountLoginRecoveryUI.h"
#include "profile/AvatarSelectionPanel.h"
#include "profile/EditProfilePanelUI.h"
#include "profile/FreeCompetitionPanel.h"
#include "profile/LeaderboardUI.h"
#include "profile/MonthlyPrizePanelUI.h"
#include "profile/PhoneAccountUI.h"
#include "profile/ProfilePanelUI.h"
#include "profile/ProgressManager.h"

namespace profile {

void JoinMenu(shell::MenuParts& menu) {
  menu.homeRight = [others = menu.homeRight](Node& column) {
    if (others) others(column);
    economy::HomeShortcut(column, "Pictures/Leaderboard/Cup", "برترین‌ها", "OpenLeaderboard", 0.2f,
                          [] {
                            if (LeaderboardUI::Instance) LeaderboardUI::Instance->OpenPanel();
                          });
  };
  menu.homeLeft = [others = menu.homeLeft](Node& column) {
    if (others) others(column);
    economy::HomeShortcut(column, "Pictures/Leaderboard/First", "رقابت رایگان", "OpenFreeCompetition", 0.2f,
                          [] {
                            if (FreeCompetitionPanel::Instance)
                              FreeCompetitionPanel::Instance->OpenFromMenu();
                          });
  };
  menu.overlays.emplace_back(FreeCompetitionLayout);
  menu.overlays.emplace_back(LeaderboardLayout);
  menu.overlays.emplace_back(ProfileLayout);
  menu.overlays.emplace_back(EditProfileLayout);
  menu.overlays.emplace_back(AvatarSelectionLayout);
  menu.overlays.emplace_back(PhoneAccounts);
  menu.overlays.emplace_back(MonthlyPrizeLayout);
  menu.overlays.emplace_back([](Node& screen) {
    screen.Add<BadgeManager>();
    screen.Add<FirstTimeAvatarPopup>();
  });
}

void JoinLogin(shell::LoginRoad& road) {
  road.afterLogin.emplace_back(ProgressManager::Init);
  road.afterLogin.emplace_back(AvatarManager::Init);
  road.isSwitchingAccount = AccountLoginRecoveryUI::IsSwitchingAccount;
  road.staysInPlace = {AccountLoginRecoveryUI::IsOpen, PhoneRecoveryBridge::IsRecoveryActive};
}

void JoinTable(table::TableParts& table) {
  table.overlays.emplace_back([](Node& screen, table::DoviUIManager&) {
    ProfileLayout(screen);
    economy::DonationLayout(screen);
  });
  table.openProfile = [](const std::string& accountId) {
    if (ProfilePanelUI::Instance) ProfilePanelUI::Instance->OpenProfileFromNetwork(accountId);
  };
}

}  // namespace profile
