#include "economy/RateManager.h"
#include "ui_kit/Popups.h"
#include "ui_kit/Softness.h"

namespace economy {

RateManager& RateLayout(Node& screen) {
  auto& rate = screen.Add<RateManager>();
  Node& panel = MakePopup(screen, "RatePanel",
                          {.title = "بازی چطور است؟", .crown = "Pictures/Rewards/Trophy", .crownSize = 300});
  PopupText(panel, "چند ستاره به زروانه می‌دهید؟");
  Node& stars = Row(panel, {.gap = 8, .along = Align::Center, .size = {0, 176}, .name = "Stars"});
  for (int i = 1; i <= 5; ++i) {
    Node& place = Box(stars, "Star" + std::to_string(i), {154, 160});
    Icon(place, Picture::Load("Icons/Star"), {128, 128}, "Hollow").color =
        Theme::kBackground.WithAlpha(0.75f);
    Image& star = Icon(place, Picture::Load("Pictures/Rewards/Star"), {150, 150}, "Filled");
    star.color = rate.EmptyStarColor;
    rate.starImages.push_back(star);
    rate.starButtons.push_back(Tappable(Springy(place)));
  }
  Space(panel, 2);
  rate.submitButton = PriceButton(panel, "ثبت امتیاز", nullptr, "SubmitRate", {.height = 132});
  // A button of its own: the popup's close button wouldn't count as a refusal.
  rate.dismissButton = CloseButton(panel, "DismissRate");
  rate.ratePanel = panel;

  Node& thanks = MakePopup(screen, "RateThanks",
                           {.title = "ممنون از شما!", .crown = "Pictures/Rewards/Gift", .crownSize = 300});
  PopupText(thanks, "امتیاز شما ثبت شد.");
  Button& close = ActionButton(thanks, "برگردیم به بازی", "CloseThanks");
  thanks.Get<AutoPanelAnimator>()->closeButton = close;
  rate.thankYouPanel = thanks;
  return rate;
}

}  // namespace economy
