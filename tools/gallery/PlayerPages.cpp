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

// What the server answers about a player.
constexpr char kShahrzad[] = R"({"user":{"id":"SHZ42","nickname":"شهرزاد","day_old":640,"profile":{
  "Appearance":{"Selected":"Avatar08"},"Progress":{"XP":36000,"Trophy":12480},
  "Stats":{"TotalGames":1936,"TotalWins":1104},"ZiviveRaru":{"IsPremium":1},
  "Badges":{"monthly_1":2,"weekly_1":5,"weekly_3":1,"daily_1":14,"first_win":1,"wins_100":1},
  "SocialMedia":{"Telegram":"shahrzad_1001","Instagram":"shahrzad.tales","Rubika":"shahrzad"}}}})";
constexpr char kArash[] = R"({"user":{"id":"ARSH7","nickname":"آرش کمانگیر","day_old":110,"profile":{
  "Appearance":{"Selected":"Avatar04"},"Progress":{"XP":3700,"Trophy":860},
  "Stats":{"TotalGames":142,"TotalWins":61},"Badges":{"first_win":1,"daily_3":1}}}})";

void ShowProfile(const char* reply) {
  auto& panel = *ProfilePanelUI::Instance;
  panel.OpenProfileFromNetwork("other");
  panel.ShowReply("other", FlexData::Parse(std::string_view(reply)));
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
  MonthlyPrizePanelUI::Instance->ShowIfAny({{{"Cash", 500}, {"Rank", 2}, {"Board", "monthly-1404-7"}}});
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
    {"Profile", MenuWith(ProfileLayout), [] { ShowProfile(kShahrzad); }},
    {"ProfilePlain", MenuWith(ProfileLayout), [] { ShowProfile(kArash); }},
    {"ProfileOwn", MenuWith(ProfileLayout), [] { ProfilePanelUI::Instance->ShowSelfProfile(); }},
    {"ProfileLoading", MenuWith(ProfileLayout),
     [] { ProfilePanelUI::Instance->OpenProfileFromNetwork("other"); }},
    {"ProfileOptions", MenuWith(ProfileLayout),
     [] {
       ShowProfile(kShahrzad);
       Headless::Advance(0.6);
       ProfilePanelUI::Instance->allBadgeSlots[1]->OpenInfoBox();
       Headless::Tap("Options");
     }},
    {"ProfileEditor", MenuWith(EditProfileLayout),
     [] { AutoPanelAnimator::OpenPopup(&EditProfilePanelUI::Instance->node); }},
    {"Portraits", MenuWith(AvatarSelectionLayout),
     [] { AutoPanelAnimator::OpenPopup(&AvatarSelectionPanel::Instance->node); }},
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
