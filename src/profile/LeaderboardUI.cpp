#include "profile/LeaderboardUI.h"

#include <fmt/format.h>

#include "economy/ProgressManager.h"
#include "platform/text/Utf.h"
#include "platform/time/PersianCalendar.h"
#include "server_client/core/News.h"
#include "server_client/core/QuarnServer.h"
#include "server_client/services/People.h"
#include "ui_kit/AutoPanelAnimator.h"
#include "ui_kit/Doors.h"
#include "ui_kit/Players.h"

namespace profile {
namespace {

constexpr char kNobody[] = "کاربر ناشناس", kNoClan[] = "اتحاد ناشناس";

// The present name and looks: those in the row are as old as the board.
QuarnServer::Person PlayerOf(const LeaderboardRow& row) {
  return QuarnServer::People::Now(row.AccountId, QuarnServer::Person(row.Nickname, row.AvatarFlexData));
}

void Show(const QuarnServer::Person& player, Image& avatar, Label& level) {
  Picture portrait = AvatarPicture(player.Portrait.empty() ? "Avatar01" : player.Portrait);
  if (portrait) avatar.SetPicture(portrait);
  level.SetText(std::to_string(economy::ProgressManager::GetLevelFromTotalXP(player.XP.value_or(0))));
}

const std::string& Or(const std::string& name, const std::string& fallback) {
  return name.empty() ? fallback : name;
}

void PreviewsClan(Component& row, const std::string& clanId) {
  if (auto* button = row.node.Get<Button>())
    row.Listen(button->onTap, [&clanId] {
      auto* clans = Scenes::Find<ClanPreviewOpener>();
      if (clans && !clanId.empty()) clans->OpenPreview(clanId);
    });
}

}  // namespace

// --- A row

void LeaderboardRowUI::OnCreate() { PreviewsClan(*this, clanId); }

void LeaderboardRowUI::ShowPlace(int rank, int delta, int score) {
  static constexpr const char* kMedals[] = {"Pictures/Leaderboard/First", "Pictures/Leaderboard/Second",
                                            "Pictures/Leaderboard/Third"};
  bool hasMedal = rank >= 1 && rank <= 3;
  rankText->SetText(std::to_string(rank));
  rankText->node.SetActive(!hasMedal);
  medal->node.SetActive(hasMedal);
  if (hasMedal) medal->SetPicture(Picture::Load(kMedals[rank - 1]));
  scoreText->SetText(Amount(score));
  deltaText->SetText(delta > 0 ? fmt::format("▲{}", delta) : delta < 0 ? fmt::format("▼{}", -delta) : "");
  deltaText->SetTextColor(delta > 0 ? kGain : kLoss);
}

void LeaderboardRowUI::Setup(const LeaderboardRow& row) {
  clanId.clear();
  ShowPlace(row.Rank, row.Delta, row.Score);
  QuarnServer::Person player = PlayerOf(row);
  Show(player, *avatarImage, *levelText);
  NameLabels{nicknameText, nicknameText_outline, nicknameText_Gold}.Show(Or(player.Nickname, kNobody),
                                                                         player.IsPremium);
  GoldenPattern->SetActive(player.IsPremium);
  bool isMine = !row.AccountId.empty() && row.AccountId == QuarnServer::AccountId();
  backgroundImage->SetColor(isMine ? selfColor : normalColor);
  profileButton->Clear();
  profileButton->SetLeaderboardRow(row);
}

void LeaderboardRowUI::SetupClan(const ClanLeaderboardRow& row, bool isMyClan) {
  clanId = row.ClanId;
  ShowPlace(row.Rank, row.Delta, row.Score);
  if (emblem) emblem->SetPicture(EmblemPicture(row.EmblemIndex));
  NameLabels{nicknameText, nicknameText_outline, nicknameText_Gold}.Show(Or(row.Name, kNoClan), false);
  GoldenPattern->SetActive(false);
  backgroundImage->SetColor(isMyClan ? selfColor : normalColor);
  profileButton->Clear();
}

// --- The podium

void LeaderboardTopRankUI::OnCreate() { PreviewsClan(*this, clanId); }

void LeaderboardTopRankUI::SetClanLayout(bool clan) {
  avatarFrame->SetActive(!clan);
  emblem->node.SetActive(clan);
}

void LeaderboardTopRankUI::Setup(const LeaderboardRow& row) {
  clanId.clear();
  SetClanLayout(false);
  QuarnServer::Person player = PlayerOf(row);
  Show(player, *avatarImage, *levelText);
  NameLabels{nicknameText, nicknameText_Outline, nicknameText_Gold}.Show(Or(player.Nickname, kNobody),
                                                                         player.IsPremium);
  scoreText->SetText(Amount(row.Score));
  profileButton->Clear();
  profileButton->SetLeaderboardRow(row);
}

void LeaderboardTopRankUI::SetupClan(const ClanLeaderboardRow& row) {
  clanId = row.ClanId;
  SetClanLayout(true);
  emblem->SetPicture(EmblemPicture(row.EmblemIndex));
  NameLabels{nicknameText, nicknameText_Outline, nicknameText_Gold}.Show(Or(row.Name, kNoClan), false);
  scoreText->SetText(Amount(row.Score));
  profileButton->Clear();
}

// --- The boards

void LeaderboardUI::OnCreate() {
  Instance = *this;
  rows->SetSource(*this);
  Listen(closeButton->onTap, [this] { ClosePanel(); });
  Listen(infoButton->onTap, [this] { OpenInfo(); });
  Listen(retryButton->onTap, [this] { SwitchTab(std::string(currentTab)); });
  for (auto& button : closeInfoButtons)
    Listen(button->onTap, [this] { AutoPanelAnimator::ClosePopup(infoPopup); });
  for (auto [button, tab] : {std::pair{monthlyTabBtn, "monthly"}, std::pair{weeklyTabBtn, "weekly"},
                             std::pair{dailyTabBtn, "daily"}, std::pair{clanTabBtn, "clan_weekly"}})
    Listen(button->onTap, [this, tab] { SwitchTab(tab); });
  // Ignores an answer for the other kind of board that comes after a change of tab.
  auto follow = [this](Event<>& event, bool ofClans, bool& flag) {
    Listen(event, [this, ofClans, &flag] { flag |= ofClans == IsClanTab(); });
  };
  follow(LeaderboardManager::OnLeaderboardUpdated(), false, needsRefresh);
  follow(LeaderboardManager::OnClanLeaderboardUpdated(), true, needsRefresh);
  follow(LeaderboardManager::OnPreviousTop3Updated(), false, needsPodiumRefresh);
  follow(LeaderboardManager::OnPreviousClanTop3Updated(), true, needsPodiumRefresh);
  Follow(*this, News::Time, [this] {
    if (panel->IsVisible()) SwitchTab(std::string(currentTab));
  });
  Follow(*this, News::People, [this] {
    rows->Reload();
    if (rank1Holder->node.IsActive()) RefreshPodium();
  });
}

void LeaderboardUI::OpenPanel() {
  infoPopup->SetActive(false);
  AutoPanelAnimator::OpenPopup(panel);
  SwitchTab("monthly");
}

void LeaderboardUI::ClosePanel() { AutoPanelAnimator::ClosePopup(panel); }

void LeaderboardUI::SwitchTab(const std::string& boardType) {
  currentTab = boardType;
  bool daily = boardType == "daily", monthly = boardType == "monthly";
  tabBannerImage->SetPicture(daily ? dailyBannerSprite : monthly ? monthlyBannerSprite : weeklyBannerSprite);
  for (auto [button, tab] : {std::pair{monthlyTabBtn, "monthly"}, std::pair{weeklyTabBtn, "weekly"},
                             std::pair{dailyTabBtn, "daily"}, std::pair{clanTabBtn, "clan_weekly"}})
    button->node.SetActive(boardType != tab);
  podiumTitleText->SetText(daily                   ? "سلاطین روز گذشته"
                           : boardType == "weekly" ? "سلاطین هفته گذشته"
                           : monthly               ? "سلاطین ماه گذشته"
                                                   : "اتحادهای برتر");
  waits = true;
  waiting->SetActive(true);
  needsRefresh = needsPodiumRefresh = false;
  emptyMessage->SetActive(false);
  rows->ReloadAt(1);
  for (auto& place : {rank1Holder, rank2Holder, rank3Holder}) place->node.SetActive(false);
  if (IsClanTab()) {
    LeaderboardManager::FetchClanLeaderboard();
    LeaderboardManager::FetchPreviousClanTop3();
  } else {
    LeaderboardManager::FetchLeaderboard(boardType);
    LeaderboardManager::FetchPreviousTop3(boardType);
  }
}

void LeaderboardUI::OnFrame() {
  if (std::exchange(needsRefresh, false)) RefreshList();
  if (std::exchange(needsPodiumRefresh, false)) RefreshPodium();
  if (panel->IsVisible())
    timerText->SetText(TimerText(RemainingTime(currentTab, QuarnServer::ServerTime_utc())));
}

void LeaderboardUI::RefreshList() {
  waits = false;
  waiting->SetActive(false);
  auto& mine = LeaderboardManager::MyClanRow();
  addsMyClan = IsClanTab() && mine && std::ranges::none_of(LeaderboardManager::ClanRows(), [&](auto& clan) {
                 return !clan.ClanId.empty() && clan.ClanId == mine->ClanId;
               });
  emptyMessage->SetActive(RowCount() == 0);
  bool isLost = IsClanTab() ? LeaderboardManager::AreClansLost() : LeaderboardManager::AreRowsLost();
  lostState->SetActive(isLost);
  nobody->SetActive(!isLost);
  rows->ReloadAt(1);
}

int LeaderboardUI::RowCount() {
  if (waits) return 0;
  return static_cast<int>(IsClanTab() ? LeaderboardManager::ClanRows().size() + addsMyClan
                                      : LeaderboardManager::Rows().size());
}

void LeaderboardUI::FillRow(Node& shown, int index) {
  auto& view = *shown.Get<LeaderboardRowUI>();
  auto at = static_cast<size_t>(index);
  if (!IsClanTab()) return view.Setup(LeaderboardManager::Rows()[at]);
  auto& clans = LeaderboardManager::ClanRows();
  auto& mine = LeaderboardManager::MyClanRow();
  const ClanLeaderboardRow& clan = at < clans.size() ? clans[at] : *mine;
  view.SetupClan(clan, mine && (at == clans.size() || (!clan.ClanId.empty() && clan.ClanId == mine->ClanId)));
}

void LeaderboardUI::RefreshPodium() {
  Ref<LeaderboardTopRankUI> places[] = {rank1Holder, rank2Holder, rank3Holder};
  for (auto& place : places) place->node.SetActive(false);
  auto show = [&](auto& winners, auto setup) {
    for (auto& winner : winners)
      if (winner.Rank >= 1 && winner.Rank <= 3) {
        auto& place = *places[winner.Rank - 1];
        place.node.SetActive(true);
        (place.*setup)(winner);
      }
  };
  if (IsClanTab())
    show(LeaderboardManager::PreviousClanTop3Rows(), &LeaderboardTopRankUI::SetupClan);
  else
    show(LeaderboardManager::PreviousTop3Rows(), &LeaderboardTopRankUI::Setup);
}

// --- The time that is left

TimeSpan LeaderboardUI::RemainingTime(std::string_view tab, DateTime nowUtc) {
  constexpr double kDay = 86'400;
  DateTime now = nowUtc + kBoardsAhead;
  auto fields = now.Split();
  DateTime today = DateTime::Of(fields.year, fields.month, fields.day), end = now;
  if (tab == "daily") end = today + TimeSpan::FromSeconds(kDay);
  if (tab == "weekly" || tab == "clan_weekly") {
    int days = (13 - fields.weekday) % 7;  // weeks begin with Saturday
    end = today + TimeSpan::FromSeconds(kDay * (days ? days : 7));
  }
  if (tab == "monthly") {
    PersianDate date = PersianDate::Of(now);
    end = PersianDate{date.year, date.month + 1, 1}.Begin();
  }
  return std::max(end - now, TimeSpan());
}

std::string LeaderboardUI::TimerText(TimeSpan left) {
  int64_t seconds = left.ticks / TimeSpan::kTicksPerSecond, days = seconds / 86'400;
  std::string time = fmt::format("{:02}:{:02}:{:02}", seconds / 3600 % 24, seconds / 60 % 60, seconds % 60);
  return days ? fmt::format("{}d {}", days, time) : time;
}

void LeaderboardUI::OpenInfo() {
  infoText->SetText(InfoTextFor(currentTab));
  AutoPanelAnimator::OpenPopup(infoPopup);
}

const char* LeaderboardUI::InfoTextFor(std::string_view tab) {
  if (tab == "daily") return "مجموع کاپ‌های دریافتی در طول امروز";
  if (tab == "weekly") return "مجموع کاپ‌های دریافتی در طول هفته";
  if (tab == "clan_weekly")
    return "مجموع کاپ‌های دریافتی اعضای اتحاد در طول هفته";
  return "در انتهای هر ماه کاپ‌های بالای 8000 به صورت نسبی به بازه بین 8000 تا 10000 تبدیل خواهند شد.\n"
         "جوایز: نفر اول 900 اسکناس، نفر دوم 500 اسکناس، نفر سوم 300 اسکناس و نفرات چهارم تا دهم 100 "
         "اسکناس";
}

}  // namespace profile
