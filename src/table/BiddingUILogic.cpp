#include "table/BiddingUILogic.h"

#include <fmt/format.h>

#include "card_core/rules/ShelemRules.h"
#include "platform/Log.h"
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

const IAuction* BiddingUILogic::PanelAuction() const {
  const IAuction* auction = session.CurrentAuction();
  bool isShelem = dynamic_cast<const ShelemAuction*>(auction) != nullptr;
  return isShelem == isForShelem ? auction : nullptr;
}

void BiddingUILogic::Refresh() {
  const IAuction* auction = session.IsLocalBidTurn() ? PanelAuction() : nullptr;
  if (!auction) return ShowSoftly(*parts.panel, false);
  if (GetButtonBid(*auction, parts.bids.size() - 1) < auction->MaximumBid())
    Log::Error(fmt::format("[BiddingUILogic] {} bid buttons cannot reach bid {}.", parts.bids.size(),
                           auction->MaximumBid()));
  auto* known = dynamic_cast<const BiddingAuction*>(auction);
  parts.highest->SetText(known ? HighestBid(*known) : "");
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
  const IAuction* auction = PanelAuction();
  if (session.IsCatchingUp() || !auction) return;
  if (auction->IsComplete())
    ui.ShowBidToast(ui.GetPlayerNickname(auction->WinnerIndex()),
                    "با خواندن " + Shown(auction->WinningBid()) + " حاکم شد");
  else
    ui.ShowBidToast(ui.GetPlayerNickname(seat), bid == Auction::PassBid ? "پاس" : Shown(bid));
}

}  // namespace table
