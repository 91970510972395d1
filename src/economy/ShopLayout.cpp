#include "economy/CoinStorePanel.h"
#include "economy/PromoCodePanel.h"
#include "economy/ShopUIManager.h"
#include "platform/ui/WayBack.h"
#include "ui_kit/Goods.h"
#include "ui_kit/Popups.h"
#include "ui_kit/Softness.h"

namespace economy {
namespace {

// The place for a picture with a light behind it.
Image& Stage(Node& parent, Picture picture, Vec2 size, Color light) {
  Node& stage = Box(parent, "Stage", size);
  Halo(stage, light, std::max(size.x, size.y) * 1.5f);
  return Icon(stage, std::move(picture), size, "Picture");
}

// The parts of every product card; the layouts place them differently.
ProductSlotUI& Slot(Node& card, const char* id) {
  return card.Add<ProductSlotUI>([&](ProductSlotUI& slot) { slot.targetProductId = id; });
}
void Price(ProductSlotUI& slot, Node& parent, const PriceLook& look = {}) {
  slot.buyButton = PriceButton(parent, "خرید", nullptr, "Buy", look);
  slot.buyButtonText = TextOf(*slot.buyButton);
}

// The contents of a bundle in one row.
void Contents(Node& parent, const std::string& productId, float gap, float size) {
  Node& contents = Row(parent, {.gap = gap, .name = "Contents"});
  Sum(contents, kCoin, Amount(ShopUIManager::GetCoinRewardAmount(productId)), size);
  Sum(contents, kCash, Amount(ShopUIManager::GetCashRewardAmount(productId)), size);
}

// --- The one-time product

ProductSlotUI& RoyalBundle(Node& page, const ProductVisualData& look) {
  Node& card = Row(page, {.gap = 8, .padding = {36, 34, 20, 34}, .size = {0, 500}, .name = "RoyalBundle"});
  auto& slot = Slot(card, "bundle2");
  slot.backgroundImage = Ground(card, "Royal", 56);
  slot.productIcon = Stage(card, look.productIcon, {430, 430}, Rgb(0xFFD36A, 0.55f));
  Node& stage = *slot.productIcon->node.Parent();
  Gleams(stage, {-96, 128}, 92);
  Gleams(stage, {118, 34}, 74);
  Gleams(stage, {-20, -70}, 60);
  Node& texts = Grow(Column(card, {.gap = 10, .along = Align::Center, .name = "Texts"}));
  slot.titleText = Gild(Sized(Title(texts, look.displayName), 62, TextWeight::Black));
  Contents(texts, look.productId, 34, 50);
  Space(texts, 14);
  Price(slot, texts, {.height = 120});
  Ribbon(card, "فقط یک بار", kRibbonRed, 300).node.Parent()->SetAnchor({0.78f, 1}).SetPivot({0.5f, 1});
  return slot;
}

// --- Packages in rows of three

struct Package {
  std::string name;
  Picture picture;
  std::string amount;
  Color light;
  const char* ribbon = nullptr;
  bool isBest = false;
};

struct PackageCard {
  Node& card;
  Image& picture;
  Label& amount;
};
PackageCard AddPackage(Node& grid, const Package& package) {
  Node& card = Column(grid, {.gap = 4, .padding = {18, 18, 18, 18}, .name = package.name.c_str()});
  Lit(card, package.isBest ? Tones::kTeal : Tones::kNight, 44, package.isBest);
  Image& picture = Stage(card, package.picture, {250, 216}, package.light);
  Label& amount = Sized(Heading(card, package.amount, "Amount"), 56, TextWeight::Black);
  Space(card);
  if (package.ribbon) Ribbon(card, package.ribbon, package.isBest ? kRibbonRed : kRibbonGreen, 262);
  return {card, picture, amount};
}

Node& Shelf(Node& page, const char* name, float height) {
  return Grid(page, {.columns = 3, .cell = {0, height}, .gap = 22, .name = name});
}

Node& Coins(Node& page) {
  Arrives(*SectionHead(page, "سکه", kCoin).node.Parent(), 0.06f);
  Node& shelf = Shelf(page, "Coins", 452);
  auto& store = shelf.Add<CoinStorePanel>();
  const Color quiet = kGoldEdge.WithAlpha(0.3f);
  const Package packages[] = {
      {.name = "Package1", .light = quiet},
      {.name = "Package2", .light = Rgb(0xFFD36A, 0.45f), .ribbon = "محبوب‌ترین", .isBest = true},
      {.name = "Package3", .light = quiet, .ribbon = "۱۲٪ بیشتر"}};
  for (size_t i = 0; i < 3; ++i) {
    auto [coins, cash] = CoinStorePanel::kPackages[i];
    Package package = packages[i];
    package.picture = Picture::Load("Pictures/Shop/Coins" + std::to_string(i + 1));
    package.amount = Amount(coins);
    auto [card, picture, amount] = AddPackage(shelf, package);
    store.packageButtons[i] = PriceButton(card, Amount(cash), kCash);
    store.packageTransforms[i] = picture.node;
    Arrives(card, 0.05f * static_cast<float>(i + 2));
  }
  return shelf;
}

ProductSlotUI& Notes(Node& shelf, const ProductVisualData& look, const char* ribbon) {
  auto [card, picture, amount] = AddPackage(shelf, {look.productId, look.productIcon, look.displayName,
                                                    Rgb(0x2FB585, 0.4f), ribbon, ribbon != nullptr});
  auto& slot = Slot(card, look.productId.c_str());
  slot.productIcon = picture;
  slot.titleText = amount;
  Price(slot, card);
  return slot;
}

// --- Two beside each other

ProductSlotUI& Bundle(Node& shelf, const ProductVisualData& look, const Tone& tone) {
  Node& card = Column(shelf, {.gap = 8, .padding = {26, 24, 26, 20}, .name = look.productId.c_str()});
  Lit(card, tone, 48);
  auto& slot = Slot(card, look.productId.c_str());
  slot.productIcon = Stage(card, look.productIcon, {300, 250}, Rgb(0xFFE9A8, 0.3f));
  slot.titleText = Sized(Heading(card, look.displayName), 46, TextWeight::Black);
  Contents(card, look.productId, 26, 40);
  Space(card);
  Price(slot, card);
  return slot;
}

ProductSlotUI& Booster(Node& shelf, const ProductVisualData& look, const Tone& tone, const char* effect) {
  Node& card = Column(shelf, {.gap = 2, .padding = {18, 18, 18, 18}, .name = look.productId.c_str()});
  Lit(card, tone, 44);
  auto& slot = Slot(card, look.productId.c_str());
  slot.productIcon = Stage(card, look.productIcon, {250, 220}, {1, 1, 1, 0.2f});
  slot.titleText = Sized(Heading(card, look.displayName), 42, TextWeight::Black);
  Sized(Note(card, effect), 29, TextWeight::Medium).style.color = {1, 1, 1, 0.85f};
  if (int cash = ShopUIManager::GetCashRewardAmount(look.productId)) Sum(card, kCash, "+" + Amount(cash), 34);
  Space(card);
  Price(slot, card);
  return slot;
}

void Recovery(Node& page, ShopUIManager& shop) {
  Node& row = Row(page, {.gap = 20, .along = Align::Center, .name = "Recovery"});
  Note(row, "خریدتان نرسیده است؟");
  Node& link = Row(row, {.padding = Insets::Sides(30, 18), .name = "ClearStuckPurchases"});
  Plate(link, Theme::kSurfaceHigh, 40);
  Sized(Note(link, "بازیابی خریدها"), 32).style.color = Theme::kText;
  shop.clearStuckPurchasesButton = Tappable(Springy(link));
  shop.statusText = Note(page, "", "Status");
}

}  // namespace

ShopUIManager& ShopLayout(Node& place) {
  auto& shop = place.Add<ShopUIManager>();
  auto& config = ShopConfigSO::Ours();
  shop.shopConfig = &config;
  auto look = [&](const char* id) -> const ProductVisualData& { return *config.GetVisualData(id); };
  auto keep = [&](ProductSlotUI& slot, float delay) {
    shop.productSlots.push_back(slot);
    Arrives(slot.node, delay);
  };
  ScrollView& list = ScrollList(
      place, {.gap = 28, .padding = {36, 48, 36, 46}, .across = Align::Stretch, .name = "ShopList"});
  list.node.Stretch();
  shop.list = list;
  Node& page = *list.content;

  keep(RoyalBundle(page, look("bundle2")), 0);
  shop.coinProducts = Coins(page);

  SectionHead(page, "اسکناس", kCash);
  struct NotesLook {
    const char *id, *ribbon;
  };
  constexpr NotesLook kNotes[] = {{"gem1"}, {"gem2"}, {"gem4", "محبوب‌ترین"},
                                  {"gem5"}, {"gem3"}, {"gem6", "به‌صرفه‌ترین"}};
  Node& shelves = Column(page, {.gap = 46, .across = Align::Stretch, .name = "Shelves"});  // for the ribbons
  shop.cashProducts = shelves;
  Node* notes = nullptr;
  for (size_t i = 0; i < std::size(kNotes); ++i) {
    if (i % 3 == 0) notes = &Shelf(shelves, "Notes", 452);
    keep(Notes(*notes, look(kNotes[i].id), kNotes[i].ribbon), 0.2f + 0.04f * static_cast<float>(i));
  }

  SectionHead(page, "بسته‌ها", "Pictures/Rewards/Gift");
  Node& bundles = Grid(page, {.columns = 2, .cell = {0, 562}, .gap = 22, .name = "Bundles"});
  keep(Bundle(bundles, look("bundle1"), Tones::kTeal), 0);
  keep(Bundle(bundles, look("bundle3"), Tones::kWine), 0.05f);

  SectionHead(page, "شتاب‌دهنده", "Pictures/Rewards/XP");
  Node& boosters = Shelf(page, "Boosters", 588);
  shop.boosterProducts = boosters;
  keep(Booster(boosters, look("booster_bronze"), Tones::kBronzeRank, "ضریب ۱٫۲\n۲۴ ساعت"), 0);
  keep(Booster(boosters, look("booster_silver"), Tones::kSilverRank, "ضریب ۱٫۵\n۴۸ ساعت"), 0.05f);
  keep(Booster(boosters, look("booster_gold"), Tones::kGoldRank, "ضریب ۲\n۷۲ ساعت"), 0.1f);

  Recovery(page, shop);
  shop.promoCode = PromoCodeLayout(page);
  return shop;
}

PromoCodePanel& PromoCodeLayout(Node& parent) {
  Node& card =
      Column(parent, {.gap = 18, .padding = {32, 24, 32, 30}, .across = Align::Stretch, .name = "PromoCode"});
  Lit(card, Tones::kNight, 48);
  auto& panel = card.Add<PromoCodePanel>();
  Node& head = Row(card, {.gap = 22, .name = "Head"});
  Icon(head, Picture::Load("Pictures/Shop/PromoTicket"), {150, 130});
  Node& texts = Grow(Column(head, {.gap = 2, .across = Align::Stretch, .name = "Texts"}));
  Sized(Heading(texts, "کد هدیه دارید؟"), 46).style.align = TextAlign::Start;
  Note(texts, "آن را بنویسید و جایزه‌تان را بگیرید").style.align =
      TextAlign::Start;
  Node& entry = Row(card, {.gap = 18, .name = "Entry"});
  panel.codeInputField = Field(entry, "کد هدیه", "Code");
  Grow(panel.codeInputField->node);
  panel.submitButton = PriceButton(entry, "دریافت", nullptr, "Submit", {.height = 112, .width = 260});
  Node& lines = Box(card, "Lines", {0, 56});
  panel.statusText = Note(lines, "", "Status");
  panel.statusText->style.persianDigits = true;
  panel.statusText->node.Stretch();
  Node& invalid = lines.AddChild("Invalid").Stretch();  // covers the status while it flashes
  Lit(invalid, Tones::kRed, 28).shadow = 0;
  panel.invalidGiftCodeText = invalid.Add<Label>([](Label& label) {
    label.style = Theme::Text(30, TextWeight::Bold, {1, 1, 1});
    label.style.align = TextAlign::Center;
    label.minSize = 20;
  });
  invalid.SetActive(false);
  return panel;
}

void ShopOverlaysLayout(Node& screen) {
  auto& shop = *screen.GetInChildren<ShopUIManager>();
  screen.AddChild("Store").Add<StoreInitializer>();
  Node& loading = screen.AddChild("ShopLoading").Stretch();
  loading.SetActive(false);
  loading.Add<Veil>().color = Theme::kVeil;
  Node& plate = Column(loading, {.gap = 24, .along = Align::Center, .size = {560, 400}, .name = "Plate"});
  Plate(plate, Theme::kSurface, 56).shadow = 60;
  Node& coin = Icon(plate, Picture::Load("Pictures/Rewards/Coin"), {180, 180}, "Coin").node;
  Idles(coin, [](Node& node, float seconds) { node.SetTurnY(std::fmod(seconds * 240, 360.f)); });
  Sized(Large(plate, "چند لحظه صبر کنید…"), 40);
  shop.leaveLoadingButton = CloseButton(plate, "LeaveLoading");
  shop.loadingOverlay = loading;

  Node& error =
      MakePopup(screen, "ShopError", {.title = "خرید انجام نشد", .crown = "Icons/Ban", .tone = Tones::kRed});
  shop.errorMessageText = PopupText(error, "", "Message");
  shop.closeErrorButton = LeadsBack(ActionButton(error, "باشه", "CloseError", Tones::kSlate));
  shop.errorPopup = error;

  Node& open = MakePopup(screen, "ShopOpen", {.title = "خریدتان در راه است", .crown = "Icons/Clock"});
  PopupText(
      open,
      "اگر پرداخت کرده‌اید، خریدتان تا چند لحظهٔ دیگر می‌رسد.\nلازم نیست دوباره پرداخت کنید.");
  open.Get<AutoPanelAnimator>()->closeButton = ActionButton(open, "باشه", "CloseOpen", Tones::kSlate);
  shop.openPopup = open;

  Node& success =
      MakePopup(screen, "ShopSuccess",
                {.title = "خرید شما رسید!", .crown = "Pictures/Rewards/GiftOpen", .crownSize = 360});
  shop.closeSuccessButton = LeadsBack(ActionButton(success, "عالیه", "CloseSuccess"));
  shop.successPopup = success;
  // They have movements of their own.
  for (Node* popup : {&error, &open, &success})
    popup->Get<AutoPanelAnimator>()->animType = AutoPanelAnimator::AnimType::None;
}

}  // namespace economy
