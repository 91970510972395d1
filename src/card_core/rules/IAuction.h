// The bidding for the right to be hakem, as the table, the bots and the match see it.
#pragma once

namespace card_core {

namespace Auction {
constexpr int PassBid = 0;  // the bid that means a pass, in every auction
}

class IAuction {
 public:
  virtual ~IAuction() = default;

  virtual int CurrentBidder() const = 0;
  virtual int FirstBid() const = 0;  // the lowest opening bid
  virtual int BidStep() const = 0;
  virtual int MinimumBid() const = 0;  // the lowest legal bid now
  virtual int MaximumBid() const = 0;
  virtual bool CanPass() const = 0;  // whether the current bidder may pass now
  virtual bool IsComplete() const = 0;
  virtual int WinnerIndex() const = 0;  // −1 until complete
  virtual int WinningBid() const = 0;   // 0 until complete
  // For the current bidder, now; a pass is a bid too.
  virtual bool IsLegalBid(int bid) const = 0;
  // False, with nothing changed, when it isn't the seat's turn or the bid isn't legal.
  virtual bool TryApply(int playerIndex, int bid) = 0;
};

}  // namespace card_core
