// A player who knows only what the table shows: cards that look playable, buttons that are there. Acts by
// taps and drags, and compares what is seen with the match behind it.
#pragma once

#include <fmt/format.h>

#include <deque>
#include <random>
#include <set>

#include "platform/input/Input.h"
#include "platform/objects/Frame.h"
#include "platform/time/Clock.h"
#include "platform/ui/Headless.h"
#include "table/TableLogic.h"
#include "table/ZodarTableUI.h"
#include "ui_kit/CardSpriteData.h"

namespace table {

class ScreenPlayer {
 public:
  explicit ScreenPlayer(unsigned seed) : random(seed) {}

  float thinks = 0.6f;  // seconds between two actions, on average

  // Once a frame, before it runs.
  void Play() {
    if (!gesture.empty()) return Go();
    if (Clock::Time() < actsAt) return;
    actsAt = Clock::Time() + thinks * (0.5 + Draw(100) / 100.0);
    Decide();
  }

 private:
  struct Step {
    enum { Down, Move, Up } kind;
    Vec2 place;
  };
  int Draw(int limit) { return static_cast<int>(random() % static_cast<unsigned>(limit)); }

  void Go() {
    Step step = gesture.front();
    gesture.pop_front();
    if (step.kind == Step::Down) Input::PointerDown(0, step.place);
    if (step.kind == Step::Move) Input::PointerMove(0, step.place);
    if (step.kind == Step::Up) Input::PointerUp(0, step.place);
  }
  void TapAt(Vec2 place) { gesture = {{Step::Down, place}, {Step::Up, place}}; }
  void DragTo(Vec2 from, Vec2 to) {
    gesture = {{Step::Down, from}};
    for (int i = 1; i <= 8; ++i)
      gesture.push_back({Step::Move, from + (to - from) * (static_cast<float>(i) / 8)});
    gesture.push_back({Step::Up, to});
  }

  // Where a finger would reach it: the next card covers most of each.
  static std::optional<Vec2> PlaceOn(const Node& node) {
    Rect rect = node.LocalRect();
    for (float y : {0.5f, 0.75f, 0.9f, 0.3f})
      for (float x : {0.06f, 0.5f, 0.12f, 0.25f, 0.9f}) {
        Vec2 place = node.LocalToWorld({rect.x + rect.width * x, rect.y + rect.height * y});
        Graphic* front = Input::FrontGraphicAt(place);
        if (front && front->node.IsInside(node)) return place;
      }
    return std::nullopt;
  }
  bool Tap(const Node* node) {
    auto place = node ? PlaceOn(*node) : std::nullopt;
    if (place) TapAt(*place);
    return place.has_value();
  }
  bool TapOneOf(std::vector<Node*> nodes) {
    std::erase_if(nodes, [](Node* node) { return !node->Get<Button>()->IsInteractable(); });
    return !nodes.empty() && Tap(nodes[static_cast<size_t>(Draw(static_cast<int>(nodes.size())))]);
  }
  static std::vector<Node*> Buttons(const Node& panel, std::string_view name) {
    std::vector<Node*> found;
    for (auto& button : panel.GetAllInChildren<Button>(false))
      if (button->node.name == name) found.push_back(&button->node);
    return found;
  }

  void Decide() {
    for (const char* name : {"ReturnFromAfk", "KeepPlaying", "CloseTableSettings"})
      if (Node* button = Headless::Find(name)) return void(Tap(button));
    if (Headless::Find("TrumpPanel"))
      return void(Tap(Headless::Find(std::array{"Spades", "Hearts", "Clubs", "Diamonds"}[Draw(4)])));
    for (const char* name : {"BidPanel", "ShelemBidPanel"})
      if (Node* panel = Headless::Find(name)) {
        if (Draw(3) == 0 && TapOneOf(Buttons(*panel, "Bid"))) return;
        if (!TapOneOf(Buttons(*panel, "Pass"))) TapOneOf(Buttons(*panel, "Bid"));
        return;
      }
    if (Node* panel = Headless::Find("KittyPanel")) {
      if (!TapOneOf(Buttons(*panel, "ConfirmKitty"))) TapOneOf(Buttons(*panel, "KittyCard"));
      return;
    }
    // In the bluffing game cards are only lifted; a button throws them.
    if (Node* liar = Headless::Find("ZodarLiar"); liar && Draw(4) == 0) return void(Tap(liar));
    if (Node* play = Headless::Find("ZodarPlay"); play && Draw(2)) return void(Tap(play));
    bool isMyTurn = Headless::Find("YourTurn");
    std::vector<CardInteraction*> cards;
    for (auto& card : Scenes::Root().GetAllInChildren<CardInteraction>(false))
      if (!isMyTurn || !card->cardView->disabledOverlay->IsActive()) cards.push_back(card);
    if (cards.empty() || (!isMyTurn && Draw(6))) return;
    CardInteraction& card = *cards[static_cast<size_t>(Draw(static_cast<int>(cards.size())))];
    auto place = PlaceOn(card.node);
    if (!place) return;
    Node* table = Scenes::Root().Find("DropZone");
    if (Draw(3) == 0)
      DragTo(*place, table->LocalToWorld({0, 0}));
    else
      TapAt(*place);
    if (isMyTurn && card.IsSelected() == false) actsAt = Clock::Time() + 0.4;  // the second tap follows soon
  }

  std::mt19937 random;
  std::deque<Step> gesture;
  double actsAt = 0;
};

inline std::string DifferencesOfZodar(const DoviUIManager& ui) {
  const DoviGameSession& match = *ui.session;
  const ZodarGame& game = *match.Zodar();
  std::string found;
  for (int player = 0; player < kSeatCount; ++player) {
    std::multiset<int> shown, real;
    for (auto& view : ui.dealAnimator->GetHand(player)) {
      shown.insert(view->Card().Id());
      if (view->IsFaceUp() != (player == match.MyPlayerIndex())) found += "a card on the wrong side; ";
    }
    for (int card : game.GetHand(player)) real.insert(card);
    if (shown != real) found += fmt::format("hand {}; ", player);
    if (ui.SeatOf(player).turnLight->IsActive() != (match.CurrentTurnIndex() == player))
      found += fmt::format("light of {}; ", player);
  }
  std::multiset<int> thrown, played(game.LastPlay().begin(), game.LastPlay().end());
  for (Card card : ui.dealAnimator->TableCards()) thrown.insert(card.Id());
  if (thrown != played) found += "the last play; ";
  if (Headless::TextOf("TargetText") != std::string("هدف: ") + ZodarTableUI::TypeName(game.Target()))
    found += "the target; ";
  if (Headless::IsVisible("ZodarLiar") != match.CanLocalZodarCall()) found += "the call; ";
  return found;
}

// What a quiet table shows otherwise than its match is; "" where both agree.
inline std::string DifferencesOf(const DoviUIManager& ui) {
  const DoviGameSession& match = *ui.session;
  if (match.IsZodarMode()) return DifferencesOfZodar(ui);
  std::string found;
  auto expect = [&](std::string_view what, const auto& shown, const auto& real) {
    if (shown != real) found += fmt::format("{}: {} instead of {}; ", what, shown, real);
  };
  auto names = [](const CardList& cards) {
    std::string text;
    for (Card card : cards) text += card.ToShortString() + " ";
    return text;
  };
  int own = match.MyPlayerIndex();
  bool isMyTurn = match.IsLocalCardTurn();
  CardList playable = match.GetPlayableCardsForPlayer(own);
  for (const Player& player : match.Players()) {
    CardList seen, bright;
    for (auto& view : ui.dealAnimator->GetHand(player.Index)) {
      seen.push_back(view->Card());
      if (player.Index == own && !view->disabledOverlay->IsActive()) bright.push_back(view->Card());
      if (view->node.RectSize().x <= 0 || !view->node.IsVisible()) found += "a card can't be seen; ";
    }
    expect(fmt::format("hand {}", player.Index), names(seen), names(player.Hand));
    if (player.Index == own) expect("bright cards", names(bright), names(isMyTurn ? playable : player.Hand));
  }
  size_t known = static_cast<size_t>(ui.dealAnimator->TableCards().size());
  for (const Player& player : match.Players()) known += ui.dealAnimator->GetHand(player.Index).size();
  expect("cards", ui.dealAnimator->cardParent->GetAllInChildren<CardView>(false).size(), known);
  CardList trick;
  if (match.CurrentTrick() && match.CurrentPhase() == GamePhase::Playing)
    for (auto& played : match.CurrentTrick()->PlayedCards()) trick.push_back(played.Card);
  expect("trick", names(ui.dealAnimator->TableCards()), names(trick));
  int team = TeamOfSeat(own), tricks[] = {match.Team0Tricks(), match.Team1Tricks()};
  int scores[] = {match.Team0MatchScore(), match.Team1MatchScore()};
  auto dots = [](const TrickDots& row) {
    return static_cast<int>(
        std::count_if(row.dots.begin(), row.dots.end(), [](auto& dot) { return dot->IsActive(); }));
  };
  expect("own tricks", dots(*ui.score.own.tricks), tricks[team]);
  expect("their tricks", dots(*ui.score.opponents.tricks), tricks[1 - team]);
  expect("own score", ui.score.own.score->Text(), Shown(scores[team]));
  expect("their score", ui.score.opponents.score->Text(), Shown(scores[1 - team]));
  if (match.CurrentPhase() == GamePhase::Playing) {
    auto& trump = *ui.trump.medallion->trumpImage;
    if (!trump.node.IsVisible() || trump.Shown() != CardSpriteData::Trump(match.TrumpSuit()))
      found += "trump; ";
    expect("your turn", ui.score.yourTurn->IsActive(), match.CurrentTurnIndex() == own);
    for (int player = 0; player < kSeatCount; ++player) {
      expect(fmt::format("light of {}", player), ui.SeatOf(player).turnLight->IsActive(),
             match.CurrentTurnIndex() == player);
      expect(fmt::format("crown of {}", player), ui.SeatOf(player).crown->IsActive(),
             match.HakemIndex() == player);
    }
  }
  return found;
}

// Tells when a table has been quiet for long enough to be compared.
class QuietWatch {
 public:
  // Once a frame.
  bool IsQuiet(const DoviGameSession& match) {
    uint32_t state = match.ComputeRoundStateHash() * 31 + static_cast<uint32_t>(match.CurrentPhase()) * 7 +
                     static_cast<uint32_t>(match.CurrentTurnIndex());
    // Nothing that takes several steps is over after a single long frame.
    calm += std::min(Clock::DeltaTime(), 0.05f);
    if (match.IsCatchingUp() || std::exchange(last, state) != state) calm = 0;
    constexpr double kCalm = 1.35;
    bool isPlaying =
        match.CurrentPhase() == GamePhase::Playing || match.CurrentPhase() == GamePhase::ZodarPlaying;
    bool isOnItsWay =
        match.CurrentTurnIndex() == match.MyPlayerIndex() && !match.IsLocalCardTurn() && !match.IsZodarMode();
    // Between two tricks the cards are still on their way.
    bool isQuiet = calm > kCalm && isPlaying && !isOnItsWay && match.CurrentTurnIndex() >= 0;
    if (isQuiet) calm = -1e9;  // once for each state
    return isQuiet;
  }
  bool IsStillQuiet() const { return calm < 0; }  // since then nothing has happened

 private:
  uint32_t last = 0;
  double calm = 0;
};

}  // namespace table
