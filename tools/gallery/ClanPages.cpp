// The clan tab: a player who looks for a clan, makes one, and lives in one. The view is the real one; what a
// server would tell stands here.
#include "clans/ClanAccessClient.h"
#include "clans/ClanMenuController.h"
#include "platform/objects/Global.h"
#include "platform/time/Clock.h"
#include "platform/ui/Headless.h"
#include "social/MessageContextMenuUI.h"
#include "tools/gallery/Page.h"

using namespace platform;
using namespace clans;
using enum ClanRole;

namespace {

constexpr const char* kMe = "acc-1001";

std::string Looks(const char* avatar, int xp = 0, bool isGolden = false) {
  return WriteJson(JsonObject{{"Appearance", JsonObject{{"Selected", avatar}}},
                              {"Stats", JsonObject{{"XP", xp}}},
                              {"ZiviveRaru", JsonObject{{"IsPremium", isGolden ? 1 : 0}}}});
}

const std::vector<ClanSummary>& Clans() {
  static const std::vector<ClanSummary> clans = [] {
    struct Clan {
      int emblem;
      const char *name, *tag;
      int members, score;
    };
    std::vector<ClanSummary> all;
    for (auto [emblem, name, tag, members, score] :
         {Clan{5, "یاران البرز", "ALBZ4", 30, 46905}, Clan{3, "انارستان", "ANAR2", 18, 45130},
          Clan{4, "تیراندازان آرش", "ARSH9", 22, 36020}, Clan{2, "باغ فین", "FIN88", 9, 35510},
          Clan{1, "شاهین‌های شب", "SHAB5", 14, 31870},
          Clan{0, "هم‌خونه", "KHNE3", 5, 12400}})
      all.push_back(
          {.Id = tag,
           .Name = name,
           .Tag = tag,
           .Description =
               "از کوه بالا می‌رویم، از جدول هم. تازه‌کارها هم خوش آمدند!",
           .MemberCount = members,
           .Capacity = 50,
           .EmblemIndex = emblem,
           .TotalScore = static_cast<double>(score)});
    return all;
  }();
  return clans;
}

std::vector<ClanMember> Members() {
  return {{"rostam", "رستم", Looks("Avatar09", 90000, true), Owner, true, false, 9860},
          {kMe, "سارا", Looks("Avatar08", 40000), Admin, true, false, 8312},
          {"golnar", "گلنار", Looks("Avatar02", 30000), Admin, true, true, 7415},
          {"tihu", "تیهو", Looks("Avatar23"), Member, true, false, 5604},
          {"morteza", "آقا مرتضی", Looks("Avatar05"), Member, false, false, 7955},
          {"kian", "Kian_77", Looks("Avatar12"), Member, false, false, 6120},
          {"nazanin", "نازنین", Looks("Avatar15"), Member, false, false, 5150},
          {"pouria", "پوریا که نامش از همهٔ نام‌ها بلندتر است",
           Looks("Avatar14", 1000000, true), Member, false, false, 4388}};
}

struct Told {
  bool hasClan = false, isSilent = false;
  ClanRole role = Admin;
  bool withRequests = false;
  std::vector<ClanMessage> messages;
  bool isFull = false;
};

class PictureGateway : public IClanGateway {
 public:
  explicit PictureGateway(Told told) : told(std::move(told)) {}
  std::string AccountId() const override { return kMe; }
  bool Online() const override { return true; }
  ClanSnapshot Capture() override {
    if (!told.hasClan) return {};
    ClanSnapshot own{.Clan = ClanSummary{.Id = "own",
                                         .Name = "شیران پارس",
                                         .Tag = "SHIR7",
                                         .Description = "بازی تمیز، گپ گرم. هر هفته حداقل سه برد برای جدول.",
                                         .Visibility = ClanVisibility::Private,
                                         .MemberCount = 8,
                                         .Capacity = told.isFull ? 8 : 50,
                                         .MinimumScore = 1000,
                                         .TotalScore = 48210},
                     .Members = Members(),
                     .Blocked = {{"x", "مزاحم_۴۴", Looks("Avatar17")}, {"y", "NoFace", Looks("Avatar24")}},
                     .Messages = told.messages};
    own.Members[1].Role = told.role;
    if (told.withRequests) {
      own.Members.push_back({"bahar", "بهار", Looks("Avatar11", 9000), Pending});
      own.Members.push_back({"saman", "Saman_92", Looks("Avatar13", 3000), Pending});
      own.Members.push_back({"bibi", "بی‌بی ماه", Looks("Avatar06", 50000), Pending});
    }
    return own;
  }
  Task<ClanResult<std::vector<ClanSummary>>> Search(std::string text, int, Cancellation) override {
    co_return ClanResult<std::vector<ClanSummary>>::Ok(text.empty() ? Clans() : std::vector<ClanSummary>());
  }
  Task<ClanResult<ClanSnapshot>> Details(std::string id, Cancellation stop) override {
    if (told.isSilent) co_await Completion<>(stop);
    if (id == "own") co_return ClanResult<ClanSnapshot>::Ok(Capture());
    ClanSnapshot clan{.Members = Members()};
    for (ClanMember& member : clan.Members) member.Id += "2";
    for (const ClanSummary& other : Clans())
      if (other.Id == id) clan.Clan = other;
    co_return ClanResult<ClanSnapshot>::Ok(clan);
  }
  Task<ClanResult<bool>> Execute(ClanCommand, Cancellation) override { co_return ClanResult<bool>::Ok(true); }
  std::string Send(const std::string&, const std::string&) override { return ""; }
  void SendTyping() override {}

  Told told;
};

// --- The tab, with a service that hears only what is told here

void Menu(Node& screen) {
  static Ref<Node> place;
  shell::MenuParts parts;
  parts.pages[shell::FooterMenu::kClan] = [](Node& page) { place = page; };
  parts.overlays = {[](Node& menu) { ClanMenuLayout(*place, menu).SetEnabled(false); },
                    [](Node& menu) { social::MessageMenuLayout(menu); }};
  ShowMenu(screen, std::move(parts));
}

ClanMenuView& View() { return Its<ClanMenuView>(); }
Global<std::unique_ptr<ClanService>> service;

void Open(Told told = {}) {
  shell::FooterMenu::Instance->OpenTab(shell::FooterMenu::kClan);
  ClanAccessClient::TakeStatus({{"Status", "Success"}, {"Allowed", true}});
  *service = std::make_unique<ClanService>(std::make_unique<PictureGateway>(std::move(told)),
                                           std::make_unique<PreferenceClanReadStore>());
  View().SetService(**service);
  View().SetAllianceAccess(true, "");
  View().SetForeground(true);
  (*service)->Search("", 1);
  (*service)->ReadScores();
  Headless::Advance(0.5);
}
void Belong(ClanRole role = Admin) { Open({.hasClan = true, .role = role}); }

DateTime Ago(double minutes) { return Clock::UtcNow() - TimeSpan::FromSeconds(minutes * 60); }

ClanMessage Say(const char* sender, const char* body, double minutes, const char* type = "normal") {
  static int id = 0;
  ClanMessage message{.Id = "m" + std::to_string(++id),
                      .SenderId = sender,
                      .Body = body,
                      .Type = type,
                      .SentAt = Ago(minutes)};
  for (const ClanMember& member : Members())
    if (member.Id == sender) message.SenderName = member.Name, message.Avatar = member.Avatar;
  return message;
}

ClanMessage Gift(const char* buyer, double minutes, const char* until) {
  ClanMessage gift = Say(buyer, "اشتراک طلایی گرفت!", minutes, "golden");
  gift.GiftId = "own|" + std::string(buyer) + "|500|1|" + until + "|k" + gift.Id;
  gift.GiftBuyerId = buyer;
  gift.GiftCoins = 500;
  return gift;
}
constexpr const char *kLater = "650000000000000000", *kOver = "1";

void Chat() {
  ClanMessage joined = Say("tihu", "تیهو به اتحاد پیوست", 31);
  joined.System = true;
  Open({.hasClan = true,
        .messages = {
            Say("golnar", "سلام به همه!", 32), joined,
            Say("rostam",
                "خوش آمدی تیهو! امشب ساعت ۹ میز می‌گذاریم، می‌آیی؟",
                20, "golden"),
            Say("tihu", "حتماً! فقط تازه‌کارم، آرام بازی کنید 😅", 18),
            Say(kMe, "نگران نباش، با من هم‌تیمی شو", 15), Gift("golnar", 9, kLater),
            Say("morteza", "[INVITE]:K7PX", 2)}});
}

void OwnClan() {
  Chat();
  View().ShowPage(ClanMenuView::kMembers);
  Headless::Advance(0.5);
}

void Preview() {
  Open();
  View().OpenPreview("ALBZ4");
  Headless::Advance(0.5);
}

void Tap(const char* name) {
  Headless::Tap(name);
  Headless::Advance(0.5);
}

const AddPages kPages{
    {"ClanExplore", Menu, [] { Open(); }},
    {"ClanNothingFound", Menu,
     [] {
       Open();
       View().search.Input->SetText("شیران جنوب");
       (*service)->Search("شیران جنوب", 1);
     }},
    {"ClanCreate", Menu,
     [] {
       Open();
       Tap("CreateTab");
       View().createForm.EmblemToggles[3]->SetOn(true);
       View().createForm.NameInput->SetText("انارستان");
       View().createForm.DescriptionInput->SetText(
           "هر شب ساعت ۹ دور یک میز. دیر نکنید، چای سرد می‌شود!");
     }},
    {"ClanCreateLong", Menu,
     [] {
       Open();
       Tap("CreateTab");
       View().createForm.DescriptionInput->SetText(
           "هر شب ساعت ۹ دور یک میز. دیر نکنید، چای سرد می‌شود! هر هفته حداقل سه برد برای جدول، و هر کس "
           "نتوانست بیاید از پیش خبر بدهد تا جایش خالی نماند.");
       Tap("DescriptionInput");
     }},
    {"ClanSettings", Menu,
     [] {
       OwnClan();
       Tap("ClanSettingsTab");
     }},
    {"ClanChat", Menu, Chat},
    {"ClanChatEmpty", Menu, [] { Belong(); }},
    {"ClanChatAsked", Menu, [] { Open({.hasClan = true, .withRequests = true}); }},
    {"ClanChatGifts", Menu,
     [] {
       Open({.hasClan = true,
             .messages = {Gift("golnar", 300, kOver), Gift("rostam", 20, kLater), Gift(kMe, 9, kLater)}});
       (*service)->Send("نوش جانتان!");
     }},
    {"ClanPending", Menu, [] { Belong(Pending); }},
    {"ClanPage", Menu, OwnClan},
    {"ClanPageScrolled", Menu,
     [] {
       OwnClan();
       Headless::Drag("InformationScroll", {0, 700});
     }},
    {"ClanPreview", Menu, Preview},
    {"ClanPreviewLoading", Menu,
     [] {
       Open({.isSilent = true});
       View().OpenPreview("ALBZ4");
     }},
    {"ClanRequests", Menu,
     [] {
       Open({.hasClan = true, .withRequests = true});
       View().ShowPage(ClanMenuView::kMembers);
       Headless::Advance(0.5);
       Tap("Requests");
     }},
    {"ClanRequestsFull", Menu,
     [] {
       Open({.hasClan = true, .withRequests = true, .isFull = true});
       View().ShowPage(ClanMenuView::kMembers);
       Headless::Advance(0.5);
       Tap("Requests");
     }},
    {"ClanBlacklist", Menu,
     [] {
       OwnClan();
       Tap("Blacklist");
     }},
    {"ClanMemberMenu", Menu,
     [] {
       Belong(Owner);
       View().ShowPage(ClanMenuView::kMembers);
       Headless::Advance(0.5);
       Tap("تیهو");
     }},
    {"ClanMessageMenu", Menu,
     [] {
       Chat();
       Tap("Bubble");
     }},
    {"ClanConfirmation", Menu,
     [] {
       OwnClan();
       Tap("Leave");
     }},
    {"ClanUnread", Menu,
     [] {
       auto& count = *Its<ClanMenuController>().unreadCountText;
       count.SetText("12");
       count.node.SetActive(true);
     }},
    {"ClanClosed", Menu, [] {
       Open();
       View().SetAllianceAccess(false,
                                "بخش اتحاد از سطح 5 در دسترس قرار می‌گیرد.");
     }}};

}  // namespace
