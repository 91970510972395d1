#include "table/ModeUILogic.h"

#include <fmt/format.h>

#include "card_core/rules/ShelemRules.h"
#include "card_core/rules/ThunderRules.h"
#include "card_core/rules/UpsideRules.h"
#include "platform/text/Utf.h"

namespace table {
namespace {

constexpr Color kStarColor{1, 0.82f, 0.2f}, kBombColor{0.9f, 0.15f, 0.15f}, kFlameColor{1, 0.48f, 0.1f};

constexpr char kBetween[] = "   |   ";

// ما: ۳   حریف: ۵
std::string Points(const DoviGameSession& session, int myTeam) {
  int points[] = {session.Team0RoundPoints(), session.Team1RoundPoints()};
  if (session.CurrentAuction() && session.CurrentPhase() == GamePhase::RoundOver)
    points[TeamOfSeat(session.CurrentAuction()->WinnerIndex())] += session.DiscardedPoints();
  return fmt::format("ما: {}   حریف: {}", Shown(points[myTeam]), Shown(points[1 - myTeam]));
}

bool IsUnderWay(GamePhase phase) {
  return phase != GamePhase::WaitingForPlayers && phase != GamePhase::MatchOver;
}

}  // namespace

// --- Shelem

void ShelemScoreUILogic::Initialize() {
  Listen(session.OnPhaseChanged, [this](GamePhase) { Refresh(); });
  Listen(session.OnTrickWon, [this](int, int, int) { ui.AfterLanding([this] { Refresh(); }); });
  Listen(session.OnCatchupCompletedEvent, [this] { Refresh(); });
}

void ShelemScoreUILogic::Refresh() {
  if (!dynamic_cast<const ShelemAuction*>(session.CurrentAuction())) return;
  bool isShown = session.WinningBid() > 0 && session.CurrentPhase() != GamePhase::MatchOver;
  parts.Show(isShown, fmt::format("{}   خواندن: {}", Points(session, MyTeam()), session.WinningBid()));
}

// --- Thunder

void ThunderUILogic::Initialize() {
  Listen(session.OnPhaseChanged, [this](GamePhase) { Refresh(); });
  Listen(session.OnTrickWon, [this](int, int, int) { ui.AfterLanding([this] { Refresh(); }); });
  Listen(session.OnCatchupCompletedEvent, [this] { Refresh(); });
}

void ThunderUILogic::Refresh() {
  auto* rules = dynamic_cast<const ThunderRules*>(&session.Rules());
  if (!rules) return;
  parts.Show(IsUnderWay(session.CurrentPhase()),
             fmt::format("{}   هدف: {}", Points(session, MyTeam()), rules->RoundTarget()));
}

// --- Treasure

void TreasureUILogic::Initialize() {
  auto refreshAll = [this] {
    RefreshPanel();
    RefreshCardMarks();
  };
  Listen(session.OnPhaseChanged, [this](GamePhase) { RefreshPanel(); });
  Listen(session.OnCardPlayed, [this](int player, Card card, int) {
    ui.AfterLanding([this, player, card] { HandleCardPlayed(player, card); });
  });
  Listen(session.OnTrickWon,
         [this](int winner, int, int) { ui.AfterLanding([this, winner] { HandleTrickWon(winner); }); });
  Listen(session.OnDealBatch, [this](int, const CardList&, bool) { RefreshCardMarks(); });
  Listen(session.OnDealAllDone, refreshAll);
  Listen(session.OnCatchupCompletedEvent, refreshAll);
}

std::string TreasureUILogic::GetCardName(Card card) {
  static constexpr const char* kSuits[] = {"گشنیز", "خشت", "دل", "پیک"};
  std::string rank = std::to_string(static_cast<int>(card.Rank()));
  switch (card.Rank()) {
    case Rank::Jack: rank = "سرباز"; break;
    case Rank::Queen: rank = "بی‌بی"; break;
    case Rank::King: rank = "شاه"; break;
    case Rank::Ace: rank = "آس"; break;
    default: break;
  }
  return rank + " " + kSuits[ToIndex(card.Suit())];
}

void TreasureUILogic::RefreshPanel() {
  auto* rules = Rules();
  if (!rules) return;
  std::string stars;
  for (Card star : rules->StarCards())
    if (!session.IsCardPlayed(star)) stars += (stars.empty() ? "" : "، ") + GetCardName(star);
  std::vector<std::string> words;
  if (!stars.empty()) words.push_back("ستاره: " + stars);
  if (Card bomb = rules->BombCard(); bomb && !session.IsCardPlayed(bomb))
    words.push_back("بمب: " + GetCardName(bomb));
  // The cards above what is counted: side by side they would be wider than a narrow screen.
  std::string cards = fmt::format("{}", fmt::join(std::exchange(words, {}), kBetween));
  if (!cards.empty()) cards += "\n";
  if (session.TrickNumber() < rules->GoldenTrick())
    words.push_back(fmt::format("دست طلایی: {}", rules->GoldenTrick()));
  words.push_back(Points(session, MyTeam()));
  parts.Show(IsUnderWay(session.CurrentPhase()), fmt::format("{}{}", cards, fmt::join(words, kBetween)));
}

void TreasureUILogic::HandleCardPlayed(int player, Card card) {
  auto* rules = Rules();
  if (!rules) return;
  RefreshPanel();
  if (rules->IsStar(card))
    ui.ShowBidToast(ui.GetPlayerNickname(player), "کارت ستاره!");
  else if (rules->IsBomb(card))
    ui.ShowBidToast(ui.GetPlayerNickname(player), "کارت بمب!");
}

void TreasureUILogic::HandleTrickWon(int winner) {
  auto* rules = Rules();
  if (!rules) return;
  RefreshPanel();
  if (session.TrickNumber() == rules->GoldenTrick())
    ui.ShowBidToast(ui.GetPlayerNickname(winner), "دست طلایی را برد!");
}

void TreasureUILogic::RefreshCardMarks() {
  auto* rules = Rules();
  int own = session.MyPlayerIndex();
  if (!rules || own < 0) return;
  for (auto& view : ui.dealAnimator->GetHand(own))
    view->SetMark(rules->IsBomb(view->Card())   ? std::optional(kBombColor)
                  : rules->IsStar(view->Card()) ? std::optional(kStarColor)
                                                : std::nullopt);
}

// --- Upside

void UpsideUILogic::Initialize() {
  Listen(session.OnHakemMustChooseTrump,
         [this](int hakem, const CardList&) { HandleHakemMustChooseTrump(hakem); });
  Listen(session.OnTrumpChosen, [this](Suit) { HandleTrumpChosen(); });
  Listen(session.OnBonusCardsGranted, [this](const CardList& cards) {
    ui.AfterLanding([this, cards] { HandleBonusCardsGranted(cards); });
  });
  Listen(session.OnCardPlayed, [this](int player, Card card, int) {
    if (session.IsBonusCard(card))
      ui.AfterLanding([this, player] { ui.ShowBidToast(ui.GetPlayerNickname(player), "کارت شعله!"); });
  });
  Listen(session.OnDealAllDone, [this] { RefreshFlameMarks(); });
  Listen(session.OnCatchupCompletedEvent, [this] { RefreshFlameMarks(); });
}

void UpsideUILogic::HandleHakemMustChooseTrump(int hakem) {
  if (session.HidesCardsUntilTrump() && !session.IsCatchingUp() && hakem == session.MyPlayerIndex())
    ui.ShowBidToast("حاکم کور", "بدون دیدن کارت‌هایت حکم کن");
}

void UpsideUILogic::HandleTrumpChosen() {
  int own = session.MyPlayerIndex();
  if (!session.HidesCardsUntilTrump() || own < 0 || own != session.HakemIndex()) return;
  for (auto& view : ui.dealAnimator->GetHand(own)) view->SetFaceUp(true);
}

void UpsideUILogic::HandleBonusCardsGranted(const CardList& cards) {
  RefreshFlameMarks();
  int own = session.MyPlayerIndex();
  bool isOver = session.Rules().TryGetRoundWinner(session.Team0Tricks(), session.Team1Tricks()).has_value();
  if (own < 0 || isOver) return;  // no hand is left to play it in
  const Player& player = session.Players()[static_cast<size_t>(own)];
  if (std::any_of(cards.begin(), cards.end(), [&](Card card) { return player.HasCard(card); }))
    ui.ShowBidToast("کارت شعله", "یک کارتت قوی‌ترین کارت خالش شد");
}

void UpsideUILogic::RefreshFlameMarks() {
  int own = session.MyPlayerIndex();
  if (!dynamic_cast<const UpsideRules*>(&session.Rules()) || own < 0) return;
  for (auto& view : ui.dealAnimator->GetHand(own))
    view->SetMark(session.IsBonusCard(view->Card()) ? std::optional(kFlameColor) : std::nullopt);
}

}  // namespace table
