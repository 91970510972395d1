// An auction as it stood at one moment, for a search on another thread.
#pragma once

#include "card_core/rules/IAuction.h"
#include "platform/Namespaces.h"

namespace match {

// Judges bids like the auction it was taken from, and accepts none.
class AuctionSnapshot final : public card_core::IAuction {
 public:
  explicit AuctionSnapshot(const card_core::IAuction& source);

  int CurrentBidder() const override { return currentBidder; }
  int FirstBid() const override { return firstBid; }
  int BidStep() const override { return bidStep; }
  int MinimumBid() const override { return minimumBid; }
  int MaximumBid() const override { return maximumBid; }
  bool CanPass() const override { return canPass; }
  bool IsComplete() const override { return isComplete; }
  int WinnerIndex() const override { return winnerIndex; }
  int WinningBid() const override { return winningBid; }
  bool IsLegalBid(int bid) const override;
  bool TryApply(int, int) override { return false; }

 private:
  int currentBidder, firstBid, bidStep, minimumBid, maximumBid;
  bool canPass, isComplete;
  int winnerIndex, winningBid;
};

}  // namespace match
