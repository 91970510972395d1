// How the panels of the match's great moments look.
#include "economy/BoosterStatusUI.h"
#include "platform/ui/WayBack.h"
#include "table/DoviAfkOverlayUI.h"
#include "table/TableLook.h"
#include "table/TablePanels.h"
#include "table/ThrowablePanelUI.h"
#include "ui_kit/CardSpriteData.h"
#include "ui_kit/InMenu.h"
#include "ui_kit/Players.h"
#include "ui_kit/Popups.h"
#include "ui_kit/Softness.h"

namespace table {
namespace {

// --- Choices: above the own face, so that the own hand stays in sight, and low enough for what the others
// and the mode's line say, on short screens too. The time runs on top.

constexpr float kChoiceWidth = 936, kClock = 112;

ChoicePanel Choice(Node& screen, std::string name, std::string_view title) {
  Node& panel = Column(screen, {.gap = 16, .padding = {32, 28, 32, kClock / 2 + 2}, .name = ""});
  panel.name = std::move(name);
  panel.SetAnchor({0.5f, 0}).SetPivot({0.5f, 0}).SetPosition({0, 668}).SetSize({kChoiceWidth, 0});
  panel.Get<LinearGroup>()->fitHeight = true;
  Lit(panel, Tones::kNight, 56, true).shadow = 60;
  Node& clock = Pin(Box(panel, "Clock", {kClock, kClock}), {0.5f, 1});
  clock.SetPivot({0.5f, 0.5f}).SetPosition({0, 0});
  Plate(clock, Theme::kBackground, kClock / 2);
  Countdown(clock, kClock - 8, {1, 1, 1, 0.12f});
  ChoicePanel choice{.panel = panel, .clock = clock, .countdown = Countdown(clock, kClock - 8, Theme::kGold)};
  choice.seconds = Heading(clock, "", "Seconds");
  Heading(panel, title);
  Arrives(panel).SetActive(false);
  return choice;
}

// Where somebody else is to choose.
WaitingPanel Waiting(Node& screen, const char* name) {
  Node& waiting = Floating(Row(screen, {.padding = Insets::Sides(44, 18), .name = name}));
  waiting.SetPosition({0, -156});
  Glass(waiting, 44);
  Label& text = Large(waiting, "");
  text.style.maxLines = 1;
  text.minSize = 28;
  text.node.GetOrAdd<LayoutItem>().maxWidth = 860;
  Arrives(waiting).SetActive(false);
  return {waiting, text};
}

Button& SuitButton(Node& row, Suit suit, std::string_view title, const char* name) {
  Node& place = Column(row, {.gap = 6, .name = name});
  Icon(place, CardSpriteData::Trump(suit), {184, 184}, "Medallion");
  Large(place, title);
  place.Add<TouchSurface>();
  return Tappable(Springy(place));
}

}  // namespace

void TrumpPanels(Node& screen, TrumpParts& trump) {
  static_cast<ChoicePanel&>(trump) = Choice(screen, "TrumpPanel", "حکم را انتخاب کنید");
  trump.panel->SetPosition({0, 724});  // the hakem's crown stays in sight
  Node& row = Row(*trump.panel, {.gap = 16});
  auto add = [&](Suit suit, std::string_view title, const char* name) {
    trump.suits[ToIndex(suit)] = SuitButton(row, suit, title, name);
  };
  add(Suit::Spades, "پیک", "Spades");
  add(Suit::Hearts, "دل", "Hearts");
  add(Suit::Clubs, "گشنیز", "Clubs");
  add(Suit::Diamonds, "خشت", "Diamonds");

  Node& reDeal = Row(*trump.panel, {.gap = 16, .padding = Insets::Sides(36, 18), .name = "ReDeal"});
  Lit(reDeal, Tones::kSlate, 46);
  Body(reDeal, "پخش دوباره").style.wrap = false;
  trump.reDealCost = Sized(Body(reDeal, "", "Cost"), Theme::kBody);
  trump.reDealCost->style.wrap = false;
  trump.reDealCurrency = Icon(reDeal, Picture::Load(kCoin), {48, 48}, "Currency");
  trump.reDeal = Tappable(Springy(reDeal));
  trump.waiting = Waiting(screen, "WaitingForHakem");
}

namespace {

BidPanel Bids(Node& screen, const char* name, std::string_view title, size_t count, int columns) {
  BidPanel panel{Choice(screen, name, title)};
  panel.highest = Sized(Large(*panel.panel, "", "HighestBid"), Theme::kBody);
  panel.highest->style = Centred(Theme::kBody, kPaleGold);
  panel.highest->minSize = 26;
  FillAcross(panel.highest->node);
  Node& grid = Grid(*panel.panel, {.columns = columns, .cell = {0, 96}, .gap = 12});
  for (size_t i = 0; i < count; ++i) {
    Button& bid = QuietButton(grid, "۰", "Bid");
    bid.node.GetInChildren<Label>()->style.size = Theme::kHeading;
    panel.bids.push_back(bid);
  }
  panel.pass = QuietButton(grid, "پاس", "Pass");
  Surface& pass = *panel.pass->node.Get<Surface>();
  pass.look.color = Lerp(Theme::kSurfaceHigh, Theme::kDanger, 0.55f);
  pass.look.lower = Lerp(Theme::kSurface, Theme::kDanger, 0.45f);
  return panel;
}

}  // namespace

BidPanel TarneebBids(Node& screen) {
  return Bids(screen, "BidPanel", "چند دست می‌خوانید؟", 7, 4);
}
BidPanel ShelemBids(Node& screen) {
  return Bids(screen, "ShelemBidPanel", "چند امتیاز می‌خوانید؟", 14, 5);
}

KittyPanel KittyPanels(Node& screen) {
  constexpr int kRows = 2, kColumns = 8;
  KittyPanel kitty{Choice(screen, "KittyPanel", "چهار کارت کنار بگذارید")};
  constexpr float kWidth = 101;
  Node& grid = Grid(*kitty.panel, {.columns = kColumns,
                                   .cell = {kWidth, kWidth * 1.4f},
                                   .gap = 8,
                                   .padding = {.top = 22},
                                   .name = "KittyCards"});
  for (int i = 0; i < kRows * kColumns; ++i) {
    Node& place = Box(grid, "KittyCard", {});
    place.Add<TouchSurface>();
    Icon(place, {}, {kWidth, kWidth * 1.4f}, "Face");
    // From left to right, as in the hand below.
    kitty.cards.insert(kitty.cards.end() - i % kColumns, Tappable(place));
  }
  kitty.confirm = ActionButton(*kitty.panel, "تأیید", "ConfirmKitty");
  kitty.waiting = Waiting(screen, "WaitingForKitty");
  return kitty;
}

// --- What the table says, and what it asks

void Messages(Node& screen, DoviUIManager& ui) {
  // On the backs of the partner's cards: no name, no level, no line and no card that was played lies below.
  constexpr float kMaxWidth = 430;
  auto place = [](Node& panel) { panel.SetAnchor({0.5f, 1}).SetPosition({0, -540}); };
  auto toast = [&](const char* name, const Tone& tone) {
    Label& text = Sized(Toast(screen, "", tone, name), 31);
    Node& panel = *text.node.Parent();
    place(panel);
    panel.Get<LinearGroup>()->padding = Insets::Sides(22, 14);
    text.style.lineSpacing = 0.88f;
    text.style.wrap = true;
    text.style.align = TextAlign::Center;
    text.node.GetOrAdd<LayoutItem>().maxWidth = kMaxWidth;
    return TableToast{.panel = panel, .text = text};
  };
  ui.toastMessage = toast("ToastMessage", Tones::kTeal);
  ui.warningToast = toast("WarningToast", Tones::kRed);

  // The name over the words.
  Node& bid = Floating(Column(screen, {.gap = -14, .padding = Insets::Sides(16, 5), .name = "BidToast"}));
  place(bid);
  Lit(bid, Tones::kDeep, 46, true).shadow = 40;
  ui.bidToast = {
      .panel = bid, .title = Sized(Note(bid, "", "Who"), 34), .text = Sized(Large(bid, "", "Words"), 48)};
  ui.bidToast.title->style.color = kPaleGold;
  for (auto& label : {ui.bidToast.title, ui.bidToast.text}) {
    label->style.align = TextAlign::Center;
    label->style.maxLines = 1;
    label->minSize = 28;
    label->node.GetOrAdd<LayoutItem>().maxWidth = kMaxWidth;
  }
  bid.SetActive(false);

  Node& question =
      MakePopup(screen, "GiveUpPanel",
                {.title = "از بازی می‌روید؟", .crown = "Icons/Flag", .tone = Tones::kRed});
  ui.giveUp.text = PopupText(question, "");
  ui.giveUp.cancel = LeadsBack(ActionButton(question, "می‌مانم", "KeepPlaying"));
  ui.giveUp.confirm = ActionButton(question, "ترک بازی", "ConfirmGiveUp", Tones::kRed);
  ui.giveUp.question = question;

  Node& brokenOff =
      MakePopup(screen, "BrokenOffPanel", {.title = "بازی ناتمام ماند", .crown = "Icons/Offline"});
  PopupText(
      brokenOff,
      "این بازی دیگر ادامه پیدا نمی‌کند. کسی آن را نباخته است.");
  ui.brokenOff = {brokenOff, LeadsBack(ActionButton(brokenOff, "بازگشت به خانه", "LeaveBrokenOff"))};
}

void Reconnecting(Node& screen, DoviUIManager& ui) {
  Node& reconnecting = screen.AddChild("ReconnectingPanel").Stretch();
  reconnecting.Add<Veil>([](Veil& veil) { veil.color = Theme::kVeil.WithAlpha(0.55f); });
  Node& plate =
      Floating(Column(reconnecting, {.gap = 20, .padding = Insets::Sides(70, 44), .name = "Plate"}));
  Lit(plate, Tones::kNight, 56).shadow = 60;
  Spinner(plate, 130);
  Large(plate, "در حال اتصال دوباره...").style.wrap = false;
  Node& wayOut = Column(plate, {.gap = 24, .name = "WayOut"});
  Label& price = Body(wayOut, "اگر بروید، این بازی را می‌بازید.");
  price.style.align = TextAlign::Center;
  ui.leaveButton = ActionButton(wayOut, "بازگشت به خانه", "LeaveStalledMatch", Tones::kSlate);
  ui.leaveButton->node.GetOrAdd<LayoutItem>().width = 560;
  wayOut.SetActive(false);
  ui.wayOut = wayOut;
  reconnecting.SetActive(false);
  ui.reconnectingPanel = reconnecting;
}

DoviAfkOverlayUI& AfkOverlayLayout(Node& screen, DoviGameSession& session) {
  Node& overlay = screen.AddChild("AfkOverlay").Stretch();
  overlay.Add<Veil>([](Veil& veil) { veil.color = Theme::kVeil.WithAlpha(0.88f); });
  auto& afk = screen.Add<DoviAfkOverlayUI>();
  afk.gameSession = session;
  afk.overlayPanel = overlay;
  Node& column = Floating(Column(overlay, {.gap = 44, .name = "Away"}));
  Icon(column, Picture::Load("Icons/Clock"), {180, 180}).color = kPaleGold;
  Title(column, "هنوز این‌جایید؟");
  afk.countdownText = Large(column, "", "AfkCountdown");
  afk.countdownText->style.align = TextAlign::Center;
  afk.countdownText->node.GetOrAdd<LayoutItem>().width = 860;
  afk.returnButton = ActionButton(column, "بازگشت به بازی", "ReturnFromAfk");
  afk.returnButton->node.GetOrAdd<LayoutItem>().width = 620;
  overlay.SetActive(false);
  return afk;
}

// --- Throwing

void ThrowPanel(Node& screen, DoviUIManager& ui) {
  auto& animator = screen.Add<ThrowableAnimator>();
  animator.referenceResolution = {1080, 1920};
  animator.scaleByHeight = false;
  for (size_t i = 0; i < 4; ++i) animator.profileAnchors[i] = *ui.seats[i]->playerAvatarImage->node.Parent();
  animator.throwableParent = screen.AddChild("Thrown").Stretch();
  ui.throwableAnimator = animator;

  auto& panel = screen.Add<ThrowablePanelUI>();
  panel.ui = ui;
  // Below the face, which stays in sight.
  panel.panelOffsets = {{{0, 450}, {-150, -450}, {0, -450}, {150, -450}}};
  Node& whole = screen.AddChild("ThrowPanel").Stretch();
  whole.SetActive(false);
  panel.panelContainer = whole;
  Node& behind = whole.AddChild("Behind").Stretch();
  behind.Add<TouchSurface>();
  panel.backgroundCloseButton = LeadsBack(Tappable(behind));
  Node& box = Column(whole, {.gap = 14, .padding = {26, 26, 26, 20}, .name = "Things"});
  box.SetSize({700, 0}).Get<LinearGroup>()->fitHeight = true;
  Lit(box, Tones::kNight, 48).shadow = 60;
  panel.panelRect = box;
  panel.targetName = Sized(Large(box, "", "Target"), 38);
  panel.targetName->style.maxLines = 1;
  panel.targetName->style.align = TextAlign::Center;
  FillAcross(panel.targetName->node);
  Node& doors = Grid(box, {.columns = 2, .cell = {0, 124}, .gap = 12, .name = "Doors"});
  auto door = [&](const char* icon, std::string_view text, const char* name) -> Button& {
    return SignedButton(doors, icon, text, name, {.height = 124, .tone = Tones::kSlate});
  };
  ui.person = {.panel = panel,
               .profile = door("Icons/Player", "پروفایل", "OpenPlayerProfile"),
               .befriend = door("Icons/AddFriend", "دوستی", "AddFriend")};
  panel.itemsParent = Grid(box, {.columns = 4, .cell = {0, 176}, .gap = 12});
  panel.itemCell = [](Node& parent) -> ThrowableItemUI& {
    Node& cell =
        Column(parent, {.gap = 0, .padding = Insets::Sides(4, 8), .along = Align::Center, .name = "Thing"});
    Lit(cell, Tones::kSlate, 30);
    auto& item = cell.Add<ThrowableItemUI>();
    item.iconImage = Icon(cell, {}, {104, 104});
    Node& price = Row(cell, {.gap = 8, .name = "Price"});
    item.priceText = Sized(Note(price, ""), 34);
    item.priceText->style.maxLines = 1;
    item.priceText->minSize = 13;
    item.priceText->node.GetOrAdd<LayoutItem>().maxWidth = 98;
    item.currencyIcon = Icon(price, {}, {34, 34});
    item.itemButton = Tappable(Springy(cell));
    return item;
  };

  Node& question =
      MakePopup(screen, "FriendRequestPanel", {.title = "درخواست دوستی", .crown = "Icons/AddFriend"});
  ui.person.questionText = PopupText(question, "");
  ui.person.confirm = ActionButton(question, "بفرست", "ConfirmFriendRequest");
  ui.person.cancel = LeadsBack(ActionButton(question, "نه", "CancelFriendRequest", Tones::kSlate));
  ui.person.question = question;

  Node& request =
      MakePopup(screen, "IncomingFriendRequestPanel", {.title = "درخواست دوستی", .crown = "Icons/AddFriend"});
  Closable(request, "CloseIncomingFriendRequest");  // it still waits among the player's requests
  ui.friendRequest = {.panel = request,
                      .text = PopupText(request, ""),
                      .accept = ActionButton(request, "قبول می‌کنم", "AcceptFriendRequest"),
                      .decline = ActionButton(request, "نه", "DeclineFriendRequest", Tones::kSlate)};
}

// --- The end of the match

namespace {

Node& Player(Node& row, Rim team, Ref<Image>& portrait, Ref<Label>& name) {
  constexpr float kSize = 136;
  Node& place = Column(row, {.gap = 10, .name = "Player"});
  portrait = Portrait(place, "", kSize, team);
  name = Note(place, "", "Name");
  name->style = Centred(28, Theme::kText);
  name->node.GetOrAdd<LayoutItem>().width = kSize;
  return place;
}

Label& Reward(Node& row, const char* picture, Ref<Image>* image = nullptr) {
  Node& tile =
      Column(row, {.gap = 4, .padding = Insets::Sides(14, 0), .along = Align::Center, .name = "Reward"});
  Lit(tile, Tones::kSlate, 36);
  Image& shown = Icon(tile, Picture::Load(picture), {108, 108});
  if (image) *image = shown;
  Label& amount = Heading(tile, "", "Amount");
  amount.style = Centred(Theme::kHeading, kPaleGold, TextWeight::Bold);
  amount.style.wrap = false;
  amount.minSize = 24;
  FillAcross(amount.node).GetOrAdd<LayoutItem>().height = 74;
  return amount;
}

// Sparks of gold that rise around the winners.
void Festive(Node& popup) {
  Node& air = popup.AddChild("Festive").SetSize({1080, 1700});
  air.SetSiblingIndex(0);
  air.GetOrAdd<LayoutItem>().ignored = true;
  for (int i = 0; i < 36; ++i) {
    Image& spark = Icon(air, Picture::Load("Pictures/Rewards/Sparkle"),
                        Vec2{1, 1} * (26 + 14 * static_cast<float>(i % 3)));
    spark.color = i % 2 ? kPaleGold : Theme::kGold;
  }
  air.Add<UIDotParticles>([](UIDotParticles& sparks) {
    sparks.speedRange = {90, 260};
    sparks.horizontalSway = 50;
    sparks.sizeRange = {1, 1};
    sparks.opacity = 1;
  });
}

ResultPanel Result(Node& screen, bool isWon) {
  ResultPanel result;
  Node& popup = MakePopup(screen, isWon ? "WinPanel" : "LosePanel",
                          {.crown = isWon ? kTrophy : "Pictures/Throw/TeaGlass", .gap = 36});
  popup.Get<Veil>()->color.a = 0.8f;
  result.panel = popup;
  if (isWon) {
    Rays(popup.NeedChild("Crown"), kPaleGold.WithAlpha(0.4f), 880).node.SetSiblingIndex(0);
    Festive(popup);
  }
  Label& title = Title(popup, isWon ? "بردید!" : "این بار نشد");
  title.style.size = 96;
  if (isWon) Gild(title);

  // The own team stands right, as in the header.
  Node& versus = Row(popup, {.gap = 14, .along = Align::Spread, .name = "GameResultsPanel"});
  FillAcross(versus);
  auto team = [&](bool isWinner, Rim rim) {
    Node& pair = Row(versus, {.gap = 10, .name = "Team"});
    for (size_t i = 0; i < 2; ++i) {
      Node& player = Player(pair, rim, (isWinner ? result.winnerAvatars : result.loserAvatars)[i],
                            (isWinner ? result.winnerNames : result.loserNames)[i]);
      if (isWinner && i == 1) result.secondWinner = player;
    }
    if (!isWinner) return;
    Node& head = *result.winnerAvatars[0]->node.Parent();
    result.loneWinnersCrown = Icon(head, Picture::Load("Pictures/Table/Crown"), {100, 100}, "Crown").node;
    result.loneWinnersCrown->SetPosition({-46, 66}).SetTurn(24);
  };
  team(isWon, Rim::Ours);
  Node& score = Row(versus, {.gap = 4, .padding = {.bottom = 52}, .name = "Score"});
  auto number = [&](const char* name, Color color) -> Label& {
    Label& label = Title(score, "۰", name);
    label.style = Centred(116, Lerp(color, {1, 1, 1}, 0.35f), TextWeight::Black);
    label.minSize = 40;
    auto& item = label.node.GetOrAdd<LayoutItem>();
    item.width = 98;
    item.height = 150;
    return label;
  };
  Label& ours = number("OurHandsWon", kOurs);
  Heading(score, ":").style.color = Theme::kTextSoft;
  Label& theirs = number("OpponentsHandsWon", kTheirs);
  result.winnerScoreText = isWon ? ours : theirs;
  result.loserScoreText = isWon ? theirs : ours;
  team(!isWon, Rim::Theirs);

  Node& rewards = Grid(popup, {.columns = isWon ? 3 : 2, .cell = {0, 224}, .gap = 20, .name = "Rewards"});
  if (isWon) result.coinsText = Reward(rewards, "Pictures/Rewards/Coin", &result.currencyImage);
  result.xpText = Reward(rewards, "Pictures/Rewards/XP");
  result.trophyText = Reward(rewards, kTrophy);
  if (!isWon) result.trophyText->style.color = Lerp(kTheirs, {1, 1, 1}, 0.3f);
  if (isWon) {
    auto& boosted = popup.Add<economy::BoosterBadgeManager>();
    for (auto& amount : {result.coinsText, result.xpText}) {
      boosted.badges.push_back(economy::BoosterBadgeLayout(*amount->node.Parent()));
      Pin(*boosted.badges.back().badgeContainer, {0, 1}, {-8, -12});
    }
  }
  float delay = 0.35f;
  for (auto& tile : rewards.Children()) Arrives(*tile, delay += 0.12f);
  result.rewards = rewards;
  result.noRoom =
      PopupText(
          popup,
          "جای صندوق‌ها پر است؛ این برد صندوق تازه‌ای نیاورد.",
          "NoRoom")
          .node;
  result.friendlyText = PopupText(popup,
                                  isWon ? "یه برد شیرین دوستانه! 😎✌️"
                                        : "بازی قشنگی بود، فدای سرت! 😉🤝",
                                  "FriendlyText");
  result.friendlyText->style.size = Theme::kLarge;
  result.backToMenuButton = LeadsBack(ActionButton(popup, "بازگشت به خانه", "BackToMenu"));
  result.backToMenuButton->node.Add<MatchExit>();
  return result;
}

}  // namespace

ResultParts ResultPanels(Node& screen) { return {Result(screen, true), Result(screen, false)}; }

}  // namespace table
