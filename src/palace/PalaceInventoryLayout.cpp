#include "palace/PalaceInventoryView.h"
#include "ui_kit/Popups.h"
#include "ui_kit/Softness.h"

namespace palace {
namespace {

struct RarityLook {
  const char *key, *title;
  Tone tone;
};
constexpr RarityLook kRarities[] = {{"Legendary", "افسانه‌ای", {Rgb(0xE8953A), Rgb(0x8A3F16)}},
                                    {"Epic", "حماسی", {Rgb(0x8A5BE0), Rgb(0x41267F)}},
                                    {"Rare", "کمیاب", {Rgb(0x2A9DB0), Rgb(0x12505C)}},
                                    {"Common", "معمولی", {Rgb(0x6F8BB8), Rgb(0x34486B)}}};

// --- The shelves

constexpr float kCardHeight = 424;

// An item on the card of its rarity. The card lies face down while the player doesn't own the item.
void Item(Node& grid, PalaceInventoryView& view, int itemId, const PalaceItemDefinition& def,
          const RarityLook& rarity) {
  Node& card = Box(grid, def.id, {});
  auto fill = [&](Node& under, const char* name, Picture picture, Color color) -> Image& {
    Image& image = Icon(under, std::move(picture), {}, name);
    image.color = color;
    return image;
  };
  Image& ground =
      fill(card, "Ground", Picture::Load(std::string("Pictures/Rewards/Rarity") + rarity.key), {});
  ground.keepAspect = false;
  ground.node.Stretch();
  auto stand = [&](Node& under, const char* name, Color color) -> Image& {
    Image& image = fill(under, name, def.sprite, color);
    image.node.Stretch(42, 104, 42, 54);
    return image;
  };

  // The server's item ids follow the order of the catalogue.
  PalaceInventoryView::ItemView item{.itemId = itemId,
                                     .button = Tappable(Springy(card)),
                                     .levels = def.levels.empty() ? std::vector{def.sprite} : def.levels};
  Node& missing = card.AddChild("Missing").Stretch();
  missing.AddChild("Shade").Stretch(4, 6, 4, 4).Add<Surface>([](Surface& shade) {
    shade.look = {.color = Rgb(0x0B1322, 0.3f), .radius = 30};
    shade.takesTouches = false;
  });
  missing.AddChild("Back").Stretch(30, 34, 30, 32).Add<RawImage>([](RawImage& back) {
    back.SetPicture(Picture::Load("Pictures/Palace/Tile"));
    back.SetPart({0, 0, 3, 4});
    back.color = {1, 1, 1, 0.16f};
    back.takesTouches = false;
  });
  fill(missing, "Emblem", Picture::Load("Pictures/Modes/Dovi"), {1, 1, 1, 0.5f}).node.SetSize({150, 150});
  item.missing = missing;
  Node& owned = card.AddChild("Owned").Stretch();
  item.owned = owned;
  item.image = stand(owned, "Picture", {});

  Node& plate = owned.AddChild("NamePlate").SetAnchors({0, 0}, {1, 0}).SetPivot({0.5f, 0});
  plate.SetPosition({0, 44}).SetSize({-44, 54});
  plate.Add<Surface>([](Surface& surface) {
    surface.look = {.color = Rgb(0x0B1322, 0.6f), .radius = 27};
    surface.takesTouches = false;
  });
  Label& name = Sized(Note(plate, def.displayName, "Name"), 30, TextWeight::Bold);
  name.style.color = {1, 1, 1};
  name.style.maxLines = 1;
  name.minSize = 24;
  name.node.Stretch(14, 0, 14, 2);

  Node& badge = Floating(Row(owned, {.padding = Insets::Sides(20, 6), .name = "Badge"}));
  Pin(badge, {0, 1}, {-6, -10});
  Lit(badge, Tones::kGold, 24).shadow = 14;
  item.levelLabel = Sized(Note(badge, "", "Level"), 32, TextWeight::Black);
  item.levelLabel->style.color = kInk;
  item.levelLabel->style.wrap = false;
  view.items.push_back(item);
}

// --- One piece

constexpr int kHighestLevel = 5;

PalaceInventoryView::Level LevelPicture(Node& row, const char* name, float size, const Tone& tone,
                                        bool gilded) {
  Node& column = Column(row, {.gap = 10, .name = name});
  Node& plate = Box(column, "Plate", {size, size * 1.1f});
  Lit(plate, tone, 48, gilded);
  if (gilded) Rays(plate, Rgb(0xFFE9A8, 0.4f), size * 0.98f);
  Halo(plate, {1, 1, 1, 0.3f}, size * 1.1f);
  PalaceInventoryView::Level level;
  level.image = Icon(plate, {}, {size - 60, size * 1.1f - 100}, "Image");
  level.image->node.SetPosition({0, 22});
  Node& stars = Floating(Row(plate, {.gap = 4, .along = Align::Center, .name = "Stars"}));
  Pin(stars, {0.5f, 0}, {0, 20});
  for (int i = 0; i < kHighestLevel; ++i) {
    Image& star = Icon(stars, Picture::Load("Icons/Star"), {size * 0.14f, size * 0.14f});
    star.color = Rgb(0xFFD76A);
    level.stars.push_back(star.node);
  }
  level.text = Sized(Large(column, "", "Level"), 38, TextWeight::Bold);
  return level;
}

void ItemPanel(Node& screen, PalaceInventoryView::Panel& parts) {
  Node& panel = MakePopup(screen, "ItemInfoAndUpgradePanel", {.gap = 22});
  parts.node = panel;
  for (auto& rarity : kRarities) {
    if (std::string_view(rarity.key) == "Legendary") continue;  // shares the ground of the epic ones
    Node& ground = Layer(panel, std::string("RarityBG-") + rarity.key);
    parts.grounds[rarity.key] = ground;
    ground.Stretch(4, 4, 4, 4);
    ground.Add<Surface>([&](Surface& surface) {
      Color color = Lerp(rarity.tone.upper, rarity.tone.lower, 0.35f);
      surface.look = {.color = color, .lower = color.WithAlpha(0.004f), .radius = 52};
      surface.takesTouches = false;
    });
  }
  parts.title = Sized(Title(panel, "", "ItemName"), 60, TextWeight::Black);
  Node& rarity = Row(panel, {.padding = Insets::Sides(32, 4), .name = "Rarity"});
  rarity.Add<Surface>([](Surface& surface) { surface.look = {.color = Rgb(0x0B1020, 0.42f), .radius = 30}; });
  parts.rarity = Sized(Note(rarity, "", "RarityTXT"), 32, TextWeight::Bold);
  parts.rarity->style.color = {1, 1, 1};

  Node& levels = Row(panel, {.gap = 30, .along = Align::Center, .across = Align::End, .name = "Levels"});
  parts.current =
      LevelPicture(levels, "CurrentLevelImage", 300, {Rgb(0x33486C, 0.9f), Rgb(0x1B2840, 0.9f)}, false);
  Node& arrow = Box(levels, "Arrow", {64, 460});
  AddSign(arrow, Sign::Kind::Forward, 64).color = kPaleGold;
  parts.next = LevelPicture(levels, "NextLevelImage", 360, {Rgb(0xC08A2C), Rgb(0x5A3710)}, true);

  Node& cards =
      FillAcross(Row(panel, {.gap = 22, .padding = {30, 24, 26, 24}, .name = "CollectedCardsPanelBG"}));
  Lit(cards, Tones::kDeep, 40).shadow = 0;
  Icon(cards, Picture::Load("Icons/Cards"), {64, 64}).color = kPaleGold;
  parts.slider = Progress(cards, Rgb(0x2FB585), "HandSlider");
  Grow(parts.slider->node);
  Label& count = Sized(Large(cards, "", "HowManyHandsTXT"), 42, TextWeight::Black);
  count.style.persianDigits = true;
  count.style.wrap = false;
  parts.cards = count;
  Label& status = Sized(Note(cards, "", "UpgradeStatus"), 32, TextWeight::Medium);
  status.style.color = kPaleGold;
  status.node.GetOrAdd<LayoutItem>().ignored = true;
  status.node.SetAnchors({0.05f, -0.4f}, {0.95f, 0}).SetPosition({0, 0}).SetSize({0, 0});
  parts.status = status;
  Space(panel, 34);

  parts.upgrade = PriceButton(panel, "", kCoin, "UpgradeBTN", {.height = 132, .verb = " "});
  parts.upgradeLabel = *parts.upgrade->node.Need("Verb").Get<Label>();
  parts.price = TextOf(*parts.upgrade);
  parts.currency = parts.upgrade->node.Need("Currency");
  parts.close = CloseButton(panel, "CloseBTN");
}

}  // namespace

PalaceInventoryView& PalaceInventoryLayout(Node& screen) {
  Node& page = Backdrop(screen, "PalaceInventory");
  page.SetActive(false);
  page.Add<AutoPanelAnimator>().animType = AutoPanelAnimator::AnimType::SlideUp;
  return screen.Add<PalaceInventoryView>([&](PalaceInventoryView& view) {
    view.page = page;
    view.closeButton = PageBar(page, "کلکسیون قصر", kDeviceStrip + 8);
    ScrollView& list = ScrollList(page, {.gap = 26, .padding = {36, 60, 36, 20}, .across = Align::Stretch});
    list.node.Stretch(0, 0, 0, kDeviceStrip + 124);
    // The room's own furniture is independent of the items collected here.
    Sized(
        Note(
            *list.content,
            "وسایل اتاق از روز اول مال توست.\nکارت‌های صندوق‌ها این‌جا جمع می‌شوند و ارتقا می‌گیرند.",
            "Hint"),
        34);
    for (auto& rarity : kRarities) {
      Node& section = Column(*list.content, {.gap = 26, .across = Align::Stretch, .name = rarity.key});
      section.Add<LayoutItem>([](LayoutItem& item) {
        item.across = Align::Center;
        item.maxWidth = 1008;  // broader cards would lose their shape
      });
      SectionHead(section, rarity.title, (std::string("Pictures/Rewards/Rarity") + rarity.key).c_str());
      Node& grid = Grid(section, {.columns = 3, .cell = {0, kCardHeight}, .gap = 24});
      int itemId = 0;  // the server numbers the pieces as the catalogue has them
      for (const PalaceItemDefinition& def : PalaceConfig::Shipped().catalog) {
        ++itemId;
        if (def.rarity == rarity.key) Item(grid, view, itemId, def, rarity);
      }
    }
    ItemPanel(screen, view.panel);
  });
}

}  // namespace palace
