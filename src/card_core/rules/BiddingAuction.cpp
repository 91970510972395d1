#include "card_core/rules/BiddingAuction.h"

namespace card_core {

BiddingAuction::BiddingAuction(int dealerIndex, int playerCount, int firstBid, int bidStep, int maximumBid)
    : playerCount(playerCount),
      firstBid(firstBid),
      bidStep(bidStep),
      maximumBid(maximumBid),
      activeBidders(playerCount),
      currentBidder((dealerIndex + 1) % playerCount) {}

bool BiddingAuction::IsLegalBid(int bid) const {
  if (isComplete) return false;
  if (bid == Auction::PassBid) return CanPass();
  return bid >= MinimumBid() && bid <= maximumBid && (bid - firstBid) % bidStep == 0;
}

bool BiddingAuction::TryApply(int playerIndex, int bid) {
  if (playerIndex != currentBidder || !IsLegalBid(bid)) return false;
  if (bid == Auction::PassBid) {
    hasPassed[playerIndex] = true;
    --activeBidders;
  } else {
    highestBid = bid;
    highestBidder = playerIndex;
  }
  isComplete = highestBid == maximumBid || (activeBidders == 1 && highestBidder >= 0);
  if (isComplete) return true;
  do currentBidder = (currentBidder + 1) % playerCount;
  while (hasPassed[currentBidder]);
  return true;
}

}  // namespace card_core
