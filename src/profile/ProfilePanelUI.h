// Any player's profile, and what can be done about that player.
//
//   OpenProfile(accountId);
//
// Of several that are opened one after another only the last one is shown.
#pragma once

#include "framework/data/FlexData.h"
#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"
#include "profile/BadgeManager.h"
#include "profile/Friendship.h"
#include "server_client/services/AccountProfile.h"
#include "server_client/services/People.h"
#include "ui_kit/Doors.h"

namespace profile {

struct LeaderboardRow;

// A badge of the strip: how often it was won, and its name for whoever taps it.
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

// Opens the profile of whoever its row or portrait shows. Lies on the button's own node.
class ProfileButton : public Component {
 public:
  bool openSelfOnClick = false;

  // What has no account changes nothing.
  void SetAsSelf();
  void SetFriend(const QuarnServer::Friends::Friend& entry) { SetTarget(entry.Info.AccountId); }
  void SetSearchResult(const QuarnServer::Friends::SearchResult::Row& row) { SetTarget(row.Info.AccountId); }
  void SetAccountInfo(const QuarnServer::AccountInfo& info) { SetTarget(info.AccountId); }
  void SetLeaderboardRow(const LeaderboardRow& row);
  void Clear() { targetAccountId.clear(); }

  void OnCreate() override;

 private:
  void SetTarget(const std::string& accountId);
  std::string targetAccountId;
};

class ProfilePanelUI : public ProfileOpener {
 public:
  static inline Ref<ProfilePanelUI> Instance;  // of the present scene

  void OpenProfileFromNetwork(const std::string& accountId) override;
  void Open();             // the player's own
  void ShowSelfProfile();  // the same from what the app knows, without the server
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
  Ref<Label> reportToast;  // it also says that the id was copied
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

  int profileLoadVersion = 0;  // answers to older ones are dropped
  bool isSelfProfile = false;
  std::string targetAccountId, currentTelegramId, currentInstagramId, currentRubikaId;
  QuarnServer::Person record;  // as the profile came
  RoutineHandle toast;
};

// Where the scene shows profiles.
void OpenProfile(const std::string& accountId);

ProfilePanelUI& ProfileLayout(Node& screen);

}  // namespace profile
