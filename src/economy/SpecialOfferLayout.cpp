#include "economy/SpecialOfferUI.h"
#include "ui_kit/Goods.h"
#include "ui_kit/Popups.h"
#include "ui_kit/Softness.h"

namespace economy {

// Around the offer's own picture stand its name, what it brings, how long it lasts and the way to buy it.
SpecialOfferUI& SpecialOfferLayout(Node& screen) {
  auto& view = screen.Add<SpecialOfferUI>();
  Node& panel = MakePopup(screen, "SpecialOfferPanel", {.gap = 30});
  panel.Remove(*panel.Get<Surface>());
  Ground(panel, "Offer", 64);
  panel.Get<LinearGroup>()->padding.top = 84;  // for the ribbon
  panel.Get<AutoPanelAnimator>()->animType = AutoPanelAnimator::AnimType::ElasticPop;

  Node& stage = Box(panel, "Stage", {836, 600});
  Halo(stage, Rgb(0xFFD36A, 0.4f), 900);
  view.offerImage = Icon(stage, {}, {836, 600}, "OfferImage");
  Floats(view.offerImage->node);
  Gleams(stage, {-150, 150}, 110);
  Gleams(stage, {170, 60}, 90);
  Gleams(stage, {20, -40}, 80);

  Node& rewards = Row(panel, {.gap = 48, .along = Align::Center, .name = "Rewards"});
  view.rewardCoinsText = Sum(rewards, kCoin, "", 62, "Coins");
  view.rewardCashText = Sum(rewards, kCash, "", 62, "Cash");
  view.countdownText = Timer(panel, 42, "Countdown");
  view.countdownText->style.evenDigits = false;  // it changes once a minute
  view.buyButton = PriceButton(panel, "خرید", nullptr, "Buy", {.height = 152});
  view.buyButtonText = TextOf(*view.buyButton);
  view.buyButtonText->style.wrap = true;  // whatever the server has to say
  view.buyButtonText->style.maxLines = 2;
  view.buyButtonText->style.lineSpacing = 0.85f;
  view.buyButtonText->node.Stretch(40, 8, 40, 4);

  Label& title = Ribbon(panel, view.panelTitle, kRibbonRed, 620);
  Sized(title, 54, TextWeight::Black);
  title.node.Parent()->SetSize({620, 128}).SetPosition({0, 62});
  view.titleText = title;
  view.closeButton = Closable(panel);
  view.offerPanel = panel;
  return view;
}

}  // namespace economy
