#include "economy/DonationPanelUI.h"
#include "platform/ui/WayBack.h"
#include "ui_kit/Popups.h"
#include "ui_kit/Softness.h"

namespace economy {
namespace {

// One of the player's own numbers (balance, daily quota) with its caption.
Label& Fact(Node& row, std::string_view name) {
  Node& fact = Column(row, {.gap = 2, .padding = {20, 16, 20, 16}, .name = "Fact"});
  Lit(fact, Tones::kDeep, 34).shadow = 0;
  Sized(Note(fact, name), 29);
  return Sum(fact, kCoin, "...", 42);
}

void Package(Node& shelf, DonationPanelUI& view, const char* picture) {
  Node& card = Column(shelf, {.gap = 6, .padding = {12, 20, 12, 18}, .name = "Package"});
  Lit(card, Tones::kTeal, 40, true);
  Node& stage = Box(card, "Stage", {210, 180});
  Halo(stage, Rgb(0xFFD36A, 0.4f), 330);
  Icon(stage, Picture::Load(picture), {210, 180});
  view.packageTexts.push_back(Sized(Heading(card, "...", "Amount"), 50, TextWeight::Black));
  view.packageTexts.back()->style.persianDigits = true;
  Node& dark = Layer(card, "DarkOverlay").Stretch(-2, -2, -2, -2);
  dark.Add<Surface>([](Surface& veil) { veil.look = {.color = Rgb(0x101A2C, 0.3f), .radius = 42}; });
  view.darkOverlays.push_back(dark);
  view.packageButtons.push_back(Tappable(Springy(card)));
}

Node& Face(Node& panel, const char* name, const char* picture) {
  Node& face = Column(panel, {.gap = 20, .name = name});
  FillAcross(face);
  Node& stage = Box(face, "Stage", {360, 330});
  Halo(stage, Rgb(0xFFD36A, 0.5f), 640);
  Icon(stage, Picture::Load(picture), {340, 320});
  return face;
}

}  // namespace

DonationPanelUI& DonationLayout(Node& screen) {
  auto& view = screen.AddChild("Donation").Add<DonationPanelUI>();
  Node& panel = MakePopup(screen, "DonationPanel", {.title = "اهدای سکه", .crown = "Pictures/Rewards/Gift"});
  view.recipientText = Sized(Large(panel, "", "Recipient"), 42, TextWeight::Medium);
  Node& facts = Grid(panel, {.columns = 2, .cell = {0, 146}, .gap = 20, .name = "Facts"});
  view.balanceText = Fact(facts, "موجودی شما");
  view.remainingQuotaText = Fact(facts, "سهمیهٔ امروز شما");
  Node& shelf = Grid(panel, {.columns = 3, .cell = {0, 300}, .gap = 20, .name = "Packages"});
  for (auto* picture : {"Pictures/Rewards/Day1", "Pictures/Shop/Coins1", "Pictures/Shop/Coins2"})
    Package(shelf, view, picture);
  Space(panel, 2);
  view.btnDonate = PriceButton(panel, "اهدا می‌کنم", nullptr, "Donate", {.height = 140});
  view.btnCloseMain = CloseButton(panel);
  view.mainPanel = panel;

  Node& result = MakePopup(screen, "DonationResult", {});
  Node& good = Face(result, "Successful", "Pictures/Rewards/GiftOpen");
  Gild(Title(good, "هدیه‌تان فرستاده شد!"));
  Node& quota = Row(good, {.gap = 14, .name = "Quota"});
  Body(quota, "سهمیهٔ باقی‌ماندهٔ امروز:");
  view.successQuotaText = Sum(quota, kCoin, "", 40);
  view.successfulObject = good;
  Node& bad = Face(result, "NotSuccessful", "Pictures/Rewards/Gift");
  Title(bad, "سهمیه‌اش کافی نیست");
  view.notSuccessfulText = PopupText(bad, "", "Reason");
  auto& lines = view.notSuccessfulText->node.GetOrAdd<LayoutItem>();
  lines.across = Align::Center;
  lines.width = 735;  // breaks them evenly
  view.notSuccessfulObject = bad;
  view.btnCloseSuccess = LeadsBack(ActionButton(result, "باشه", "CloseResult"));
  view.successPanel = result;
  return view;
}

}  // namespace economy
