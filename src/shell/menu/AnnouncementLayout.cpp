#include "shell/menu/AnnouncementUI.h"
#include "ui_kit/Goods.h"
#include "ui_kit/Popups.h"

namespace shell {

AnnouncementUI& AnnouncementLayout(Node& screen) {
  constexpr float kWidth = 930, kFrame = 14;
  Node& panel = MakePopup(screen, "AnnouncementPanel", {.width = kWidth, .side = 0});
  panel.Get<LinearGroup>()->padding.top = kFrame;  // around the picture
  panel.Get<Surface>()->look.border = 4;
  panel.Get<Surface>()->look.borderColor = kGoldEdge;
  return screen.Add<AnnouncementUI>([&](AnnouncementUI& news) {
    news.newsPanel = panel;
    constexpr float kPicture = kWidth - 2 * kFrame;
    news.bannerImage = Icon(panel, {}, {kPicture, kPicture / 2}, "Banner");
    Node& texts =
        Column(panel, {.gap = 14, .across = Align::Stretch, .size = {kWidth - 112, 0}, .name = "Texts"});
    news.titleText = Gild(Title(texts, "", "Title"));
    news.subtitleText = Sized(Large(texts, "", "Subtitle"), 42);
    news.messageText = PopupText(texts, "", "Message");
    Space(texts, 8);
    news.actionButton = PriceButton(texts, "", nullptr, "Action", {.height = 124});
    news.actionButtonText = TextOf(*news.actionButton);
    Closable(panel);
  });
}

}  // namespace shell
