// The boards of the month, the week, the day and the clans, with the winners of the period before.
#pragma once

#include <array>

#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"
#include "platform/ui/ScrollView.h"
#include "profile/ProfilePanelUI.h"

namespace profile {

class LeaderboardRowUI : public Component {
 public:
  Ref<Label> rankText, nicknameText, nicknameText_outline, nicknameText_Gold;
  Ref<Node> NormalNameAssets, GoldenNameAssets, GoldenPattern;
  Ref<Label> scoreText, deltaText, levelText;
  Ref<Image> avatarImage;
  Ref<Surface> backgroundImage;
  Color normalColor{1, 1, 1, 0.075f};
  Color selfColor{1, 0.62f, 0.12f, 0.55f};
  Ref<ProfileButton> profileButton;
  std::string clanId;

  // Beyond the Part: the first three have a medal for their rank, clans their emblem.
  Ref<Image> medal, emblem;
};

class LeaderboardTopRankUI : public Component {
 public:
  Ref<Label> nicknameText, nicknameText_Outline, nicknameText_Gold, scoreText, levelText;
  Ref<Image> avatarImage;
  Ref<ProfileButton> profileButton;
  Ref<Node> avatarFrame, cupBar;
  std::string clanId;
  Ref<Image> emblem;  // where a clan stands

  void SetClanLayout(bool clan);
};

class LeaderboardUI : public Component {
 public:
  Ref<Node> panel, content;
  Template<LeaderboardRowUI> row, clanRow;
  Ref<Node> emptyMessage;
  Ref<Button> openButton, closeButton;
  Ref<Button> monthlyTabBtn, weeklyTabBtn, dailyTabBtn, clanTabBtn;  // that of the present tab is hidden
  Ref<Image> tabBannerImage;
  Picture dailyBannerSprite, weeklyBannerSprite, monthlyBannerSprite;
  Ref<ScrollView> leaderboardScrollRect;
  Ref<Button> infoButton;
  Ref<Node> infoPopup;
  Ref<Label> infoText, timerText, podiumTitleText;
  Ref<LeaderboardTopRankUI> rank1Holder, rank2Holder, rank3Holder;
  std::string currentTab = "monthly";
};

LeaderboardUI& LeaderboardLayout(Node& screen);
LeaderboardRowUI& LeaderboardRowLayout(Node& list, bool clan);

}  // namespace profile
