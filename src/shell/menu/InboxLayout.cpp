#include "shell/menu/InboxUIManager.h"
#include "ui_kit/Goods.h"
#include "ui_kit/Lists.h"
#include "ui_kit/Popups.h"
#include "ui_kit/Softness.h"

namespace shell {
namespace {

InboxMessageItem& MessageRow(Node& list) {
  Node& row = Row(list, {.gap = 24, .padding = {32, 28, 28, 28}, .across = Align::Start, .name = "Message"});
  Lit(row, Tones::kNight, 40).shadow = 12;
  return row.Add<InboxMessageItem>([&](InboxMessageItem& item) {
    RoundSign(row, "Icons/EnvelopeOpen", Tones::kTeal, 96);
    Node& texts = Grow(Column(row, {.gap = 10, .across = Align::Stretch, .name = "Texts"}));
    Node& head = Row(texts, {.gap = 20, .across = Align::Start, .name = "Head"});
    item.titleText = Sized(Body(head, "", "Title"), 40, TextWeight::Bold);
    Grow(item.titleText->node);
    item.timeText = Sized(Note(head, "", "Time"), 28, TextWeight::Regular);
    item.timeText->style.persianDigits = true;
    item.bodyText = Sized(Body(texts, "", "Body"), 36, TextWeight::Regular);
    item.bodyText->style.color = {0.76f, 0.82f, 0.90f};
  });
}

}  // namespace

InboxUIManager& InboxLayout(Node& header, Node& screen) {
  return screen.Add<InboxUIManager>([&](InboxUIManager& inbox) {
    inbox.envelopeButton = RoundButton(header, "Icons/Envelope", "Inbox");
    Arrives(inbox.envelopeButton->node, 0.2f);  // after the header's other parts
    inbox.unreadCountText = Badge(inbox.envelopeButton->node, "", "Unread");
    inbox.redDotObj = inbox.unreadCountText->node;
    inbox.redDotObj->SetActive(false);

    Node& panel =
        MakePopup(screen, "InboxPanel", {.title = "صندوق پیام‌ها", .height = 1400, .side = 32});
    inbox.panel = panel;
    ScrollView& scroll = ScrollList(
        panel, {.gap = 20, .padding = {0, 36, 0, 8}, .across = Align::Stretch, .name = "Messages"});
    inbox.contentContainer = scroll.content;
    inbox.row = MessageRow;

    inbox.waiting = Spinner(scroll.node).node;
    inbox.emptyStateText = EmptyPage(scroll.node, "Pictures/Stickers/Pik06", "هنوز پیامی نیست").node;
    LostPage lost = AddLostPage(scroll.node, "پیام‌ها نرسیدند");
    inbox.lostState = lost.node;
    inbox.retryButton = lost.retry;
    Closable(panel);
  });
}

}  // namespace shell
