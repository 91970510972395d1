// The choice of trump: the crown that flies to the hakem, the panel with the suits and the paid new deal, and
// the medallion that shows the trump.
#pragma once

#include "match/MatchEconomy.h"
#include "table/TableLogic.h"

namespace table {

class TrumpUILogic : public LogicWith<TrumpParts> {
 public:
  using LogicWith::LogicWith;
  void Initialize() override;

 private:
  void HandleHakemMustChooseTrump(int hakem);
  void ShowHakem(int hakem, bool animated);
  Routine ShowHakemPanelsAfterCrown(int hakem);
  void ShowHakemPanels();
  void HidePanels();
  void HandlePhaseChanged(GamePhase phase);
  void HandleTrumpChosen(Suit suit);
  void HandleTrumpCoup(int winner, Suit suit);
  void ShowStateAfterCatchUp();

  void ShowSuits();
  void SetupReDealButton();
  void ShowReDealPrice(const MatchEconomyManager::Prices& prices);
  void HandleReDealTap();
  void HandleReDealRequestFailed(const std::string& message);
  void ShowCurrency(bool isShown, bool isCash = false);

  int currentReDealCostCoin = 0, currentReDealCostCash = 0;  // as last shown
};

}  // namespace table
