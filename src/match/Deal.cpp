// The first half of a round: deal, bids, kitty, trump. Every client deals the same cards from the same seed;
// only the moves travel.
#include <fmt/format.h>

#include "card_core/rules/DoviMatchConfig.h"
#include "match/DoviGameSession.h"

namespace match {
namespace {

// So long the table needs to show what was dealt.
constexpr double kSecondsPerCard = 0.15;
constexpr double kClearSeconds = 0.3;
constexpr double kAfterStep = 0.2;
constexpr double kAfterFirstCards = 0.5;

}  // namespace

Routine DoviGameSession::IE_StartRound() {
  round = {};
  kittyRequestPending = false;
  gameRules->BeginRound(roundSeed);
  for (Player& player : players) player.ClearHand();
  if (initialBaseSeed == -1) initialBaseSeed = roundSeed;
  round.deck = gameRules->CreateDeck(roundSeed);
  TutorialPrepareRound();

  InvokeGameEventSafely(OnPlayableCardsUpdated, MyPlayerIndex(), CardList(), false);
  InvokeGameEventSafely(OnDealClearAll);
  SetCanAllCardsInteract(false);
  co_await IEWait(kClearSeconds);

  winningBid = 0;
  roundDealerIndex = hakemIndex;
  currentAuction = gameRules->CreateAuction(hakemIndex, kSeatCount);
  if (currentAuction) {
    co_await IE_DealAndStartBidding();
    co_return;
  }
  SetPhase(GamePhase::DealingFirstFive);
  CardList batch = DealTo(hakemIndex, gameRules->InitialDealCount(),
                          hakemIndex == MyPlayerIndex() && !gameRules->HidesCardsUntilTrump());
  co_await IEWait(kSecondsPerCard * batch.size() + kAfterFirstCards);
  BeginTrumpSelection(batch);
}

CardList DoviGameSession::DealTo(int seat, int count, bool visible) {
  CardList batch = round.deck->Deal(count);
  players[seat].AddCards(batch);
  // The first cards and the kitty are put in order at once, the others when all are dealt.
  if (currentPhase != GamePhase::DealingRemaining) players[seat].SortHand();
  InvokeGameEventSafely(OnDealBatch, seat, batch, visible);
  return batch;
}

Routine DoviGameSession::IE_DealRemaining() {
  int dealer = hakemIndex;
  auto steps = gameRules->RemainingDealSteps();
  for (size_t i = 0; i < steps.size(); ++i) {
    DealStep step = steps[i];
    int seat = (dealer + step.SeatOffsetFromHakem) % kSeatCount;
    int dealt = DealTo(seat, step.CardCount, seat == MyPlayerIndex()).size();
    co_await IEWait(kSecondsPerCard * dealt + kAfterStep);
  }
  for (Player& player : players) player.SortHand();
  InvokeGameEventSafely(OnDealAllDone);
  InvokeGameEventSafely(OnCardsDealt);
}

// --- Bids

Routine DoviGameSession::IE_DealAndStartBidding() {
  SetPhase(GamePhase::DealingRemaining);
  co_await IE_DealRemaining();
  SetPhase(GamePhase::Bidding);
  BeginBiddingTurn();
}

void DoviGameSession::BeginBiddingTurn() {
  bidRequestPending = false;
  CommitNextTurnState(currentAuction->CurrentBidder());
  RaiseTurnChanged(currentTurnIndex);
  StartTimerOfTurn();
  InvokeGameEventSafely(OnBiddingChanged);
  TryBotAction();
}

void DoviGameSession::RequestPlaceBid(int bid) {
  if (!IsLocalBidTurn() || !currentAuction->IsLegalBid(bid) || !Lesson().AllowsBid(bid)) return;
  bidRequestPending = true;
  InvokeGameEventSafely(OnBiddingChanged);
  SendCall("Net_PlaceBid", {MyPlayerIndex(), bid});
}

void DoviGameSession::Net_PlaceBid(int32_t seat, int32_t bid) {
  if (currentPhase != GamePhase::Bidding || !currentAuction || !MayCallerActFor(seat) ||
      seat != currentTurnIndex || !currentAuction->TryApply(seat, bid))
    return;
  RecordAcceptedTurnAction(seat);
  InvokeGameEventSafely(OnBidPlaced, seat, bid);
  if (!currentAuction->IsComplete()) return BeginBiddingTurn();

  bidRequestPending = false;
  winningBid = currentAuction->WinningBid();
  hakemIndex = currentAuction->WinnerIndex();
  CommitNextTurnState(-1);
  RaiseTurnChanged(-1);
  if (gameRules->KittySize() > 0)
    IECall(IE_BeginKittyExchange());
  else
    BeginTrumpSelection(players[hakemIndex].Hand);
}

// --- The kitty

Routine DoviGameSession::IE_BeginKittyExchange() {
  SetPhase(GamePhase::ExchangingKitty);
  int dealt = DealTo(hakemIndex, gameRules->KittySize(), hakemIndex == MyPlayerIndex()).size();
  co_await IEWait(kSecondsPerCard * dealt + kAfterFirstCards);
  if (currentPhase != GamePhase::ExchangingKitty) co_return;
  round.isKittyExchangeOpen = true;
  StartTimerOfTurn();
  InvokeGameEventSafely(OnKittyChanged);
  TryBotAction();
}

void DoviGameSession::RequestDiscardKitty(const CardList& cards) {
  if (!IsLocalKittyTurn() || !Lesson().AllowsDiscard(cards)) return;
  std::string cardIds = FormatCardIds(cards);
  if (!TryParseDiscards(cardIds, players[MyPlayerIndex()])) return;
  kittyRequestPending = true;
  InvokeGameEventSafely(OnKittyChanged);
  SendCall("Net_DiscardKitty", {MyPlayerIndex(), cardIds});
}

void DoviGameSession::Net_DiscardKitty(int32_t seat, const std::string& cardIds) {
  if (!IsKittyExchangeOpen() || !MayCallerActFor(seat) || seat != hakemIndex) return;
  Player& hakem = players[seat];
  auto discards = TryParseDiscards(cardIds, hakem);
  if (!discards) return;
  RecordAcceptedTurnAction(seat);
  StopGameplayTimer();
  round.isKittyExchangeOpen = kittyRequestPending = false;
  for (Card card : *discards) hakem.PlayCard(card);
  round.discards = *discards;
  hakem.SortHand();
  round.discardedPoints = gameRules->GetDiscardPoints(round.discards);
  InvokeGameEventSafely(OnKittyDiscarded, seat);
  BeginTrumpSelection(hakem.Hand);
}

std::string DoviGameSession::FormatCardIds(const CardList& cards) {
  std::string text;
  for (Card card : cards) text += fmt::format("{}{}", text.empty() ? "" : ",", card.Id());
  return text;
}

// As many different cards of the hand as the kitty has, in plain digits: whatever else it says, every client
// refuses.
std::optional<CardList> DoviGameSession::TryParseDiscards(std::string_view cardIds,
                                                          const Player& player) const {
  CardList discards;
  while (true) {
    size_t comma = cardIds.find(',');
    std::string_view part = cardIds.substr(0, comma);
    if (part.empty() || part.size() > 9 || part.find_first_not_of("0123456789") != part.npos)
      return std::nullopt;
    int id = 0;
    for (char digit : part) id = id * 10 + (digit - '0');
    Card card = Card::FromId(id);
    if (!card || discards.contains(card) || !player.HasCard(card)) return std::nullopt;
    discards.push_back(card);
    if (comma == cardIds.npos) break;
    cardIds.remove_prefix(comma + 1);
  }
  if (discards.size() != gameRules->KittySize()) return std::nullopt;
  return discards;
}

// --- Trump

void DoviGameSession::BeginTrumpSelection(CardList hakemCards) {
  ClearReDealPending();
  round.isTrumpChoiceOpen = true;
  SetPhase(GamePhase::ChoosingTrump);
  InvokeGameEventSafely(OnHakemMustChooseTrump, hakemIndex, hakemCards);
  StartTimerOfTurn();
  TryBotAction();
}

bool DoviGameSession::RequestChooseTrump(int suitIndex) {
  if (IsCatchingUp() || IsReDealPending() || currentPhase != GamePhase::ChoosingTrump || suitIndex < 0 ||
      suitIndex >= kSuitCount || MyPlayerIndex() != hakemIndex || !Lesson().AllowsTrump(suitIndex))
    return false;
  return SendCall("Net_ChooseTrump", {suitIndex});
}

void DoviGameSession::Net_ChooseTrump(int32_t suitIndex) {
  if (suitIndex < 0 || suitIndex >= kSuitCount || currentPhase != GamePhase::ChoosingTrump ||
      !round.isTrumpChoiceOpen || !MayCallerActFor(hakemIndex))
    return;
  round.isTrumpChoiceOpen = false;
  RecordAcceptedTurnAction(hakemIndex);
  StopGameplayTimer();
  trumpSuit = roundTrumpSuit = static_cast<Suit>(suitIndex);
  PlaySound("TrumpSelectedAudio", [](IMatchAudio& audio) { audio.PlayTrumpSelected(); });
  InvokeGameEventSafely(OnTrumpChosen, trumpSuit);
  IECall(IE_DealAndStartPlay());
  TryBotAction();
}

Routine DoviGameSession::IE_DealAndStartPlay() {
  SetPhase(GamePhase::DealingRemaining);
  if (!currentAuction) co_await IE_DealRemaining();
  SetCanAllCardsInteract(true);
  SetPhase(GamePhase::Playing);
  PlaySound("RoundStartAudio", [](IMatchAudio& audio) { audio.PlayRoundStart(); });
  currentTrick.emplace(*gameRules, trumpSuit);
  SetNextTurn(hakemIndex);
}

}  // namespace match
