#include "table/TablePanels.h"

#include "card_core/rules/ShelemRules.h"
#include "match/TableConfig.h"
#include "platform/motion/Tween.h"
#include "platform/objects/Frame.h"
#include "platform/text/Utf.h"
#include "ui_kit/AutoPanelAnimator.h"

namespace table {
namespace {

std::string Shown(int number) { return PersianDigits(std::to_string(number)); }
std::string Signed(const char* sign, int number) { return IsolateLeftToRight(sign + Shown(number)); }

void ShowCountdown(Image& ring, Label& seconds, float remaining, float total) {
  ring.SetFillAmount(total > 0 ? remaining / total : 0);
  seconds.SetText(Shown(static_cast<int>(std::ceil(remaining))));
}

}  // namespace

// --- Trump

void TrumpChoice::OnCreate() {
  auto& session = *view->session;
  for (int suit = 0; suit < 4; ++suit)
    Listen(suits[static_cast<size_t>(suit)]->onTap,
           [this, suit] { view->session->RequestChooseTrump(suit); });
  Listen(reDeal->onTap, [this] { view->session->RequestReDeal(); });
  Listen(session.OnHakemMustChooseTrump, [this](int hakem, const CardList&) {
    // The crown flies first.
    Tween(node).Delay(view->session->IsCatchingUp() ? 0 : 1.2f).Then([this, hakem] { Show(hakem); });
  });
  Listen(session.OnPhaseChanged, [this](GamePhase phase) {
    if (phase == GamePhase::ChoosingTrump) return;
    panel->SetActive(false);
    waiting->SetActive(false);
  });
  Listen(session.Timer.OnTimerTick, [this](float remaining, float total) {
    if (panel->IsVisible()) ShowCountdown(*countdown, *seconds, remaining, total);
  });
}

void TrumpChoice::Show(int hakem) {
  auto& session = *view->session;
  if (session.CurrentPhase() != GamePhase::ChoosingTrump) return;
  bool isMine = hakem == session.MyPlayerIndex();
  panel->SetActive(isMine);
  waiting->SetActive(!isMine);
  reDeal->node.SetActive(session.SupportsReDeal());
  waitingFor->SetText(view->SeatOf(hakem).name->Text() + " حکم را انتخاب می‌کند");
}

// --- Bids

void BidPanel::OnCreate() {
  Listen(session->OnPhaseChanged, [this](GamePhase) { Refresh(); });
  Listen(session->OnTurnChanged, [this](int) { Refresh(); });
  Listen(session->OnBiddingChanged, [this] { Refresh(); });
  Listen(session->OnCatchupCompletedEvent, [this] { Refresh(); });
  Listen(session->Timer.OnTimerTick, [this](float remaining, float total) {
    if (panel->IsVisible()) ShowCountdown(*countdown, *seconds, remaining, total);
  });
  Listen(pass->onTap, [this] { session->RequestPlaceBid(0); });
  for (size_t i = 0; i < bids.size(); ++i)
    Listen(bids[i]->onTap, [this, i] {
      if (auto* auction = session->CurrentAuction())
        session->RequestPlaceBid(auction->FirstBid() + static_cast<int>(i) * auction->BidStep());
    });
}

void BidPanel::Refresh() {
  const IAuction* auction = session->CurrentAuction();
  bool isWanted = session->IsLocalBidTurn() && auction &&
                  (dynamic_cast<const ShelemAuction*>(auction) != nullptr) == servesShelem;
  panel->SetActive(isWanted);
  if (!isWanted) return;
  for (size_t i = 0; i < bids.size(); ++i) {
    int bid = auction->FirstBid() + static_cast<int>(i) * auction->BidStep();
    bids[i]->node.SetActive(bid <= auction->MaximumBid());
    bids[i]->SetInteractable(auction->IsLegalBid(bid));
    bids[i]->node.GetInChildren<Label>()->SetText(Shown(bid));
  }
  pass->SetInteractable(auction->CanPass());
}

// --- The end

void MatchResult::OnCreate() {
  Listen(view->session->OnMatchOver, [this](int winningTeam) { Show(winningTeam); });
  for (auto& panel : {win, lose})
    Listen(panel.backToMenu->onTap, [this] {
      *RewardTransitionData = earned;
      Scenes::Load("Menu");
    });
}

void MatchResult::Show(int winningTeam) {
  auto& session = *view->session;
  bool isWon = winningTeam == TeamOfSeat(session.MyPlayerIndex());
  ResultPanel& result = isWon ? win : lose;
  for (int i = 0; i < 2; ++i) {
    auto show = [&](int player, Image& portrait, Label& name) {
      portrait.SetPicture(view->SeatOf(player).portrait->Shown());
      name.SetText(view->SeatOf(player).name->Text());
    };
    auto at = static_cast<size_t>(i);
    show(winningTeam + 2 * i, *result.winners[at], *result.winnerNames[at]);
    show(1 - winningTeam + 2 * i, *result.losers[at], *result.loserNames[at]);
  }
  int scores[] = {session.Team0MatchScore(), session.Team1MatchScore()};
  result.winnerScore->SetText(Shown(scores[winningTeam]));
  result.loserScore->SetText(Shown(scores[1 - winningTeam]));

  GameModeConfig table = TableConfigManager::GetActiveMode().value_or(GameModeConfig());
  if (result.coins) result.coins->SetText(Signed("+", table.rewardAmount));
  result.xp->SetText(Signed("+", table.xpReward));
  result.trophies->SetText(isWon ? Signed("+", table.winTrophy) : Signed("−", table.loseTrophyPenalty));
  earned = {.HasPendingRewards = true,
            .IsWin = isWon,
            .Coins = isWon ? table.rewardAmount : 0,
            .XP = table.xpReward,
            .Trophies = isWon ? table.winTrophy : table.loseTrophyPenalty};
  AutoPanelAnimator::OpenPopup(result.panel);
}

}  // namespace table
