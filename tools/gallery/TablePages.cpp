// The card table in the middle of a match against bots, at the moments in which it looks different.
#include <fmt/format.h>

#include "economy/GachaService.h"
#include "platform/input/Input.h"
#include "platform/time/Clock.h"
#include "platform/ui/Headless.h"
#include "server_client/core/QuarnServer.h"
#include "social/QuickChatPanelUI.h"
#include "table/CardInteraction.h"
#include "table/DoviUIManager.h"
#include "table/GameScene.h"
#include "table/ThrowablePanelUI.h"
#include "tools/gallery/Page.h"
#include "ui_kit/AutoPanelAnimator.h"

using namespace match;
using namespace social;
using namespace table;

namespace {

DoviGameSession& Own() { return Its<DoviGameSession>(); }
DoviUIManager& Screen() { return Its<DoviUIManager>(); }

struct Setup {
  const char* mode = "Table_1";
  int seed = 6;
  std::array<std::string, 4> names{"سارا", "Saman_92", "بهرام", "نگار"};
};

std::function<void(Node&)> Table(Setup setup) {
  return [=](Node& root) {
    auto& session = root.AddChild("Session").Add<DoviGameSession>();
    session.Bots.minDelay = session.Bots.maxDelay = 2.5f;
    BotMatch setting{.mode = setup.mode, .wins = 2, .seed = setup.seed, .names = setup.names};
    constexpr int kAvatars[] = {2, 4, 9, 12}, kXp[] = {9000, 1500, 30000, 3000};
    for (size_t seat = 0; seat < 4; ++seat)
      setting.avatars[seat] = FlexData::Parse(fmt::format(
          R"({{"Appearance":{{"Selected":"Avatar{:02}"}},"Stats":{{"XP":{}}}}})", kAvatars[seat], kXp[seat]));
    session.PlayAgainstBots(setting);
    MatchScreen(root, session);
  };
}

// The player plays along until then: the first thing that is allowed.
void Until(const std::function<bool()>& reached, double seconds = 0.01) {
  for (int frame = 0; frame < 60 * 600; ++frame) {
    Headless::Advance(Headless::kFrame);
    if (reached()) break;
    auto& own = Own();
    if (own.IsLocalCardTurn())
      own.RequestPlayCard(own.GetPlayableCardsForPlayer(own.MyPlayerIndex()).back().Id());
    else if (own.CurrentPhase() == GamePhase::ChoosingTrump && own.HakemIndex() == own.MyPlayerIndex())
      own.RequestChooseTrump(2);
    else if (own.IsLocalBidTurn())
      own.RequestPlaceBid(own.CurrentAuction()->MinimumBid());
    else if (own.IsLocalKittyTurn())
      own.RequestDiscardKitty(CardList(std::span(own.Players()[0].Hand.data(), 4)));
  }
  Headless::Advance(seconds);
}

std::function<void()> At(GamePhase phase, double seconds) {
  return [=] { Until([&] { return Own().CurrentPhase() == phase; }, seconds); };
}

// It is the player's turn in the third trick or later, with so many cards on the table.
void MyTurn(int cards) {
  Until(
      [=] {
        return Own().IsLocalCardTurn() && Own().TrickNumber() >= 2 &&
               (Own().CurrentTrick()->PlayedCards().size() == cards || Own().TrickNumber() >= 4);
      },
      1.4);
}

CardInteraction& Playable() {
  auto& hand = Screen().dealAnimator->GetHand(0);
  CardList cards = Own().GetPlayableCardsForPlayer(0);
  auto found =
      std::find_if(hand.begin(), hand.end(), [&](auto& card) { return cards.contains(card->Card()); });
  return *(*found)->node.Get<CardInteraction>();
}

void Talk() {
  MyTurn(3);
  auto& seats = Screen().seats;
  seats[2]->SetGolden(true);
  seats[1]->chatBubble->ShowSticker(202);
  seats[2]->chatBubble->ShowMessage("آفرین یار!");
  seats[3]->chatBubble->ShowMessage("بازی قشنگی بود، فدای سرت!");
  seats[0]->chatBubble->ShowMessage("سلام به همه");
}

void Throws() {
  MyTurn(2);
  auto throwIt = [](int from, int at, const char* what) {
    Screen().throwableAnimator->PlayThrowAnimation(from, at, *ThrowableDatabase::GetItem(what));
  };
  throwIt(0, 1, "tomato");
  throwIt(1, 2, "rose");
  Headless::Advance(0.7);
  throwIt(3, 0, "slipper");
}

void Phrases() {
  MyTurn(3);
  Its<QuickChatPanelUI>().OpenPanel();
}

void TableStickers(bool locked) {
  Phrases();
  Its<QuickChatPanelUI>().SetMainCategory(1);
  Its<QuickChatPanelUI>().OpenTab(locked ? "Shah" : "Anar");
}

std::function<void(Node&)> WithQuickChat(Setup setup) {
  return [=](Node& root) {
    Table(setup)(root);
    TellTurnAbove(QuickChatLayout(root).node, Screen());
  };
}

void TrumpCut() {
  bool isCut = false;
  Tracked ears;
  Screen().dealAnimator->OnCutImpact.Add(Bind(ears, [&](int) { isCut = true; }));
  Until([&] { return isCut; }, 0.16);
}

// All others have passed.
void Passed() {
  Until([] { return Own().CurrentPhase() == GamePhase::Bidding; });
  for (int pass = 0; pass < 40 && !Own().IsLocalBidTurn(); ++pass) {
    Own().NetCall("Net_PlaceBid", {Own().CurrentTurnIndex(), 0});
    Headless::Advance(0.2);
  }
  Headless::Advance(1);
}

void Coup() {
  bool isCoup = false;
  Tracked ears;
  Own().OnTrumpCoup.Add(Bind(ears, [&](int, Suit) { isCoup = true; }));
  Until([&] { return isCoup; }, 0.6);
}

void Result(bool isWon) {
  CurrentTable->CurrentMode = GameModeConfig{.modeName = "Table_1", .rewardAmount = 12500};
  FlexData booster = QuarnServer::ClientFlexData()["Booster"];
  booster.Set("ExpiryTime", Clock::UtcNow() + TimeSpan::FromSeconds(3600));
  booster.Set("Multiplier", "1.5");
  At(GamePhase::ChoosingTrump, 0)();
  Own().OnMatchOver(isWon ? 0 : 1);
  Headless::Advance(0.6);
}

// A finger holds a card over the table.
void Dragged() {
  MyTurn(2);
  auto& card = Playable().node;
  Vec2 from = card.LocalToWorld({-90, 0}), to = Screen().dealAnimator->tableDropZone->LocalToWorld({60, -60});
  Input::PointerDown(0, from);
  for (float way = 0.25f; way <= 1; way += 0.25f) {
    Headless::Advance(Headless::kFrame);
    Input::PointerMove(0, from + (to - from) * way);
  }
}

void Reconnecting() {
  MyTurn(2);
  Screen().reconnectingPanel->SetActive(true);
}

std::function<void()> Tapped(int cards, const char* name) {
  return [=] {
    MyTurn(cards);
    Headless::Tap(name);
  };
}

// Cards that no match has dealt. The one behind them stands still.
CardDealAnimator& ByHand() {
  Own().TimeScale = 0;
  Headless::Advance(1);
  auto& cards = *Screen().dealAnimator;
  cards.UI_ClearAllCards();
  return cards;
}

const Setup kCrowded{.names = kLongNames};

}  // namespace

void ShowTable(Node& screen) { Table({})(screen); }
void PlayForAWhile() { MyTurn(3); }
void EndMatch() { Result(true); }

namespace {

const AddPages kPages{
    {"TableDeal", Table({.seed = 5}), At(GamePhase::DealingRemaining, 0.35), 0.01},
    {"TableDealtByHand", Table({}), [] { ByHand().UI_TestDealCards(); }, 8},
    {"TableCutByHand", Table({}),
     [] {
       auto& cards = ByHand();
       cards.UI_TestGiveCardForCut();
       Headless::Advance(0.5);
       cards.GetHand(0)[0]->node.Get<CardInteraction>()->PlayCard();
     },
     0.45},
    {"TableHakem", Table({.seed = 2}), At(GamePhase::ChoosingTrump, 0.4), 0.01},
    {"TableTrumpChoice", Table({.seed = 2}),
     [] {
       Until([] { return Own().CurrentPhase() == GamePhase::ChoosingTrump; }, 4);
       Screen().trump.reDeal->node.SetActive(true);
       Screen().trump.reDealCost->SetText(Amount(100));
       Screen().trump.reDealCurrency->node.SetActive(true);
       Screen().trump.reDeal->SetInteractable(true);
     }},
    {"TableWaitingForHakem", Table({.seed = 1}), At(GamePhase::ChoosingTrump, 1.8), 0.01},
    {"TableMyTurn", Table({}), [] { MyTurn(3); }},
    {"TableLongNames", Table(kCrowded), [] { MyTurn(3); }},
    {"TableCardLifted", Table({.seed = 5}),
     [] {
       MyTurn(2);
       Playable().Select();
     }},
    {"TableCardStaysLifted", Table({.seed = 5}),
     [] {
       MyTurn(2);
       Playable().Select();
       Headless::Advance(3);
     }},
    {"TableCardDragged", Table({.seed = 5}), Dragged, 0.2},
    {"TableReconnecting", Table({}), Reconnecting, 0.1},
    {"TableStalled", Table({}),
     [] {
       Reconnecting();
       Screen().wayOut->SetActive(true);
     },
     0.01},
    {"TableBrokenOff", Table({}),
     [] {
       MyTurn(2);
       Own().OnMatchBrokenOff();
     }},
    {"TableAway", Table({}),
     [] {
       MyTurn(2);
       Own().NetCall("Net_PlayerSuspended", {0, true});
     }},
    {"TableAddFriend", Table({}),
     [] {
       MyTurn(2);
       Headless::Tap(Screen().seats[3]->face->node);
       Headless::Advance(0.3);
       Headless::Tap("AddFriend");
     }},
    {"TableFriendRequest", Table({}),
     [] {
       MyTurn(2);
       Screen().ShowIncomingFriendRequest("", kLongNames[1]);
     }},
    {"TableTalk", Table({}), Talk},
    {"TableThrows", Table({}), Throws, 0.3},
    {"TableThrowPanel", Table({}),
     [] {
       MyTurn(2);
       Its<ThrowablePanelUI>().OpenPanel(1);
       for (auto& item : Screen().node.GetAllInChildren<ThrowableItemUI>()) {
         item->priceText->SetText(Amount(1500));
         item->priceText->node.Parent()->SetActive(true);
         item->itemButton->SetInteractable(true);
       }
     }},
    {"TableThrowsWithoutPrices", Table({}),
     [] {
       MyTurn(2);
       Its<ThrowablePanelUI>().OpenPanel(1);
     }},
    {"QuickChatPhrases", WithQuickChat({}), Phrases},
    {"QuickChatStickers", WithQuickChat({}), [] { TableStickers(false); }},
    {"QuickChatLocked", WithQuickChat({}), [] { TableStickers(true); }},
    {"TableFullTrick", Table({}),
     [] { Until([] { return Screen().dealAnimator->TableCards().size() == 4; }, 0.45); }, 0.01},
    {"TableTrumpCut", Table({.seed = 5}), TrumpCut, 0.01},
    {"TableBids", Table({.mode = "Tarneeb", .seed = 2}),
     [] { Until([] { return Own().IsLocalBidTurn(); }, 3.4); }},
    {"TableBidsShelem", Table({.mode = "Shelem", .seed = 5}),
     [] { Until([] { return Own().IsLocalBidTurn(); }, 3.4); }},
    {"TableBidsLast", Table({.mode = "Tarneeb", .seed = 2}), Passed},
    {"TableTarneeb", Table({.mode = "Tarneeb", .seed = 2}), At(GamePhase::Playing, 1), 0.01},
    {"TablePromise", Table({.mode = "Shelem", .seed = 5}), At(GamePhase::RoundOver, 0.6), 0.01},
    {"TableCoup", Table({.mode = "Coup", .seed = 5}), Coup, 0.01},
    {"TableRobot", Table({}),
     [] {
       MyTurn(2);
       Own().EnableHardBotTakeover(1);
       Own().OnSitterChanged(1, Sitter::Left);
       Headless::Advance(0.4);
     }},
    {"TableKitty", Table({.mode = "Shelem", .seed = 8}),
     [] { Until([] { return Own().IsLocalKittyTurn(); }, 3); }},
    {"TableShelem", Table({.mode = "Shelem", .seed = 8}), [] { MyTurn(2); }},
    {"TableTreasure", Table({.mode = "Treasure"}), [] { MyTurn(2); }},
    // The longest that each place can have to say.
    {"TableSaysMuch", Table(kCrowded),
     [] {
       MyTurn(2);
       auto& ui = Screen();
       ui.modeLine.Show(true,
                        "ستاره: سرباز گشنیز، سرباز خشت   |   بمب: سرباز پیک\n"
                        "دست طلایی: 7   |   ما: 10   حریف: \u2066−12\u2069");
       ui.ShowBidToast("حریف به قول ۱۶۵ نرسید", "یک کارتت قوی‌ترین کارت خالش شد");
       for (auto& team : {ui.score.own, ui.score.opponents}) {
         team.score->SetText("−۱۱۶۵");
         team.end->SetText("از ۱۱۶۵");
       }
     }},
    {"TableWarns", Table(kCrowded),
     [] {
       MyTurn(2);
       Screen().ShowWarningToast(match::MatchEconomyManager::kNoAnswer);
     }},
    {"TableWaitsForLongName", Table({.seed = 1, .names = kLongNames}), At(GamePhase::ChoosingTrump, 1.8),
     0.01},
    {"TableKot", Table({.seed = 5}),
     [] {
       MyTurn(2);
       Own().OnRoundScored(0, 2, 2);
     }},
    {"TableThunder", Table({.mode = "Thunder", .seed = 12}), [] { MyTurn(2); }},
    {"TableUpside", Table({.mode = "Upside"}), [] { MyTurn(2); }},
    {"TableSettings", Table({}), Tapped(2, "TableSettings")},
    {"TableGiveUp", Table({}), Tapped(2, "GiveUpFlag")},
    {"TableWon", Table({.seed = 5}), [] { Result(true); }},
    {"TableLost", Table({.seed = 5}), [] { Result(false); }},
    {"TableWonMuch", Table(kCrowded),
     [] {
       JsonObject chest{{"ChestId", "1"}, {"ChestType", "Silver"}};
       economy::GachaService::ApplyState({{"Revision", 1}, {"Slots", {chest, chest, chest, chest}}});
       Result(true);
       auto& win = Screen().result.win;
       win.winnerScoreText->SetText("۱۱۶۵");
       win.loserScoreText->SetText("۹۸۵");
       win.coinsText->SetText("+" + Amount(1234567890));
       Screen().score.own.score->SetText("۱۱۶۵");
     }},
    {"TableFriendlyWon", Table({.seed = 5}),
     [] {
       CurrentTable->IsFriendlyMatch = true;
       Result(true);
     }},
};

}  // namespace
