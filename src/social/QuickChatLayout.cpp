#include "social/QuickChatPanelUI.h"
#include "ui_kit/Lists.h"
#include "ui_kit/Popups.h"
#include "ui_kit/Softness.h"

namespace social {
namespace {

constexpr float kHeight = 900, kTabs = 250;  // where the packs' names end

// As it will stand beside the player's face.
QuickChatItemUI& PhraseCell(Node& grid) {
  Node& cell = grid.AddChild("Phrase");
  cell.Add<Surface>([](Surface& paper) {
    paper.look = {.color = Rgb(0xFFFDF8), .lower = Rgb(0xF0E8D8), .radius = 40};
    paper.shadow = 12;
  });
  return cell.Add<QuickChatItemUI>([&](QuickChatItemUI& item) {
    item.messageText = Sized(Large(cell, "", "Text"), 36, TextWeight::Medium);
    item.messageText->style.color = Rgb(0x1D2B44);
    item.messageText->style.maxLines = 1;
    item.messageText->minSize = 26;
    item.messageText->node.Stretch(24, 8, 24, 8);
    item.button = Tappable(Springy(cell));
  });
}

StickerItemUI& StickerCell(Node& grid) {
  Node& cell = grid.AddChild("Sticker");
  return cell.Add<StickerItemUI>([&](StickerItemUI& item) {
    item.picture = Icon(cell, {}, {}, "Picture").node.Stretch(8, 8, 8, 8);
    item.button = Tappable(Springy(cell));
  });
}

QuickChatPanelUI::TabButton PackTab(Node& bar, std::string_view packId, std::string_view name,
                                    Picture picture) {
  Node& tab =
      Row(bar, {.gap = 8, .padding = Insets::Sides(picture ? 14 : 28, 0), .size = {0, 88}, .name = "Pack"});
  Lit(tab, Tones::kSea, 44).shadow = 8;
  Node& overlay = Layer(tab, "DarkOverlay");
  overlay.Add<Surface>([](Surface& dark) {
    dark.look = {.color = Rgb(0x24344F, 0.94f), .radius = 44};
    dark.takesTouches = false;
  });
  if (picture) Icon(tab, std::move(picture), {68, 68});
  if (!name.empty()) Sized(Large(tab, name), 34, TextWeight::Bold).style.color = {1, 1, 1};
  return {std::string(packId), overlay, Tappable(Springy(tab))};
}

// What opens a pack, in place of what it holds.
void Purchase(Node& area, QuickChatPanelUI::Category& category) {
  Node& overlay = Column(
      area, {.gap = 20, .padding = Insets::Sides(60, 30), .along = Align::Center, .name = "PurchaseOverlay"});
  Lit(overlay.Stretch(36, 40, 36, 16), Tones::kPurple, 48, true).shadow = 0;
  Node& stage = Box(overlay, "Stage", {240, 230});
  Halo(stage, Rgb(0xFFD36A, 0.4f), 420);
  category.PurchasePicture = Icon(stage, Picture::Load("Icons/Lock"), {230, 230}, "PackPicture").node;
  category.PurchaseDescText = Sized(Heading(overlay, "", "Description"), 42);
  category.PurchaseDescText->style.persianDigits = true;
  Node& ways = FillAcross(Row(overlay, {.gap = 20, .name = "Ways"}));
  category.PremiumUnlockButton = ActionButton(ways, "اشتراک طلایی", "PremiumUnlock", Tones::kSlate);
  category.BuyButton = ActionButton(ways, "", "BuyPack", Tones::kGold);
  category.PriceText = TextOf(*category.BuyButton);
  category.PurchaseOverlay = overlay;
  overlay.SetActive(false);
}

void Fill(Node& panel, QuickChatPanelUI::Category& category, const GridLook& cells, const char* name) {
  Node& tabs = Row(panel, {.gap = 14, .padding = Insets::Sides(36, 0), .name = "SubTabs"});
  AtTop(tabs, 148, 88);
  category.SubTabsContainer = tabs;
  Node& area = panel.AddChild(name).Stretch(0, 0, 0, kTabs);
  category.SwipeArea = area;
  ScrollView& scroll = ScrollList(area, {.padding = {36, 40, 36, 16}, .across = Align::Stretch});
  scroll.node.Stretch();
  category.ContentContainer = Grid(*scroll.content, cells);
  category.emptyText =
      Sized(Note(area, "هرچه این‌جا بفرستید، دم دست می‌ماند", "Empty"), 36);
  category.emptyText->node.Stretch(60, 0, 60, 0).SetActive(false);

  category.RemainingTimeText = Timer(panel, 30, "RemainingTime");
  category.RemainingTimeContainer = *category.RemainingTimeText->node.Parent();
  Pin(Floating(*category.RemainingTimeContainer), {0, 1}, {36, 164});
  Purchase(area, category);

  category.NotificationText = Toast(area, "");
  Pin(*category.NotificationText->node.Parent(), {0.5f, 1}, {0, 56});  // clear of the buttons
}

}  // namespace

QuickChatPanelUI& QuickChatLayout(Node& screen) {
  Node& root = screen.AddChild("QuickChatPanel").Stretch();
  root.SetActive(false);
  root.Add<AutoPanelAnimator>().animType = AutoPanelAnimator::AnimType::FadeSlideUp;
  Button& behind = Tappable(root.AddChild("Behind").Stretch());
  behind.showsState = false;
  Node& panel = root.AddChild("Panel");
  Sheet(AtBottom(panel, 0, kHeight), {Rgb(0x24334F), Rgb(0x111B2C)});
  return panel.Add<QuickChatPanelUI>([&](QuickChatPanelUI& chat) {
    chat.panelRoot = root;
    chat.phrase = PhraseCell;
    chat.sticker = StickerCell;
    root.Get<AutoPanelAnimator>()->closeButton = behind;

    Node& tabs = TabRow(panel, 104);
    AtTop(tabs, 26, 104, 36);
    TabName phrases = AddTab(tabs, "جمله‌ها"), stickers = AddTab(tabs, "استیکرها");
    chat.messages.DarkOverlay = phrases.cover;
    chat.stickers.DarkOverlay = stickers.cover;
    chat.messages.header = Tappable(*phrases.place);
    chat.stickers.header = Tappable(*stickers.place);
    Fill(panel, chat.messages, {.columns = 2, .cell = {0, 104}, .gap = 18}, "Messages");
    Fill(panel, chat.stickers, {.columns = 4, .cell = {0, 0}, .gap = 12}, "Stickers");

    auto recent = [](QuickChatPanelUI::Category& category) {
      category.TabButtons.push_back(PackTab(*category.SubTabsContainer, QuickChatPanelUI::kRecentTab, "",
                                            Picture::Load("Icons/Clock")));
    };
    for (const ChatPack& pack : QuickChatDatabase::packs())
      chat.messages.TabButtons.push_back(
          PackTab(*chat.messages.SubTabsContainer, pack.packId, pack.packName, {}));
    for (const StickerPack& pack : StickerDatabase::staticPacks())
      if (!pack.stickers.empty())
        chat.stickers.TabButtons.push_back(PackTab(*chat.stickers.SubTabsContainer, pack.packId, "",
                                                   StickerDatabase::PictureOf(pack.stickers.front().id)));
    for (const StickerPack& pack : StickerDatabase::packs())
      chat.stickers.TabButtons.push_back(
          PackTab(*chat.stickers.SubTabsContainer, pack.packId, pack.packName, {}));
    recent(chat.messages);
    recent(chat.stickers);
  });
}

}  // namespace social
