// The popup with any player's profile, and the buttons for friendship, presents and reports.
//
//   OpenProfile(accountId);
//
// When another profile is opened before the answer has come, only the last one is shown.
#pragma once

#include "framework/data/FlexData.h"
#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"
#include "profile/BadgeManager.h"
#include "profile/Friendship.h"
#include "server_client/services/AccountProfile.h"
#include "server_client/services/Friends.h"
#include "server_client/services/People.h"
#include "ui_kit/Doors.h"

namespace profile {

struct LeaderboardRow;

// One badge: its picture, how often it was won, and its name after a tap.
class ProfileBadgeSlot : public Component, public TapHandler, public SelectHandler {
 public:
  void Setup(int count, const BadgeDefinition& badgeDef);
  void OpenInfoBox();
  void CloseInfoBox();

  std::string badgeId;
  Ref<Image> badgeImage;
  Ref<Node> multiplierContainer;
  Ref<Label> multiplierText;
  Ref<Node> infoBox;
  Ref<Label> infoTitleText;
  Color lockedColor{0.3f, 0.3f, 0.3f, 1};
  Color unlockedColor;

  void OnTap(Pointer&) override;
  void OnDeselect() override { CloseInfoBox(); }
};

// Makes a button open a player's profile. Lies on the button's own node.
class ProfileButton : public Component {
 public:
  bool openSelfOnClick = false;

  // Each sets the player to open. An empty account id changes nothing.
  void SetAsSelf();
  void SetLeaderboardRow(const LeaderboardRow& row);
  void SetFriend(const QuarnServer::Friends::Friend& shown) { SetTarget(shown.Info.AccountId); }
  void SetSearchResult(const QuarnServer::Friends::SearchResult::Row& row) { SetFriend(row); }
  void SetAccountInfo(const QuarnServer::AccountInfo& info, QuarnServer::FriendState) {
    SetTarget(info.AccountId);
  }
  void Clear() { targetAccountId.clear(); }

  void OnCreate() override;

 private:
  void SetTarget(const std::string& accountId);
  std::string targetAccountId;
};

class ProfilePanelUI : public ProfileOpener {
 public:
  static inline Ref<ProfilePanelUI> Instance;  // in the current scene

  void OpenProfileFromNetwork(const std::string& accountId) override;
  void Open();             // the player's own
  void ShowSelfProfile();  // the same from local data, without a request
  void ShowReply(const std::string& accountId, const FlexData& reply);
  void Close();
  void CloseImmediately();

  Ref<Node> profilePanel, loadingObj, contentObj;
  Ref<Label> nicknameText, nicknameText_Outline, nicknameText_Gold;
  Ref<Label> uniqueIdText, levelText, trophyText, totalGamesText, totalWinsText, ageNumberText, ageUnitText;
  Ref<Label> clanNameText, clanTrophyText;
  Ref<Image> avatarImage, bannerImage, clanEmblem;
  Ref<Button> btnEditProfile, btnRemoveFriend, btnSendRequest, btnRequestSent, btnOpenDonation;
  Ref<Button> btnOptions, btnReport, btnCopyId;
  Ref<Button> btnTelegramProfile, btnInstagramProfile, btnRubikaProfile;
  Ref<Node> optionsMenu, socialLinksBGPanel, playerClanBGPanel;
  Ref<Label> reportToast;  // after a report, and after copying the id
  std::vector<Ref<ProfileBadgeSlot>> allBadgeSlots;

  void OnCreate() override;

 private:
  struct Facts;

  void Fill(const Facts& facts);
  void ShowAge(int days);
  void ShowSocialLinks(const FlexData& links, bool premium);
  void UpdateBadgesUI(const FlexData& badgesData);
  void ShowPlayer();
  void RefreshButtons();
  void LoadClanData(const std::string& accountId);
  void SetClan(const std::string& clanName, double trophies, int emblem, bool hasClan);

  void ChangeFriendship(Button& pressed, Friendship step);
  void OnClick_OpenEditProfile();
  void OnClick_OpenDonation();
  void OnClick_Report();
  void ShowToast(std::string_view text);
  Routine HideToast();

  int profileLoadVersion = 0;  // grows with each opening and closing: late answers are dropped
  bool isSelfProfile = false;
  std::string targetAccountId, currentTelegramId, currentInstagramId, currentRubikaId;
  QuarnServer::Person record;  // name, portrait and level from the answer
  RoutineHandle toast;
};

// In the current scene's panel, if it has one.
void OpenProfile(const std::string& accountId);

ProfilePanelUI& ProfileLayout(Node& screen);

}  // namespace profile
