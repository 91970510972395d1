#include "table/BiddingUILogic.h"

#include "card_core/rules/ShelemRules.h"
#include "ui_kit/Softness.h"

namespace table {
namespace {

int GetButtonBid(const IAuction& auction, size_t button) {
  return auction.FirstBid() + static_cast<int>(button) * auction.BidStep();
}

}  // namespace

void BiddingUILogic::Initialize() {
  parts.panel->SetActive(false);
  Listen(session.OnPhaseChanged, [this](GamePhase) { Refresh(); });
  Listen(session.OnTurnChanged, [this](int) { Refresh(); });
  Listen(session.OnBiddingChanged, [this] { Refresh(); });
  Listen(session.OnCatchupCompletedEvent, [this] { Refresh(); });
  Listen(session.OnBidPlaced, [this](int seat, int bid) { HandleBidPlaced(seat, bid); });
  ListenToTimer(TimerType::Bidding, parts);
  for (size_t i = 0; i < parts.bids.size(); ++i)
    Listen(parts.bids[i]->onTap, [this, i] {
      if (auto* auction = PanelAuction()) session.RequestPlaceBid(GetButtonBid(*auction, i));
    });
  Listen(parts.pass->onTap, [this] { session.RequestPlaceBid(Auction::PassBid); });
}

const BiddingAuction* BiddingUILogic::PanelAuction() const {
  auto* auction = dynamic_cast<const BiddingAuction*>(session.CurrentAuction());
  bool isShelem = dynamic_cast<const ShelemAuction*>(auction) != nullptr;
  return auction && isShelem == isForShelem ? auction : nullptr;
}

void BiddingUILogic::Refresh() {
  const BiddingAuction* auction = session.IsLocalBidTurn() ? PanelAuction() : nullptr;
  if (!auction) return ShowSoftly(*parts.panel, false);
  parts.highest->SetText(HighestBid(*auction));
  for (size_t i = 0; i < parts.bids.size(); ++i) {
    Button& button = *parts.bids[i];
    int bid = GetButtonBid(*auction, i);
    button.node.SetActive(bid <= auction->MaximumBid());
    button.SetInteractable(auction->IsLegalBid(bid));
    button.node.GetInChildren<Label>()->SetText(Shown(bid));
  }
  parts.pass->SetInteractable(auction->CanPass());
  ShowSoftly(*parts.panel, true);
}

std::string BiddingUILogic::HighestBid(const BiddingAuction& auction) const {
  if (!auction.CanPass())
    return "همه پاس دادند؛ نفر آخر نمی‌تواند پاس بدهد";
  int leader = auction.HighestBidder();
  if (leader < 0) return "هنوز کسی نخوانده است";
  bool isPartner = TeamOfSeat(leader) == MyTeam();
  return "بالاترین: " + Shown(auction.HighestBid()) + "، " + (isPartner ? "یارتان " : "") +
         InWords(ui.GetPlayerNickname(leader));
}

void BiddingUILogic::HandleBidPlaced(int seat, int bid) {
  const BiddingAuction* auction = PanelAuction();
  if (session.IsCatchingUp() || !auction) return;
  if (auction->IsComplete())
    ui.ShowBidToast(ui.GetPlayerNickname(auction->WinnerIndex()),
                    "با خواندن " + Shown(auction->WinningBid()) + " حاکم شد");
  else
    ui.ShowBidToast(ui.GetPlayerNickname(seat), bid == Auction::PassBid ? "پاس" : Shown(bid));
}

}  // namespace table
