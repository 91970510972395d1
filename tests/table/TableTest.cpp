// What the table does where things go wrong: lost links, killed apps, fingers that the system takes away.
#include "platform/device/Folders.h"
#include "platform/device/Preferences.h"
#include "platform/draw/Screen.h"
#include "platform/motion/Tween.h"
#include "platform/sound/SoundFile.h"
#include "server_client/core/QuarnServer.h"
#include "social/QuickChatDatabase.h"
#include "table/DoviAudioManager.h"
#include "table/DoviGameplayLifecycleHandler.h"
#include "table/GameScene.h"
#include "table/MatchResultUILogic.h"
#include "table/Moments.h"
#include "table/PlayerProfileUILogic.h"
#include "table/TableBackgroundManager.h"
#include "table/TableWarmUp.h"
#include "table/ThrowablePanelUI.h"
#include "tests/match/MatchTable.h"
#include "tests/server_client/core/ServerStand.h"
#include "tests/support/TestHost.h"
#include "tests/table/ScreenPlayer.h"
#include "ui_kit/UIShakeTest.h"

namespace table {
namespace {

class TableTest : public TestHost {
 protected:
  TableTest() {
    Log::SetConsole(false);
    game.scenes[0] = GameScene;
    game.plays[0] = false;
  }
  ~TableTest() override { Log::SetConsole(true); }

  DoviGameSession& Own() { return game.At(0); }
  DoviUIManager& Ui() { return *game.apps[0]->GetInChildren<DoviUIManager>(); }
  CardDealAnimator& Cards() { return *Ui().dealAnimator; }
  void ComesMyTurn() {
    ASSERT_TRUE(game.Until([&] { return Own().IsLocalCardTurn(); }));
    game.Advance(0.5);
  }
  // One of the own cards: any, or one that may be played, or one that may not.
  CardInteraction& Held(std::optional<bool> playable = {}) {
    CardList legal = Own().GetPlayableCardsForPlayer(0);
    auto& hand = Cards().GetHand(0);
    auto found = std::find_if(hand.begin(), hand.end(), [&](auto& view) {
      return !playable || legal.contains(view->Card()) == *playable;
    });
    return *(*found)->node.Get<CardInteraction>();
  }
  size_t HandSize() { return Cards().GetHand(0).size(); }
  static constexpr Vec2 kEdge{0.06f, 0.5f};
  static constexpr int kOwnHakem = 4;  // a seed with which the player is hakem

  MatchTable game;
};

TEST_F(TableTest, AfterARestartTheTableStandsAsItWas) {
  game.Sit("Table_1");
  auto inTheMiddle = [&] {
    return game.At(1).TrickNumber() == 3 && game.At(1).CurrentTrick()->PlayedCards().size() == 2;
  };
  game.plays[0] = true;
  ASSERT_TRUE(game.Until(inTheMiddle, 120));
  game.At(1).RequestThrowItem(0, "tomato");
  game.At(1).RequestSendQuickChat(3);
  game.Advance(0.2);
  game.playsCards = {};  // nobody goes on
  game.Kill(0);
  game.Advance(2);
  game.Return(0);
  game.plays[0] = false;
  ASSERT_TRUE(game.Until([&] { return Own().HasSessionStarted() && !Own().IsCatchingUp(); }));
  game.Step();
  EXPECT_EQ(DifferencesOf(Ui()), "");
  EXPECT_EQ(Ui().throwableAnimator->throwableParent->ChildCount(), 0u);
  for (auto& seat : Ui().seats) EXPECT_FALSE(seat->chatBubble->node.IsActive());
  for (auto& view : Cards().GetHand(1)) EXPECT_FALSE(IsTweening(view->node));
}

// The link was cut while the crown flew: the choice waits at the end of it. Who chooses blindly sees nothing.
TEST_F(TableTest, TheHakemsChoiceOutlastsACutAndShowsNoBlindCards) {
  game.plays = {};
  game.Sit({.mode = "Upside", .seed = kOwnHakem});
  ASSERT_TRUE(game.Until([&] { return Own().CurrentPhase() == GamePhase::ChoosingTrump; }));
  ASSERT_EQ(Own().HakemIndex(), 0);
  game.Advance(0.3);
  for (bool isMended : {false, true}) {
    auto& link = *game.relay.clients[0];
    (isMended ? link.isMended : link.isOnline) = isMended;
    game.Advance(2.5);
    EXPECT_TRUE(Ui().reconnectingPanel->IsActive());
    (isMended ? link.isMended : link.isOnline) = !isMended;
    game.Advance(3);
    EXPECT_FALSE(Ui().reconnectingPanel->IsActive());
  }
  EXPECT_TRUE(Ui().trump.panel->IsActive());
  for (auto& view : Cards().GetHand(0)) EXPECT_FALSE(view->IsFaceUp());
  EXPECT_EQ(Cards().cardParent->GetAllInChildren<CardView>(false).size(), HandSize() + 1);  // and the deck
  EXPECT_TRUE(Headless::Tap("Hearts"));
  ASSERT_TRUE(game.Until([&] { return Own().CurrentPhase() != GamePhase::ChoosingTrump; }));
  EXPECT_FALSE(Headless::Tap("Spades"));  // it fades, out of reach
  game.Advance(0.3);
  game.relay.clients[0]->isMended = true;
  game.Advance(23);
  EXPECT_TRUE(Ui().wayOut->IsActive());
  game.relay.clients[0]->isMended = false;
  game.Advance(3);
  EXPECT_FALSE(Ui().trump.panel->IsActive());
  game.Advance(0.7);
  EXPECT_TRUE(Cards().GetHand(0)[0]->IsFaceUp());
}

TEST_F(TableTest, ACardIsPlayedOnlyWhenThePlayerMeansIt) {
  game.playsCards = {};  // the others wait
  game.Sit("Table_1");
  ASSERT_TRUE(game.Until([&] { return Own().CurrentPhase() == GamePhase::Playing; }, 120));
  game.Advance(1);
  Vec2 table = Cards().tableDropZone->LocalToWorld({0, 0});
  auto dropOnTable = [&](CardInteraction& card, bool isTakenAway = false) {
    Rect rect = card.node.LocalRect();
    Vec2 from = card.node.LocalToWorld({rect.x + 14, 0});
    Input::PointerDown(0, from);
    game.Step();
    for (float way = 0.2f; way <= 1; way += 0.2f) {
      Input::PointerMove(0, from + (table - from) * way);
      game.Step();
    }
    isTakenAway ? Input::PointerCancel(0) : Input::PointerUp(0, table);
    game.Advance(0.5);
  };
  auto isAtRest = [&](CardInteraction& card) { return !card.IsHeld() && !IsTweening(card.node); };

  if (!Own().IsLocalCardTurn()) {  // off turn: looked at, never played
    CardInteraction& card = Held();
    Headless::Tap(card.node, kEdge);
    game.Advance(0.3);
    EXPECT_TRUE(card.IsSelected());
    Headless::Tap(card.node, kEdge);
    game.Advance(0.5);
    EXPECT_TRUE(isAtRest(card));
    dropOnTable(card);
    EXPECT_TRUE(isAtRest(card));
    EXPECT_EQ(HandSize(), 13u);
  }
  game.playsCards = {false, true, true, true};
  ComesMyTurn();
  CardInteraction& card = Held(true);
  dropOnTable(card, true);  // a call came in
  EXPECT_TRUE(isAtRest(card));
  EXPECT_EQ(HandSize(), 13u);

  // A second finger on a card that is being dragged.
  Vec2 from = card.node.LocalToWorld({-100, 0});
  Input::PointerDown(0, from);
  game.Step();
  Input::PointerMove(0, from + Vec2{0, 60});
  game.Step();
  Input::PointerDown(1, card.node.WorldPosition());
  game.Step();
  Input::PointerUp(1, card.node.WorldPosition());
  game.Step();
  EXPECT_EQ(HandSize(), 13u);
  Input::PointerUp(0, from);
  game.Advance(0.5);
  EXPECT_TRUE(isAtRest(card));

  Card dropped = card.cardView->Card();
  dropOnTable(card);
  EXPECT_TRUE(Own().IsCardPlayed(dropped));
  EXPECT_EQ(HandSize(), 12u);
}

TEST_F(TableTest, TheFingerThatLiftsACardAlsoPlaysIt) {
  game.playsCards = {};  // the others wait
  game.Sit("Table_1");
  ASSERT_TRUE(game.Until([&] { return Own().CurrentPhase() == GamePhase::Playing; }, 120));
  game.Advance(1);
  auto tap = [&](Vec2 place) {
    Input::PointerDown(0, place);
    game.Step();
    Input::PointerUp(0, place);
    game.Advance(0.5);
  };
  auto atLowerLeft = [](const CardInteraction& card, float x) {
    Rect rect = card.node.LocalRect();
    return card.node.LocalToWorld({rect.x + x, rect.y + 5});
  };
  ASSERT_FALSE(Own().IsLocalCardTurn());  // who looks at one puts it down again
  for (auto& view : Cards().GetHand(0)) {
    auto& card = *view->node.Get<CardInteraction>();
    Vec2 low = atLowerLeft(card, 15), neighbour = atLowerLeft(card, -8);
    tap(low);
    EXPECT_TRUE(card.IsSelected());
    const Graphic* front = Input::FrontGraphicAt(neighbour);
    EXPECT_FALSE(front && front->node.IsInside(card.node));
    tap(low);
    EXPECT_FALSE(card.IsSelected());
  }
  game.playsCards = {false, true, true, true};
  ComesMyTurn();
  game.Advance(1);  // the hand makes room
  Vec2 low = atLowerLeft(Held(true), 15);
  for (size_t left : {13u, 12u}) {
    tap(low);
    EXPECT_EQ(HandSize(), left);
  }
}

TEST_F(TableTest, ACardThatIsPutBackKeepsItsPlaceInTheHand) {
  game.Sit({.mode = "Tarneeb", .seed = 2});
  ASSERT_TRUE(game.Until([&] { return HandSize() == 13; }));
  game.Advance(0.3);
  auto drag = [&](int finger, size_t card) {
    Node& held = Cards().GetHand(0)[card]->node;
    Rect rect = held.LocalRect();
    Vec2 place = held.LocalToWorld({rect.x + 5, rect.Center().y});
    Input::PointerDown(finger, place);
    game.Step();
    Input::PointerMove(finger, place + Vec2{0, 150});
  };
  drag(0, 5);  // while the others' cards are laid anew
  ASSERT_TRUE(game.Until([&] { return Own().IsLocalBidTurn(); }));
  game.Advance(1);
  drag(1, 3);
  game.Step();
  for (int finger : {0, 1}) {
    Input::PointerUp(finger, {});
    game.Advance(0.5);
  }

  for (size_t card : {0u, 5u, 6u, 12u})
    for (const char* what : {"lift", "put back", "lift again"}) {
      EXPECT_TRUE(Headless::Tap(Cards().GetHand(0)[card]->node, kEdge)) << what << " " << card;
      game.Advance(0.5);
    }
}

TEST_F(TableTest, ATapOnADimmedCardMeansNoneBeneathIt) {
  game.Sit({.mode = "Table_1", .wins = 9});
  auto& hand = Cards().GetHand(0);  // from left to right, each card on the one before
  size_t dimmed = 0;
  auto find = [&] {
    CardList legal = Own().GetPlayableCardsForPlayer(0);
    for (dimmed = 1; dimmed < hand.size(); ++dimmed)
      if (!legal.contains(hand[dimmed]->Card()) && legal.contains(hand[dimmed - 1]->Card())) return true;
    return false;
  };
  ASSERT_TRUE(game.Until([&] { return Own().IsLocalCardTurn() && find(); }, 300));
  game.Advance(0.7);
  ASSERT_TRUE(find());  // they have been put in order
  size_t held = HandSize();
  auto tap = [&](Vec2 fromUpperLeft) {
    Node& card = hand[dimmed]->node;
    Rect rect = card.LocalRect();
    Vec2 place = card.LocalToWorld({rect.x + fromUpperLeft.x, rect.y + rect.height - fromUpperLeft.y});
    Input::PointerDown(0, place);
    game.Step();
    Input::PointerUp(0, place);
    game.Advance(0.5);
  };
  for (int i = 0; i < 2; ++i) {
    tap({45, 170});
    EXPECT_FALSE(CardInteraction::Common->selected);
  }
  EXPECT_EQ(HandSize(), held);

  Headless::Tap(hand[dimmed - 1]->node, kEdge);
  game.Advance(0.3);
  tap({30, 60});
  EXPECT_FALSE(CardInteraction::Common->selected);
  EXPECT_EQ(HandSize(), held);
  Headless::Tap(hand[dimmed - 1]->node, kEdge);
  game.Advance(0.3);
  tap({30, 10});  // just below what stands out of the lifted card
  EXPECT_EQ(HandSize(), held - 1);
}

// Three fingers at once on the hand, wherever they like, while cards fly and the link breaks: once they are
// gone, every card lies in its place.
TEST_F(TableTest, NoFingersLeaveACardHanging) {
  game.Sit({.mode = "Table_1", .wins = 9});
  std::mt19937 chance(7);
  auto between = [&](float low, float high) {
    return low + (high - low) * static_cast<float>(chance() % 1000) / 1000;
  };
  std::array<std::optional<Vec2>, 3> fingers;
  int compared = 0;
  for (int round = 0; round < 40; ++round) {
    if (round % 12 == 5) game.relay.clients[0]->isOnline = false;
    for (int frame = 0; frame < 80; ++frame) {
      auto id = static_cast<int>(chance() % fingers.size());
      auto& finger = fingers[static_cast<size_t>(id)];
      if (!finger)
        Input::PointerDown(id, *(finger = Vec2{between(40, 1040), between(30, 460)}));
      else if (chance() % 3)
        Input::PointerMove(id, *(finger = *finger + Vec2{between(-60, 60), between(-30, 120)}));
      else
        chance() % 4 ? Input::PointerUp(id, *finger) : Input::PointerCancel(id), finger.reset();
      for (auto rest = chance() % 4; rest > 0; --rest) game.Step();
    }
    game.relay.clients[0]->isOnline = true;
    for (int id = 0; id < 3; ++id)
      if (fingers[static_cast<size_t>(id)])
        Input::PointerUp(id, *std::exchange(fingers[static_cast<size_t>(id)], std::nullopt));
    game.Step();
    CardInteraction::DeselectCurrent();
    game.Advance(1.6);
    if (Headless::IsVisible("ReturnFromAfk")) Headless::Tap("ReturnFromAfk");
    if (Own().IsLocalCardTurn()) game.Advance(1);  // it may just have come
    if (!Own().IsLocalCardTurn()) continue;
    ++compared;
    EXPECT_EQ(DifferencesOf(Ui()), "") << round;
    std::vector<Vec2> stood;
    for (auto& view : Cards().GetHand(0)) stood.push_back(view->node.WorldPosition());
    Cards().RepositionHand(0, true);
    for (size_t i = 0; i < stood.size(); ++i) {
      Node& card = Cards().GetHand(0)[i]->node;
      EXPECT_LT((card.WorldPosition() - stood[i]).Length(), 1) << round << " " << i;
      EXPECT_EQ(card.SiblingIndex(), static_cast<int>(i));
    }
  }
  EXPECT_GT(compared, 10);
}

TEST_F(TableTest, TheTableFollowsItsWindow) {
  game.Sit("Table_1");
  ASSERT_TRUE(game.Until([&] { return Own().IsLocalCardTurn() && Cards().TableCards().size() > 0; }));
  game.Advance(1);
  auto places = [&] {
    std::string found;
    auto add = [&](const CardView& view) {
      Vec2 place = view.node.WorldPosition();
      found += fmt::format("{:.0f} {:.0f}, ", place.x, place.y);
    };
    for (Card card : Cards().TableCards()) add(*Cards().TableCard(card));
    for (auto& view : Cards().GetHand(2)) add(*view);
    return found;
  };
  auto before = places();
  for (Vec2 size : {Vec2{1440, 1920}, Vec2{1080, 2400}}) {
    Scenes::SetCanvasSize(size);
    game.Advance(0.1);
    EXPECT_EQ(Ui().node.RectSize() * Ui().node.Scale().x, size);
    auto moved = places();
    Cards().RebuildFromAuthoritativeState();
    EXPECT_EQ(moved, places());
    EXPECT_NE(moved, before);
  }
}

TEST_F(TableTest, ACardThatNeverArrivesComesBackAndTheHandStaysAlive) {
  game.Sit("Table_1");
  ComesMyTurn();
  auto play = [&](Card card) {
    for (int tap = 0; tap < 2; ++tap) {
      auto& hand = Cards().GetHand(0);
      auto view = std::find_if(hand.begin(), hand.end(), [&](auto& held) { return held->Card() == card; });
      EXPECT_TRUE(Headless::Tap((*view)->node, kEdge));
      game.Advance(0.3);
    }
  };
  game.relay.swallow = [](int player, int32_t) { return player == 1; };
  Card card = Held(true).cardView->Card();
  play(card);
  EXPECT_TRUE(Cards().TableCards().contains(card));
  game.Advance(6);
  EXPECT_FALSE(Cards().TableCards().contains(card));
  EXPECT_EQ(DifferencesOf(Ui()), "");
  game.relay.swallow = {};
  play(card);
  EXPECT_TRUE(Own().IsCardPlayed(card));
}

TEST_F(TableTest, GivingUpIsAskedForAndAnEndedMatchIsNotGivenUp) {
  CurrentTable->CurrentMode = GameModeConfig{.modeName = "Table_1"};
  game.Sit("Table_1");
  ComesMyTurn();
  ASSERT_TRUE(Headless::Tap("TableSettings"));
  game.Advance(0.6);
  game.relay.clients[0]->isOnline = false;
  game.Advance(0.3);
  EXPECT_FALSE(Headless::Tap("CloseTableSettings"));  // the lost link is shown over all that lies open
  game.relay.clients[0]->isOnline = true;
  game.Advance(1.5);
  ASSERT_TRUE(Headless::Tap("CloseTableSettings"));
  game.Advance(0.6);
  ASSERT_TRUE(Headless::Tap("GiveUpFlag"));
  game.Advance(0.6);
  EXPECT_TRUE(Headless::IsVisible("GiveUpPanel"));
  game.plays[0] = true;
  ASSERT_TRUE(game.Until([&] { return Own().CurrentPhase() == GamePhase::MatchOver; }, 1200));
  game.Advance(1);
  EXPECT_FALSE(Headless::IsVisible("GiveUpPanel"));
  EXPECT_EQ(game.CallsOf(0, "ClaimMatchReward").size(), 1u);
}

TEST_F(TableTest, TheWayBackAsksAsTheFlagDoes) {
  game.Sit("Table_1");
  ComesMyTurn();
  auto shows = [&](const char* panel) {
    Headless::Press(Key::Escape);
    game.Advance(0.6);
    return Headless::IsVisible(panel);
  };
  ASSERT_TRUE(Headless::Tap(Ui().seats[1]->face->node));
  game.Advance(0.4);
  EXPECT_FALSE(shows("ThrowPanel"));  // what lies open is closed first
  EXPECT_FALSE(Headless::IsVisible("GiveUpPanel"));
  EXPECT_TRUE(shows("GiveUpPanel"));
  EXPECT_FALSE(shows("GiveUpPanel"));
}

TEST_F(TableTest, NobodyWearsTheCrownBeforeTheAuctionIsWon) {
  auto crowns = [&] {
    auto& seats = Ui().seats;
    return std::count_if(seats.begin(), seats.end(), [](auto& seat) { return seat->crown->IsActive(); });
  };
  game.plays[0] = true;
  game.Sit({.mode = "Shelem", .wins = 2000});
  ASSERT_TRUE(game.Until([&] { return Own().CurrentPhase() == GamePhase::DealingRemaining; }));
  Own().OnCatchupCompletedEvent();  // the app came late
  EXPECT_EQ(crowns(), 0);
  ASSERT_TRUE(game.Until([&] { return Own().CurrentPhase() == GamePhase::Playing; }));
  game.Advance(1.5);  // it flies there
  EXPECT_EQ(crowns(), 1);
  ASSERT_TRUE(game.Until(
      [&] { return Own().CurrentHand() == 2 && Own().CurrentPhase() == GamePhase::Bidding; }, 600));
  EXPECT_EQ(crowns(), 0);
}

TEST_F(TableTest, FriendsSitAtTheSameTableWhateverTheyHavePlayedBefore) {
  CurrentTable->CurrentMode =
      GameModeConfig{.tableBackgroundSprite = "Pictures/Table/Carpet", .modeName = "Zodar"};
  CurrentTable->IsFriendlyMatch = true;
  game.Sit("Friendly");
  auto& table = *game.apps[0]->GetInChildren<TableBackgroundManager>();
  EXPECT_EQ(table.tableBackgroundImage->Shown(), TableBackgroundManager::Of(""));
  EXPECT_EQ(TableBackgroundManager::Of("Zodar"), Picture::Load("Pictures/Table/Carpet"));
}

TEST_F(TableTest, TheKittyComesFromWhatIsLeftOfTheDeck) {
  game.plays[0] = true;
  game.Sit({.mode = "Shelem", .wins = 2000});
  ASSERT_TRUE(game.Until([&] { return Own().CurrentPhase() == GamePhase::Bidding; }));
  Own().OnCatchupCompletedEvent();  // the player was in another app
  EXPECT_EQ(Cards().cardParent->GetAllInChildren<CardView>(false).size(), 49u);  // and the deck
  ASSERT_TRUE(game.Until([&] { return Own().CurrentPhase() == GamePhase::ExchangingKitty; }));
  game.Advance(0.1);
  EXPECT_EQ(Cards().cardParent->GetAllInChildren<CardView>(false).size(), 52u);
  game.plays[0] = false;
  ASSERT_TRUE(game.Until([&] { return Own().IsLocalCardTurn(); }));
  game.Advance(1);
  EXPECT_EQ(DifferencesOf(Ui()), "");
}

TEST_F(TableTest, TheCardsSetAsideCountInTheRoundsResult) {
  game.plays[0] = true;
  game.Sit({.mode = "Shelem", .wins = 2000, .seed = 1});
  ASSERT_TRUE(game.Until([&] { return Own().CurrentPhase() == GamePhase::RoundOver; }, 120));
  int ours = Own().Team0MatchScore(), theirs = Own().Team1MatchScore();
  ASSERT_EQ(ours + theirs, 165);  // the promise was kept
  std::string points = fmt::format("ما: {}   حریف: {}", Shown(ours), Shown(theirs));
  EXPECT_TRUE(Headless::TextOf("ModeText").starts_with(points)) << Headless::TextOf("ModeText");
}

TEST_F(TableTest, ARobotShowsItselfForAsLongAsItPlaysForSomebody) {
  game.Sit("Table_1");
  ComesMyTurn();
  auto shown = [&] { return Ui().seats[1]->playerName.plain->Text(); };
  std::string name = shown();
  game.Kill(1);
  ASSERT_TRUE(game.Until([&] { return Ui().IsReplaced(1); }, 60));
  game.Advance(1.1);  // he might have come back at once
  EXPECT_EQ(shown(), "ربات");
  EXPECT_TRUE(Headless::IsVisible("ToastMessage"));
  game.Return(1);
  ASSERT_TRUE(game.Until([&] { return !Ui().IsReplaced(1); }, 60));
  game.Step();
  EXPECT_EQ(shown(), name);
}

TEST_F(TableTest, WhatIsSaidAtOnceIsReadOneAfterTheOther) {
  game.Sit("Table_1");
  ComesMyTurn();
  auto change = [&](int player, Sitter sitter) {
    sitter == Sitter::Player ? Own().DisableBotTakeover(player) : Own().EnableHardBotTakeover(player);
    Own().OnSitterChanged(player, sitter);
  };
  Ui().ShowWarningToast("وقتتان تمام شد");
  for (int player : {1, 2, 3}) change(player, Sitter::Left);
  change(2, Sitter::Player);  // back before it could be told
  Ui().ShowBidToast("رستم", "۸۵");
  const social::ChatMessage& phrase = social::QuickChatDatabase::packs()[0].messages[0];
  Own().OnQuickChatReceived(2, phrase.id);  // the partner's
  auto listen = [&] {
    std::vector<std::string> said;
    for (double until = Clock::Time() + 10; Clock::Time() < until; game.Step()) {
      std::string now;
      for (const char* place : {"ToastMessage", "BidToast", "WarningToast", "SpeechSeat2/ChatBubble"})
        if (Headless::IsVisible(place)) now += Headless::TextOf(place);
      if (!now.empty() && (said.empty() || said.back() != now)) said.push_back(now);
    }
    return said;
  };
  auto left = [&](int player) { return testing::HasSubstr(Ui().Member(player)->Nickname); };
  EXPECT_THAT(listen(), testing::ElementsAre("وقتتان تمام شد", testing::HasSubstr("رستم"), phrase.text,
                                             left(1), left(3)));
  // Of many at once the last still counts.
  for (const char* name : {"سارا", "نگار", "بهرام", "مینا", "کاوه", "رستم"}) Ui().ShowBidToast(name, "۸۵");
  EXPECT_THAT(listen(), testing::Contains(testing::HasSubstr("رستم")));
}

TEST_F(TableTest, TheResultShowsThePeopleAndNothingLiesOverIt) {
  game.plays[0] = true;
  game.Sit("Table_1");
  ASSERT_TRUE(game.UntilAll(GamePhase::Playing));
  game.Kill(1);
  ASSERT_TRUE(game.Until([&] { return Own().CurrentPhase() == GamePhase::MatchOver; }, 1200));
  game.Leave(3);
  game.Advance(4);
  EXPECT_THAT(Headless::VisibleTree(), testing::HasSubstr("Name \"P1\""));
  EXPECT_FALSE(Headless::IsVisible("ToastMessage"));
}

TEST_F(TableTest, AMatchThatTheServerEndsTooSoonLeavesNobodyWaiting) {
  game.Sit("Table_1");
  ComesMyTurn();
  game.relay.Message(R"({"Type":"FinishedGame","FinishResult":{}})");
  game.relay.Close();
  game.Advance(4);
  EXPECT_TRUE(Headless::IsVisible("LeaveBrokenOff"));
  EXPECT_FALSE(Ui().reconnectingPanel->IsActive());
}

TEST_F(TableTest, WhoeverWasAwayForAMomentFindsTheTableAndNotAWait) {
  game.Sit("Table_1");
  ASSERT_TRUE(
      game.Until([&] { return Own().IsLocalCardTurn() && !Own().CurrentTrick()->PlayedCards().empty(); }));
  game.Advance(0.5);
  size_t trick = Cards().TableCards().size();
  Frame::Run(5);
  for (int i = 0; i < 90; ++i) {
    game.Step();
    ASSERT_FALSE(Headless::IsVisible("ReconnectingPanel")) << i;
    ASSERT_EQ(Cards().TableCards().size(), trick) << i;
  }
}

// Both push the same face: it comes back to its place whichever ends last.
TEST_F(TableTest, AThrowDuringACutLeavesEverybodyInPlace) {
  game.Sit("Table_1");
  ComesMyTurn();
  auto places = [&] {
    std::vector<Vec2> found;
    for (auto& seat : Ui().seats) found.push_back(seat->playerAvatarImage->node.WorldPosition());
    return found;
  };
  auto before = places();
  for (double wait : {0.45, 0.5, 0.55}) {
    Ui().throwableAnimator->PlayThrowAnimation(0, 1, *ThrowableDatabase::GetItem("egg"));
    game.Advance(wait);
    UIShakeTest::Instance->PlayShake(1.2f);
    game.Advance(1);
    EXPECT_EQ(places(), before) << wait;
  }
}

TEST_F(TableTest, TheReDealShowsWhatItCosts) {
  struct Case {
    const char *prices, *text;
    bool isFree;
  };
  game.plays = {};
  game.Sit({.seed = kOwnHakem});
  ASSERT_TRUE(game.Until([&] { return Own().CurrentPhase() == GamePhase::ChoosingTrump; }));
  for (auto& [prices, text, isFree] :
       {Case{R"({"Table_1":[0,2],"Default":[500,0]})", "۲", false},
        Case{R"({"Other":[7,0],"Default":[500,0]})", "۵۰۰", false}, Case{"{}", "رایگان", true}}) {
    game.relay.answers["GetPrices"] = std::string(R"({"Status":"Success","Prices":)") + prices + "}";
    Own().OnHakemMustChooseTrump(0, {});
    game.Advance(1.3);
    EXPECT_EQ(Ui().trump.reDealCost->Text(), text);
    EXPECT_EQ(Ui().trump.reDealCurrency->node.IsActive(), !isFree);
    EXPECT_TRUE(Ui().trump.reDeal->IsInteractable());
  }
  std::string free = std::exchange(game.relay.answers["GetPrices"], "");
  Own().OnHakemMustChooseTrump(0, {});
  game.Advance(1.3);
  EXPECT_FALSE(Ui().trump.reDeal->node.IsActive());  // nothing is free because nobody said its price

  game.relay.answers["GetPrices"] = free;
  Own().OnHakemMustChooseTrump(0, {});
  game.Advance(1.3);
  game.relay.clients[0]->delay = 0.4;
  EXPECT_TRUE(Headless::Tap("Hearts"));
  EXPECT_FALSE(Headless::Tap("ReDeal"));  // it would be paid for, and never come
  EXPECT_TRUE(game.CallsOf(0, "PayForReDeal").empty());
}

TEST_F(TableTest, AThrowIsPaidOnceAndFliesForEverybody) {
  game.relay.answers["GetThrowablePrices"] = R"({"Status":"Success","Prices":{"egg":[15,0]}})";
  game.relay.answers["ThrowItemRequest"] = R"({"Status":"Success"})";
  game.Sit("Table_1");
  std::string heard;
  game.At(2).OnThrowableReceived.Add(Bind(game.At(2), [&](int from, int at, const std::string& item) {
    heard += fmt::format("{} {} {};", from, at, item);
  }));
  ComesMyTurn();
  auto open = [&] { return Headless::Tap(Ui().seats[1]->face->node); };
  auto thing = [&](size_t index) {
    return Headless::Tap(Headless::Find("ThrowPanel")->GetAllInChildren<ThrowableItemUI>()[index]->node);
  };
  ASSERT_TRUE(open());
  game.Advance(0.4);
  ASSERT_TRUE(thing(1));  // an egg, and no coins
  EXPECT_TRUE(game.CallsOf(0, "ThrowItemRequest").empty());
  ASSERT_TRUE(thing(0));
  EXPECT_THAT(game.CallsOf(0, "ThrowItemRequest"),
              testing::ElementsAre(R"({"ItemId":"tomato","TargetSeatIndex":1})"));
  game.Advance(0.3);
  EXPECT_FALSE(Headless::IsVisible("ThrowPanel"));
  EXPECT_EQ(Ui().throwableAnimator->throwableParent->ChildCount(), 1u);
  EXPECT_EQ(heard, "0 1 tomato;");
  game.Advance(2.5);
  EXPECT_EQ(Ui().throwableAnimator->throwableParent->ChildCount(), 0u);
}

TEST_F(TableTest, ASilentServerIsToldAndHoldsNobodyUp) {
  game.Sit("Table_1");
  ComesMyTurn();
  auto throwIt = [&] {
    Headless::Tap(Ui().seats[1]->face->node);
    game.Advance(0.4);
    Headless::Tap(Headless::Find("ThrowPanel")->GetInChildren<ThrowableItemUI>()->node);
    return game.CallsOf(0, "ThrowItemRequest").size();
  };
  ASSERT_EQ(throwIt(), 0u);  // nobody knows the price
  Ui().person.panel->ClosePanel();
  game.relay.answers["GetThrowablePrices"] = R"({"Status":"Success","Prices":{}})";
  ASSERT_EQ(throwIt(), 1u);
  game.Advance(9.8);
  EXPECT_TRUE(Headless::IsVisible("ThrowPanel"));
  game.Advance(0.4);
  EXPECT_FALSE(Headless::IsVisible("ThrowPanel"));
  EXPECT_TRUE(Headless::IsVisible("WarningToast"));

  // Nobody is asked twice for friendship, unless the first time never arrived.
  auto mayAsk = [&] {
    Headless::Tap(Ui().seats[2]->face->node);
    game.Advance(0.4);
    return Ui().person.befriend->IsInteractable();
  };
  EXPECT_TRUE(mayAsk());
  ASSERT_TRUE(Headless::Tap("AddFriend"));
  game.Advance(0.4);
  ASSERT_TRUE(Headless::Tap("ConfirmFriendRequest"));
  game.Advance(0.4);
  EXPECT_FALSE(mayAsk());
  game.Advance(9.8);
  EXPECT_TRUE(Headless::IsVisible("ToastMessage"));
  Ui().person.panel->ClosePanel();
  EXPECT_TRUE(mayAsk());
}

// Whoever was away for a minute has given the match up, and the next start must see that too. One that was
// over by then keeps its result.
TEST_F(TableTest, ALongAbsenceGivesTheMatchUp) {
  struct Case {
    double away;
    GamePhase phase;
    bool isLeft;
  };
  auto& session = Scenes::Root().AddChild("Session").Add<DoviGameSession>();  // asleep
  session.IdHash = 1;
  for (auto& [away, phase, isLeft] :
       {Case{1.4, GamePhase::Playing, false}, Case{59, GamePhase::Playing, false},
        Case{61, GamePhase::Playing, true}, Case{61, GamePhase::MatchOver, false}}) {
    MatchProbe{session}.Phase() = phase;
    for (bool isPaused : {false, true}) {
      Node& node = Scenes::Root().AddChild("Table");
      auto& life = node.Add<DoviGameplayLifecycleHandler>();
      life.gameSession = session;
      life.loginSceneName = "";
      node.SetActive(true);
      Headless::Advance(0.1);
      Preferences::SetText(DoviGameplayLifecycleHandler::LastActiveTimePref, "old");
      if (isPaused) Clock::BeginFrame(away), Frame::Pause(false);
      Frame::Run(isPaused ? 0.01 : away);
      Headless::Advance(3);
      EXPECT_EQ(Preferences::GetText(DoviGameplayLifecycleHandler::LastActiveTimePref) == "old", isLeft)
          << away << isPaused;
      node.Destroy();
    }
  }
}

TEST_F(TableTest, TheOwnTurnIsHeardOnceAndSeenAboveASheet) {
  game.Sit("Table_1");
  TellTurnAbove(Scenes::Root().AddChild("Sheet"), Ui());
  auto& audio = *DoviAudioManager::Instance;
  int taps = 0;
  audio.onSound.Add(Bind(audio, [&](const AudioClip& clip) { taps += clip == audio.yourTurnSound; }));
  ComesMyTurn();
  game.Advance(2);
  EXPECT_EQ(taps, 1);
  EXPECT_TRUE(Ui().turnAboveSheet->IsActive());
  Held(true).PlayCard();
  ASSERT_TRUE(game.Until([&] { return Own().CurrentTurnIndex() != 0; }));
  EXPECT_FALSE(Ui().turnAboveSheet->IsActive());
}

// The loudest moment of a recording.
double HeardAt(const std::string& name) {
  Samples sound = SoundFile::Read((Folders::Assets() / "Sounds" / (name + ".ogg")).string());
  size_t loudest = 0;
  for (size_t i = 0; i < sound.values.size(); ++i)
    if (std::abs(sound.values[i]) > std::abs(sound.values[loudest])) loudest = i;
  return static_cast<double>(loudest) / sound.channels / sound.rate;
}

TEST_F(TableTest, ACardIsHeardWhenItLands) {
  std::deque<double> heard;       // of cards that fly
  std::map<int, double> landsAt;  // by card
  std::set<int> seen;
  int compared = 0;
  game.plays[0] = true;
  game.Sit("Coup");
  auto& audio = *DoviAudioManager::Instance;
  audio.onSound.Add(Bind(audio, [&](const AudioClip& clip) {
    for (size_t i = 0; i < audio.cardPlaySound.size(); ++i)
      if (clip == audio.cardPlaySound[i])
        heard.push_back(Clock::Time() + HeardAt(i ? fmt::format("CardPlay{}", i + 1) : "CardPlay"));
    for (auto& cut : {audio.cardCut1Sound, audio.cardCut2Sound, audio.cardCut3Sound})
      if (clip == cut) heard.push_back(Clock::Time() + Moments::kCutLands);  // its melody is louder
  }));
  Own().OnDealClearAll.Add(Bind(audio, [&] {
    seen.clear();
    landsAt.clear();
  }));
  for (double until = game.relay.time + 60; game.relay.time < until; game.Step())
    for (Card card : Cards().TableCards()) {
      if (seen.insert(card.Id()).second) {
        ASSERT_FALSE(heard.empty()) << card.ToShortString();
        landsAt[card.Id()] = heard.front();
        heard.pop_front();
      }
      if (!landsAt.contains(card.Id()) || IsTweening(*Cards().TableCard(card)->shadow)) continue;
      ++compared;
      EXPECT_NEAR(Clock::Time(), landsAt[card.Id()], 0.05) << card.ToShortString();
      landsAt.erase(card.Id());
    }
  EXPECT_GT(compared, 20);
}

TEST_F(TableTest, WhoeverLeavesACardLiftedIsToldHowItIsPlayed) {
  game.Sit("Table_1");
  ComesMyTurn();
  Held(true).Select();
  game.Advance(2);
  EXPECT_EQ(Headless::TextOf("YourTurn"), kYourTurn);
  game.Advance(1.5);
  EXPECT_EQ(Headless::TextOf("YourTurn"), "دوباره بزنید");
  CardInteraction::DeselectCurrent();
  game.Advance(0.1);
  EXPECT_EQ(Headless::TextOf("YourTurn"), kYourTurn);
  Held(true).Select();
  game.Advance(3.5);
  Held(true).PlayCard();
  game.Advance(0.1);
  EXPECT_EQ(Headless::TextOf("YourTurn"), "دوباره بزنید");  // which is right until it has gone
  ComesMyTurn();
  EXPECT_EQ(Headless::TextOf("YourTurn"), kYourTurn);
}

TEST_F(TableTest, WhoeverIsLateIsToldWhyACardIsPlayed) {
  game.Sit("Thunder");
  ComesMyTurn();
  int cards = Own().Players()[0].Hand.size();
  game.Advance(5);
  EXPECT_FALSE(Headless::IsVisible("WarningToast"));
  ASSERT_TRUE(game.Until([&] { return Own().Players()[0].Hand.size() < cards; }));
  EXPECT_EQ(Headless::TextOf("WarningToast"), "وقتتان تمام شد");
  game.Advance(2.5);
  ComesMyTurn();
  Held(true).PlayCard();
  game.Advance(3);
  EXPECT_FALSE(Headless::IsVisible("WarningToast"));  // whoever plays in time is told nothing
}

TEST_F(TableTest, NoSoundIsHeardTwiceInARow) {
  auto& audio = AddTableAudio(Scenes::Root());
  audio.node.SetActive(true);
  std::vector<AudioClip> heard;
  audio.onSound.Add(Bind(audio, [&](const AudioClip& clip) { heard.push_back(clip); }));
  for (int i = 0; i < 40; ++i) audio.PlayCardPlay();
  ASSERT_EQ(heard.size(), 40u);
  EXPECT_EQ(std::adjacent_find(heard.begin(), heard.end()), heard.end());
  heard.clear();
  audio.PlayCardCut(0);
  EXPECT_TRUE(heard.empty());
  audio.PlayCardCut(4);
  EXPECT_EQ(heard, std::vector{audio.cardCut3Sound});
  audio.ToggleSFX();
  audio.PlayWin();
  EXPECT_EQ(heard.size(), 1u);
}

TEST_F(TableTest, RewardsAreThoseOfTheServer) {
  EXPECT_EQ(MatchResultUILogic::WithBooster(101), 101);
  FlexData booster = QuarnServer::ClientFlexData()["Booster"];
  booster["Multiplier"].SetFloat(1.5f);
  booster["ExpiryTime"].SetDatetime(QuarnServer::ServerTime_utc() + TimeSpan::FromSeconds(60));
  EXPECT_EQ(MatchResultUILogic::WithBooster(101), 151);
  booster["ExpiryTime"].SetDatetime(QuarnServer::ServerTime_utc());
  EXPECT_EQ(MatchResultUILogic::WithBooster(101), 101);
  booster["ExpiryTime"].SetDatetime(QuarnServer::ServerTime_utc() + TimeSpan::FromSeconds(60));
  booster["Multiplier"].SetFloat(1e30f);
  EXPECT_EQ(MatchResultUILogic::WithBooster(101), 101);

  struct Case {
    int trophies, penalty, lost;
  };
  for (auto& [trophies, penalty, lost] : {Case{400, 20, 0}, Case{500, 20, 0}, Case{750, 20, 10},
                                          Case{999, 20, 19}, Case{1000, 20, 20}, Case{600, 5000, 600}})
    EXPECT_EQ(MatchResultUILogic::LostTrophies(trophies, penalty), lost) << trophies;
}

TEST(FanTest, PlayableCardsGetMoreRoomAndTheFanKeepsItsBreadth) {
  Headless::Reset();
  auto& cards = Scenes::Root().AddChild("Cards").Add<CardDealAnimator>();  // asleep: only asked for numbers
  auto angles = [&](size_t count, std::set<size_t> playable) {
    std::vector<bool> isPlayable(count);
    for (size_t i : playable) isPlayable[i] = true;
    return cards.BuildFanAngles(isPlayable, !playable.empty());
  };
  auto span = [](const std::vector<float>& fan) { return fan.back() - fan.front(); };
  EXPECT_FLOAT_EQ(span(angles(13, {})), 72);
  EXPECT_FLOAT_EQ(span(angles(20, {})), 90);
  EXPECT_EQ(angles(1, {}), std::vector<float>{0});
  auto ten = angles(10, {3, 4, 5, 6});
  EXPECT_FLOAT_EQ(span(ten), 54);
  EXPECT_NEAR((ten[4] - ten[3]) / (ten[1] - ten[0]), 1.65, 1e-3);
  EXPECT_NEAR((ten[3] - ten[2]) / (ten[1] - ten[0]), 1.45, 1e-3);
  auto seven = angles(7, {1, 2});
  EXPECT_NEAR(seven[2] - seven[1], 6, 1e-3);
  Frame::Reset();
}

TEST(AgeTest, IsToldInMonthsThenInYears) {
  struct Case {
    int days;
    const char* text;
  };
  for (auto& [days, text] : {Case{0, "۱ ماه"}, Case{44, "۱ ماه"}, Case{45, "۲ ماه"}, Case{75, "۲ ماه"},
                             Case{330, "۱۱ ماه"}, Case{345, "۱ سال"}, Case{547, "۱ سال"}, Case{548, "۲ سال"}})
    EXPECT_EQ(PlayerProfileUILogic::GetFormattedAgeText(days), text) << days;
}

class FriendRequestTest : public server_client::ServerClientTest {};

TEST_F(FriendRequestTest, IsPutAndAnsweredAtTheTable) {
  stand->answers["Friends.GetInBoxFriendRequests"] = [](auto&) {
    return ParseJsonObject(
        R"({"Data":{"Status":0,"Items":[{"Info":{"AccountId":"acc-2","UniqueId":"","IsOnline":true,"Nickname":"Ali"}}]}})");
  };
  stand->answers["Friends.RejectFriendRequest"] = [](auto&) {
    return ParseJsonObject(R"({"Data":{"Status":0}})");
  };
  GoOnline();
  Node& app = Scenes::Root().AddChild("App").Stretch();
  auto& session = app.Add<DoviGameSession>();
  session.PlayAgainstBots({.names = {"", "Ali_92", "", ""}});
  DoviUIManager& ui = MatchScreen(app, session);
  app.SetActive(true);
  Frames(60);
  session.Members[1].AccountId = "acc-2";
  ui.HandleIncomingFriendRequest();
  ASSERT_TRUE(Until([&] { return ui.friendRequest.panel->IsActive(); }));
  EXPECT_THAT(ui.friendRequest.text->Text(), testing::HasSubstr("Ali_92"));  // as the table calls him
  ui.friendRequest.decline->onTap();
  EXPECT_TRUE(Until([&] { return ui.toastMessage.text->Text() == "درخواست دوستی رد شد"; }));
  EXPECT_THAT(stand->Inputs("Friends.RejectFriendRequest"), testing::ElementsAre(R"({"AccountId":"acc-2"})"));
}

TEST(TableWarmUpTest, LeavesNoTraceOnTheScreen) {
  for (Vec2 screen : {Vec2{540, 1200}, Vec2{720, 960}}) {
    platform::Headless::Reset({.pixels = screen});
    AddTableWarmUp(Scenes::Root()).node.SetActive(true);
    platform::Headless::Advance(1);
    std::vector<uint32_t> pixels = Display::TakePicture().data;
    ASSERT_FALSE(pixels.empty());
    EXPECT_EQ(std::ranges::count(pixels, pixels[0]), std::ssize(pixels));
  }
}

}  // namespace
}  // namespace table
