#include "profile/ProfilePanelUI.h"
#include "ui_kit/Players.h"
#include "ui_kit/Popups.h"
#include "ui_kit/Softness.h"

namespace profile {
namespace {

constexpr float kWidth = 930, kHeight = 1478, kSide = 30;

// The banner with the portrait half below it; beside the portrait the ways to find the player elsewhere.
void Head(Node& panel, ProfilePanelUI& profile) {
  constexpr float kBanner = (kWidth - 24) / 3, kPortrait = 290;
  Node& head = Box(panel, "Head", {kWidth, kBanner + 12 + kPortrait / 2});
  profile.bannerImage = Icon(head, {}, {kWidth - 24, kBanner}, "Banner");
  Pin(profile.bannerImage->node, {0.5f, 1}, {0, 12});
  profile.avatarImage = Portrait(head, "", kPortrait, Rim::Gold);
  Node& portrait = *profile.avatarImage->node.Parent();
  portrait.SetAnchor({0.5f, 0}).SetPivot({0.5f, 0}).SetPosition({0, 0});
  profile.levelText = LevelShield(portrait, "", 104);

  Node& id = Floating(Row(head, {.name = "Id"}));
  Pin(id, {1, 0}, {kSide, 32});
  profile.uniqueIdText = Chip(id, "Icons/Copy", "", 34, "UniqueId");
  profile.uniqueIdText->style.persianDigits = false;
  profile.btnCopyId = Tappable(Springy(id));
  Node& links = Floating(Row(head, {.gap = 8, .name = "SocilaLinksBGPanel"}));
  Pin(links, {0, 0}, {18, 8});
  profile.btnTelegramProfile = RoundButton(links, "Icons/Send", "Telegram", 92, Tones::kTelegram);
  profile.btnInstagramProfile = RoundButton(links, "Icons/Camera", "Instagram", 92, Tones::kInstagram);
  profile.btnRubikaProfile = RoundButton(links, "Icons/Chat", "Rubika", 92, Tones::kRubika);
  profile.socialLinksBGPanel = links;
}

void Stat(Node& row, const char* picture, std::string_view title, Ref<Label>& number,
          Ref<Label>* unit = nullptr) {
  Node& tile = Column(row, {.gap = 2, .padding = {8, 16, 8, 18}, .along = Align::Center, .name = "Stat"});
  Lit(tile, Tones::kDeep, 34).shadow = 0;
  Icon(tile, Picture::Load(picture), {64, 64});
  Node& line = Row(tile, {.gap = 8, .name = "Value"});
  number = Sized(Large(line, "", "Number"), 44, TextWeight::Black);
  number->style.persianDigits = true;
  if (unit) *unit = Sized(Note(line, "", "Unit"), 32, TextWeight::Bold);
  Sized(Note(tile, title), 28, TextWeight::Regular);
}

void BadgeSlot(Node& grid, ProfilePanelUI& profile) {
  Node& place = Box(grid, "BadgeSlot", {});
  place.Add<ProfileBadgeSlot>([&](ProfileBadgeSlot& slot) {
    slot.badgeImage = Icon(place, {}, {}, "Badge");
    slot.badgeImage->node.Stretch(4, 4, 4, 4);
    Node& count = Floating(Row(place, {.padding = Insets::Sides(12, 0), .name = "Multiplier"}));
    Pin(count, {0, 0}, {4, 2});
    Lit(count, Tones::kRed, 20).shadow = 6;
    slot.multiplierContainer = count;
    slot.multiplierText = Sized(Note(count, "", "Count"), 28);
    slot.multiplierText->style.color = {1, 1, 1};
    slot.multiplierText->style.persianDigits = true;

    Node& info = Floating(Row(place, {.padding = Insets::Sides(26, 12), .name = "Info"}));
    Pin(info, {0.5f, 1}, {0, -56});
    Lit(info, {Rgb(0xFBF7EE), Rgb(0xE7DEC9)}, 26).shadow = 20;
    slot.infoTitleText = Sized(Note(info, "", "InfoTitle"), 32);
    slot.infoTitleText->style.color = Rgb(0x1D2B44);
    slot.infoTitleText->style.wrap = false;
    info.SetActive(false);
    slot.infoBox = info;
    profile.allBadgeSlots.push_back(slot);
  });
  Springy(place);
}

void Clan(Node& column, ProfilePanelUI& profile) {
  Node& clan = Row(column, {.gap = 18, .padding = {28, 14, 24, 14}, .name = "PlayerClanBGPanel"});
  Lit(clan, {Rgb(0x2C3F60), Rgb(0x1C2A44)}, 36).shadow = 0;
  profile.clanEmblem = Icon(clan, {}, {84, 84}, "Emblem");
  profile.clanNameText = Sized(Large(clan, "", "ClanNameTXT"), 40);
  Space(clan);
  profile.clanTrophyText = Sum(clan, kTrophy, "", 38, "ClanCupbar");
  profile.playerClanBGPanel = clan;
}

// One of these is shown: what fits between the two players, or the way to change the own profile.
void Actions(Node& column, ProfilePanelUI& profile) {
  Node& row = Row(column, {.gap = 20, .name = "Actions"});
  constexpr float kHeight = 124;
  auto action = [&](const char* icon, const char* text, const char* name, const Tone& tone) -> Button& {
    return SignedButton(row, icon, text, name, {.height = kHeight, .tone = tone});
  };
  profile.btnEditProfile = action("Icons/Edit", "ویرایش پروفایل", "EditProfile", Tones::kSea);
  profile.btnSendRequest = action("Icons/AddFriend", "درخواست دوستی", "SendRequest", Tones::kSea);
  profile.btnRequestSent = action("Icons/Clock", "لغو درخواست", "RequestSent", Tones::kNight);
  profile.btnRemoveFriend = action("Icons/RemoveFriend", "حذف از دوستان", "RemoveFriend", Tones::kNight);
  profile.btnOpenDonation =
      SignedButton(row, "Icons/Gift", "هدیه", "Donate", {.height = kHeight, .width = 300});
}

void Options(Node& panel, ProfilePanelUI& profile) {
  profile.btnOptions = RoundButton(panel, "Icons/Flag", "Options");
  Pin(profile.btnOptions->node, {1, 1}, {28, 28});
  Node& menu = Floating(Column(panel, {.padding = Insets::All(14), .name = "OptionsMenu"}));
  Pin(menu, {1, 1}, {28, 136});
  Lit(menu, Tones::kNight, 36).shadow = 40;
  profile.btnReport = SignedButton(menu, "Icons/Report", "گزارش بازیکن", "Report",
                                   {.height = 100, .width = 400, .tone = Tones::kRed});
  menu.SetActive(false);
  profile.optionsMenu = menu;

  profile.reportToast = Toast(panel, "", Tones::kGreen, "ReportToast");
  Pin(*profile.reportToast->node.Parent(), {0.5f, 0}, {0, -60});  // at 3:4 there is no room further down
}

}  // namespace

ProfilePanelUI& ProfileLayout(Node& screen) {
  Node& panel = MakePopup(screen, "ProfilePanel", {.width = kWidth, .height = kHeight, .side = 0, .gap = 18});
  panel.Get<LinearGroup>()->padding.top = 0;  // the banner begins at the edge
  return screen.Add<ProfilePanelUI>([&](ProfilePanelUI& profile) {
    profile.profilePanel = panel;
    Node& loading = Grow(Box(panel, "Loading", {kWidth, 0}));
    Spinner(loading);
    profile.loadingObj = loading;

    Node& content = Grow(Column(panel, {.gap = 18, .name = "Content"}));
    profile.contentObj = content;
    Head(content, profile);
    Node& column = Grow(Column(content, {.gap = 24,
                                         .along = Align::Spread,
                                         .across = Align::Stretch,
                                         .size = {kWidth - 2 * kSide, 0},
                                         .name = "Facts"}));
    Node& name = Column(column, {.gap = 6, .name = "NamePlace"});
    Space(name, 16);  // the shield reaches down here
    NameLabels labels = PlayerName(name, 62, TextAlign::Center);
    profile.nicknameText = labels.plain;
    profile.nicknameText_Outline = labels.outline;
    profile.nicknameText_Gold = labels.gold;

    Node& stats = Grid(column, {.columns = 4, .cell = {0, 200}, .gap = 16, .name = "Stats"});
    Stat(stats, kTrophy, "کاپ", profile.trophyText);
    Stat(stats, "Pictures/Modes/Dovi", "بازی", profile.totalGamesText);
    Stat(stats, "Pictures/Leaderboard/First", "برد", profile.totalWinsText);
    Stat(stats, "Pictures/Rewards/Calendar", "همراه ما", profile.ageNumberText, &profile.ageUnitText);

    Node& shelf =
        Column(column, {.padding = Insets::Sides(20, 20), .across = Align::Stretch, .name = "Badges"});
    Lit(shelf, Tones::kDeep, 40).shadow = 0;
    Node& badges = Grid(shelf, {.columns = 6, .cell = {0, 0}, .gap = 12, .name = "BadgeGrid"});
    for (int i = 0; i < 12; ++i) BadgeSlot(badges, profile);

    Clan(column, profile);
    Actions(column, profile);
    Options(panel, profile);
    Closable(panel);
  });
}

}  // namespace profile
