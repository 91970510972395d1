#include "economy/ZiviveRaruUI.h"
#include "platform/Json.h"
#include "platform/device/Files.h"
#include "platform/device/Folders.h"
#include "ui_kit/CurrencyVFXManager.h"
#include "ui_kit/Goods.h"
#include "ui_kit/Popups.h"
#include "ui_kit/Softness.h"

namespace economy {
namespace {

constexpr float kStep = 224, kPlate = 196;  // of one level on the road

struct Side {
  Ref<Image> picture;
  Ref<Label> amount;
  Ref<Node> check, light;
  Ref<Button> button;
};

// One reward. The free ones stand to the right of the road, the premium ones to the left.
Side Present(Node& row, bool golden) {
  Node& card = Row(
      row,
      {.gap = 14, .padding = {22, 16, 22, 16}, .along = Align::Center, .name = golden ? "Premium" : "Free"});
  card.SetAnchors({golden ? 0.f : 0.58f, 0.5f}, {golden ? 0.42f : 1.f, 0.5f}).SetSize({0, kPlate});
  Lit(card, golden ? Tones::kPurple : Tones::kNight, 38).shadow = 16;
  Side side;
  Node& light = Layer(card, "Light").Stretch(-2, -2, -2, -2);
  Lit(light, golden ? Tone{Rgb(0x9A66E8), Rgb(0x4A2A92)} : Tones::kTeal, 40, true).shadow = 30;
  side.light = light;
  Pin(*Tag(light, "دریافت", Tones::kGreen).node.Parent(), {0, 1}, {44, -4});
  side.picture = Icon(card, {}, {158, 150}, "Picture");
  side.amount = Sized(Large(card, "", "Amount"), 44, TextWeight::Black);
  side.amount->style.color = {1, 1, 1};
  side.check = TakenSeal(card, 38, {46, 0});  // on the picture
  side.button = Tappable(Springy(card));
  side.button->showsState = false;
  return side;
}

constexpr Color kGone = kGoldEdge, kToCome = Rgb(0x7C612C);

// A piece of the road, between two heights of its row.
Node& Road(Node& parent, float from, float to, Color color) {
  Node& road = parent.AddChild("Road").SetAnchors({0.5f, from}, {0.5f, to}).SetSize({18, 0});
  road.Add<Surface>([&](Surface& surface) { surface.look = {.color = color}; });
  return road;
}

}  // namespace

ZiviveRaruSlotUI& ZiviveRaruSlotLayout(Node& parent) {
  Node& row = Box(parent, "Level", {0, kStep});
  return row.Add<ZiviveRaruSlotUI>([&](ZiviveRaruSlotUI& slot) {
    slot.normalLine = Road(row, 0, 1, kGone);
    slot.highlightLine = row.AddChild("HighlightLine").Stretch();
    Road(*slot.highlightLine, 0.5f, 1, kGone);
    Road(*slot.highlightLine, 0, 0.5f, kToCome);
    Halo(*slot.highlightLine, Rgb(0xFFE58A), 250);
    Side free = Present(row, false), premium = Present(row, true);
    slot.freeRewardImage = free.picture;
    slot.freeRewardAmountText = free.amount;
    slot.freeCheckmark = free.check;
    slot.freeLight = free.light;
    slot.freeRewardButton = free.button;
    slot.premiumRewardImage = premium.picture;
    slot.premiumRewardAmountText = premium.amount;
    slot.premiumCheckmark = premium.check;
    slot.premiumLight = premium.light;
    slot.premiumRewardButton = premium.button;
    Node& lock = RoundSign(premium.button->node, "Icons/Lock", Tones::kDeep, 56);
    Pin(lock, {0, 1}, {-8, -8});
    slot.premiumLockIcon = lock;

    Node& milestone = Box(row, "Milestone", {96, 96});
    Lit(milestone, Tones::kGold, 48);
    slot.levelNumberText = Sized(Large(milestone, "", "LevelNumber"), 44, TextWeight::Black);
    slot.levelNumberText->style.color = kInk;
    slot.levelNumberText->style.persianDigits = true;
    slot.levelNumberText->node.Stretch();
    Node& dark = row.AddChild("DarkOverlay").Stretch(-12, 0, -12, 0);
    dark.Add<Surface>([](Surface& veil) { veil.look = {.color = Rgb(0x0E1624, 0.5f)}; }).takesTouches = false;
    slot.darkOverlay = dark;
  });
}

namespace {

// The rewards of each level; the server's table must be the same.
std::vector<ZiviveRaruRewardData> Rewards() {
  std::vector<ZiviveRaruRewardData> rewards;
  auto path = ParseJsonObject(Files::Read(Folders::Assets() / "GoldenPath.json").value_or(""));
  const Json* levels = Find(path, "levels");
  if (!levels || !levels->is_array()) return rewards;
  for (const Json& gifts : levels->get_array()) {
    int free = gifts.at(0).to_number<int>(), coins = gifts.at(1).to_number<int>(),
        cash = gifts.at(2).to_number<int>();
    bool isLarge = (rewards.size() + 1) % 5 == 0;
    ZiviveRaruRewardData data;
    data.freeIsCurrency = data.premiumIsCurrency = true;
    data.freeAmount = free;
    data.freeRewardIcon = Picture::Load(isLarge ? "Pictures/Shop/Coins2" : "Pictures/Shop/Coins1");
    data.premiumCurrencyType = cash ? CurrencyType::Cash : CurrencyType::Coin;
    data.premiumAmount = cash ? cash : coins;
    data.premiumRewardIcon = Picture::Load(cash      ? "Pictures/Shop/Cash2"
                                           : isLarge ? "Pictures/Shop/Coins4"
                                                     : "Pictures/Shop/Coins3");
    data.freeRewardText = Amount(data.freeAmount);
    data.premiumRewardText = Amount(data.premiumAmount);
    rewards.push_back(std::move(data));
  }
  return rewards;
}

}  // namespace

// --- The screen

namespace {

void PassBanner(Node& column, ZiviveRaruUI& view) {
  Node& card = Row(column, {.gap = 16, .padding = {32, 20, 20, 20}, .size = {0, 292}, .name = "Pass"});
  Ground(card, "Pass", 52);
  Icon(card, Picture::Load("Pictures/Shop/GoldenPass"), {230, 250}, "Picture");
  Node& texts =
      Grow(Column(card, {.gap = 14, .along = Align::Center, .across = Align::Stretch, .name = "Texts"}));
  Gild(Sized(Heading(texts, "با اشتراک، دو جایزه در هر قدم"), 40, TextWeight::Black));
  view.spriteWhenNotPurchased = Picture::Load("Pictures/Grounds/PassToBuy");
  view.spriteWhenPurchased = Picture::Load("Pictures/Grounds/PassOwned");
  Image& plate = Icon(texts, view.spriteWhenNotPurchased, {0, 116}, "BuyPass");
  plate.keepAspect = false;
  plate.slice = 48;
  plate.takesTouches = true;
  view.mainBuyButtonImage = plate;
  view.mainBuyButtonText = Sized(Large(plate.node, view.textWhenNotPurchased, "Text"), 46);
  view.mainBuyButtonText->style.color = kInk;
  view.mainBuyButtonText->node.Stretch(20, 10, 20, 0);
  view.buyPassButton = Tappable(Springy(plate.node));
  view.buyPassButton->showsState = false;
}

void Progress(Node& column, ZiviveRaruUI& view) {
  Node& row = Row(column, {.gap = 22, .padding = {28, 18, 28, 18}, .name = "Progress"});
  Lit(row, Tones::kDeep, 40).shadow = 0;
  Icon(row, Picture::Load("Pictures/Modes/Dovi"), {84, 84});
  Node& won = Column(row, {.gap = 0, .across = Align::Center, .name = "Won"});
  view.totalPointsText = Sized(Large(won, "", "TotalPoints"), 46, TextWeight::Black);
  view.totalPointsText->style.persianDigits = true;
  Sized(Note(won, "راند برده"), 26).style.wrap = false;
  Node& texts = Grow(Column(row, {.gap = 10, .across = Align::Stretch, .name = "Texts"}));
  Node& line = Row(texts, {.gap = 12, .name = "Line"});
  Label& what = Sized(Note(line, "تا قدم بعدی"), 32, TextWeight::Medium);
  what.style.color = Theme::kText;
  what.style.align = TextAlign::Start;
  what.style.wrap = false;
  what.minSize = 20;  // beside the days of a month and many hands
  Grow(what.node);
  view.progressText = Sized(Large(line, "", "ProgressText"), 36);
  view.progressText->style.persianDigits = true;
  view.progressBar = platform::Progress(texts, Rgb(0xFFC94F));
  view.progressBar->maximum = 2;
  FillAcross(view.progressBar->node);
  Node& end = Column(row, {.gap = 4, .across = Align::Center, .name = "End"});
  Sized(Note(end, "تا پایان مسیر"), 26).style.wrap = false;
  view.timerText = Timer(end, 34);
  view.timerText->style.persianDigits = false;  // "11d 09:41:07"
}

// The page lies over the menu's own counters.
RollingNumber& Balance(Node& bar, const char* picture, Token token) {
  Label& amount = Chip(bar, picture, "", 40);
  FliesTo(amount.node.Parent()->Need("Icon"), token);
  return amount.node.Add<RollingNumber>();
}

void BuyPassPopup(Node& screen, ZiviveRaruUI& view) {
  Node& popup =
      MakePopup(screen, "BuyPassPopup",
                {.title = "اشتراک طلایی", .crown = "Pictures/Shop/GoldenPass", .crownSize = 420, .gap = 22});
  popup.Get<AutoPanelAnimator>()->animType = AutoPanelAnimator::AnimType::None;
  constexpr std::pair<const char*, const char*> kGains[] = {
      {"Pictures/Shop/Coins3", "جایزهٔ طلایی در هر قدم"},
      {"Pictures/Rewards/XP", "نام طلایی در بازی و گفت‌وگو"},
      {"Icons/Link", "آیدی شبکه‌های اجتماعی در پروفایل"},
      {"Pictures/Rewards/Gift", "همهٔ قدم‌های گذشته هم باز می‌شوند"}};
  for (auto& [picture, text] : kGains) {
    Node& row = Row(popup, {.gap = 24, .padding = {26, 12, 26, 12}, .name = "Gain"});
    FillAcross(row);
    Lit(row, Tones::kNight, 36).shadow = 0;
    Icon(row, Picture::Load(picture), {88, 88});
    Grow(Body(row, text).node);
  }
  view.confirmPurchaseButton =
      PriceButton(popup, "خرید اشتراک طلایی", nullptr, "ConfirmPass", {.height = 140});
  view.secondConfirmPurchaseButton = Tappable(Springy(popup.Need("Crown")));  // the pass itself
  view.secondConfirmPurchaseButton->showsState = false;
  view.closePopupButton = CloseButton(popup);
  view.buyPassPopupPanel = popup;
}

}  // namespace

ZiviveRaruUI& ZiviveRaruLayout(Node& screen, Ref<Node> mark) {
  auto& view = screen.AddChild("GoldenPath").Add<ZiviveRaruUI>();
  Node& column = MakeFullPanel(screen, "ZiviveRaruPanel",
                               {.gap = 22, .padding = Insets::Sides(36, 0), .across = Align::Stretch});
  view.ziviveRaruPanel = *column.Parent();

  view.closeButton = PageBar(column, "مسیر طلایی");
  view.closeButton->node.name = "CloseGoldenPath";
  Node& bar = *view.closeButton->node.Parent();
  view.coins = Balance(bar, kCoin, Token::Coin);
  view.cash = Balance(bar, kCash, Token::Cash);

  PassBanner(column, view);
  Progress(column, view);

  Node& heads = Box(column, "Heads", {0, 60});
  Label& free = Sized(Note(heads, "رایگان"), 36);
  free.style.color = Theme::kText;
  free.node.SetAnchors({0.58f, 0}, {1, 1}).SetSize({0, 0});
  Label& golden = Gild(Sized(Note(heads, "اشتراک طلایی"), 36));
  golden.node.SetAnchors({0, 0}, {0.42f, 1}).SetSize({0, 0});

  view.scrollRect =
      ScrollList(column, {.gap = 0, .padding = {14, 60, 14, 0}, .across = Align::Stretch, .name = "Road"});
  view.contentParent = view.scrollRect->content;
  view.slotTemplate = ZiviveRaruSlotLayout;
  view.rewardsList = Rewards();
  BuyPassPopup(screen, view);
  if (mark) view.objectsToActivateWhenRewardAvailable = {mark};
  return view;
}

}  // namespace economy
