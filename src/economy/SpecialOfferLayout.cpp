#include "economy/SpecialOfferUI.h"
#include "ui_kit/Goods.h"
#include "ui_kit/Popups.h"
#include "ui_kit/Softness.h"

namespace economy {

// The picture comes with the offer and says what is in it; around it stand only its name, how long it lasts
// and the way to buy it.
SpecialOfferUI& SpecialOfferLayout(Node& screen) {
  auto& view = screen.Add<SpecialOfferUI>();
  Node& panel = MakePopup(screen, "SpecialOfferPanel", {.gap = 30});
  panel.Remove(*panel.Get<Surface>());
  Ground(panel, "Offer", 64);
  panel.Get<LinearGroup>()->padding.top = 84;  // for the ribbon
  panel.Get<AutoPanelAnimator>()->animType = AutoPanelAnimator::AnimType::ElasticPop;

  Node& stage = Box(panel, "Stage", {836, 560});
  view.offerImage = Icon(stage, {}, {836, 560}, "OfferImage");
  Floats(view.offerImage->node);

  view.countdownText = Timer(panel, 42, "Countdown");
  view.buyButton = PriceButton(panel, "خرید", nullptr, "Buy", {.height = 152});
  view.buyButtonText = TextOf(*view.buyButton);

  Label& title = Ribbon(panel, view.panelTitle, kRibbonRed, 620);
  Sized(title, 54, TextWeight::Black);
  title.node.Parent()->SetSize({620, 128}).SetPosition({0, 62});
  view.titleText = title;
  view.closeButton = Closable(panel);
  view.offerPanel = panel;
  return view;
}

}  // namespace economy
