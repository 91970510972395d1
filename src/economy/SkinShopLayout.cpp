#include "economy/SkinShopItemUI.h"
#include "ui_kit/CardSpriteData.h"
#include "ui_kit/Goods.h"
#include "ui_kit/Softness.h"

namespace economy {
namespace {

struct SkinLook {
  const char *id, *name, *note;
  int price;
  CurrencyType currency;
  Tone cloth;  // on which it lies
};
constexpr SkinLook kSkins[] = {{"Skin_01",
                                "کاشی",
                                "همان که همه می‌شناسند",
                                0,
                                CurrencyType::Coin,
                                {Rgb(0x35763B), Rgb(0x17401C)}},
                               {"Skin_02",
                                "فرش ایرانی",
                                "لاکی و سرمه‌ای، با حاشیهٔ گل",
                                12000,
                                CurrencyType::Coin,
                                {Rgb(0xA8445C), Rgb(0x54192F)}},
                               {"Skin_03",
                                "شب مهتاب",
                                "ماه و ستاره بر آسمان شب",
                                40,
                                CurrencyType::Cash,
                                {Rgb(0x6D55C0), Rgb(0x2A2060)}}};

// A picture of the skin: its back and some faces, spread like a hand of cards.
void Fan(Node& stage, std::string_view skin) {
  constexpr Card kShown[] = {{},
                             {Suit::Spades, Rank::Ace},
                             {Suit::Hearts, Rank::King},
                             {Suit::Clubs, Rank::Queen},
                             {Suit::Diamonds, Rank::Jack}};
  constexpr Vec2 kCard{176, 246};
  for (int i = 0; i < 5; ++i) {
    auto step = static_cast<float>(i - 2);
    Node& card = Icon(stage, CardSpriteData::Of(skin, kShown[i]), kCard, "Card").node;
    card.SetPosition({step * 116, 6 - step * step * 11}).SetTurn(-step * 8);
  }
}

Node& State(Node& row, const char* name) {
  Node& state = Row(row, {.along = Align::End, .name = name});
  return Grow(state);
}

SkinShopItemUI& Item(Node& list, const SkinLook& look) {
  Node& card =
      Column(list, {.gap = 0, .padding = {16, 0, 16, 16}, .across = Align::Stretch, .name = look.id});
  Lit(card, Tones::kNight, 52);
  return card.Add<SkinShopItemUI>([&](SkinShopItemUI& item) {
    item.targetSkinName = look.id;
    item.price = look.price;
    item.currencyType = look.currency;

    Node& stage = Box(card, "Cloth", {0, 330});
    stage.Add<Surface>([&](Surface& cloth) {
      cloth.look = {.color = look.cloth.upper,
                    .lower = look.cloth.lower,
                    .radius = 40,
                    .border = 2,
                    .borderColor = {1, 1, 1, 0.16f}};
    });
    Halo(stage, {1, 1, 1, 0.2f}, 520).node.SetPosition({0, 30});
    Fan(stage, look.id);

    Node& row = Row(card, {.gap = 20, .padding = {10, 22, 18, 22}, .size = {0, 152}, .name = "Row"});
    Node& texts = Column(row, {.gap = 0, .across = Align::Stretch, .name = "Texts"});
    Sized(Heading(texts, look.name), 46, TextWeight::Black).style.align = TextAlign::Start;
    Sized(Note(texts, look.note), 30).style.align = TextAlign::Start;

    Node& buy = State(row, "Buy");
    bool inCash = look.currency == CurrencyType::Cash;
    item.buyButton = PriceButton(buy, Amount(look.price), inCash ? kCash : kCoin, "BuyButton",
                                 {.height = 104, .width = 290});
    item.buyStateObj = buy;
    Node& choose = State(row, "Choose");
    item.chooseButton = PriceButton(choose, "انتخاب", nullptr, "ChooseButton",
                                    {.height = 104, .width = 290, .tone = Tones::kSea});
    item.chooseStateObj = choose;
    Node& chosen = Layer(card, "Chosen");  // a frame around it all
    chosen.Add<Surface>([](Surface& frame) {
      frame.look = {.color = {0, 0, 0, 0}, .radius = 52, .border = 6, .borderColor = Rgb(0x3CCB96)};
      frame.takesTouches = false;
    });
    Node& mark = Row(chosen, {.gap = 14, .along = Align::Center, .name = "Mark"});
    mark.SetAnchor({0, 0}).SetPivot({0, 0}).SetPosition({30, 24}).SetSize({290, 104});
    AddSign(mark, Sign::Kind::Check, 40).color = Rgb(0x5FE0B0);
    Sized(Large(mark, "انتخاب شده"), 38).style.color = Rgb(0x5FE0B0);
    item.alreadyChosenObj = chosen;
  });
}

}  // namespace

std::vector<Ref<SkinShopItemUI>> SkinShopLayout(Node& place) {
  ScrollView& list = ScrollList(
      place, {.gap = 28, .padding = {36, 40, 36, 20}, .across = Align::Stretch, .name = "SkinList"});
  list.node.Stretch();
  SectionHead(*list.content, "کارت‌ها", "Pictures/Modes/Dovi");
  std::vector<Ref<SkinShopItemUI>> items;
  for (auto& look : kSkins) {
    auto& item = Item(*list.content, look);
    Arrives(item.node, 0.06f * static_cast<float>(items.size()));
    items.push_back(item);
  }
  return items;
}

}  // namespace economy
