// Turns what the match tells of deals, plays, turns and tricks into motion.
#pragma once

#include "table/TableLogic.h"

namespace table {

class DealAndTurnUILogic : public LogicWith<ScoreParts> {
 public:
  using LogicWith::LogicWith;
  void Initialize() override;

 private:
  void HandleDealBatch(int player, const CardList& cards, bool faceUp);
  void HandleTurnChanged(int player);
  void HandleCardPlayed(int player, Card card, int cutLevel);
  void HandleTrickWon(int winner, int team0Tricks, int team1Tricks);
  void HandlePredictionRollback();
  void HandleRoundScored(int winningTeam, int gained);
  void ShowPromise();
  void UpdateTricks();
  void UpdateScore();
  void WriteDiagnostics();
  void ReorderSoon();  // once the last cards have arrived
  void ReorderInstantly();
  void ShowYourTurnMessage();
  void HideYourTurnMessage();
  void HandleTimeIsUp();
  void WatchLiftedCard();

  uint64_t reminder = 0;  // of the second tap
};

}  // namespace table
