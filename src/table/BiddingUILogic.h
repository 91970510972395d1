// The bids of an auction. There is one for each style of panel, and each serves the auctions of its own
// style.
#pragma once

#include "card_core/rules/BiddingAuction.h"
#include "table/TableLogic.h"

namespace table {

class BiddingUILogic : public LogicWith<BidPanel> {
 public:
  BiddingUILogic(DoviUIManager& ui, DoviGameSession& session, const BidPanel& parts, bool isForShelem)
      : LogicWith(ui, session, parts), isForShelem(isForShelem) {}

  void Initialize() override;

 private:
  const IAuction* PanelAuction() const;  // that the match holds now, if it is for this panel
  void Refresh();
  std::string HighestBid(const BiddingAuction& auction) const;
  void HandleBidPlaced(int seat, int bid);

  bool isForShelem;
};

}  // namespace table
