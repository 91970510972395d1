#include "economy/DailyRewardUI.h"
#include "ui_kit/Goods.h"
#include "ui_kit/Popups.h"
#include "ui_kit/Softness.h"

namespace economy {
namespace {

struct DayLook {
  const char *name, *picture;
};
constexpr DayLook kDays[] = {{"روز ۱", "Rewards/Coin"}, {"روز ۲", "Shop/Coins1"}, {"روز ۳", "Shop/Coins2"},
                             {"روز ۴", "Shop/Coins3"},  {"روز ۵", "Shop/Cash1"},  {"روز ۶", "Shop/Coins4"},
                             {"روز ۷", "Rewards/Day7"}};

// The last day takes a whole row and shows its contents beside the picture.
DailyRewardDayUI& Day(Node& parent, const DayLook& look, bool isLast) {
  Node& card = isLast ? Row(parent, {.gap = 30, .along = Align::Center, .size = {0, 250}, .name = "Day"})
                      : Column(parent, {.gap = 0, .padding = {10, 12, 10, 16}, .name = "Day"});
  if (isLast)
    Ground(FillAcross(card), "Treasure", 38);
  else
    Lit(card, Tones::kNight, 36).shadow = 14;
  return card.Add<DailyRewardDayUI>([&](DailyRewardDayUI& day) {
    Node& light = Layer(card, "Today");
    if (!isLast) Ground(light, "Today", 36);
    day.ribbon = Ribbon(light, "", kRibbonRed, 196);
    day.currentLight = light;

    Node& texts = isLast ? Column(card, {.gap = 6, .name = "Texts"}) : card;
    Label& name = Sized(Note(texts, look.name), isLast ? 46 : 30, TextWeight::Bold);
    name.style.color = isLast ? kPaleGold : Rgb(0xC9D6E8);
    if (!isLast) day.name = name.node;
    Vec2 size = isLast ? Vec2{330, 230} : Vec2{186, 142};
    Node& picture = Icon(card, Picture::Load(std::string("Pictures/") + look.picture), size, "Picture").node;
    if (isLast) picture.SetSiblingIndex(1);
    Node& amounts = isLast ? Row(texts, {.gap = 28, .name = "Amounts"}) : card;
    day.coinAmountText = Sum(amounts, kCoin, "", isLast ? 46 : 36, "Coins");
    day.cashAmountText = Sum(amounts, kCash, "", isLast ? 46 : 36, "Cash");

    Node& lock = RoundSign(card, "Icons/Lock", Tones::kDeep, 50);
    Pin(lock, {0, 1}, {12, 12});
    day.lockIcon = lock;
    day.claimedIcon = TakenSeal(card, 36);
    day.slotButton = Tappable(Springy(card));
    day.slotButton->showsState = false;
  });
}

}  // namespace

DailyRewardUI& DailyRewardLayout(Node& screen) {
  auto& view = screen.AddChild("DailyReward").Add<DailyRewardUI>();
  Node& panel = MakePopup(screen, "DailyRewardPanel",
                          {.title = "جایزهٔ روزانه",
                           .crown = "Pictures/Rewards/Calendar",
                           .crownSize = 250,
                           .side = 36,
                           .gap = 18});
  Note(panel, "هر روز سر بزنید تا به گنج روز هفتم برسید");
  Space(panel, 6);  // the first row's ribbon stands out above it
  Node& days = Grid(panel, {.columns = 3, .cell = {0, 280}, .gap = 18, .name = "Days"});
  for (size_t i = 0; i < std::size(kDays); ++i)
    view.daySlots.push_back(Day(i < 6 ? days : panel, kDays[i], i == 6));
  Space(panel, 4);
  view.claimButton = PriceButton(panel, "دریافت جایزه", nullptr, "ClaimButton", {.height = 132});
  view.claimButtonText = TextOf(*view.claimButton);
  view.closeButton = Closable(panel);
  view.rewardPanel = panel;
  return view;
}

void DailyRewardDayUI::Setup(DayStatus status, Callback<> onSlotClicked) {
  lockIcon->SetActive(status == DayStatus::Locked);
  claimedIcon->SetActive(status == DayStatus::Claimed);
  currentLight->SetActive(status == DayStatus::Current);
  if (name) name->GetOrAdd<FadeGroup>().SetAlpha(status == DayStatus::Current ? 0 : 1);
  ribbon->SetText(onSlotClicked ? "امروز" : "فردا");
  slotButton->SetInteractable(status == DayStatus::Current);
  slotButton->SetTap(status == DayStatus::Current ? onSlotClicked : nullptr);
}

}  // namespace economy
