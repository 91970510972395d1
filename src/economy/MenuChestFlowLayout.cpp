#include "economy/GachaRewardView.h"
#include "economy/MenuChestFlow.h"
#include "economy/MenuChestSlots.h"
#include "platform/ui/WayBack.h"
#include "ui_kit/Goods.h"
#include "ui_kit/Popups.h"
#include "ui_kit/Softness.h"

namespace economy {
namespace {

Label& Content(Node& panel, const char* picture, float x) {
  Node& pill = Row(panel, {.gap = 14, .along = Align::Center, .name = "Content"});
  pill.SetSize({396, 100}).SetPosition({x, 12});
  Lit(pill, Tones::kDeep, 32).shadow = 0;
  Icon(pill, Picture::Load(picture), {58, 58});
  Label& label = Sized(Large(pill, "—"), 36);
  label.style.persianDigits = true;
  return label;
}

// Where a text stands within the bar or button around it, as fractions.
Label& Place(Label& label, Vec2 low, Vec2 high, float smallest, float largest) {
  label.style.size = largest;
  label.minSize = smallest;
  label.style.wrap = false;
  label.node.SetAnchors(low, high).SetSize({0, 0});
  return label;
}

}  // namespace

MenuChestFlow& ChestPanelLayout(Node& screen) {
  auto& flow = screen.AddChild("ChestFlow").Add<MenuChestFlow>();
  Node& panel = MakePopup(screen, "ChestPanel", {.height = 730});
  panel.Remove(*panel.Get<LinearGroup>());
  flow.panel = panel;

  Node& stage = Box(panel, "Stage", {500, 500}).SetPosition({0, 372});
  Rays(stage, Rgb(0xFFD36A, 0.5f), 900);
  Halo(stage, Rgb(0xFFD36A, 0.55f), 800);
  flow.chestImage = Icon(stage, {}, {500, 500}, "Chest");
  Idles(flow.chestImage->node, [&flow](Node& chest, float seconds) {
    if (GachaService::IsBusy())
      chest.SetTurn(2.2f * std::sin(seconds * 38));
    else
      Tremble(chest, flow.isReady ? seconds : 0);
  });
  flow.title = Gild(Title(panel, "صندوق"));
  flow.title->node.SetPosition({0, 128}).SetSize({800, 100});
  flow.coinContentsLabel = Content(panel, kCoin, 206);
  flow.cardContentsLabel = Content(panel, "Icons/Cards", -206);
  flow.details = Place(Large(panel, "", "ChestStatus"), {0.5f, 0.5f}, {0.5f, 0.5f}, 22, 34);
  flow.details->node.SetSize({720, 50}).SetPosition({0, -70});
  flow.details->style.color = Rgb(0xFFB4A8);

  Node& bar = Box(panel, "ChestUnlockBar", {860, 200}).SetPosition({0, -205});
  bar.Add<Surface>([](Surface& surface) {
    surface.look = {
        .color = Theme::kFelt.WithAlpha(0.96f), .radius = 44, .border = 3, .borderColor = Theme::kGold};
  });
  flow.timerLabel = Place(Large(bar, "", "Time"), {0.03f, 0.12f}, {0.57f, 0.58f}, 42, 56);
  flow.timerLabel->style.weight = TextWeight::Black;
  flow.timerLabel->style.persianDigits = flow.timerLabel->style.evenDigits = true;
  flow.timerCaption =
      Place(Large(bar, "زمان باز شدن", "UnlockTimeCaption"), {0.03f, 0.6f}, {0.57f, 0.92f}, 32, 36);
  flow.timerCaption->style.color = Rgb(0xBFE0C2);

  flow.action = PriceButton(bar, "", nullptr, "Action", {.height = 172, .width = 331});
  Node& action = flow.action->node;
  action.SetAnchors({0.6f, 0.07f}, {0.985f, 0.93f}).SetSize({0, 0});
  Node& face = action.NeedChild("Face");
  face.Remove(*face.Get<LinearGroup>());
  flow.actionLabel = Place(TextOf(*flow.action), {0.06f, 0.12f}, {0.94f, 0.92f}, 32, 46);
  flow.priceLabel = Place(Large(face, "", "CashPrice"), {0.32f, 0.06f}, {0.53f, 0.46f}, 46, 58);
  flow.priceLabel->style.color = kInk;
  flow.priceLabel->style.weight = TextWeight::Black;
  flow.priceIcon = Icon(face, Picture::Load(kCash), {0, 0}, "CashIcon");
  flow.priceIcon->node.SetAnchors({0.54f, 0.09f}, {0.72f, 0.43f}).SetSize({0, 0});

  flow.closeButton = CloseButton(panel);
  flow.coinRewardIcon = Picture::Load("Pictures/Shop/Coins2");
  flow.rewardPrelude = GachaRewardPrelude(screen);
  flow.rewardTemplate = GachaRewardLayout;
  flow.confirmationTemplate = ChestConfirmationLayout;
  return flow;
}

void MenuChestFlow::ShowPrice(int32_t cash) {
  bool has = cash >= 0;
  priceLabel->node.SetActive(has);
  priceIcon->node.SetActive(has);
  priceLabel->SetText(Amount(cash));
  actionLabel->node.SetAnchors({0.06f, has ? 0.46f : 0.12f}, {0.94f, 0.92f});
}

void MenuChestFlow::ShowTime(std::string_view caption, const std::string& time) {
  timerCaption->node.SetActive(!caption.empty());
  timerCaption->SetText(caption);
  timerLabel->SetText(time);
  timerLabel->node.SetAnchors({0.03f, 0.12f}, {0.57f, caption.empty() ? 0.88f : 0.58f});
}

ChestPaymentConfirmationView& ChestConfirmationLayout(Node& panel) {
  Node& card = MakePopup(panel, "ChestPaymentConfirmation",
                         {.crown = "Pictures/Shop/Cash1", .crownSize = 320, .gap = 24});
  return card.Add<ChestPaymentConfirmationView>([&](ChestPaymentConfirmationView& view) {
    view.titleLabel = Gild(Title(card, ""));
    view.descriptionLabel = PopupText(card, "", "Description");
    Space(card, 8);
    view.confirmButton = PriceButton(card, "", kCash, "Confirm", {.height = 140, .verb = "باز کردن با"});
    view.priceLabel = TextOf(*view.confirmButton);
    view.cancelButton =
        LeadsBack(ActionButton(card, "منتظر می‌مانم", "CloseConfirmation", Tones::kSlate));
  });
}

}  // namespace economy
