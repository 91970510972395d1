// A match of Zodar: rounds, turns, calls of "liar" and what they cost, all from the same seeds on every
// client.
#include "card_core/rules/DoviMatchConfig.h"
#include "match/DoviGameSession.h"

namespace match {
namespace {

constexpr double kMatchPause = 0.6;
constexpr double kForcedCallSeconds = 1.4;
constexpr double kRevealSeconds = 1.8;
constexpr double kShotSeconds = 2.4;
constexpr double kRoundPause = 1.6;

}  // namespace

ZodarSettings DoviGameSession::ReadZodarSettings(const SessionMember* authority) {
  using Config = DoviMatchConfig;
  FlexData input = authority ? authority->InputFlexData : FlexData();
  auto number = [&](const char* key, int fallback) {
    return input.Exist(key) ? input[key].asIntDef(fallback) : fallback;
  };
  bool devil =
      input.Exist(Config::ZodarDevilCardInputKey) && input[Config::ZodarDevilCardInputKey].asBoolDef(false);
  return ZodarSettings(devil, number(Config::ZodarJokerCountInputKey, 2),
                       number(Config::ZodarHandSizeInputKey, 5), number(Config::ZodarChamberCountInputKey, 6),
                       static_cast<float>(number(Config::ZodarTurnSecondsInputKey, 20)));
}

Routine DoviGameSession::IE_ZodarStartMatch() {
  zodarActionSeq = 0;
  zodarGame->StartMatch(initialBaseSeed);
  co_await IEWait(kMatchPause);
  StartZodarRound(hakemIndex);
}

void DoviGameSession::StartZodarRound(int starter) {
  uint32_t seed = static_cast<uint32_t>(zodarGame->RoundNumber()) * 7919u +
                  static_cast<uint32_t>(initialBaseSeed) * 31u + 7919u;
  zodarGame->StartRound(static_cast<int32_t>(seed), starter);
  currentHandInRound = zodarGame->RoundNumber();
  InvokeGameEventSafely(OnZodarRoundStarted);
  PlaySound("ZodarRoundStartAudio", [](IMatchAudio& audio) { audio.PlayRoundStart(); });
  IECall(IE_ZodarBeginRoundAfterDeal());
}

// So long the table deals.
double DoviGameSession::GetZodarDealSeconds() const {
  int alive = zodarGame->AliveCount();
  return 0.5 * (alive - 1) + (zodarGame->RoundNumber() >= 2 ? 0.6 : 0) +
         (0.1 * zodarGame->Settings().HandSize + 0.3) * alive + 0.2;
}

Routine DoviGameSession::IE_ZodarBeginRoundAfterDeal() {
  co_await IEWait(GetZodarDealSeconds());
  SetPhase(GamePhase::ZodarPlaying);
  BeginZodarTurn();
}

void DoviGameSession::BeginZodarTurn() {
  CommitNextTurnState(zodarGame->CurrentTurn());
  RaiseTurnChanged(currentTurnIndex);
  if (zodarGame->IsForcedCall()) {
    IECall(IE_ZodarForcedCall(currentTurnToken));
    return;
  }
  StartTimerOfTurn();
  TryBotAction();
}

// Every client makes this call by itself; nothing is sent.
Routine DoviGameSession::IE_ZodarForcedCall(int32_t turnToken) {
  co_await IEWait(kForcedCallSeconds);
  if (turnToken == currentTurnToken && currentPhase == GamePhase::ZodarPlaying && zodarGame->IsForcedCall())
    ResolveZodarCall(currentTurnIndex);
}

void DoviGameSession::ResolveZodarCall(int challenger) {
  auto showdown = zodarGame->CallLiar(challenger);
  if (!showdown) return;
  ++zodarActionSeq;
  StopGameplayTimer();
  currentTurnToken = NextToken(currentTurnToken);
  SetPhase(GamePhase::ZodarShowdown);
  InvokeGameEventSafely(OnZodarShowdown, *showdown);
  IECall(IE_ZodarShowdown(*showdown));
}

Routine DoviGameSession::IE_ZodarShowdown(ZodarShowdown showdown) {
  co_await IEWait(kRevealSeconds);
  for (size_t i = 0; i < showdown.Shots.size(); ++i) {
    InvokeGameEventSafely(OnZodarShot, showdown.Shots[i]);
    co_await IEWait(kShotSeconds);
  }
  ReportRoundHashForDesyncCheck();
  if (zodarGame->Phase() == ZodarPhase::MatchOver) {
    EndMatch(TeamOfSeat(zodarGame->Winner()));
    co_return;
  }
  co_await IEWait(kRoundPause);
  StartZodarRound(showdown.NextStarter);
}

// --- Moves

bool DoviGameSession::CanLocalZodarPlay() const {
  return zodarGame && !IsCatchingUp() && currentPhase == GamePhase::ZodarPlaying &&
         zodarGame->CanPlay(MyPlayerIndex());
}

bool DoviGameSession::CanLocalZodarCall() const {
  return zodarGame && !IsCatchingUp() && currentPhase == GamePhase::ZodarPlaying &&
         zodarGame->CanCallLiar(MyPlayerIndex()) && !zodarGame->IsForcedCall();
}

void DoviGameSession::RequestZodarPlay(std::span<const int> cards) {
  if (CanLocalZodarPlay() && zodarGame->IsLegalPlay(MyPlayerIndex(), cards))
    SendZodarPlay(MyPlayerIndex(), cards);
}

void DoviGameSession::RequestZodarCall() {
  if (CanLocalZodarCall()) SendCall("Net_ZodarCallLiar", {MyPlayerIndex(), zodarActionSeq});
}

void DoviGameSession::SendZodarPlay(int seat, std::span<const int> cards) {
  auto card = [&](size_t place) { return place < cards.size() ? cards[place] : -1; };
  SendCall("Net_ZodarPlay", {seat, zodarActionSeq, card(0), card(1), card(2)});
}

void DoviGameSession::SendZodarFallback(int seat) {
  if (auto cards = zodarGame->GetFallbackPlay(seat); !cards.empty())
    SendZodarPlay(seat, cards);
  else if (zodarGame->CanCallLiar(seat))
    SendCall("Net_ZodarCallLiar", {seat, zodarActionSeq});
}

void DoviGameSession::Net_ZodarPlay(int32_t seat, int32_t actionSeq, int32_t card0, int32_t card1,
                                    int32_t card2) {
  if (!zodarGame || currentPhase != GamePhase::ZodarPlaying || actionSeq != zodarActionSeq ||
      seat != currentTurnIndex || !MayCallerActFor(seat))
    return;
  std::vector<int> cards;
  for (int card : {card0, card1, card2})
    if (card >= 0) cards.push_back(card);
  if (!zodarGame->TryPlay(seat, cards)) return;
  ++zodarActionSeq;
  RecordAcceptedTurnAction(seat);
  StopGameplayTimer();
  InvokeGameEventSafely(OnZodarCardsPlayed, seat, static_cast<int>(cards.size()));
  PlaySound("ZodarPlayAudio", [](IMatchAudio& audio) { audio.PlayCardPlay(); });
  BeginZodarTurn();
}

void DoviGameSession::Net_ZodarCallLiar(int32_t seat, int32_t actionSeq) {
  if (!zodarGame || currentPhase != GamePhase::ZodarPlaying || actionSeq != zodarActionSeq ||
      seat != currentTurnIndex || !MayCallerActFor(seat) || !zodarGame->CanCallLiar(seat))
    return;
  RecordAcceptedTurnAction(seat);
  ResolveZodarCall(seat);
}

}  // namespace match
