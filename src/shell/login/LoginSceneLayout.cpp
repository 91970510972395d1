#include "platform/motion/Tween.h"
#include "shell/ShellLooks.h"
#include "shell/ShellScenes.h"
#include "shell/Texts.h"
#include "shell/login/ConnectionMonitor.h"
#include "shell/login/LoginManager.h"
#include "shell/login/UpdateManager.h"
#include "ui_kit/Popups.h"
#include "ui_kit/Softness.h"

namespace shell {
namespace {

constexpr const char* kTerms[] = {
    "دووی بازی کارتی آنلاین و گروهی است. سکه‌ها و جایزه‌های آن به پول تبدیل نمی‌شوند.",
    "هر بازیکن مسئول حساب خود است. تقلب، تبانی و استفاده از برنامه‌های کمکی ممنوع است.",
    "در گفت‌وگوها و نام‌ها احترام دیگران را نگه دارید. توهین، آزار و تبلیغ حساب را محدود می‌کند.",
    "خریدهای درون‌برنامه‌ای از راه فروشگاه انجام می‌شود و پس از تحویل بازگشت ندارد.",
    "نام نمایشی، امتیازها و شناسهٔ دستگاه شما روی سرور بازی نگه‌داری می‌شود.",
};

// Makes way for any panel that stands in front of it: the emblem rises above it where there is room.
class Backstage : public Component {
 public:
  std::vector<Ref<Node>> panels;
  Ref<Node> tallPanel;  // fills the screen
  Ref<Node> crest, name, bar;

  void OnFrame() override {
    bool covered = std::ranges::any_of(panels, [](auto& panel) { return panel->IsVisible(); });
    bool hidden = tallPanel->IsVisible() || (covered && node.RectSize().y < kRoom);
    if (covered == isCovered && hidden == isHidden) return;
    isCovered = covered;
    isHidden = hidden;
    Show(*name, !covered);
    Show(*bar, !covered);
    CancelTweens(*crest);
    Show(*crest, !hidden);
    Tween(*crest).Move({0, covered ? node.RectSize().y / 2 - 640 : 0}, kSeconds).Ease(Ease::OutQuint);
    Tween(*crest).Scale(covered ? 0.72f : 1, kSeconds).Ease(Ease::OutQuint);
  }

 private:
  static constexpr float kRoom = 1800, kSeconds = 0.4f;
  static void Show(Node& part, bool on) { Tween(part).Fade(on ? 1 : 0, 0.25f); }
  bool isCovered = false, isHidden = false;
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
      {.title = "شرایط استفاده", .crown = "Pictures/Emblem", .crownSize = 270, .height = 1400, .side = 56});
  panel.Get<AutoPanelAnimator>()->animType = AutoPanelAnimator::AnimType::FadeSlideUp;
  Node& rows =
      *ScrollList(panel, {.gap = 26, .padding = Insets::Sides(8, 4), .across = Align::Stretch}).content;
  for (const char* paragraph : kTerms) Body(rows, paragraph).style.lineSpacing = 1.12f;
  login.acceptButton = ActionButton(panel, "می‌پذیرم و ادامه می‌دهم", "AcceptTerms");
  return panel;
}

Node& RetryPanel(Node& screen, LoginManager& login) {
  Node& panel = MakePopup(screen, "RetryPanel", {.title = "اتصال برقرار نشد", .crown = "Icons/Offline"});
  PopupText(panel, "اینترنت خود را بررسی کنید و دوباره تلاش کنید.");
  login.retryButton = ActionButton(panel, "تلاش دوباره", "Retry");
  return panel;
}

Node& MaintenancePanel(Node& screen, LoginManager& login) {
  Node& panel =
      MakePopup(screen, "MaintenancePanel",
                {.title = "داریم بازی را بهتر می‌کنیم", .crown = "Icons/Update"});
  PopupText(
      panel,
      "سرور در حال به‌روزرسانی است. چند دقیقهٔ دیگر دوباره سر بزنید.");
  login.maintenanceRetryButton = ActionButton(panel, "تلاش دوباره", "RetryMaintenance");
  return panel;
}

Node& BannedPanel(Node& screen, LoginManager& login) {
  Node& panel =
      MakePopup(screen, "BannedPanel", {.title = "دسترسی محدود", .crown = "Icons/Ban", .tone = Tones::kRed});
  login.banMessageText = PopupText(panel, Texts::kAccountLimited, "BanMessage");
  login.banTimeText = Heading(panel, "", "BanTime");
  login.banTimeText->style.color = Theme::kGold;
  login.banTimeText->style.persianDigits = true;
  return panel;
}

// Both offer the newer version; only one can be put off.
Node& UpdatePanel(Node& screen, UpdateManager& updates, bool forced) {
  Node& panel = MakePopup(screen, forced ? "ForceUpdatePanel" : "OptionalUpdatePanel",
                          {.title = forced ? "به‌روزرسانی لازم است" : "نسخهٔ تازه رسید",
                           .crown = "Icons/Update"});
  PopupText(
      panel,
      forced
          ? "این نسخه دیگر پشتیبانی نمی‌شود. برای ادامهٔ بازی، نسخهٔ تازه را دریافت کنید."
          : "نسخهٔ تازه‌ای از بازی آماده است. می‌توانید همین حالا آن را دریافت کنید.");
  updates.updateButtons.push_back(
      ActionButton(panel, "دریافت نسخهٔ تازه", forced ? "ForcedUpdate" : "Update"));
  if (!forced) {
    updates.skipButton = ActionButton(panel, "بعداً", "SkipUpdate", Tones::kSlate);
  }
  return panel;
}

}  // namespace

void LoginScene(Node& root) {
  Node& screen = Backdrop(root, "LoginScreen");
  // Starts first: the login flow looks whether an update is on offer.
  auto& updates = screen.Add<UpdateManager>();
  auto& login = screen.Add<LoginManager>();
  screen.Add<ConnectionMonitor>();

  Node& stage = screen.AddChild("Stage").Stretch();
  Node& crest = Crest(stage);
  Node& emblem = *crest.Find("Emblem");

  Node& foot = stage.AddChild("Foot").Stretch();
  ProgressBar& bar = Progress(foot, Theme::kGold, "LoadingBar");
  bar.node.SetAnchor({0.5f, 0.5f}).SetPosition({0, -400}).SetSize({640, 20});
  Label& line = Note(bar.node, "در حال آماده‌سازی میز…", "Loading");
  line.node.SetPosition({0, -62}).SetSize({640, 56});
  Arrives(bar.node, 0.1f);
  login.progressBar = bar;
  emblem.Add<Breathing>([&](Breathing& breathing) { breathing.loading = bar; });

  login.retryPanel = RetryPanel(screen, login);
  login.maintenancePanel = MaintenancePanel(screen, login);
  login.bannedPanel = BannedPanel(screen, login);
  login.termsPanel = TermsPanel(screen, login);
  updates.optionalUpdatePanel = UpdatePanel(screen, updates, false);
  updates.forceUpdatePanel = UpdatePanel(screen, updates, true);
  stage.Add<Backstage>([&](Backstage& backstage) {
    backstage.panels = {login.retryPanel, login.maintenancePanel,      login.bannedPanel,
                        login.termsPanel, updates.optionalUpdatePanel, updates.forceUpdatePanel};
    backstage.tallPanel = login.termsPanel;
    backstage.crest = crest;
    backstage.name = crest.Find("GameName");
    backstage.bar = foot;
  });
}

}  // namespace shell
