#include "shell/menu/GameTablesLayout.h"

#include "economy/ProgressManager.h"
#include "shell/menu/MenuWidgets.h"
#include "ui_kit/Goods.h"
#include "ui_kit/Lists.h"
#include "ui_kit/Softness.h"

namespace shell {
namespace {

struct TableLook {
  const char* picture;
  Tone tone;
};

constexpr Tone kFelt{Rgb(0x2F7A4A), Rgb(0x123821)}, kSea{Rgb(0x23808F), Rgb(0x0F3B46)},
    kRoyal{Rgb(0x3F5FB0), Rgb(0x18264F)}, kRuby{Rgb(0xA63B4A), Rgb(0x481620)},
    kAmber{Rgb(0xB9702A), Rgb(0x52290E)}, kViolet{Rgb(0x6D45B4), Rgb(0x2C1A58)};

// The stakes of the plain game are told apart by their heaps of coins.
constexpr std::pair<std::string_view, TableLook> kLooks[] = {
    {"Table_1", {"Pictures/Shop/Coins1", kFelt}},     {"Table_2", {"Pictures/Shop/Coins2", kSea}},
    {"Table_3", {"Pictures/Shop/Coins3", kRoyal}},    {"Table_4", {"Pictures/Shop/Coins4", kRuby}},
    {"Coup", {"Pictures/Modes/Coup", kRuby}},         {"Upside", {"Pictures/Modes/Upside", kAmber}},
    {"Treasure", {"Pictures/Modes/Treasure", kFelt}}, {"Thunder", {"Pictures/Modes/Thunder", kViolet}},
    {"Shelem", {"Pictures/Modes/Shelem", kRoyal}},    {"Tarneeb", {"Pictures/Modes/Tarneeb", kAmber}},
    {"Zodar", {"Pictures/Modes/Zodar", kViolet}}};

TableLook LookOf(std::string_view mode) {
  for (auto& [name, look] : kLooks)
    if (mode.starts_with(name)) return look;  // "Table_1_v2" looks like "Table_1"
  return {"Pictures/Modes/Dovi", kSea};
}

bool IsPlainGame(const match::GameModeConfig& table) { return table.modeName.starts_with("Table_"); }

void Stage(Node& parent, const char* picture, Vec2 size) {
  Node& stage = Box(parent, "Stage", size);
  Halo(stage, {1, 0.93f, 0.72f, 0.34f}, size.x * 1.6f);
  Icon(stage, Picture::Load(picture), size * 1.06f);
}

// Upright, or lying across the page with its picture at the side.
void TableCard(Node& parent, int index, const match::GameModeConfig& table, bool lying = false) {
  TableLook look = LookOf(table.modeName);
  auto picture = [](match::CurrencyType currency) {
    return currency == match::CurrencyType::Cash ? kCash : kCoin;
  };
  GroupLook group{.gap = 8, .padding = {20, 20, 20, 18}, .name = "Table"};
  Node& card = lying ? Row(parent, group) : Column(parent, group);
  card.name += std::to_string(index + 1);
  Lit(card, look.tone);
  if (lying) Space(card, 30);
  if (lying) Stage(card, look.picture, {330, 330});
  Node& facts = lying ? Grow(Column(card, {.gap = 14, .name = "Facts"})) : card;
  card.Add<TableUIItem>([&](TableUIItem& item) {
    item.tableIndex = index;
    item.matchManager = MatchmakingManager::Instance;
    item.titleText = Sized(Heading(facts, "میز"), lying ? 56 : 46, TextWeight::Black);
    item.titleText->style.maxLines = 1;
    if (!lying) item.titleText->node.GetOrAdd<LayoutItem>().maxWidth = 330;  // beside the way to the rules
    if (!lying) Stage(card, look.picture, {230, 176});
    Node& prize = Row(facts, {.gap = 14, .name = "Prize"});
    Sized(Note(prize, "جایزه"), 32, TextWeight::Medium).style.color = {1, 1, 1, 0.8f};
    item.rewardText = Gild(Sum(prize, picture(table.rewardType), "", 58, "Reward"));
    Node& chips = Row(facts, {.gap = 10, .along = Align::Center, .name = "Chips"});
    item.handsCountText = Chip(chips, "Icons/Cards", "", 30, "Hands");
    item.trophyText = Chip(chips, kTrophy, "", 30, "Trophy");
    item.xpText = Chip(chips, "Pictures/Rewards/XP", "", 30, "XP");
    Explained(chips, "امتیاز لازم برای برد،\nکاپ و تجربهٔ برنده");
    Space(facts);
    item.playButton =
        PriceButton(facts, "", picture(table.entryType), "Play", {.height = 100, .verb = "ورودی"});
    item.entryCostText = TextOf(*item.playButton);

    // Whoever has never played sees the way to the rules in gold.
    bool isNewcomer = economy::ProgressManager::XP() == 0;
    item.infoButton = RoundButton(card, "Icons/Info", "Info", 72, isNewcomer ? Tones::kGold : Tones::kSlate);
    Pin(item.infoButton->node, {0, 1}, {2, 2});
  });
  Arrives(card, 0.04f * static_cast<float>(index));
}

// Two beside each other; an odd one lies across the page.
template <class Chosen>
void Section(Node& column, std::string_view title, const char* picture,
             const std::vector<match::GameModeConfig>& tables, Chosen isChosen) {
  std::vector<int> chosen;
  for (size_t i = 0; i < tables.size(); ++i)
    if (isChosen(tables[i])) chosen.push_back(static_cast<int>(i));
  if (chosen.empty()) return;
  SectionHead(column, title, picture);
  bool isOdd = chosen.size() % 2;
  if (chosen.size() > 1) {
    Node& pairs = Grid(column, {.columns = 2, .cell = {0, 578}, .gap = 24, .name = "Tables"});
    for (size_t i = 0; i < chosen.size() - isOdd; ++i)
      TableCard(pairs, chosen[i], tables[static_cast<size_t>(chosen[i])]);
  }
  if (isOdd) TableCard(column, chosen.back(), tables[static_cast<size_t>(chosen.back())], true);
}

}  // namespace

const char* PictureOfMode(std::string_view modeName) { return LookOf(modeName).picture; }

Node& BuildTableCards(Node& content, const std::vector<match::GameModeConfig>& tables) {
  Node& column = Column(content, {.gap = 24, .across = Align::Stretch, .name = "Cards"});
  column.SetActive(false);
  Section(column, "دووی", "Pictures/Modes/Dovi", tables, IsPlainGame);
  Section(column, "حالت‌های ویژه", "Pictures/Modes/Tournament", tables,
          std::not_fn(IsPlainGame));
  return column;
}

void GameTablesLayout(Node& place) {
  ScrollView& scroll =
      ScrollList(place, {.padding = {36, 60, 36, 20}, .across = Align::Stretch, .name = "TableList"});
  scroll.node.Stretch();
  place.Add<GameTablesPage>([&](GameTablesPage& page) {
    page.content = scroll.content;
    page.waiting = Spinner(place).node;
    page.nothingText = EmptyPage(place, "Pictures/Modes/Dovi", "میزی باز نیست", "کمی بعد دوباره سر بزنید");
  });
}

}  // namespace shell
