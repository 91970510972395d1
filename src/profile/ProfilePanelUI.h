// Any player's profile, and what can be done about that player.
#pragma once

#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"
#include "server_client/services/Friends.h"

namespace profile {

// A badge of the strip: how often it was won, and its name for whoever taps it.
class ProfileBadgeSlot : public Component {
 public:
  std::string badgeId;
  Ref<Image> badgeImage;
  Ref<Node> multiplierContainer;
  Ref<Label> multiplierText;
  Ref<Node> infoBox;
  Ref<Label> infoTitleText;
  Color lockedColor{0.3f, 0.3f, 0.3f, 1};
  Color unlockedColor;

  void OpenInfoBox() {}
  void CloseInfoBox() {}
};

// Opens the profile of whoever its row or portrait shows.
class ProfileButton : public Component {
 public:
  bool openSelfOnClick = false;
  std::string targetAccountId;
  bool isReady = false;
};

class ProfilePanelUI : public Component {
 public:
  static inline Ref<ProfilePanelUI> Instance;

  Ref<Node> profilePanel, loadingObj, contentObj;
  Ref<Label> nicknameText, nicknameText_Outline, nicknameText_Gold;
  Ref<Label> uniqueIdText, levelText, trophyText, totalGamesText, totalWinsText, ageNumberText, ageUnitText;
  Ref<Label> clanNameText, clanTrophyText;
  Ref<Image> avatarImage;
  Ref<Button> btnEditProfile, btnRemoveFriend, btnSendRequest, btnRequestSent, btnOpenDonation;
  Ref<Button> btnOptions, btnReport;
  Ref<Button> btnTelegramProfile, btnInstagramProfile, btnRubikaProfile;
  Ref<Node> editProfilePanel, optionsMenu, reportToast, socialLinksBGPanel, playerClanBGPanel;
  std::vector<Ref<ProfileBadgeSlot>> allBadgeSlots;

  int profileLoadVersion = 0;
  bool isSelfProfile = false;
  std::string targetAccountId, currentTelegramId, currentInstagramId, currentRubikaId;

  // Beyond the Part: what else changes for those with the golden pass.
  Ref<Image> bannerImage, avatarFrame;

  void OnCreate() override { Instance = *this; }
};

ProfilePanelUI& ProfileLayout(Node& screen);

}  // namespace profile
