#include "profile/AvatarSelectionPanel.h"
#include "ui_kit/Players.h"
#include "ui_kit/Popups.h"

namespace profile {
namespace {

AvatarItem& Cell(Node& grid) {
  Node& cell =
      Column(grid, {.gap = 12, .padding = {14, 14, 14, 16}, .along = Align::Start, .name = "Avatar"});
  Lit(cell, Tones::kNight, 40).shadow = 14;
  return cell.Add<AvatarItem>([&](AvatarItem& item) {
    // The one in use lies on gold.
    Node& chosen = Layer(cell, "AlreadyChosen");
    Lit(chosen, {Rgb(0x7A5A1C), Rgb(0x3A2A10)}, 40, true);
    item.AlreadyChosen = chosen;

    item.AvatarImage = Portrait(cell, "", 176);
    Node& foot = Box(cell, "Foot", {0, 72});
    FillAcross(foot);
    item.BuyButton = PriceButton(foot, "", kCash, "Buy", {.height = 72, .width = 10});
    item.BuyButton->node.Stretch();
    item.TextInAppPrice = TextOf(*item.BuyButton);
    item.CashICON = item.BuyButton->node.Need("Currency");
    item.ChooseImage =
        PriceButton(foot, "انتخاب", nullptr, "Choose", {.height = 72, .width = 10, .tone = Tones::kTeal});
    item.ChooseImage->node.Stretch();
    Label& mark = Sized(Large(chosen, "انتخاب شما", "Mark"), 32);
    mark.style.color = kPaleGold;
    AtBottom(mark.node, 16, 72);
  });
}

}  // namespace

AvatarSelectionPanel& AvatarSelectionLayout(Node& screen) {
  Node& panel =
      MakePopup(screen, "AvatarSelectionPanel",
                {.title = "چهره‌تان را انتخاب کنید", .height = 1560, .side = 28});
  return panel.Add<AvatarSelectionPanel>([&](AvatarSelectionPanel& selection) {
    AvatarSelectionPanel::Instance = selection;
    ScrollView& scroll =
        ScrollList(panel, {.padding = {0, 36, 0, 6}, .across = Align::Stretch, .name = "Avatars"});
    selection.avatarsContainer =
        Grid(*scroll.content, {.columns = 4, .cell = {0, 292}, .gap = 16, .name = "Cells"});
    selection.cell = Cell;
    selection.closeButton = CloseButton(panel);
  });
}

}  // namespace profile
