#include "platform/device/Device.h"
#include "platform/time/Clock.h"
#include "profile/AccountLoginRecoveryUI.h"
#include "profile/ChatPhoneRegistrationPopup.h"
#include "ui_kit/Goods.h"
#include "ui_kit/Popups.h"
#include "ui_kit/Softness.h"

namespace profile {
namespace {

struct PageLook {
  const char* id;
  const char* icon;
  const char* title;
  const char* message;
  const char* primary = nullptr;
  const char* secondary = nullptr;
  Tone tone = Tones::kSea;
  bool hasValue = false;
  const char* dynamicMessage = "";
};

constexpr PageLook kPages[] = {
    {"Choice", "Icons/Phone", "حساب و شمارهٔ تلفن",
     "با ثبت شماره، حسابتان برای همیشه پیش شما می‌ماند؛ حتی روی گوشی تازه."},
    {"RegisterIntro", "Icons/Shield", "ثبت شماره",
     "یک پیامک آماده می‌کنیم. آن را از شمارهٔ خودتان بفرستید و به بازی برگردید.",
     "ادامه", "بازگشت"},
    {"Intro", "Icons/Key", "بازیابی حساب",
     "پیامک را با همان شماره‌ای بفرستید که حساب را با آن ثبت کرده‌اید.",
     "فرستادن پیامک", "بازگشت"},
    {"Waiting", "Icons/Envelope", "در انتظار پیامک", "پیامک آماده را بفرستید و به بازی برگردید.",
     "پیامک تازه", "بازگشت", Tones::kSea, true},
    {"Accounts", "Icons/Friends", "حساب‌های شما", "کدام حساب را باز کنیم؟", nullptr, "بازگشت"},
    {"Confirm", "Icons/Reply", "ورود به این حساب؟", "", "ورود به این حساب", "بازگشت به فهرست", Tones::kSea,
     false, "{name}\n\u2066#{id}\u2069\n\n{warning}"},
    {"UnlinkConfirm", "Icons/Phone", "شمارهٔ ثبت‌شده",
     "این حساب با شمارهٔ زیر نگه‌داری می‌شود.", "حذف شماره", "انصراف",
     Tones::kRed, true},
    {"Unlinking", "Icons/Clock", "در حال حذف شماره", "چند لحظه صبر کنید…"},
    {"UnlinkDone", "Icons/Friend", "شماره حذف شد",
     "هر وقت خواستید می‌توانید شمارهٔ تازه‌ای ثبت کنید.", "باشه",
     nullptr, Tones::kGreen},
    {"UnlinkError", "Icons/Report", "شماره حذف نشد", "اتصال را بررسی کنید و دوباره تلاش کنید.", "تلاش دوباره",
     "انصراف", Tones::kRed},
    {"Error", "Icons/Report", "انجام نشد", "", "تلاش دوباره", "بازگشت", Tones::kRed, false, "{message}"},
    {"Switching", "Icons/Clock", "در حال ورود",
     "بازی با حساب تازه دوباره باز می‌شود…"},
    {"RegisterWaiting", "Icons/Envelope", "در انتظار پیامک", "پیامک آماده را بفرستید و به بازی برگردید.",
     "پیامک تازه", nullptr, Tones::kSea, true}};

PhoneAccountRowView& AccountRow(Node& list) {
  Node& row = Row(list, {.gap = 22, .padding = {24, 16, 28, 16}, .size = {0, 136}, .name = "Account"});
  Lit(row, Tones::kNight, 36).shadow = 0;
  return row.Add<PhoneAccountRowView>([&](PhoneAccountRowView& view) {
    RoundSign(row, "Icons/Player", Tones::kTeal, 92);
    Node& texts = Grow(Column(row, {.gap = 0, .across = Align::Stretch, .name = "Texts"}));
    view.PlayerName = Sized(Body(texts, ""), 42, TextWeight::Bold);
    view.UniqueId = Note(texts, "");
    view.PlayerName->style.align = view.UniqueId->style.align = TextAlign::Right;
    view.CurrentAccountBadge = *Tag(row, "همین حساب", Tones::kGreen).node.Parent();
    view.ForwardSign = AddSign(row, Sign::Kind::Forward, 32).node;
    view.SelectButton = Tappable(Springy(row));
    view.SelectButton->showsState = false;
  });
}

// One of two roads, with what waits at its end.
Button& Road(Node& panel, const char* icon, std::string_view title, std::string_view note, const Tone& tone,
             const char* name) {
  Node& road = FillAcross(Row(panel, {.gap = 26, .padding = {30, 26, 26, 26}, .name = name}));
  Lit(road, tone, 44);
  RoundSign(road, icon, Tones::kDeep, 116);
  Node& texts = Grow(Column(road, {.gap = 2, .across = Align::Stretch, .name = "Texts"}));
  Sized(Body(texts, title), 42, TextWeight::Bold).style.color = {1, 1, 1};
  Label& line = Note(texts, note);
  line.style.align = TextAlign::Start;
  line.style.color = {1, 1, 1, 0.8f};
  AddSign(road, Sign::Kind::Forward, 34);
  return Tappable(Springy(road));
}

void Unsent(Node& panel, PhoneAccountPanelView& page) {
  Node& card = Column(
      panel,
      {.gap = 14, .padding = Insets::Sides(36, 30), .across = Align::Stretch, .name = "UnsentMessage"});
  Lit(card, Tones::kDeep, 44).shadow = 0;
  FillAcross(card);
  page.unsent = card;
  PopupText(card, "از گوشی خود این پیام را بفرستید به:", "Note");
  page.unsentNumber = Gild(Sized(Title(card, "", "Number"), 54, TextWeight::Bold));
  page.unsentText = PopupText(card, "", "Text");
  page.unsentText->style.persianDigits = false;  // they are to be typed
  page.copyUnsent = SignedButton(card, "Icons/Copy", "کپی شماره و متن", "CopyMessage",
                                 {.height = 104, .tone = Tones::kSlate});
  card.SetActive(false);
}

void Page(Node& root, PhoneAccountUIRoot& pages, const PageLook& look) {
  Node& panel = MakePopup(root, look.id, {.title = look.title, .crown = look.icon, .tone = look.tone});
  panel.Add<PhoneAccountPanelView>([&](PhoneAccountPanelView& page) {
    page.PageId = look.id;
    page.DynamicMessageTemplate = look.dynamicMessage;
    page.Title = *panel.NeedChild("Title").Get<Label>();
    page.Message = PopupText(panel, look.message, "Message");
    if (look.hasValue) {
      Node& value = Row(panel, {.padding = Insets::Sides(60, 14), .name = "ValuePlate"});
      Lit(value, Tones::kDeep, 44).shadow = 0;
      page.Value = Gild(Sized(Title(value, "", "Value"), 84, TextWeight::Black));
      page.Value->style.persianDigits = true;
    }
    if (std::string_view(look.id).ends_with("Waiting")) Unsent(panel, page);
    if (std::string_view(look.id) == "Confirm") page.Message->style.persianDigits = false;  // a name, an id
    if (std::string_view(look.id) == "Accounts") {
      ScrollView& scroll = ScrollList(panel, {.gap = 16, .across = Align::Stretch, .name = "AccountsScroll"});
      scroll.node.Get<LayoutItem>()->height = page.tallestList = 456;  // three accounts
      page.AccountsScroll = scroll;
      page.AccountsContent = scroll.content;
      page.row = AccountRow;
    }
    if (std::string_view(look.id) == "Choice") {
      page.Primary = Road(panel, "Icons/Shield", "ثبت شماره", "برای همین حساب", Tones::kSea, "Primary");
      page.Secondary = Road(panel, "Icons/Key", "بازیابی",
                            "ورود به حسابی که پیش‌تر ثبت کرده‌اید",
                            Tones::kSlate, "Secondary");
    }
    if (look.primary) page.Primary = ActionButton(panel, look.primary, "Primary", look.tone);
    if (look.secondary) page.Secondary = ActionButton(panel, look.secondary, "Secondary", Tones::kSlate);
    page.Close = CloseButton(panel);
    pages.Panels.push_back(page);
  });
}

}  // namespace

void PhoneAccountPanelView::ShowUnsent(const std::string& number, const std::string& text) {
  unsentNumber->SetText(PhoneText(number));
  unsentText->SetText(text);
  copyUnsent->SetTap(Bind(this, [this, number, text] {
    Device::I().clipboard->SetText(number + "\n" + text);
    TextOf(*copyUnsent).SetText("کپی شد");
  }));
  TextOf(*copyUnsent).SetText("کپی شماره و متن");
  unsent->SetActive(true);
}

PhoneAccountUIRoot& PhoneAccountLayout(Node& screen) {
  Node& root = screen.AddChild("PhoneAccountUI").Stretch();
  return root.Add<PhoneAccountUIRoot>([&](PhoneAccountUIRoot& pages) {
    for (const PageLook& look : kPages) Page(root, pages, look);
    pages.Texts["UnsavedAccountWarning"] =
        "حساب کنونی شماره‌ای ندارد و پس از ورود به این حساب دیگر پیدا نمی‌شود.";
  });
}

namespace {

void AskForNumber(Node& root, AccountRecoveryUI& registration) {
  Node& panel = MakePopup(root, "ChatPhoneRegistration",
                          {.title = "یک قدم تا گفت‌وگو", .crown = "Icons/Phone"});
  PopupText(
      panel,
      "برای نوشتن در گفت‌وگوها شمارهٔ تلفن خود را ثبت کنید.");
  root.Add<ChatPhoneRegistrationPopup>([&](ChatPhoneRegistrationPopup& popup) {
    popup.popupRoot = panel;
    popup.registerPhoneButton = ActionButton(panel, "ثبت شماره", "RegisterPhone");
    popup.exitButton = ActionButton(panel, "بعداً", "Exit", Tones::kSlate);
    popup.accountRecovery = registration;
  });
}

}  // namespace

namespace {

// The settings stay open behind the pages, to show the number in the end. Until then they only stand out
// around the smaller ones.
class SettingsBehind : public Component {
 public:
  Ref<Node> settings;

  void OnFrame() override {
    constexpr float kSeconds = 0.15f;
    bool isCovered = std::ranges::any_of(node.Get<PhoneAccountUIRoot>()->Panels, [](auto& page) {
      return page->node.IsActive() && page->node.template GetOrAdd<FadeGroup>().interactable;
    });
    if (!isCovered && shown == 1) return;
    shown = std::clamp(shown + Clock::UnscaledDeltaTime() / (isCovered ? -kSeconds : kSeconds), 0.f, 1.f);
    settings->GetOrAdd<FadeGroup>().SetAlpha(shown);
  }

 private:
  float shown = 1;
};

}  // namespace

AccountLoginRecoveryUI& AccountRecoveryPages(Node& screen) {
  PhoneAccountUIRoot& pages = PhoneAccountLayout(screen);
  auto& client = pages.node.Add<AccountRecoveryClient>();
  return pages.node.Add<AccountLoginRecoveryUI>([&](AccountLoginRecoveryUI& recovery) {
    recovery.ui = pages;
    recovery.client = client;
  });
}

void PhoneAccounts(Node& screen, Node& settings) {
  AccountLoginRecoveryUI& recovery = AccountRecoveryPages(screen);
  PhoneAccountUIRoot& pages = *recovery.ui;
  Node& root = pages.node;
  auto& bridge = root.Add<PhoneRecoveryBridge>();
  auto& registration = root.Add<AccountRecoveryUI>([&](AccountRecoveryUI& binding) {
    binding.recoveryBridge = bridge;
    binding.actionButton = SignedButton(settings, "Icons/Phone", "ثبت شماره", "PhoneAccount",
                                        {.height = 116, .tone = Tones::kSea});
    binding.buttonText = TextOf(*binding.actionButton);
    PhoneAccountPanelView& waiting = *pages.FindPage("RegisterWaiting");
    binding.timerPanel = waiting.node;
    binding.waitingPage = waiting;
    binding.panelTitle = waiting.Title;
    binding.panelStatusText = waiting.Message;
    binding.timerText = waiting.Value;
    binding.resendButton = waiting.Primary;
    binding.closeButton = waiting.Close;
  });
  recovery.registration = registration;
  root.Add<SettingsBehind>().settings = settings;
  AskForNumber(root, registration);
}

}  // namespace profile
