#include "economy/GiftInboxPanelUI.h"
#include "ui_kit/Lists.h"
#include "ui_kit/Players.h"
#include "ui_kit/Popups.h"
#include "ui_kit/Softness.h"

namespace economy {

GiftRowUI& GiftRowLayout(Node& list) {
  PlayerRow player = AddPlayerRow(list, "Gift");
  Node& row = *player.row;
  return row.Add<GiftRowUI>([&](GiftRowUI& gift) {
    gift.avatarImage = player.avatar;
    gift.btnOpenProfile = Tappable(Springy(*gift.avatarImage->node.Parent()));
    gift.senderNameText = player.name;
    gift.amountText = Sum(*player.facts, kCoin, "", 38);
    gift.amountText->style.color = kPaleGold;
    gift.btnCollect =
        PriceButton(row, "دریافت", nullptr, "Collect", {.height = 100, .width = 190, .tone = Tones::kGreen});
  });
}

GiftInboxPanelUI& GiftInboxLayout(Node& screen) {
  auto& view = screen.AddChild("GiftInbox").Add<GiftInboxPanelUI>();
  Node& panel = MakePopup(
      screen, "GiftInboxPanel",
      {.title = "هدیه‌های شما", .crown = "Pictures/Rewards/Gift", .height = 1240, .side = 32});
  ScrollView& list =
      ScrollList(panel, {.gap = 16, .padding = {4, 8, 4, 8}, .across = Align::Stretch, .name = "Gifts"});
  view.contentContainer = list.content;
  view.rowTemplate = GiftRowLayout;
  view.emptyHint = EmptyPage(list.node, "Pictures/Stickers/Anar06",
                             "فعلاً هدیه‌ای منتظر شما نیست")
                       .node;
  Node& total = Row(panel, {.gap = 16, .padding = Insets::Sides(34, 20), .name = "Total"});
  FillAcross(total);
  Lit(total, Tones::kDeep, 38).shadow = 0;
  Sized(Large(total, "جمع هدیه‌ها"), 38, TextWeight::Medium);
  Space(total);
  view.totalGiftsAmountText = Gild(Sum(total, kCoin, "", 50));
  view.btnClose = Closable(panel);
  view.panel = panel;
  return view;
}

}  // namespace economy
