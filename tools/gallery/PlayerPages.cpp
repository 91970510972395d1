// Profiles, portraits, leaderboards and accounts, filled with players who do not exist.
#include "platform/ui/Headless.h"
#include "profile/AccountLoginRecoveryUI.h"
#include "profile/AvatarSelectionPanel.h"
#include "profile/EditProfilePanelUI.h"
#include "profile/FreeCompetitionPanel.h"
#include "profile/LeaderboardUI.h"
#include "profile/MonthlyPrizePanelUI.h"
#include "profile/PhoneAccountUI.h"
#include "profile/ProfilePanelUI.h"
#include "server_client/core/QuarnServer.h"
#include "shell/menu/ProfileUI.h"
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
// As long and as large as anything gets.
constexpr char kRichest[] =
    R"({"user":{"id":"WWMMWW88","nickname":"شاهزاده‌خانم ماه‌پیشانی","day_old":4000,"profile":{
  "Appearance":{"Selected":"Avatar11"},"Progress":{"XP":49990000,"Trophy":1284500},
  "Stats":{"TotalGames":128450,"TotalWins":101936},"ZiviveRaru":{"IsPremium":1},
  "Badges":{"monthly_1":12,"monthly_2":128,"monthly_3":1,"weekly_1":115,"weekly_2":5,"weekly_3":1,"daily_1":999,
  "daily_2":14,"daily_3":2,"first_win":1,"wins_100":1,"games_500":1},
  "SocialMedia":{"Telegram":"a","Instagram":"b","Rubika":"c"}}}})";

void ShowProfile(const char* reply, const char* account = "other") {
  auto& panel = *ProfilePanelUI::Instance;
  panel.OpenProfileFromNetwork(account);
  panel.ShowReply(account, FlexData::Parse(std::string_view(reply)));
}

// With every row that a profile can have.
void Crowded() {
  ShowProfile(kRichest);
  auto& panel = *ProfilePanelUI::Instance;
  panel.clanNameText->SetText("تیراندازان ماه‌پیشانی البرز");
  panel.clanTrophyText->SetText(Amount(12845000));
  panel.clanEmblem->SetPicture(EmblemPicture(4));
  panel.playerClanBGPanel->SetActive(true);
}

// --- The leaderboard: a server that answers each question about a board

struct Ranked {
  const char *name, *look;  // the key of the portrait, or the emblem's number
  int xp, score, delta;
  bool premium = false;
};
constexpr Ranked kMonth[] = {
    {"رستم", "Avatar09", 82000, 9860, 2, true},
    {"شاهزاده‌خانم ماه‌پیشانی", "Avatar02", 7000000, 1209415, -128},
    {"Kian_77", "Avatar12", 60000, 9120, 4},
    {"بی‌بی ماه", "Avatar06", 52000, 8790, 0, true},
    {"سارا", "Avatar08", 36000, 8312, 3, true},
    {"آقا مرتضی", "Avatar05", 43000, 7955, -2},
    {"تیهو", "Avatar23", 23000, 7604, 0},
    {"پوریا", "Avatar14", 17000, 7388, 6},
    {"نازنین", "Avatar15", 28000, 7150, 1}};
constexpr Ranked kLastMonth[] = {{"شهرزاد", "Avatar08", 90000, 9984, 0, true},
                                 {"بهرام", "Avatar07", 75000, 9871, 0},
                                 {"Mitra", "Avatar03", 65000, 9640, 0}};
constexpr Ranked kClans[] = {{"شیران پارس", "0", 0, 48210, 1}, {"یاران البرز", "5", 0, 46905, -1},
                             {"انارستان", "3", 0, 45130, 2},   {"کاروان شب", "12", 0, 39870, 0},
                             {"موج خزر", "17", 0, 38455, 5},   {"تیراندازان", "4", 0, 36020, -2},
                             {"باغ فین", "2", 0, 35510, 0},    {"سواران", "9", 0, 33940, 1}};

template <size_t N>
JsonObject Board(const Ranked (&ranking)[N]) {
  JsonArray rows;
  for (const Ranked& one : ranking) {
    auto rank = static_cast<int>(rows.size()) + 1;
    std::string id = rank == 5 ? QuarnServer::AccountId() : "a" + std::to_string(rank);
    rows.push_back({{"Rank", rank},
                    {"Delta", one.delta},
                    {"Score", one.score},
                    {"PlayerInfo",
                     {{"AccountId", id},
                      {"Nickname", one.name},
                      {"AvatarFlexData",
                       {{"Appearance", {{"Selected", one.look}}},
                        {"Stats", {{"XP", one.xp}}},
                        {"ZiviveRaru", {{"IsPremium", one.premium ? 1 : 0}}}}}}},
                    {"ClanInfo", {{"ClanId", id}, {"Name", one.name}, {"EmblemIndex", one.look}}}});
  }
  return {{"rows", rows}, {"MyClan", rows[0]}};
}

void Month() {
  LeaderboardUI::Instance->OpenPanel();
  LeaderboardManager::TakeBoard("monthly", Board(kMonth));
  LeaderboardManager::TakeBoard("previous_monthly", Board(kLastMonth));
}

void Clans() {
  LeaderboardUI::Instance->OpenPanel();
  LeaderboardUI::Instance->SwitchTab("clan_weekly");
  LeaderboardManager::TakeBoard("clan_weekly", Board(kClans));
  LeaderboardManager::TakeBoard("previous_clan_weekly", Board(kClans));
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

const std::function<void(Node&)> AccountPages =
    MenuWith([](Node& screen) { PhoneAccounts(screen, *shell::MenuParts::I().settings); });

const AddPages kPages{
    {"Profile", MenuWith(ProfileLayout), [] { ShowProfile(kShahrzad); }},
    {"ProfilePlain", MenuWith(ProfileLayout), [] { ShowProfile(kArash); }},
    {"ProfileCrowded", MenuWith(ProfileLayout), Crowded},
    {"ProfileFriend", MenuWith(ProfileLayout),
     [] {
       QuarnServer::Friends::Heard("friend", QuarnServer::FriendState::Accepted);
       ShowProfile(kArash, "friend");
     }},
    {"ProfileOwn", MenuWith([](Node& screen) { ProfileLayout(screen), EditProfileLayout(screen); }),
     [] { ProfilePanelUI::Instance->ShowSelfProfile(); }},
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
    {"ProfileLinks",
     [](Node& screen) {
       ShowMenu(screen, {.overlays = {[](Node& menu) { shell::ProfilePageLayout(menu); }}});
     },
     [] {
       AutoPanelAnimator::OpenPopup(&Its<shell::ProfileUI>().node);
       Headless::Advance(0.6);
       Headless::Drag("ProfileScroll", {0, 500});
     }},
    {"Leaderboard", MenuWith(LeaderboardLayout), Month},
    {"LeaderboardClans", MenuWith(LeaderboardLayout), Clans},
    {"LeaderboardInfo", MenuWith(LeaderboardLayout),
     [] {
       Month();
       LeaderboardUI::Instance->OpenInfo();
     }},
    {"LeaderboardEmpty", MenuWith(LeaderboardLayout),
     [] {
       LeaderboardUI::Instance->OpenPanel();
       LeaderboardManager::TakeBoard("monthly", {{"rows", JsonArray()}});
     }},
    {"LeaderboardLost", MenuWith(LeaderboardLayout),
     [] {
       LeaderboardUI::Instance->OpenPanel();
       LeaderboardManager::TakeBoard("monthly", {});
     }},
    {"FreeCompetition", MenuWith(FreeCompetitionLayout), [] { FreeCompetitionPanel::Instance->Open(); }},
    {"MonthlyPrize", MenuWith(MonthlyPrizeLayout), Prize},
    {"AccountChoice", AccountPages, [] { AccountLoginRecoveryUI::Instance->OpenSettings(); }},
    {"AccountError", AccountPages,
     [] {
       AccountLoginRecoveryUI::Instance->OpenSettings();
       Headless::Advance(0.5);
       Headless::Tap("Choice/Secondary");
       Headless::Advance(0.5);
       Headless::Tap("Intro/Primary");
       Headless::WaitFor([] { return Headless::IsVisible("Error"); });
     }},
    {"AccountRegister", AccountPages, [] { AccountRecoveryUI::Instance->OpenRegistration(); }},
    {"AccountUnsent", AccountPages,
     [] {
       AccountRecoveryUI::Instance->OpenRegistration();
       AccountRecoveryUI::Instance->waitingPage->ShowUnsent(
           "+983000500", "برای ثبت شماره در بازی این پیامک را بفرستید. کد: 123456789012345");
     }},
    {"SettingsWithPhone", AccountPages, [] { Headless::Tap("Settings"); }},
    {"AccountList", MenuWith(PhoneAccountLayout), Account("Accounts", Accounts)},
};

}  // namespace
