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

NewsPanelUI& NewsLayout(Node& screen) {
  Node& panel =
      MakePopup(screen, "NewsPanel",
                {.title = "تازه‌های بازی", .crown = "Pictures/Rewards/Gift", .crownSize = 240});
  struct Item {
    const char *picture, *title, *text;
  };
  for (auto [picture, title, text] :
       {Item{"Pictures/Modes/Tournament", "هفت حالت تازه", "از کودتا تا زودار، هرکدام با قانون خودش"},
        Item{"Pictures/Modes/Friendly", "دورهمی", "میز خودتان را باز کنید و دوستانتان را صدا بزنید"},
        Item{"Pictures/Palace/Throne", "قصر من", "اتاق خودتان را بچینید و کارت وسایل را جمع کنید"}}) {
    Node& row = FillAcross(Row(panel, {.gap = 24, .padding = Insets::Sides(24, 18), .name = "Item"}));
    Lit(row, Tones::kNight, 40).shadow = 10;
    Icon(row, Picture::Load(picture), {120, 120});
    Node& texts = Grow(Column(row, {.gap = 2, .across = Align::Stretch, .name = "Texts"}));
    Sized(Body(texts, title), 42, TextWeight::Bold);
    Note(texts, text).style.align = TextAlign::Start;
  }
  Closable(panel);
  return screen.Add<NewsPanelUI>([&](NewsPanelUI& news) { news.newsPanel = panel; });
}

}  // namespace shell
