// The hakem's moment: the crown flies there, the suit is chosen, a new deal can be bought, and the trump
// shows itself.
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
