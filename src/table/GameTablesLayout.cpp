#include "table/GameTables.h"
#include "ui_kit/Goods.h"
#include "ui_kit/Softness.h"

namespace table {
namespace {

struct TableLook {
  const char* picture;
  Tone tone;
};

constexpr Tone kFelt{Rgb(0x2F7A4A), Rgb(0x123821)}, kSea{Rgb(0x23808F), Rgb(0x0F3B46)},
    kRoyal{Rgb(0x3F5FB0), Rgb(0x18264F)}, kRuby{Rgb(0xA63B4A), Rgb(0x481620)},
    kAmber{Rgb(0xB9702A), Rgb(0x52290E)}, kViolet{Rgb(0x6D45B4), Rgb(0x2C1A58)};

// In the order of the server's list: the four stakes of the plain game, then one table for each mode.
constexpr TableLook kStakes[] = {{"Pictures/Shop/Coins1", kFelt},
                                 {"Pictures/Shop/Coins2", kSea},
                                 {"Pictures/Shop/Coins3", kRoyal},
                                 {"Pictures/Shop/Coins4", kRuby}};
constexpr TableLook kModes[] = {{"Pictures/Modes/Coup", kRuby},     {"Pictures/Modes/Upside", kAmber},
                                {"Pictures/Modes/Treasure", kFelt}, {"Pictures/Modes/Thunder", kViolet},
                                {"Pictures/Modes/Shelem", kRoyal},  {"Pictures/Modes/Tarneeb", kAmber}};
constexpr TableLook kBluff{"Pictures/Modes/Zodar", kViolet};

void Stage(Node& parent, const char* picture, Vec2 size) {
  Node& stage = Box(parent, "Stage", size);
  Halo(stage, {1, 0.93f, 0.72f, 0.34f}, size.x * 1.6f);
  Icon(stage, Picture::Load(picture), size * 1.06f);
}

// Upright, or lying across the page with its picture at the side.
Node& TableCard(Node& parent, int index, const TableLook& look, bool lying = false) {
  GroupLook group{.gap = 8, .padding = {20, 20, 20, 18}, .name = "Table"};
  Node& card = lying ? Row(parent, group) : Column(parent, group);
  card.name += std::to_string(index + 1);
  Lit(card, look.tone);
  if (lying) Space(card, 30);
  if (lying) Stage(card, look.picture, {330, 330});
  Node& facts = lying ? Grow(Column(card, {.gap = 14, .name = "Facts"})) : card;
  card.Add<TableUIItem>([&](TableUIItem& item) {
    item.tableIndex = index;
    item.titleText = Sized(Heading(facts, "میز"), lying ? 56 : 46, TextWeight::Black);
    if (!lying) Stage(card, look.picture, {230, 176});
    Node& prize = Row(facts, {.gap = 14, .name = "Prize"});
    Sized(Note(prize, "جایزه"), 32, TextWeight::Medium).style.color = {1, 1, 1, 0.8f};
    item.rewardText = Gild(Sum(prize, kCoin, "", 58, "Reward"));
    Node& chips = Row(facts, {.gap = 10, .along = Align::Center, .name = "Chips"});
    item.handsCountText = Chip(chips, "Icons/Cards", "", 30, "Hands");
    item.trophyText = Chip(chips, kTrophy, "", 30, "Trophy");
    item.xpText = Chip(chips, "Pictures/Rewards/XP", "", 30, "XP");
    Space(facts);
    item.playButton = PriceButton(facts, "", kCoin, "Play", {.height = 100, .verb = "ورودی"});
    item.entryCostText = TextOf(*item.playButton);

    item.infoButton = RoundButton(card, "Icons/Info", "Info", 72);
    Pin(item.infoButton->node, {0, 1}, {2, 2});
  });
  return Arrives(card, 0.04f * static_cast<float>(index));
}

Node& Tables(Node& list, std::string_view title, const char* picture) {
  SectionHead(list, title, picture);
  return Grid(list, {.columns = 2, .cell = {0, 578}, .gap = 24, .name = "Tables"});
}

}  // namespace

void GameTablesLayout(Node& place) {
  ScrollView& scroll = ScrollList(
      place, {.gap = 24, .padding = {36, 60, 36, 20}, .across = Align::Stretch, .name = "TableList"});
  scroll.node.Stretch();
  int index = 0;
  Node& stakes = Tables(*scroll.content, "دووی", "Pictures/Modes/Dovi");
  for (const TableLook& look : kStakes) TableCard(stakes, index++, look);
  Node& modes = Tables(*scroll.content, "حالت‌های ویژه", "Pictures/Modes/Tournament");
  for (const TableLook& look : kModes) TableCard(modes, index++, look);
  TableCard(*scroll.content, index, kBluff, true);
}

}  // namespace table
