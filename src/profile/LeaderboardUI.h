// The leaderboard popup: monthly, weekly, daily and clan boards, each with the top three of the last period.
#pragma once

#include "platform/time/DateTime.h"
#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"
#include "platform/ui/RecycledList.h"
#include "profile/LeaderboardManager.h"
#include "profile/ProfilePanelUI.h"

namespace profile {

// One row. A tap opens the player's profile or the clan's preview. Clans list their members like this too.
class LeaderboardRowUI : public Component {
 public:
  void Setup(const LeaderboardRow& row);
  void SetupClan(const ClanLeaderboardRow& row, bool isMyClan);

  Ref<Label> rankText, nicknameText, nicknameText_outline, nicknameText_Gold;
  Ref<Node> GoldenPattern;
  Ref<Label> scoreText, deltaText, levelText;
  Ref<Image> avatarImage, emblem;  // a player has the first, a clan the second
  Ref<Image> medal;                // instead of the number for ranks 1 to 3
  Ref<Surface> backgroundImage;
  Color normalColor{1, 1, 1, 0.075f};
  Color selfColor{1, 0.9f, 0.5f, 0.3f};
  Ref<ProfileButton> profileButton;

  void OnCreate() override;

 private:
  void ShowPlace(int rank, int delta, int score);
  std::string clanId;
};

// One of the top three of the last period.
class LeaderboardTopRankUI : public Component {
 public:
  void Setup(const LeaderboardRow& row);
  void SetupClan(const ClanLeaderboardRow& row);

  Ref<Label> nicknameText, nicknameText_Outline, nicknameText_Gold, scoreText, levelText;
  Ref<Image> avatarImage, emblem;
  Ref<ProfileButton> profileButton;
  Ref<Node> avatarFrame;

  void OnCreate() override;

 private:
  void SetClanLayout(bool clan);
  std::string clanId;
};

class LeaderboardUI : public Component, public RowSource {
 public:
  static inline Ref<LeaderboardUI> Instance;
  // The time until the board's period ends, by the server's clock. None for an unknown board.
  static TimeSpan RemainingTime(std::string_view tab, DateTime nowUtc);
  static std::string TimerText(TimeSpan left);
  static const char* InfoTextFor(std::string_view tab);

  void OpenPanel();
  void ClosePanel();
  void SwitchTab(const std::string& boardType);
  void OpenInfo();

  Ref<Node> panel;
  Ref<RecycledList> rows;
  Template<LeaderboardRowUI> row, clanRow;
  Ref<Node> emptyMessage;       // holds the next two
  Ref<Node> nobody, lostState;  // the board is empty; it couldn't be fetched
  Ref<Node> waiting;
  Ref<Button> retryButton;
  Ref<Button> closeButton;
  Ref<Button> monthlyTabBtn, weeklyTabBtn, dailyTabBtn, clanTabBtn;  // the current tab's is hidden
  Ref<Image> tabBannerImage;
  Picture dailyBannerSprite, weeklyBannerSprite, monthlyBannerSprite;
  Ref<Button> infoButton;
  std::vector<Ref<Button>> closeInfoButtons;
  Ref<Node> infoPopup;
  Ref<Label> infoText, timerText, podiumTitleText;
  Ref<LeaderboardTopRankUI> rank1Holder, rank2Holder, rank3Holder;

  void OnCreate() override;
  void OnFrame() override;

  int RowCount() override;
  float RowHeight(int) override { return 124; }
  int RowKind(int) override { return IsClanTab(); }
  Node& MakeRow(Node& parent, int kind) override { return (kind ? clanRow : row)(parent).node; }
  void FillRow(Node& shown, int index) override;

 private:
  bool IsClanTab() const { return currentTab == "clan_weekly"; }
  void RefreshList();
  void RefreshPodium();

  std::string currentTab = "monthly";
  bool needsRefresh = false, needsPodiumRefresh = false;
  bool waits = false;       // for an answer; the list is empty meanwhile
  bool addsMyClan = false;  // as the last row, when it isn't among the others
};

LeaderboardUI& LeaderboardLayout(Node& screen);
LeaderboardRowUI& LeaderboardRowLayout(Node& list, bool clan);

}  // namespace profile
