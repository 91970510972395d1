// The panels of a match's great moments: choosing the trump, bidding, the end. Their looks are in
// TablePanelsLayout.cpp.
#pragma once

#include "table/RewardTransitionData.h"
#include "table/TableView.h"

namespace table {

// The hakem's choice, with the time that is left for it. The others see for whom they wait.
class TrumpChoice : public Component {
 public:
  Ref<DealAndTurn> view;
  Ref<Node> panel, waiting;
  std::array<Ref<Button>, 4> suits;  // in the order of the suits' numbers
  Ref<Button> reDeal;
  Ref<Label> reDealCost;
  Ref<Image> countdown;
  Ref<Label> seconds;
  Ref<Label> waitingFor;

  void OnCreate() override;

 private:
  void Show(int hakem);
};

// A button for each bid of the auction.
class BidPanel : public Component {
 public:
  Ref<DoviGameSession> session;
  Ref<Node> panel;
  std::vector<Ref<Button>> bids;
  Ref<Button> pass;
  Ref<Image> countdown;
  Ref<Label> seconds;
  bool servesShelem = false;

  void OnCreate() override;

 private:
  void Refresh();
};

// One panel for a match that was won and one for a match that was lost.
struct ResultPanel {
  Ref<Node> panel;
  std::array<Ref<Image>, 2> winners, losers;
  std::array<Ref<Label>, 2> winnerNames, loserNames;
  Ref<Label> winnerScore, loserScore;
  Ref<Label> coins, xp, trophies;  // no coins for a defeat
  Ref<Button> backToMenu;
};

class MatchResult : public Component {
 public:
  Ref<DealAndTurn> view;
  ResultPanel win, lose;

  void OnCreate() override;
  void Show(int winningTeam);

 private:
  RewardTransition earned;
};

void TrumpPanels(Node& screen, DealAndTurn& view);
void BidPanels(Node& screen, DealAndTurn& view);
MatchResult& ResultPanels(Node& screen, DealAndTurn& view);

}  // namespace table
