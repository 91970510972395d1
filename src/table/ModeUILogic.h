// The line below the score in modes that count more than tricks, and the cards that are special in them. All
// of these exist in every match and are silent outside their own mode.
#pragma once

#include "card_core/rules/TreasureRules.h"
#include "table/TableLogic.h"

namespace table {

// The points of both teams, and what the hakem has bid.
class ShelemScoreUILogic : public LogicWith<ModeLine> {
 public:
  using LogicWith::LogicWith;
  void Initialize() override;

 private:
  void Refresh();
};

// The points of both teams and how many win the round.
class ThunderUILogic : public LogicWith<ModeLine> {
 public:
  using LogicWith::LogicWith;
  void Initialize() override;

 private:
  void Refresh();
};

// Stars, the bomb and the golden trick.
class TreasureUILogic : public LogicWith<ModeLine> {
 public:
  using LogicWith::LogicWith;
  void Initialize() override;

 private:
  const TreasureRules* Rules() const { return dynamic_cast<const TreasureRules*>(&session.Rules()); }
  void RefreshPanel();
  void RefreshCardMarks();
  void HandleCardPlayed(int player, Card card);
  void HandleTrickWon(int winner);
  static std::string GetCardName(Card card);
};

// A hakem who chooses blindly, and flame cards.
class UpsideUILogic : public TableLogic {
 public:
  using TableLogic::TableLogic;
  void Initialize() override;

 private:
  void HandleHakemMustChooseTrump(int hakem);
  void HandleTrumpChosen();
  void HandleBonusCardsGranted(const CardList& cards);
  void RefreshFlameMarks();
};

}  // namespace table
