#include "match/AuctionSnapshot.h"

namespace match {

AuctionSnapshot::AuctionSnapshot(const card_core::IAuction& source)
    : currentBidder(source.CurrentBidder()),
      firstBid(source.FirstBid()),
      bidStep(source.BidStep()),
      minimumBid(source.MinimumBid()),
      maximumBid(source.MaximumBid()),
      canPass(source.CanPass()),
      isComplete(source.IsComplete()),
      winnerIndex(source.WinnerIndex()),
      winningBid(source.WinningBid()) {}

bool AuctionSnapshot::IsLegalBid(int bid) const {
  if (isComplete) return false;
  if (bid == card_core::Auction::PassBid) return canPass;
  if (bid < minimumBid || bid > maximumBid) return false;
  return bidStep == 0 ? bid == firstBid : (bid - firstBid) % bidStep == 0;
}

}  // namespace match
