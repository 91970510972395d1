#include "platform/motion/Tween.h"
#include "platform/objects/Frame.h"
#include "platform/ui/WayBack.h"
#include "profile/AccountLoginRecoveryUI.h"
#include "shell/ShellLooks.h"
#include "shell/ShellScenes.h"
#include "shell/login/ConnectionMonitor.h"
#include "shell/login/LoginManager.h"
#include "shell/login/UpdateManager.h"
#include "table/TableWarmUp.h"
#include "ui_kit/Popups.h"
#include "ui_kit/Softness.h"
#include "ui_kit/Texts.h"

namespace shell {
namespace {

constexpr const char* kTerms[] = {
    "زروانه بازی کارتی آنلاین و گروهی است. سکه‌ها و جایزه‌های آن به پول تبدیل نمی‌شوند.",
    "هر بازیکن مسئول حساب خود است. تقلب، تبانی و استفاده از برنامه‌های کمکی ممنوع است.",
    "در گفت‌وگوها و نام‌ها احترام دیگران را نگه دارید. توهین، آزار و تبلیغ باعث محدودیت حساب می‌شود.",
    "خریدهای درون‌برنامه‌ای از راه فروشگاه انجام می‌شود و پس از تحویل بازگشت ندارد.",
    "نام نمایشی، امتیازها و شناسهٔ دستگاه شما روی سرور بازی نگه‌داری می‌شود.",
};

// The emblem moves into the room above whatever panel stands at the foot of the screen.
class Backstage : public Component {
 public:
  std::vector<Ref<Node>> panels;
  Ref<Node> tallPanel;  // fills the screen
  Ref<Node> crest, bar;

  void OnFrame() override {
    auto open = std::ranges::find_if(panels, [](auto& panel) { return panel->IsVisible(); });
    Node* panel = open == panels.end() ? nullptr : open->Get();
    bool hidden = tallPanel->IsVisible();
    if (panel == shown.Get() && hidden == isHidden) return;
    shown = panel;
    isHidden = hidden;
    Tween(*bar).Fade(panel || hidden ? 0 : 1, 0.25f);
    CancelTweens(*crest);
    Tween(*crest).Fade(hidden ? 0 : 1, 0.25f);
    MakeWay();
  }
  void OnResize() override { MakeWay(); }

 private:
  void MakeWay() {
    constexpr float kSeconds = 0.4f, kSign = 136;  // what stands out above a panel
    Vec2 place;
    float scale = 1;
    if (shown) {
      const Node& whole = *crest->Child(0);
      float height = node.RectSize().y - kDeviceStrip / 2;
      float below = shown->Position().y + shown->RectSize().y + kSign, room = height - below;
      scale = std::clamp(room / (whole.RectSize().y * whole.Scale().y), 0.f, 1.f);
      place.y = below + room / 2 - node.RectSize().y / 2 - whole.Position().y * scale;
    }
    Tween(*crest).Move(place, kSeconds).Ease(Ease::OutQuint);
    Tween(*crest).Scale(scale, kSeconds).Ease(Ease::OutQuint);
  }

  Ref<Node> shown;
  bool isHidden = false;
};

// The emblem breathes a little while the app loads, and rests behind every panel: a still screen costs
// nothing.
class Breathing : public Component {
 public:
  Ref<ProgressBar> loading;
  void OnFrame() override {
    bool loads = loading->node.IsVisible() && loading->Value() > 0;
    if (loads == std::exchange(breathes, loads)) return;
    CancelTweens(node);
    if (loads)
      Tween(node).Scale(1.025f, 1.5f).Ease(Ease::InOutSine).ThereAndBack();
    else
      Tween(node).Scale(1, 0.3f);
  }

 private:
  bool breathes = false;
};

Node& TermsPanel(Node& screen, LoginManager& login) {
  Node& panel = MakePopup(
      screen, "TermsPanel",
      {.title = "شرایط استفاده", .crown = "Pictures/Emblem", .crownSize = 270, .height = 1310, .side = 56});
  panel.Get<AutoPanelAnimator>()->animType = AutoPanelAnimator::AnimType::FadeSlideUp;
  Node& rows =
      *ScrollList(panel, {.gap = 26, .padding = Insets::Sides(8, 4), .across = Align::Stretch}).content;
  for (const char* paragraph : kTerms) Body(rows, paragraph).style.lineSpacing = 1.12f;
  login.acceptButton = ActionButton(panel, "می‌پذیرم و ادامه می‌دهم", "AcceptTerms");
  return panel;
}

// Stands at the foot of the screen, where the thumb is, and leaves the emblem its light.
Node& FootPanel(Node& screen, std::string name, std::string_view title, const char* sign,
                const Tone& tone = Tones::kTeal) {
  Node& panel = MakePopup(screen, std::move(name),
                          {.title = title, .crown = sign, .tone = tone, .width = 880, .gap = 40});
  panel.SetAnchor({0.5f, 0}).SetPivot({0.5f, 0}).SetPosition({0, 120});
  panel.Get<Veil>()->color = {0, 0, 0, 0};
  return panel;
}

Node& RetryPanel(Node& screen, LoginManager& login) {
  Node& panel = FootPanel(screen, "RetryPanel", "اتصال برقرار نشد", "Icons/Offline");
  PopupText(panel, "به سرور بازی نرسیدیم.\nاینترنت خود را بررسی کنید و دوباره تلاش کنید.");
  login.retryButton = ActionButton(panel, "تلاش دوباره", "Retry");
  return panel;
}

Node& MaintenancePanel(Node& screen, LoginManager& login) {
  Node& panel = FootPanel(screen, "MaintenancePanel", "داریم بازی را بهتر می‌کنیم",
                          "Icons/Update");
  PopupText(
      panel,
      "سرور در حال به‌روزرسانی است.\nچند دقیقهٔ دیگر دوباره سر بزنید.");
  login.maintenanceRetryButton = ActionButton(panel, "تلاش دوباره", "RetryMaintenance");
  return panel;
}

Node& BusyPanel(Node& screen, LoginManager& login) {
  Node& panel = FootPanel(screen, "BusyPanel", "سرور الان آماده نیست", "Icons/Friends");
  PopupText(panel, "اینترنت وصل است، ولی سرور راهتان نداد.\nچند دقیقهٔ دیگر دوباره تلاش کنید.");
  login.busyRetryButton = ActionButton(panel, "تلاش دوباره", "RetryBusy");
  return panel;
}

Node& UnknownPanel(Node& screen, LoginManager& login) {
  Node& panel = FootPanel(screen, "UnknownPanel", "حسابتان پیدا نشد", "Icons/Player");
  PopupText(
      panel,
      "سرور بازی حساب این گوشی را نمی‌شناسد.\nاگر شماره‌ای ثبت کرده‌اید، حسابتان با همان برمی‌گردد.");
  login.unknownRetryButton = ActionButton(panel, "تلاش دوباره", "RetryUnknown");
  login.recoverButton = ActionButton(panel, "بازیابی با شمارهٔ تلفن", "Recover", Tones::kSlate);
  login.newPlayerButton = ActionButton(panel, "شروع با حساب تازه", "NewPlayer", Tones::kSlate);
  return panel;
}

Node& NewPlayerPanel(Node& screen, LoginManager& login) {
  Node& panel = FootPanel(screen, "NewPlayerPanel", "حساب تازه؟", "Icons/Report", Tones::kRed);
  PopupText(
      panel,
      "حساب تازه از صفر شروع می‌شود. حساب پیشین، اگر شماره‌ای نداشته باشد، دیگر از این گوشی باز نمی‌شود.");
  login.keepAccountButton = ActionButton(panel, "نه، برگردیم", "KeepAccount");
  login.beginAnewButton = ActionButton(panel, "شروع از نو", "BeginAnew", Tones::kRed);
  return panel;
}

Node& ElsewherePanel(Node& screen, LoginManager& login) {
  Node& panel = FootPanel(screen, "ElsewherePanel", "حسابتان جای دیگری باز است", "Icons/Player");
  PopupText(
      panel,
      "هر حساب در هر لحظه روی یک دستگاه باز می‌ماند.\nاگر این‌جا ادامه دهید، آن‌جا بسته می‌شود.");
  login.takeBackButton = ActionButton(panel, "ادامه روی این دستگاه", "TakeBack");
  return panel;
}

Node& BannedPanel(Node& screen, LoginManager& login) {
  Node& panel = FootPanel(screen, "BannedPanel", "دسترسی محدود", "Icons/Ban", Tones::kRed);
  login.banMessageText = PopupText(panel, Texts::kAccountLimited, "BanMessage");
  login.banMessageText->style.maxLines = 8;  // the server's words
  auto& message = login.banMessageText->node.GetOrAdd<LayoutItem>();
  message.across = Align::Center;
  message.maxWidth = 640;  // two lines of about one length
  Node& term = Column(panel, {.gap = 10, .name = "Term"});
  login.banTimeText = Heading(term, "", "BanTime");
  login.banTimeText->style.color = Theme::kGold;
  login.banTimeText->style.persianDigits = true;
  Note(term, "پس از پایان محرومیت، بازی را ببندید و دوباره باز کنید");
  return panel;
}

// Both offer the newer version; only one can be put off.
Node& UpdatePanel(Node& screen, UpdateManager& updates, bool forced) {
  Node& panel =
      FootPanel(screen, forced ? "ForceUpdatePanel" : "OptionalUpdatePanel",
                forced ? "به‌روزرسانی لازم است" : "نسخهٔ تازه رسید", "Icons/Update");
  PopupText(
      panel,
      forced
          ? "این نسخه دیگر پشتیبانی نمی‌شود.\nبرای ادامهٔ بازی، نسخهٔ تازه را دریافت کنید."
          : "نسخهٔ تازه‌ای از بازی آماده است.\nمی‌توانید همین حالا آن را دریافت کنید.");
  updates.updateButtons.push_back(
      ActionButton(panel, "دریافت نسخهٔ تازه", forced ? "ForcedUpdate" : "Update"));
  if (!forced) {
    updates.skipButton = LeadsBack(ActionButton(panel, "بعداً", "SkipUpdate", Tones::kSlate));
  }
  return panel;
}

}  // namespace

void AlreadyOpenScene(Node& root) {
  Node& screen = Backdrop(root, "AlreadyOpen");
  Crest(screen).SetScale(0.8f).SetPosition({0, 160});
  Node& panel = FootPanel(screen, "AlreadyOpenPanel", "بازی همین حالا باز است", "Icons/Player");
  PopupText(
      panel,
      "این بازیکن در پنجرهٔ دیگری بازی می‌کند.\nهمان پنجره را پیدا کنید، یا اول آن را ببندید.");
  ActionButton(panel, "بستن این پنجره", "Close").SetTap([] { Frame::RequestQuit(); });
  AutoPanelAnimator::OpenPopup(&panel);
}

void LoginScene(Node& root) {
  Node& screen = Backdrop(root, "LoginScreen");
  // Starts first: the login flow looks whether an update is on offer.
  auto& updates = screen.Add<UpdateManager>();
  auto& login = screen.Add<LoginManager>();
  screen.Add<ConnectionMonitor>();

  Node& stage = screen.AddChild("Stage").Stretch();
  Node& crest = Crest(stage);
  Node& emblem = crest.Need("Emblem");

  Node& foot = stage.AddChild("Foot").Stretch();
  ProgressBar& bar = Progress(foot, Theme::kGold, "LoadingBar");
  bar.node.SetAnchor({0.5f, 0.5f}).SetPosition({0, -400}).SetSize({640, 20});
  Label& line = Note(bar.node, "در حال آماده‌سازی میز…", "Loading");
  line.node.SetPosition({0, -62}).SetSize({640, 56});
  Arrives(bar.node, 0.1f);
  login.progressBar = bar;
  login.tableWarmUp = table::AddTableWarmUp(screen).node;
  login.tableWarmUp->SetActive(false);
  emblem.Add<Breathing>([&](Breathing& breathing) { breathing.loading = bar; });

  login.retryPanel = RetryPanel(screen, login);
  login.maintenancePanel = MaintenancePanel(screen, login);
  login.busyPanel = BusyPanel(screen, login);
  login.bannedPanel = BannedPanel(screen, login);
  login.termsPanel = TermsPanel(screen, login);
  login.unknownPanel = UnknownPanel(screen, login);
  login.newPlayerPanel = NewPlayerPanel(screen, login);
  login.elsewherePanel = ElsewherePanel(screen, login);
  updates.optionalUpdatePanel = UpdatePanel(screen, updates, false);
  updates.forceUpdatePanel = UpdatePanel(screen, updates, true);
  profile::AccountRecoveryPages(screen);
  stage.Add<Backstage>([&](Backstage& backstage) {
    backstage.panels = {
        login.busyPanel,         login.retryPanel,     login.maintenancePanel, login.bannedPanel,
        login.unknownPanel,      login.newPlayerPanel, login.elsewherePanel,   updates.optionalUpdatePanel,
        updates.forceUpdatePanel};
    backstage.tallPanel = login.termsPanel;
    backstage.crest = crest;
    backstage.bar = foot;
  });
}

}  // namespace shell
