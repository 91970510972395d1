// The clan tab: a player who looks for a clan, makes one, and lives in one.
#include "clans/ClanMenuController.h"
#include "platform/ui/Headless.h"
#include "profile/LeaderboardUI.h"
#include "social/MessageContextMenuUI.h"
#include "tools/gallery/Page.h"
#include "ui_kit/AutoPanelAnimator.h"
#include "ui_kit/Players.h"

using namespace platform;
using namespace ui_kit;
using namespace clans;

namespace {

void Menu(Node& screen) {
  static Ref<Node> place;
  shell::MenuParts parts;
  parts.pages[shell::FooterMenu::kClan] = [](Node& page) { place = page; };
  parts.overlays = {[](Node& menu) { ClanMenuLayout(*place, menu); },
                    [](Node& menu) { social::MessageMenuLayout(menu); }};
  ShowMenu(screen, std::move(parts));
}

ClanMenuView& View() { return Its<ClanMenuView>(); }

// As the view does it when a page comes to the front.
void ShowPage(int page, bool member) {
  shell::FooterMenu::Instance->OpenTab(shell::FooterMenu::kClan);
  auto& view = View();
  view.ExplorePanel->SetActive(page == 0);
  view.ChatPanel->SetActive(page == 1);
  view.CreatePanel->SetActive(page == 3);
  view.ExploreDarkOverlay->SetActive(page != 0);
  view.ChatDarkOverlay->SetActive(page != 1);
  view.CreateDarkOverlay->SetActive(page != 3);
  view.ChatTab->node.SetActive(member);
  view.CreateButton->node.SetActive(!member);
}

// --- Finding one

struct Clan {
  int emblem;
  const char *name, *tag;
  int members, score;
};
constexpr Clan kClans[] = {
    {0, "شیران پارس", "SHIR7", 27, 48210},    {5, "یاران البرز", "ALBZ4", 30, 46905},
    {3, "انارستان", "ANAR2", 18, 45130},      {4, "تیراندازان آرش", "ARSH9", 22, 36020},
    {2, "باغ فین", "FIN88", 9, 35510},        {1, "شاهین‌های شب", "SHAB5", 14, 31870},
    {0, "هم‌خونه", "KHNE3", 5, 12400}};

void Explore() {
  ShowPage(0, false);
  auto& view = View();
  for (const Clan& clan : kClans) {
    auto& row = view.SearchTemplate(*view.SearchRows);
    row.Heading->SetText(clan.name);
    row.Body->SetText(std::string("#") + clan.tag);
    row.Avatar->SetPicture(EmblemPicture(clan.emblem));
    row.MemberCount->SetText(std::to_string(clan.members) + "/30");
    row.Score->SetText(Amount(clan.score));
    row.node.SetActive(true);
  }
}

void NothingFound() {
  ShowPage(0, false);
  View().SearchInput->SetText("شیران جنوب");
  View().SearchEmptyLabel->node.SetActive(true);
  View().SearchEmptyLabel->SetText("نام اتحاد را جستجو کنید یا از دکمهٔ ساخت اتحاد، اتحاد خودتان را بسازید.");
}

// --- Making and changing one

void Create() {
  ShowPage(3, false);
  auto& view = View();
  view.CreateEmblemImage->SetPicture(EmblemPicture(3));
  view.CreateEmblemToggles[3]->SetOn(true);
  view.CreateVisibilityToggles[0]->SetOn(true);
  view.CreateMinimumToggles[1]->SetOn(true);
  view.CreateMinimumLabel->SetText("۵۰۰");
  view.NameInput->SetText("انارستان");
  view.DescriptionInput->SetText(
      "هر شب ساعت ۹ دور یک میز. دیر نکنید، چای سرد می‌شود!");
  TextOf(*view.SaveButton).SetText(Amount(2000));
}

void Settings() {
  ShowPage(1, true);
  auto& view = View();
  view.SettingsEmblemToggles[0]->SetOn(true);
  view.SettingsVisibilityToggles[1]->SetOn(true);
  view.SettingsMinimumToggles[2]->SetOn(true);
  view.SettingsMinimumLabel->SetText("۱٬۰۰۰");
  view.SettingsName->SetText("شیران پارس");
  view.SettingsDescription->SetText("بازی تمیز، گپ گرم. هر هفته حداقل سه برد برای جدول.");
  AutoPanelAnimator::OpenPopup(view.FormPanel);
}

// --- Its chat

ClanListItemView& Say(const char* avatar, const char* name, const char* text, const char* time,
                      bool golden = false) {
  auto& row = View().MessageTemplate(*View().MessageRows);
  row.ChatStyle->SetupClan(name, text, !*avatar, golden, {});
  row.ChatStyle->SetClanAvatar(avatar);
  row.Timestamp->SetText(time);
  row.node.SetActive(true);
  return row;
}

void Event(const char* text) { Say("", "", "", "").ChatStyle->SetupNotice(text); }

void Gift(const char* buyer, const char* label, bool claimable) {
  auto& row = View().GoldenPassGiftTemplate(*View().MessageRows);
  row.Heading->SetText(buyer);
  row.Body->SetText("اشتراک طلایی گرفت؛ سهم شما از صندوق:");
  auto& gift = *row.node.Get<ClanGoldenPassGiftMessageView>();
  gift.RewardAmount->SetText("x 500");
  gift.ClaimLabel->SetText(label);
  gift.SetClaimable(claimable);
  row.node.SetActive(true);
}

void Banner() {
  auto& view = View();
  view.BannerEmblemImage->SetPicture(EmblemPicture(0));
  view.Title->SetText("شیران پارس");
  view.Connection->SetText("آنلاین‌ها: 6/27");
  view.BannerScore->SetText(Amount(48210));
}

void Chat() {
  ShowPage(1, true);
  Banner();
  Say("Avatar02", "گلنار", "سلام به همه!", "32 دقیقه پیش");
  Event("تیهو به اتحاد پیوست");
  Say("Avatar09", "رستم",
      "خوش آمدی تیهو! امشب ساعت ۹ میز می‌گذاریم، می‌آیی؟",
      "20 دقیقه پیش", true);
  Say("Avatar23", "تیهو", "حتماً! فقط تازه‌کارم، آرام بازی کنید 😅",
      "18 دقیقه پیش");
  Say("", "", "نگران نباش، با من هم‌تیمی شو", "15 دقیقه پیش");
  Gift("گلنار", "دریافت جایزه (500 سکه)", true);
  Say("Avatar05", "آقا مرتضی", "[INVITE]:K7PX", "2 دقیقه پیش").ChatStyle->SetClanInvite(true, {});
  View().TypingLabel->SetText("رستم درحال نوشتن ...");
  Headless::Advance(0.1);
  View().MessageScroll->SetVertical(0);
}

void Gifts() {
  ShowPage(1, true);
  Banner();
  Gift("گلنار", "دریافت جایزه (500 سکه)", true);
  Gift("رستم", "دریافت شد", false);
  Gift("سارا", "هدیهٔ اشتراک طلایی شما", false);
  Say("", "", "نوش جانتان!", "وضعیت ارسال نامشخص");
}

void Pending() {
  ShowPage(1, true);
  Banner();
  auto& view = View();
  view.Connection->SetText("آنلاین‌ها: 6/27");
  view.MessageScroll->node.SetActive(false);
  view.SendButton->node.Parent()->SetActive(false);
  view.TypingLabel->node.SetActive(false);
  view.PendingMembershipText->SetText(
      "درخواست عضویت شما فرستاده شد.\nمدیران اتحاد به‌زودی پاسخ می‌دهند.");
  view.PendingMembershipText->node.SetActive(true);
  view.CancelMembershipRequest->node.SetActive(true);
}

// --- Its page

enum Role { kOwner, kAdmin, kMember };
struct Mate {
  const char *name, *avatar;
  Role role;
  const char* state;
  int score;
};
constexpr Mate kMates[] = {
    {"رستم", "Avatar09", kOwner, "آنلاین", 9860},       {"سارا", "Avatar08", kAdmin, "آنلاین", 8312},
    {"گلنار", "Avatar02", kAdmin, "در بازی", 7415},     {"تیهو", "Avatar23", kMember, "آنلاین", 5604},
    {"آقا مرتضی", "Avatar05", kMember, "آفلاین", 7955}, {"Kian_77", "Avatar12", kMember, "آفلاین", 6120},
    {"نازنین", "Avatar15", kMember, "آفلاین", 5150},    {"پوریا", "Avatar14", kMember, "آفلاین", 4388}};

void Members(bool own) {
  auto& view = View();
  int rank = 0;
  for (const Mate& mate : kMates) {
    auto& row = view.MemberRowTemplate(*view.MemberRows);
    row.node.Get<profile::LeaderboardRowUI>()->rankText->SetText(std::to_string(++rank));
    const char* roles[] = {"مالک", "مدیر", "عضو"};
    row.Heading->SetText(mate.name);
    row.Body->SetText(std::string(roles[mate.role]) + " • " + mate.state);
    row.Avatar->SetPicture(AvatarPicture(mate.avatar));
    row.RoleMark->node.SetActive(mate.role != kMember);
    row.RoleMark->SetPicture(
        Picture::Load(mate.role == kOwner ? "Pictures/Clans/LeaderCrown" : "Pictures/Clans/ElderStar"));
    bool there = std::string_view(mate.state) != "آفلاین";
    row.OnlineMark->SetActive(there);
    row.Body->SetTextColor(there ? Rgb(0x9BE8CB) : Theme::kTextSoft);
    row.Score->SetText(Amount(mate.score));
    if (own && rank == 2) row.Background->SetColor(row.node.Get<profile::LeaderboardRowUI>()->selfColor);
    row.node.SetActive(true);
  }
}

void Details(bool own, int emblem, const char* name, const char* tag, int score, const char* text) {
  auto& view = View();
  view.DetailEmblemImage->SetPicture(EmblemPicture(emblem));
  view.DetailName->SetText(name);
  view.DetailTag->SetText(tag);
  view.DetailScore->SetText(Amount(score));
  view.DetailText->SetText(text);
  view.StatMembers->SetText("27/30");
  view.StatType->SetText(own ? "خصوصی" : "عمومی");
  view.StatMinimum->SetText(own ? "1000" : "500");
  for (auto button : {view.ShareClanButton, view.SettingsTab, view.LeaveButton, view.RequestsButton,
                      view.BlacklistTab, view.RefreshMembers})
    button->node.SetActive(own);
  view.JoinButton->node.SetActive(!own);
  view.RequestsCount->SetText("3");
  Members(own);
  AutoPanelAnimator::OpenPopup(view.MembersPanel);
}

void OwnClan() {
  Chat();
  Details(true, 0, "شیران پارس", "#SHIR7", 48210, "بازی تمیز، گپ گرم. هر هفته حداقل سه برد برای جدول.");
}

void Preview() {
  Explore();
  Details(
      false, 5, "یاران البرز", "#ALBZ4", 46905,
      "از کوه بالا می‌رویم، از جدول هم. تازه‌کارها هم خوش آمدند!");
}

void Loading() {
  Explore();
  auto& view = View();
  view.DetailText->SetText("در حال دریافت اطلاعات…");
  view.DetailFacts->SetActive(false);
  view.DetailsBody->SetActive(false);
  view.DetailsLoading->SetActive(true);
  AutoPanelAnimator::OpenPopup(view.MembersPanel);
}

void Requests() {
  OwnClan();
  Headless::Advance(0.5);
  auto& view = View();
  const char* players[][3] = {
      {"بهار", "Avatar11", "14"}, {"Saman_92", "Avatar13", "8"}, {"بی‌بی ماه", "Avatar06", "33"}};
  for (auto [name, avatar, level] : players) {
    Node& row = view.RequestItemTemplate(*view.RequestRows).node;
    row.Find("PlayerName")->Get<Label>()->SetText(name);
    row.Find("AvatarImage")->Get<Image>()->SetPicture(AvatarPicture(avatar));
    row.Find("LevelNumberTXT")->Get<Label>()->SetText(level);
    row.SetActive(true);
  }
  AutoPanelAnimator::OpenPopup(view.RequestsPanel);
}

void Blacklist() {
  OwnClan();
  Headless::Advance(0.5);
  auto& view = View();
  const char* players[][2] = {{"مزاحم_۴۴", "Avatar17"}, {"NoFace", "Avatar24"}};
  int rank = 0;
  for (auto [name, avatar] : players) {
    auto& row = view.MemberRowTemplate(*view.BlacklistRows);
    row.node.Get<profile::LeaderboardRowUI>()->rankText->SetText(std::to_string(++rank));
    row.Heading->SetText(name);
    row.Body->SetText("مسدود");
    row.Avatar->SetPicture(AvatarPicture(avatar));
    row.RoleMark->node.SetActive(false);
    row.OnlineMark->SetActive(false);
    row.Score->node.Parent()->SetActive(false);
    row.node.SetActive(true);
  }
  AutoPanelAnimator::OpenPopup(view.BlacklistPanel);
}

// As ClanContextMenuView::Show places it.
void MemberMenu() {
  OwnClan();
  Headless::Advance(0.5);
  auto& menu = *View().memberPopup;
  menu.Title->SetText("تیهو");
  const std::pair<const char*, bool> kActions[] = {
      {"نمایش پروفایل", false}, {"ارتقا به مدیریت", false}, {"اخراج", true}, {"افزودن به لیست سیاه", true}};
  for (auto [text, negative] : kActions) {
    Button& action = (negative ? menu.NegativeActionTemplate : menu.ActionTemplate)(*menu.Box);
    TextOf(action).SetText(text);
    action.node.SetActive(true);
  }
  menu.Box->SetSize({640, 100 + 106 * 4}).SetPosition({-40, -420});
  AutoPanelAnimator::OpenPopup(&menu.node);
}

void Confirm() {
  OwnClan();
  Headless::Advance(0.5);
  View().ConfirmationText->SetText("مطمئنی می‌خواهی از اتحاد خارج بشی؟");
  AutoPanelAnimator::OpenPopup(View().ConfirmationPanel);
}

void TooFewTrophies() {
  Preview();
  Headless::Advance(0.5);
  auto& view = View();
  view.ConfirmationText->SetText("کاپ کافی برای پیوستن ندارید. حداقل کاپ موردنیاز: 1,000");
  view.ConfirmButton->node.SetActive(false);
  view.CancelConfirmation->node.SetActive(false);
  AutoPanelAnimator::OpenPopup(view.ConfirmationPanel);
}

const AddPages kPages{
    {"ClanExplore", Menu, Explore},
    {"ClanNothingFound", Menu, NothingFound},
    {"ClanCreate", Menu, Create},
    {"ClanSettings", Menu, Settings},
    {"ClanChat", Menu, Chat},
    {"ClanChatGifts", Menu, Gifts},
    {"ClanPending", Menu, Pending},
    {"ClanPage", Menu, OwnClan},
    {"ClanPageScrolled", Menu,
     [] {
       OwnClan();
       Headless::Advance(0.6);
       Headless::Drag("InformationScroll", {0, 700});
     }},
    {"ClanPreview", Menu, Preview},
    {"ClanPreviewLoading", Menu, Loading},
    {"ClanPreviewAsked", Menu,
     [] {
       Preview();
       View().JoinButton->node.SetActive(false);
       View().PendingJoinIndicator->SetActive(true);
     }},
    {"ClanRequests", Menu, Requests},
    {"ClanBlacklist", Menu, Blacklist},
    {"ClanMemberMenu", Menu, MemberMenu},
    {"ClanConfirmation", Menu, Confirm},
    {"ClanMessage", Menu, TooFewTrophies},
    {"ClanUnread", Menu,
     [] {
       auto& controller = *Scenes::Root().GetInChildren<ClanMenuController>();
       controller.unreadCountText->SetText("12");
       controller.unreadBadge->SetActive(true);
     }},
    {"ClanClosed", Menu, [] {
       ShowPage(0, false);
       View().AllianceAccessText->SetText("اتحادها از سطح 5 باز می‌شوند");
       View().AllianceAccessPanel->SetActive(true);
     }}};

}  // namespace
