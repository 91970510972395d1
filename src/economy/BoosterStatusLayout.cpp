#include "economy/BoosterStatusUI.h"
#include "economy/ShopUIManager.h"
#include "ui_kit/Goods.h"
#include "ui_kit/Popups.h"

namespace economy {
namespace {

constexpr Vec2 kTab{0, 344};  // with a booster and without: nothing leaps when one is bought

Node& Pack(Node& stage, const char* name, const char* picture) {
  Node& pack = Icon(stage, Picture::Load(picture), {300, 300}, name).node;
  pack.SetActive(false);
  return pack;
}

void ActiveTab(Node& popup, BoosterStatusUI& view) {
  Node& tab = Row(popup, {.gap = 10, .padding = {36, 18, 16, 18}, .size = kTab, .name = "BoosterActiveTab"});
  FillAcross(tab);
  Ground(tab, "Booster", 44);
  Node& stage = Box(tab, "Stage", {320, 290});
  Halo(stage, Rgb(0xFFF3C9, 0.5f), 420);
  view.bronzeBooster = Pack(stage, "Booster Pack Bronze", "Pictures/Shop/BoosterBronze");
  view.silverBooster = Pack(stage, "Booster Pack Silver", "Pictures/Shop/BoosterSilver");
  view.goldBooster = Pack(stage, "Booster Pack Gold", "Pictures/Shop/BoosterGold");
  Node& texts = Grow(Column(tab, {.gap = 6, .along = Align::Center, .name = "Texts"}));
  view.detailsText = Sized(Note(texts, "", "BoosterStatusText"), 34, TextWeight::Medium);
  view.detailsText->style.color = {1, 1, 1};
  view.FactorText = Gild(Sized(Title(texts, "", "FactorTXT"), 92, TextWeight::Black));
  view.FactorText->style.persianDigits = true;
  view.timerText = Timer(texts, 44, "TimerTXT");
  view.boosterActiveTab = tab;
}

void NoBoosterTab(Node& popup, BoosterStatusUI& view) {
  Node& tab = Row(popup, {.gap = 20, .padding = {36, 20, 16, 20}, .size = kTab, .name = "NoBoosterTab"});
  FillAcross(tab);
  Lit(tab, Tones::kDeep, 44).shadow = 0;
  Image& pack = Icon(tab, Picture::Load("Pictures/Shop/BoosterSilver"), {280, 280});
  pack.color = {0.55f, 0.62f, 0.74f, 0.6f};
  view.detailsOutlineText =
      Body(Grow(Column(tab, {.across = Align::Stretch, .name = "Texts"})), "", "BoosterStatusTextOutline");
  view.noBoosterTab = tab;
}

BoosterSlotUI& Slot(Node& shelf, const char* productId, const Tone& tone) {
  Node& card = Column(shelf, {.gap = 2, .padding = {14, 18, 14, 14}, .name = productId});
  Lit(card, tone, 38);
  return card.Add<BoosterSlotUI>([&](BoosterSlotUI& slot) {
    slot.targetProductId = productId;
    Node& stage = Box(card, "Stage", {200, 176});
    Halo(stage, {1, 1, 1, 0.22f}, 300);
    slot.productIcon = Icon(stage, {}, {200, 176});
    slot.titleText = Sized(Heading(card, ""), 38, TextWeight::Black);
    slot.rewardText = Sized(Note(card, "", "Reward"), 28, TextWeight::Medium);
    slot.rewardText->style.color = {1, 1, 1, 0.85f};
    slot.rewardText->style.persianDigits = true;
    Space(card);
    slot.buyButton = PriceButton(card, "", kCash, "Buy", {.height = 88});
    slot.buyButtonText = TextOf(*slot.buyButton);
    slot.buyButtonText->style.persianDigits = true;
    slot.priceIcon = slot.buyButton->node.Need("Currency");
    slot.Initialize(ShopConfigSO::Ours());
  });
}

}  // namespace

BoosterStatusUI& BoosterStatusLayout(Node& screen, Node* playButton) {
  auto& view = screen.AddChild("BoosterStatus").Add<BoosterStatusUI>();
  Node& popup = MakePopup(screen, "BoosterStatusPanel", {.side = 36});
  Gild(Title(popup, "شتاب‌دهنده"));
  ActiveTab(popup, view);
  NoBoosterTab(popup, view);
  Node& shelf = Grid(popup, {.columns = 3, .cell = {0, 466}, .gap = 16, .name = "Boosters"});
  view.slots = {Slot(shelf, "booster_bronze", Tones::kBronzeRank),
                Slot(shelf, "booster_silver", Tones::kSilverRank),
                Slot(shelf, "booster_gold", Tones::kGoldRank)};
  view.goToShopButton = ActionButton(popup, "دیدن همه در فروشگاه", "GoToShop", Tones::kSlate);
  view.closePopupButton = Closable(popup);
  view.popupPanel = popup;
  if (playButton) {
    BoosterBadgeUI badge = BoosterBadgeLayout(*playButton);
    Pin(*badge.badgeContainer, {0, 1}, {44, -18}).SetScale(1.35f);
    view.node.Add<BoosterBadgeManager>().badges = {badge};
  }
  return view;
}

BoosterBadgeUI BoosterBadgeLayout(Node& button) {
  Label& factor = Tag(button, "", Tones::kGreen, "BoosterBadge");
  factor.style.persianDigits = true;
  Pin(*factor.node.Parent(), {0.5f, 0}, {0, 4});
  return {*factor.node.Parent(), factor};
}

}  // namespace economy
