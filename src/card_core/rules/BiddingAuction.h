// The turns and the end of an auction in which each seat raises or drops out. The modes give the numbers.
#pragma once

#include <array>

#include "card_core/model/Player.h"
#include "card_core/rules/IAuction.h"

namespace card_core {

// The last active seat can't pass while nobody has bid; the highest possible bid ends the auction at once.
class BiddingAuction : public IAuction {
 public:
  int CurrentBidder() const final { return currentBidder; }
  int FirstBid() const final { return firstBid; }
  int BidStep() const final { return bidStep; }
  int MinimumBid() const final { return highestBidder < 0 ? firstBid : highestBid + bidStep; }
  int MaximumBid() const final { return maximumBid; }
  bool CanPass() const final { return highestBidder >= 0 || activeBidders > 1; }
  bool IsComplete() const final { return isComplete; }
  int WinnerIndex() const final { return isComplete ? highestBidder : -1; }
  int WinningBid() const final { return isComplete ? highestBid : 0; }
  bool IsLegalBid(int bid) const final;
  int HighestBid() const { return highestBid; }  // 0 while nobody has bid
  int HighestBidder() const { return highestBidder; }
  bool TryApply(int playerIndex, int bid) final;

 protected:
  BiddingAuction(int dealerIndex, int playerCount, int firstBid, int bidStep, int maximumBid);

 private:
  int playerCount;
  int firstBid;
  int bidStep;
  int maximumBid;
  std::array<bool, kSeatCount> hasPassed = {};
  int activeBidders;
  int highestBid = 0;
  int highestBidder = -1;  // −1 while nobody has bid
  int currentBidder;
  bool isComplete = false;
};

}  // namespace card_core
