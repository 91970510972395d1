// The card table in the middle of a match against bots, at the moments in which it looks different.
#include "social/QuickChatPanelUI.h"
#include "table/TablePanels.h"
#include "table/TableView.h"
#include "tests/match/MatchTable.h"
#include "tools/gallery/Page.h"
#include "ui_kit/AutoPanelAnimator.h"

using namespace match;
using namespace social;
using namespace table;

namespace {

std::unique_ptr<MatchTable> game;  // outlives its page: the sessions leave it when the next one begins

DoviGameSession& Own() { return game->At(0); }

std::function<void(Node&)> Table(const char* mode, int seed) {
  return [=](Node& screen) {
    auto dressed = [](int avatar, int level) {
      return fmt::format(R"({{"Appearance":{{"Selected":"Avatar{:02}"}},"Stats":{{"Level":{}}}}})", avatar,
                         level);
    };
    game = std::make_unique<MatchTable>();
    game->plays[0] = false;
    game->prepare = [](DoviGameSession& session) { session.botMinDelay = session.botMaxDelay = 2; };
    game->Sit({.mode = mode,
               .wins = 2,
               .people = {true, false, false, false},
               .seed = seed,
               .names = {"سارا", "Saman_92", "بهرام", "نگار"},
               .avatars = {dressed(2, 18), dressed(4, 7), dressed(9, 31), dressed(12, 12)}});
    TableLayout(screen, Own());
    QuickChatLayout(screen);
  };
}

std::function<void()> At(GamePhase phase, double seconds) {
  return [=] {
    game->Until([&] { return Own().CurrentPhase() == phase; });
    game->Advance(seconds);
  };
}

bool IsMyTurn() {
  return Own().CurrentPhase() == GamePhase::Playing && Own().CurrentTurnIndex() == Own().MyPlayerIndex();
}

// The player plays along until then.
void PlayUntil(const std::function<bool()>& reached, double seconds) {
  game->plays[0] = true;
  game->playsCards[0] = false;
  game->Until(
      [&] {
        if (reached()) return true;
        if (Own().CanUseLocalCardInteractions())
          Own().RequestPlayCard(Own().GetPlayableCardsForPlayer(Own().MyPlayerIndex())[0].Id());
        return false;
      },
      600);
  game->plays[0] = false;
  game->Advance(seconds);
}

// It is their turn in the third trick or later, with so many cards on the table.
void MyTurn(int cards) {
  PlayUntil(
      [=] {
        return IsMyTurn() && Own().TrickNumber() >= 2 && Own().CurrentTrick()->PlayedCards().size() == cards;
      },
      1.4);
}

CardView& Playable() {
  auto& hand = Its<CardDealAnimator>().GetHand(Own().MyPlayerIndex());
  CardList cards = Own().GetPlayableCardsForPlayer(Own().MyPlayerIndex());
  return **std::find_if(hand.begin(), hand.end(), [&](auto& card) { return cards.contains(card->Card()); });
}

void Talk() {
  MyTurn(3);
  auto& view = Its<DealAndTurn>();
  view.seats[2]->SetGolden(true);
  view.seats[1]->bubble->ShowStaticSticker(StickerDatabase::PictureOf(202));
  view.seats[2]->bubble->ShowMessage("آفرین یار!");
  view.seats[0]->bubble->ShowMessage("بازی قشنگی بود، فدای سرت!");
}

void Phrases() {
  MyTurn(3);
  auto& chat = Its<QuickChatPanelUI>();
  for (const char* text :
       {"سلام به همه!", "بازی خوبی باشه", "آفرین یار!", "عجب دستی 😅", "زود باش دیگه ⏰", "حکم دست منه 😎",
        "ببخشید، حواسم نبود", "دمت گرم 👏", "یه دست دیگه؟", "خسته نباشید", "شانس با شما بود", "خداحافظ 👋"}) {
    QuickChatItemUI& item = chat.phrase(*chat.messages.ContentContainer);
    item.messageText->SetText(text);
    item.node.SetActive(true);
  }
  chat.OpenTab("GeneralMessages");
  AutoPanelAnimator::OpenPopup(chat.panelRoot);
}

void TableStickers(bool locked) {
  MyTurn(3);
  auto& chat = Its<QuickChatPanelUI>();
  chat.SetMainCategory(1);
  for (int i = 0; i < 8 && !locked; ++i) {
    StickerItemUI& item = chat.sticker(*chat.stickers.ContentContainer);
    item.rawImage->SetPicture(StickerDatabase::PictureOf(201 + i));
    item.node.SetActive(true);
  }
  chat.OpenTab(locked ? "Shah" : "Pik");
  chat.stickers.RemainingTimeText->SetText("اشتراک طلایی");
  chat.stickers.RemainingTimeContainer->SetActive(!locked);
  chat.stickers.PurchaseOverlay->SetActive(locked);
  chat.stickers.PurchasePicture->SetPicture(StickerDatabase::PictureOf(307));
  chat.stickers.PurchaseDescText->SetText("فعال‌سازی ۱ ماههٔ بستهٔ شاه‌سبیل:");
  chat.stickers.PriceText->SetText("60 اسکناس");
  AutoPanelAnimator::OpenPopup(chat.panelRoot);
}

void TrumpCut() {
  bool isCut = false;
  Its<CardDealAnimator>().OnCutImpact.Add(Bind(Own(), [&](int) { isCut = true; }));
  PlayUntil([&] { return isCut; }, 0.16);
}

void Bids() {
  game->Until([] { return Own().IsLocalBidTurn(); }, 120);
  game->Advance(3.4);
}

void Result(bool isWon) {
  game->Until([] { return Own().CurrentPhase() == GamePhase::ChoosingTrump; });
  auto& result = Its<MatchResult>();
  result.Show(isWon ? 0 : 1);
  ResultPanel& panel = isWon ? result.win : result.lose;
  panel.winnerScore->SetText("۳");
  panel.loserScore->SetText("۱");
}

}  // namespace

void ShowTable(Node& screen) { Table("Table_1", 6)(screen); }
void PlayForAWhile() { MyTurn(3); }

namespace {

const AddPages kPages{
    {"TableDeal", Table("Table_1", 5), At(GamePhase::DealingFirstFive, 0.35), 0.01},
    {"TableTrumpChoice", Table("Table_1", 4), At(GamePhase::ChoosingTrump, 5)},
    {"TableWaitingForHakem", Table("Table_1", 1), At(GamePhase::ChoosingTrump, 1.5)},
    {"TableMyTurn", Table("Table_1", 6), [] { MyTurn(3); }},
    {"TableCardLifted", Table("Table_1", 5),
     [] {
       MyTurn(2);
       Playable().node.Get<CardInteraction>()->Select();
     }},
    {"TableTalk", Table("Table_1", 6), Talk},
    {"QuickChatPhrases", Table("Table_1", 6), Phrases},
    {"QuickChatStickers", Table("Table_1", 6), [] { TableStickers(false); }},
    {"QuickChatLocked", Table("Table_1", 6), [] { TableStickers(true); }},
    {"TableFullTrick", Table("Table_1", 6),
     [] {
       MyTurn(3);
       Own().RequestPlayCard(Playable().Card().Id());
       game->Advance(0.45);
     },
     0.01},
    {"TableTrumpCut", Table("Table_1", 5), TrumpCut, 0.01},
    {"TableBids", Table("Tarneeb", 5), Bids},
    {"TableBidsShelem", Table("Shelem", 5), Bids},
    {"TableWon", Table("Table_2", 5), [] { Result(true); }},
    {"TableLost", Table("Table_2", 5), [] { Result(false); }},
};

}  // namespace
