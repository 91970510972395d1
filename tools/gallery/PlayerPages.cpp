// Profiles, portraits, leaderboards and accounts, filled with players who do not exist.
#include "platform/ui/Headless.h"
#include "profile/AvatarSelectionPanel.h"
#include "profile/EditProfilePanelUI.h"
#include "profile/LeaderboardUI.h"
#include "profile/MonthlyPrizePanelUI.h"
#include "profile/PhoneAccountUI.h"
#include "profile/ProfilePanelUI.h"
#include "tools/gallery/Page.h"
#include "ui_kit/AutoPanelAnimator.h"
#include "ui_kit/Players.h"

using namespace platform;
using namespace ui_kit;
using namespace profile;

namespace {

// --- A profile

void ShowProfile(bool premium, bool own) {
  auto& panel = Its<ProfilePanelUI>();
  panel.loadingObj->SetActive(false);
  NameLabels{panel.nicknameText, panel.nicknameText_Outline, panel.nicknameText_Gold}.Show(
      premium ? "شهرزاد" : "آرش کمانگیر", premium);
  panel.uniqueIdText->SetText(premium ? "#SHZ42" : "#ARSH7");
  panel.avatarImage->SetPicture(AvatarPicture(premium ? "Avatar08" : "Avatar04"));
  panel.avatarFrame->SetPicture(AvatarPicture(premium ? "FrameGold" : "FrameLeaf"));
  panel.bannerImage->SetPicture(
      Picture::Load(premium ? "Pictures/Banners/Premium01" : "Pictures/Banners/Normal03"));
  panel.levelText->SetText(premium ? "27" : "9");
  panel.trophyText->SetText(Amount(premium ? 12480 : 860));
  panel.totalGamesText->SetText(Amount(premium ? 1936 : 142));
  panel.totalWinsText->SetText(Amount(premium ? 1104 : 61));
  panel.ageNumberText->SetText(premium ? "2" : "4");
  panel.ageUnitText->SetText(premium ? "سال" : "ماه");
  using Badges = std::vector<std::pair<const char*, int>>;  // those that were won stand first
  Badges badges = premium ? Badges{{"Monthly1", 2}, {"Weekly1", 5},  {"Weekly3", 1}, {"Daily1", 14},
                                   {"Daily2", 9},   {"FirstWin", 1}, {"Streak", 3},  {"Shelem", 1},
                                   {"Palace", 1},   {"Bluffer", 0},  {"Coup", 0},    {"Veteran", 0}}
                          : Badges{{"Daily3", 1},   {"FirstWin", 1}, {"Streak", 2},  {"Night", 1},
                                   {"Monthly1", 0}, {"Monthly2", 0}, {"Weekly1", 0}, {"Weekly2", 0},
                                   {"Daily1", 0},   {"Palace", 0},   {"Bluffer", 0}, {"Coup", 0}};
  for (size_t i = 0; i < panel.allBadgeSlots.size(); ++i) {
    auto& slot = *panel.allBadgeSlots[i];
    auto [badge, count] = badges[i];
    slot.badgeImage->SetPicture(Picture::Load(std::string("Pictures/Badges/") + badge));
    slot.badgeImage->SetColor(count ? slot.unlockedColor : slot.lockedColor);
    slot.multiplierContainer->SetActive(count > 1);
    slot.multiplierText->SetText("x" + std::to_string(count));
    slot.infoTitleText->SetText("قهرمان ماه");
  }
  panel.clanNameText->SetText("شیران پارس");
  panel.clanTrophyText->SetText(Amount(3910));
  panel.socialLinksBGPanel->SetActive(premium);
  panel.btnEditProfile->node.SetActive(own);
  panel.btnSendRequest->node.SetActive(!own);
  panel.btnRequestSent->node.SetActive(false);
  panel.btnRemoveFriend->node.SetActive(false);
  panel.btnOpenDonation->node.SetActive(!own);
  panel.btnOptions->node.SetActive(!own);
  AutoPanelAnimator::OpenPopup(panel.profilePanel);
}

void Editor() {
  auto& editor = Its<EditProfilePanelUI>();
  editor.currentAvatarImage->SetPicture(AvatarPicture("Avatar08"));
  editor.usernameInput->SetText("شهرزاد");
  editor.submitUsernameText->SetText("تایید (۱۰۰۰ سکه)");
  editor.telegramInput->SetText("shahrzad_1001");
  editor.instagramInput->SetText("shahrzad.tales");
  AutoPanelAnimator::OpenPopup(editor.editProfilePanel);
}

void Portraits() {
  auto& selection = Its<AvatarSelectionPanel>();
  for (int i = 1; i <= 24; ++i) {
    AvatarItem& item = selection.cell(*selection.avatarsContainer);
    item.AvatarKey = std::string("Avatar") + (i < 10 ? "0" : "") + std::to_string(i);
    item.AvatarImage->SetPicture(AvatarPicture(item.AvatarKey));
    bool owned = i <= 4 || i == 8, chosen = i == 2;
    item.AlreadyChosen->SetActive(chosen);
    item.ChooseImage->SetActive(owned && !chosen);
    item.BuyButton->node.SetActive(!owned);
    item.TextInAppPrice->SetText(std::to_string(i < 13 ? 250 : i < 18 ? 500 : 1000));
    item.node.SetActive(true);
  }
  AutoPanelAnimator::OpenPopup(selection.panel);
}

// --- The leaderboard

struct Ranked {
  const char *name, *avatar;
  int level, score, delta;
  bool premium = false;
};
constexpr Ranked kMonth[] = {
    {"رستم", "Avatar09", 41, 9860, 2, true}, {"گلنار", "Avatar02", 38, 9415, -1},
    {"Kian_77", "Avatar12", 35, 9120, 4},    {"بی‌بی ماه", "Avatar06", 33, 8790, 0, true},
    {"سارا", "Avatar08", 27, 8312, 3, true}, {"آقا مرتضی", "Avatar05", 30, 7955, -2},
    {"تیهو", "Avatar23", 22, 7604, 0},       {"پوریا", "Avatar14", 19, 7388, 6},
    {"نازنین", "Avatar15", 24, 7150, 1}};

constexpr Ranked kClans[] = {
    {"شیران پارس", "Emblem01", 0, 48210, 1}, {"یاران البرز", "Emblem06", 0, 46905, -1},
    {"انارستان", "Emblem04", 0, 45130, 2},   {"کاروان شب", "Emblem13", 0, 39870, 0},
    {"موج خزر", "Emblem18", 0, 38455, 5},    {"تیراندازان", "Emblem05", 0, 36020, -2},
    {"باغ فین", "Emblem03", 0, 35510, 0},    {"سواران", "Emblem10", 0, 33940, 1}};

void Fill(LeaderboardTopRankUI& place, const Ranked& player) {
  bool clan = player.level == 0;
  place.SetClanLayout(clan);
  NameLabels{place.nicknameText, place.nicknameText_Outline, place.nicknameText_Gold}.Show(player.name,
                                                                                           player.premium);
  if (clan) {
    place.emblem->SetPicture(Picture::Load(std::string("Pictures/Clans/") + player.avatar));
  } else {
    place.avatarImage->SetPicture(AvatarPicture(player.avatar));
    place.levelText->SetText(std::to_string(player.level));
  }
  place.scoreText->SetText(Amount(player.score));
}

void Fill(LeaderboardRowUI& row, const Ranked& player, int rank, bool own) {
  row.rankText->SetText(std::to_string(rank));
  row.rankText->node.SetActive(rank > 3);
  const char* medals[] = {"First", "Second", "Third"};
  if (rank <= 3)
    row.medal->SetPicture(Picture::Load(std::string("Pictures/Leaderboard/") + medals[rank - 1]));
  NameLabels{row.nicknameText, row.nicknameText_outline, row.nicknameText_Gold}.Show(player.name,
                                                                                     player.premium);
  row.GoldenPattern->SetActive(player.premium);
  row.backgroundImage->SetColor(own ? row.selfColor : row.normalColor);
  if (row.emblem) row.emblem->SetPicture(Picture::Load(std::string("Pictures/Clans/") + player.avatar));
  if (row.avatarImage) row.avatarImage->SetPicture(AvatarPicture(player.avatar));
  if (row.levelText) row.levelText->SetText(std::to_string(player.level));
  row.scoreText->SetText(Amount(player.score));
  row.deltaText->SetText(player.delta > 0   ? "▲" + std::to_string(player.delta)
                         : player.delta < 0 ? "▼" + std::to_string(-player.delta)
                                            : "");
  row.deltaText->SetTextColor(player.delta > 0 ? Color{0, 1, 0} : Color{1, 0, 0});
  row.node.SetActive(true);
}

void Month() {
  auto& board = Its<LeaderboardUI>();
  board.monthlyTabBtn->node.SetActive(false);
  board.podiumTitleText->SetText("سلاطین ماه گذشته");
  board.timerText->SetText("11d 09:41:07");
  Fill(*board.rank1Holder, {"شهرزاد", "Avatar08", 44, 9984, 0, true});
  Fill(*board.rank2Holder, {"بهرام", "Avatar07", 39, 9871, 0});
  Fill(*board.rank3Holder, {"Mitra", "Avatar03", 36, 9640, 0});
  int rank = 1;
  for (const Ranked& player : kMonth) {
    Fill(board.row(*board.content), player, rank, rank == 5);
    ++rank;
  }
  AutoPanelAnimator::OpenPopup(board.panel);
}

void Clans() {
  auto& board = Its<LeaderboardUI>();
  board.tabBannerImage->SetPicture(board.weeklyBannerSprite);
  board.clanTabBtn->node.SetActive(false);
  board.podiumTitleText->SetText("اتحاد های برتر");
  board.timerText->SetText("2d 09:41:07");
  Fill(*board.rank1Holder, {"یاران البرز", "Emblem06", 0, 51240, 0});
  Fill(*board.rank2Holder, {"شیران پارس", "Emblem01", 0, 50115, 0});
  Fill(*board.rank3Holder, {"باغ فین", "Emblem03", 0, 47390, 0});
  int rank = 1;
  for (const Ranked& clan : kClans) {
    Fill(board.clanRow(*board.content), clan, rank, rank == 1);
    ++rank;
  }
  AutoPanelAnimator::OpenPopup(board.panel);
}

void Prize() {
  auto& prize = Its<MonthlyPrizePanelUI>();
  prize.messageText->SetText("شما نفر دوم رقابت ماه مهر شدید!");
  prize.amountText->SetText("500");
  prize.claimButtonText->SetText("دریافت جایزه");
  AutoPanelAnimator::OpenPopup(&prize.node);
}

// --- Accounts

std::function<void()> Account(const char* id, std::function<void(PhoneAccountPanelView&)> fill = {}) {
  return [id, fill] {
    auto& page = *Its<PhoneAccountUIRoot>().FindPage(id);
    if (fill) fill(page);
    AutoPanelAnimator::OpenPopup(&page.node);
  };
}

void Accounts(PhoneAccountPanelView& page) {
  const char* players[][2] = {{"شهرزاد", "SHZ42"}, {"سارا", "S4R4"}, {"Sara_old", "SR001"}};
  for (auto [name, id] : players) {
    PhoneAccountRowView& row = page.row(*page.AccountsContent);
    row.SetData(name, id, std::string_view(id) == "S4R4");
    row.node.SetActive(true);
  }
}

const AddPages kPages{
    {"Profile", MenuWith(ProfileLayout), [] { ShowProfile(true, false); }},
    {"ProfileOwn", MenuWith(ProfileLayout), [] { ShowProfile(false, true); }},
    {"ProfileLoading", MenuWith(ProfileLayout),
     [] {
       Its<ProfilePanelUI>().contentObj->SetActive(false);
       AutoPanelAnimator::OpenPopup(Its<ProfilePanelUI>().profilePanel);
     }},
    {"ProfileOptions", MenuWith(ProfileLayout),
     [] {
       ShowProfile(true, false);
       auto& panel = Its<ProfilePanelUI>();
       panel.optionsMenu->SetActive(true);
       panel.allBadgeSlots[1]->infoBox->SetActive(true);
       panel.reportToast->SetActive(true);
     }},
    {"ProfileEditor", MenuWith(EditProfileLayout), Editor},
    {"Portraits", MenuWith(AvatarSelectionLayout), Portraits},
    {"Leaderboard", MenuWith(LeaderboardLayout), Month},
    {"LeaderboardClans", MenuWith(LeaderboardLayout), Clans},
    {"LeaderboardInfo", MenuWith(LeaderboardLayout),
     [] {
       Month();
       auto& board = Its<LeaderboardUI>();
       board.infoText->SetText(
           "در انتهای هر ماه کاپ‌های بالای 8000 به صورت نسبی به بازه بین 8000 تا 10000 تبدیل خواهند شد.\n"
           "جوایز: نفر اول 900 اسکناس، نفر دوم 500 اسکناس، نفر سوم 300 اسکناس و نفرات چهارم تا دهم 100 اسکناس");
       AutoPanelAnimator::OpenPopup(board.infoPopup);
     }},
    {"MonthlyPrize", MenuWith(MonthlyPrizeLayout), Prize},
    {"AccountChoice", MenuWith(PhoneAccountLayout), Account("Choice")},
    {"AccountWaiting", MenuWith(PhoneAccountLayout),
     Account("Waiting", [](PhoneAccountPanelView& page) { page.Value->SetText("00:47"); })},
    {"AccountList", MenuWith(PhoneAccountLayout), Account("Accounts", Accounts)},
};

}  // namespace
