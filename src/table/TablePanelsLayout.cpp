// How the panels of the match's great moments look.
#include "table/CardSpriteData.h"
#include "table/TableLook.h"
#include "table/TablePanels.h"
#include "ui_kit/Players.h"
#include "ui_kit/Popups.h"
#include "ui_kit/Softness.h"

namespace table {
namespace {

// --- Choices: over the middle of the table, so that the own hand stays in sight. The time runs on top.

constexpr float kChoiceWidth = 920, kClock = 136;

template <class View>
Node& Choice(Node& screen, std::string name, std::string_view title, View& view) {
  Node& panel = Column(screen, {.gap = 20, .padding = {32, 28, 32, kClock / 2 + 2}, .name = ""});
  panel.name = std::move(name);
  panel.SetPosition({0, 38}).SetSize({kChoiceWidth, 0});
  panel.Get<LinearGroup>()->fitHeight = true;
  Surface& plate = Plate(panel, Theme::kSurface, 56);
  plate.look.borderColor = Theme::kGold.WithAlpha(0.45f);
  plate.shadow = 60;
  Node& clock = Pin(Box(panel, "Clock", {kClock, kClock}), {0.5f, 1});
  clock.SetPivot({0.5f, 0.5f}).SetPosition({0, 0});
  Plate(clock, Theme::kBackground, kClock / 2);
  Countdown(clock, kClock - 8, {1, 1, 1, 0.12f});
  view.countdown = Countdown(clock, kClock - 8, Theme::kGold);
  view.seconds = Heading(clock, "", "Seconds");
  Heading(panel, title);
  panel.SetActive(false);
  view.panel = panel;
  return panel;
}

Button& SuitButton(Node& row, Suit suit, std::string_view title) {
  Node& place = Column(row, {.gap = 6, .name = "Suit"});
  Icon(place, CardSpriteData::Trump(suit), {192, 192}, "Medallion");
  Large(place, title);
  place.Add<TouchSurface>();
  return Tappable(Springy(place));
}

}  // namespace

void TrumpPanels(Node& screen, DealAndTurn& view) {
  auto& choice = screen.Add<TrumpChoice>();
  choice.view = view;
  Node& panel = Choice(screen, "TrumpPanel", "حکم را انتخاب کنید", choice);
  Node& row = Row(panel, {.gap = 16});
  Button& spades = SuitButton(row, Suit::Spades, "پیک");
  Button& hearts = SuitButton(row, Suit::Hearts, "دل");
  Button& clubs = SuitButton(row, Suit::Clubs, "گشنیز");
  Button& diamonds = SuitButton(row, Suit::Diamonds, "خشت");
  choice.suits = {clubs, diamonds, hearts, spades};

  Node& reDeal = Row(panel, {.gap = 16, .padding = Insets::Sides(36, 14), .name = "ReDeal"});
  Plate(reDeal, Theme::kSurfaceHigh, 46);
  Body(reDeal, "پخش دوباره");
  choice.reDealCost = Body(reDeal, "۵۰۰", "Cost");
  choice.reDealCost->style.weight = TextWeight::Bold;
  Icon(reDeal, Picture::Load(kCoin), {48, 48}, "Currency");
  choice.reDeal = Tappable(Springy(reDeal));

  Node& waiting = Floating(Row(screen, {.padding = Insets::Sides(44, 18), .name = "WaitingForHakem"}));
  waiting.SetPosition({0, -170});
  Glass(waiting, 44);
  choice.waitingFor = Large(waiting, "");
  waiting.SetActive(false);
  choice.waiting = waiting;
}

void BidPanels(Node& screen, DealAndTurn& view) {
  auto add = [&](const char* name, std::string_view title, size_t count, int columns, bool servesShelem) {
    auto& bids = screen.Add<BidPanel>();
    bids.session = view.session;
    bids.servesShelem = servesShelem;
    Node& grid = Grid(Choice(screen, name, title, bids), {.columns = columns, .cell = {0, 110}, .gap = 16});
    for (size_t i = 0; i < count; ++i) {
      Button& bid = QuietButton(grid, "۰", "Bid");
      bid.node.GetInChildren<Label>()->style.size = Theme::kHeading;
      bids.bids.push_back(bid);
    }
    bids.pass = QuietButton(grid, "پاس", "Pass");
    bids.pass->node.Get<Surface>()->look.color = Lerp(Theme::kSurfaceHigh, Theme::kDanger, 0.55f);
    bids.pass->node.Get<Surface>()->look.lower = Lerp(Theme::kSurface, Theme::kDanger, 0.45f);
  };
  add("BidPanel", "چند دست می‌خوانید؟", 7, 4, false);
  add("ShelemBidPanel", "چند امتیاز می‌خوانید؟", 14, 5, true);
}

// --- The end of the match

namespace {

void Player(Node& row, Rim team, Ref<Image>& portrait, Ref<Label>& name) {
  constexpr float kSize = 144;
  Node& place = Column(row, {.gap = 10, .name = "Player"});
  portrait = Portrait(place, "", kSize, team);
  name = Note(place, "");
  name->style = Centred(28, Theme::kText);
  name->node.GetOrAdd<LayoutItem>().width = kSize;
}

Label& Reward(Node& row, const char* picture) {
  Node& tile = Column(row, {.gap = 4, .along = Align::Center, .name = "Reward"});
  Plate(tile, Theme::kSurfaceHigh, 36);
  Icon(tile, Picture::Load(picture), {104, 104});
  Label& amount = Heading(tile, "", "Amount");
  amount.style.color = kPaleGold;
  return amount;
}

ResultPanel Result(Node& screen, bool isWon) {
  ResultPanel result;
  Node& popup = MakePopup(screen, isWon ? "WinPanel" : "LosePanel",
                          {.crown = isWon ? kTrophy : "Pictures/Throw/TeaGlass", .gap = 36});
  popup.Get<Veil>()->color.a = 0.88f;
  result.panel = popup;
  if (isWon) Rays(*popup.FindChild("Crown"), kPaleGold.WithAlpha(0.4f), 880).node.SetSiblingIndex(0);
  Label& title = Title(popup, isWon ? "بردید!" : "این بار نشد");
  title.style.size = 96;
  if (isWon) Gild(title);

  // The own team stands right, as in the header.
  Node& versus = Row(popup, {.gap = 14, .along = Align::Spread, .name = "GameResultsPanel"});
  FillAcross(versus);
  auto team = [&](bool isWinner, Rim rim) {
    Node& pair = Row(versus, {.gap = 10, .name = "Team"});
    for (size_t i = 0; i < 2; ++i)
      Player(pair, rim, (isWinner ? result.winners : result.losers)[i],
             (isWinner ? result.winnerNames : result.loserNames)[i]);
  };
  team(isWon, Rim::Ours);
  Node& score = Row(versus, {.gap = 16, .padding = {.bottom = 52}, .name = "Score"});
  auto number = [&](const char* name, Color color) -> Label& {
    Label& label = Title(score, "۰", name);
    label.style = Centred(116, Lerp(color, {1, 1, 1}, 0.35f), TextWeight::Black);
    return label;
  };
  Label& ours = number("OurHandsWon", kOurs);
  Heading(score, ":").style.color = Theme::kTextSoft;
  Label& theirs = number("OpponentsHandsWon", kTheirs);
  result.winnerScore = isWon ? ours : theirs;
  result.loserScore = isWon ? theirs : ours;
  team(!isWon, Rim::Theirs);

  Node& rewards = Grid(popup, {.columns = isWon ? 3 : 2, .cell = {0, 224}, .gap = 20, .name = "Rewards"});
  if (isWon) result.coins = Reward(rewards, "Pictures/Rewards/Coin");
  result.xp = Reward(rewards, "Pictures/Rewards/XP");
  result.trophies = Reward(rewards, kTrophy);
  if (!isWon) result.trophies->style.color = Lerp(kTheirs, {1, 1, 1}, 0.3f);
  result.backToMenu = ActionButton(popup, "بازگشت به خانه", "BackToMenu");
  return result;
}

}  // namespace

MatchResult& ResultPanels(Node& screen, DealAndTurn& view) {
  auto& result = screen.Add<MatchResult>();
  result.view = view;
  result.win = Result(screen, true);
  result.lose = Result(screen, false);
  return result;
}

}  // namespace table
