#include "profile/MonthlyPrizePanelUI.h"
#include "ui_kit/Goods.h"
#include "ui_kit/Popups.h"

namespace profile {

MonthlyPrizePanelUI& MonthlyPrizeLayout(Node& screen) {
  Node& panel =
      MakePopup(screen, "MonthlyPrizePanel", {.crown = "Pictures/Leaderboard/Cup", .crownSize = 480});
  panel.Get<Surface>()->look = {
      .color = Rgb(0x5B3A9E), .lower = Rgb(0x1E1440), .radius = 64, .border = 5, .borderColor = kGoldEdge};
  return panel.Add<MonthlyPrizePanelUI>([&](MonthlyPrizePanelUI& prize) {
    MonthlyPrizePanelUI::Instance = prize;  // it sleeps until there is a prize
    Rays(panel.NeedChild("Crown"), Rgb(0xFFE58A, 0.45f), 1150).node.SetSiblingIndex(0);
    Node& ribbon = Box(panel, "RibbonPlace", {500, 40});
    ribbon.SetScale(1.6f);
    Ribbon(ribbon, "جایزهٔ ماهانه", Rgb(0xD04A52), 440);
    prize.messageText = Sized(Large(panel, "", "Message"), 46);
    Node& sum = Row(panel, {.gap = 20, .padding = Insets::Sides(52, 18), .name = "Amount"});
    sum.Add<Surface>([](Surface& hollow) { hollow.look = {.color = {0, 0, 0, 0.3f}, .radius = 60}; });
    prize.amountText = Gild(Sum(sum, kCash, "", 84));
    Space(panel, 6);
    prize.claimButton = PriceButton(panel, "", nullptr, "Claim", {.height = 132});
    prize.claimButtonText = TextOf(*prize.claimButton);
    Closable(panel);  // it comes back at the next start
  });
}

}  // namespace profile
