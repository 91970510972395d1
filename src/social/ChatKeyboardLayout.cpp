#include "social/ChatEmojiCatalog.h"
#include "social/ChatEmojiKeyboard.h"
#include "social/EmojiGrid.h"
#include "social/StickerDatabase.h"
#include "ui_kit/Popups.h"
#include "ui_kit/Softness.h"

namespace social {
namespace {

constexpr float kHead = 112, kBar = 104;  // the tabs, and the signs of the sections below them
constexpr Color kGround = Rgb(0x121C2E);

// A sign or picture on a bar; a light plate lies under that of the present section.
ChatKeyboardTab BarTab(Node& bar, Picture picture, std::string name, float size, bool tinted) {
  Node& place = Box(bar, std::move(name), {100, kBar});
  Node& selected = Box(place, "Selected", {92, 84});
  selected.Add<Surface>([](Surface& plate) {
    plate.look = {.color = Rgb(0x2E4263), .radius = 28, .border = 2, .borderColor = {1, 1, 1, 0.14f}};
    plate.takesTouches = false;
  });
  selected.SetActive(false);
  Image& image = Icon(place, std::move(picture), {size, size}, "PackImage");
  if (tinted) image.color = {0.8f, 0.86f, 0.94f};
  return {Tappable(Springy(place)), selected, {}};
}

Node& SignBar(Node& panel, const char* name) {
  Node& bar = Row(panel, {.gap = 0, .padding = Insets::Sides(24, 0), .along = Align::Spread, .name = name});
  AtTop(bar, kHead, kBar);
  return bar;
}

ChatKeyboardSectionList& Sections(Node& page, int columns) {
  ScrollView& scroll = ScrollList(page, {.gap = 14, .padding = {28, 28, 28, 8}, .across = Align::Stretch});
  scroll.node.Stretch();
  return scroll.node.Add<ChatKeyboardSectionList>(
      [&](ChatKeyboardSectionList& list) { list.Columns = columns; });
}

ChatKeyboardSection& Section(ChatKeyboardSectionList& list, std::string_view title) {
  Node& content = *list.node.Get<ScrollView>()->content;
  Node& node = Column(content, {.gap = 8, .across = Align::Stretch, .name = "Section"});
  return node.Add<ChatKeyboardSection>([&](ChatKeyboardSection& section) {
    Node& head = Row(node, {.gap = 16, .padding = {0, 2, 4, 8}, .name = "Head"});
    section.Heading = Sized(Large(head, title, "Heading"), 32);
    section.Heading->style.color = Theme::kTextSoft;
    section.Subtitle = Sized(Note(head, "", "Subtitle"), 27, TextWeight::Medium);
    section.Subtitle->style.color = kGoldEdge;
    section.Subtitle->style.persianDigits = true;
    list.Sections.push_back(section);
  });
}

// --- Emoji

void EmojiPage(Node& panel, ChatEmojiKeyboard& keyboard) {
  Node& bar = SignBar(panel, "CategoryBar");
  keyboard.CategoryBar = bar;
  Node& page = panel.AddChild("EmojiPage").Stretch(0, 0, 0, kHead + kBar);
  keyboard.EmojiPage = page;
  auto& list = Sections(page, 9);
  keyboard.EmojiSections = list;
  for (const EmojiSection& section : ChatEmojiCatalog::kSections) {
    keyboard.Categories.push_back(BarTab(bar, Picture::Load(section.icon), section.title, 52, true));
    ChatKeyboardSection& shown = Section(list, section.title);
    shown.Grid = shown.node.AddChild("Emoji");
    shown.Grid->Add<EmojiGrid>([&](EmojiGrid& grid) { grid.columns = list.Columns; });
  }
}

// --- Stickers

ChatStickerCell& StickerCell(Node& grid) {
  Node& cell = grid.AddChild("Sticker");
  Image& picture = Icon(cell, {}, {}, "StickerImage");
  picture.node.Stretch(8, 8, 8, 8);
  Node& locked = Box(cell, "Locked", {58, 58});
  Pin(locked, {0, 0}, {10, 10});
  Lit(locked, Tones::kDeep, 29).shadow = 8;
  Icon(locked, Picture::Load("Icons/Lock"), {32, 32}).color = kPaleGold;
  Button& button = Tappable(Springy(cell));
  button.showsState = false;  // what is locked should still tempt
  return cell.Add<ChatStickerCell>([&](ChatStickerCell& sticker) {
    sticker.Picture = picture;
    sticker.Locked = locked;
    sticker.Tap = button;
  });
}

// What opens a pack: a price for a month, or the golden pass for all of them.
void Purchase(ChatKeyboardSection& section, const StickerPack& pack) {
  Node& panel = Row(section.node, {.gap = 18, .padding = {18, 16, 28, 16}, .name = "PurchasePanel"});
  panel.SetSiblingIndex(1);
  Lit(panel, Tones::kPurple, 38, true).shadow = 0;
  section.PurchasePanel = panel;
  section.PurchaseDescription = Sized(Body(panel, "", "Description"), 33, TextWeight::Bold);
  Grow(section.PurchaseDescription->node);
  section.PurchaseDescription->node.Get<LayoutItem>()->across = Align::Center;
  section.PremiumButton = PriceButton(panel, "اشتراک طلایی", nullptr, "Premium",
                                      {.height = 92, .width = 268, .tone = Tones::kSlate});
  bool takesCoins = pack.costCoins > 0;
  section.BuyButton = PriceButton(panel, std::to_string(takesCoins ? pack.costCoins : pack.costCash),
                                  takesCoins ? kCoin : kCash, "BuyPack", {.height = 92, .width = 190});
  section.Price = TextOf(*section.BuyButton);
  section.PurchaseDescription->SetText("فعال‌سازی یک‌ماههٔ بستهٔ\n«" +
                                       pack.packName + "»");
}

ChatKeyboardSection& StickerSection(ChatKeyboardSectionList& list, std::string_view title) {
  ChatKeyboardSection& section = Section(list, title);
  section.Grid = Grid(section.node, {.columns = list.Columns, .cell = {0, 0}, .gap = 8});
  return section;
}

void StickerPage(Node& panel, ChatEmojiKeyboard& keyboard) {
  Node& bar = SignBar(panel, "StickerPacksBar");
  bar.Get<LinearGroup>()->along = Align::Start;
  bar.Get<LinearGroup>()->gap = 14;
  keyboard.StickerPacksBar = bar;
  Node& page = panel.AddChild("StickerPage").Stretch(0, 0, 0, kHead + kBar);
  keyboard.StickerPage = page;
  keyboard.StickerPicker = page.Add<ChatStickerPicker>([&](ChatStickerPicker& picker) {
    picker.ItemTemplate = StickerCell;
    picker.RecentTab = BarTab(bar, Picture::Load("Icons/Clock"), "Recent", 52, true);
    auto& list = Sections(page, 4);
    picker.SectionList = list;
    ChatKeyboardSection& recent = StickerSection(list, "استیکرهای اخیر");
    recent.Empty = Sized(
        Note(recent.node,
             "استیکر اخیری ندارید؛ بسته‌ها را در ادامه ببینید.",
             "Empty"),
        30);
    for (const StickerPack& pack : StickerDatabase::staticPacks()) {
      Picture face = pack.stickers.empty() ? Picture() : StickerDatabase::PictureOf(pack.stickers.front().id);
      picker.PackTabs.push_back(BarTab(bar, std::move(face), pack.packId, 80, false));
      Purchase(StickerSection(list, pack.packName), pack);
    }
    picker.Status = Toast(page, "");
    Pin(*picker.Status->node.Parent(), {0.5f, 0}, {0, 24});
  });
}

// --- The bar above both

ChatKeyboardTab PageTab(Node& row, std::string_view title, const char* name) {
  Node& tab = Box(row, name, {250, 84});
  Node& selected = tab.AddChild("Selected").Stretch();
  Lit(selected, Tones::kSlate, 42).shadow = 0;
  Label& label = Sized(Large(tab, title, "Title"), 36, TextWeight::Bold);
  label.node.Stretch();
  return {Tappable(tab), selected, label};
}

void Head(Node& panel, ChatEmojiKeyboard& keyboard) {
  Node& head = Row(panel, {.gap = 0, .padding = Insets::Sides(20, 0), .name = "Head"});
  AtTop(head, 0, kHead);
  auto tool = [&](const char* icon, const char* name) -> Button& {
    return BareButton(head, icon, name, {116, 96}, 58);
  };
  keyboard.CloseButton = tool("Icons/Keyboard", "CloseKeyboard");
  Space(head);
  Node& tabs = Row(head, {.gap = 0, .padding = Insets::All(4), .name = "Tabs"});
  Lit(tabs, Tones::kDeep, 46).shadow = 0;
  keyboard.EmojiTab = PageTab(tabs, "ایموجی", "EmojiTab");
  keyboard.StickerTab = PageTab(tabs, "استیکر", "StickerTab");
  Space(head);
  Node& end = Box(head, "End", {116, 96});  // keeps the tabs in the middle when the key is hidden
  keyboard.BackspaceButton = tool("Icons/Backspace", "Backspace");
  keyboard.BackspaceButton->node.SetParent(end);
  keyboard.BackspaceButton->node.Stretch();
}

}  // namespace

ChatEmojiKeyboard& ChatKeyboardLayout(Node& canvas) {
  Node& panel = canvas.AddChild("ChatEmojiKeyboard").SetAnchors({0, 0}, {1, 0}).SetPivot({0.5f, 0});
  return panel.Add<ChatEmojiKeyboard>([&](ChatEmojiKeyboard& keyboard) {
    panel.Add<Surface>([](Surface& ground) {
      ground.look = {.color = Rgb(0x1A263B), .lower = kGround};
      ground.shadow = 40;
    });
    EmojiPage(panel, keyboard);
    StickerPage(panel, keyboard);
    Head(panel, keyboard);
    keyboard.SelectTab(false);
    keyboard.CategorySelected(0);
  });
}

}  // namespace social
