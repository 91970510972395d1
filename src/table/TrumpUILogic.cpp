#include "table/TrumpUILogic.h"

#include "economy/CurrencyManager.h"
#include "platform/motion/Tween.h"
#include "table/DoviAudioManager.h"
#include "table/Moments.h"
#include "ui_kit/CardSpriteData.h"
#include "ui_kit/Softness.h"

namespace table {
namespace {

constexpr int kMaxReDeals = 3;
constexpr double kCrownSeconds = 1.2;

}  // namespace

void TrumpUILogic::Initialize() {
  for (int suit = 0; suit < kSuitCount; ++suit)
    Listen(parts.suits[static_cast<size_t>(suit)]->onTap, [this, suit] {
      // On a slow line a new deal could still be paid for.
      if (session.RequestChooseTrump(suit)) HidePanels();
    });
  Listen(parts.reDeal->onTap, [this] { HandleReDealTap(); });
  Listen(session.OnHakemMustChooseTrump,
         [this](int hakem, const CardList&) { HandleHakemMustChooseTrump(hakem); });
  Listen(session.OnTrumpChosen, [this](Suit suit) { HandleTrumpChosen(suit); });
  Listen(session.OnTrumpCoup, [this](int winner, Suit suit) { HandleTrumpCoup(winner, suit); });
  Listen(session.OnPhaseChanged, [this](GamePhase phase) { HandlePhaseChanged(phase); });
  Listen(session.OnDealClearAll, [this] {
    parts.medallion->Hide();
    ShowHakem(-1, false);
  });
  Listen(session.OnCatchupCompletedEvent, [this] { ShowStateAfterCatchUp(); });
  Listen(session.OnReDealRequestFailed,
         [this](const std::string& message) { HandleReDealRequestFailed(message); });
  ListenToTimer(TimerType::ChoosingTrump, parts);
  HandlePhaseChanged(session.CurrentPhase());
}

// --- The hakem

void TrumpUILogic::HandleHakemMustChooseTrump(int hakem) {
  HidePanels();
  bool isLive = !session.IsCatchingUp();
  ShowHakem(hakem, isLive);
  if (isLive) ui.Run(ShowHakemPanelsAfterCrown(hakem));  // else they are shown when that ends
}

void TrumpUILogic::ShowHakem(int hakem, bool animated) {
  for (int player = 0; player < kSeatCount; ++player)
    ui.SeatOf(player).SetHakem(player == hakem && !animated, false);
  if (!animated) return;
  // From the middle of the table, large, to the hakem's head.
  Node& crown = *parts.crown;
  Node& head = *ui.SeatOf(hakem).crown;
  CancelTweens(crown);
  crown.SetActive(true);
  crown.SetPosition({0, 0}).SetTurn(0).SetScale(0);
  Tween(crown).Scale(1, 0.35f).Ease(Ease::OutBack);
  Tween(crown).Delay(0.6f).MoveWorld(head.WorldPosition(), 0.5f).Ease(Ease::InOutCubic);
  Tween(crown).Delay(0.6f).Turn(head.Turn(), 0.5f).Ease(Ease::InOutCubic);
  Tween(crown)
      .Delay(0.6f)
      .Scale(head.RectSize().x / crown.RectSize().x, 0.5f)
      .Ease(Ease::InOutCubic)
      .Then([this, hakem] {
        parts.crown->SetActive(false);
        ui.SeatOf(hakem).SetHakem(true, true);
      });
}

Routine TrumpUILogic::ShowHakemPanelsAfterCrown(int hakem) {
  co_await Seconds(kCrownSeconds);
  // Where the match still catches up, its end shows them.
  if (!session.IsCatchingUp() && session.HakemIndex() == hakem) ShowHakemPanels();
}

void TrumpUILogic::ShowHakemPanels() {
  if (session.CurrentPhase() != GamePhase::ChoosingTrump) return;
  int hakem = session.HakemIndex();
  bool isMine = hakem == session.MyPlayerIndex();
  ShowSoftly(*parts.panel, isMine);
  ShowSoftly(*parts.waiting.panel, !isMine);
  ui.ShowActivePlayer(hakem);
  ShowSuits();
  if (isMine) {
    SetupReDealButton();
    if (DoviAudioManager::Instance) DoviAudioManager::Instance->PlayYourTurn();
  } else {
    parts.waiting.text->SetText(InWords(ui.GetPlayerNickname(hakem)) +
                                " حکم را انتخاب می‌کند");
  }
}

void TrumpUILogic::HidePanels() {
  ShowSoftly(*parts.panel, false);
  ShowSoftly(*parts.waiting.panel, false);
}

void TrumpUILogic::HandlePhaseChanged(GamePhase phase) {
  if (phase != GamePhase::ChoosingTrump) HidePanels();
}

void TrumpUILogic::ShowStateAfterCatchUp() {
  if (session.IsZodarMode()) return;
  GamePhase phase = session.CurrentPhase();
  bool isStillOpen = session.CurrentAuction() && !session.CurrentAuction()->IsComplete();
  bool isHakemKnown = !isStillOpen && (phase == GamePhase::ChoosingTrump ||
                                       phase == GamePhase::DealingRemaining || phase == GamePhase::Playing);
  bool isTrumpKnown =
      phase == GamePhase::Playing || (phase == GamePhase::DealingRemaining && !session.CurrentAuction());
  CancelTweens(*parts.crown);
  parts.crown->SetActive(false);
  ShowHakem(isHakemKnown ? session.HakemIndex() : -1, false);
  if (isTrumpKnown)
    parts.medallion->ShowTrump(CardSpriteData::Trump(session.TrumpSuit()));
  else
    parts.medallion->Hide();
  ShowHakemPanels();
}

// --- The trump

void TrumpUILogic::HandleTrumpChosen(Suit suit) {
  HidePanels();
  ui.ShowActivePlayer(-1);
  if (session.IsCatchingUp()) return parts.medallion->ShowTrump(CardSpriteData::Trump(suit));
  Tween(parts.medallion->node).Delay(Moments::kTrumpShows).Then([this, suit] {
    if (!session.IsCatchingUp()) parts.medallion->PlayTrumpAnimation(CardSpriteData::Trump(suit));
  });
}

void TrumpUILogic::HandleTrumpCoup(int winner, Suit suit) {
  if (session.IsCatchingUp()) return parts.medallion->ShowTrump(CardSpriteData::Trump(suit));
  // The card that brings it tells why.
  ui.AfterLanding([this, winner, suit] {
    parts.medallion->PlayTrumpAnimation(CardSpriteData::Trump(suit), true);
    if (DoviAudioManager::Instance) DoviAudioManager::Instance->PlayNewTrump();
    ui.ShowBidToast(ui.GetPlayerNickname(winner), "کودتا! حکم عوض شد");
  });
}

// --- Another deal, for money

void TrumpUILogic::ShowCurrency(bool isShown, bool isCash) {
  parts.reDealCurrency->node.SetActive(isShown);
  parts.reDealCurrency->SetPicture(Picture::Load(isCash ? kCash : kCoin));
}

void TrumpUILogic::SetupReDealButton() {
  parts.reDeal->node.SetActive(session.SupportsReDeal());
  if (!session.SupportsReDeal()) return;
  parts.reDeal->SetInteractable(false);
  parts.reDealCost->SetText("...");
  ShowCurrency(false);
  MatchEconomyManager::FetchReDealPrices(
      Bind(this,
           [this](const std::optional<MatchEconomyManager::Prices>& prices) {
             parts.reDeal->node.SetActive(prices.has_value());
             if (prices) ShowReDealPrice(*prices);
           }),
      *session.Link);
}

void TrumpUILogic::ShowReDealPrice(const MatchEconomyManager::Prices& prices) {
  auto found = prices.find(session.ReDealModeName());
  if (found == prices.end()) found = prices.find("Default");
  auto price = [&](size_t which) {
    return found != prices.end() && found->second.size() > which ? std::max(found->second[which], 0) : 0;
  };
  currentReDealCostCash = price(1);
  currentReDealCostCoin = currentReDealCostCash > 0 ? 0 : price(0);
  int cost = std::max(currentReDealCostCash, currentReDealCostCoin);
  bool isLimitReached = session.RedealCount() >= kMaxReDeals;
  parts.reDealCost->SetText(isLimitReached ? "سقف مجاز" : cost > 0 ? Amount(cost) : "رایگان");
  ShowCurrency(!isLimitReached && cost > 0, currentReDealCostCash > 0);
  parts.reDeal->SetInteractable(!isLimitReached);
}

void TrumpUILogic::HandleReDealTap() {
  using namespace economy;
  if (currentReDealCostCoin > 0 && !CurrencyManager::HasEnoughCoin(currentReDealCostCoin))
    return ui.ShowWarningToast("موجودی سکه شما کافی نمی‌باشد!");
  if (currentReDealCostCash > 0 && !CurrencyManager::HasEnoughCash(currentReDealCostCash))
    return ui.ShowWarningToast("موجودی اسکناس شما کافی نمی‌باشد!");
  parts.reDeal->SetInteractable(false);
  session.RequestReDeal();
  ShowSuits();
}

// They wait for a new deal that is being paid.
void TrumpUILogic::ShowSuits() {
  for (auto& suit : parts.suits) suit->SetInteractable(!session.IsReDealPending());
}

void TrumpUILogic::HandleReDealRequestFailed(const std::string& message) {
  if (session.CurrentPhase() == GamePhase::ChoosingTrump)
    parts.reDeal->SetInteractable(session.RedealCount() < kMaxReDeals);
  ShowSuits();
  if (!message.empty()) ui.ShowWarningToast(message);
}

}  // namespace table
