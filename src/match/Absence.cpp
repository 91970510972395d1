// What keeps a match going when somebody doesn't act: turn timers, moves in a player's place, suspended
// players.
#include <fmt/format.h>

#include "card_core/rules/DoviMatchConfig.h"
#include "match/DoviGameSession.h"
#include "platform/Log.h"
#include "platform/objects/Frame.h"

namespace match {
namespace {

constexpr float kKittySeconds = 30;

}  // namespace

// --- Turn timers

void DoviGameSession::ResetGameplayTimerContext() {
  gameplayTimerContextSequence = activeGameplayTimerContextId = 0;
  activeGameplayTimerPlayerIndex = turnDeadlineSeat = -1;
  activeGameplayTimerType = TimerType::ChoosingTrump;
  consecutiveMissedTurnCounts = {};
  timedOutActionPending = {};
}

void DoviGameSession::StartTimerOfTurn() {
  const TurnTimerConfig& config = TurnTimerConfig::I();
  switch (currentPhase) {
    case GamePhase::Bidding:
      return StartGameplayTimer(TimerType::Bidding, config.chooseTrumpDuration, currentTurnIndex);
    case GamePhase::ChoosingTrump:
      return StartGameplayTimer(TimerType::ChoosingTrump, config.chooseTrumpDuration, hakemIndex);
    case GamePhase::ExchangingKitty:
      return StartGameplayTimer(TimerType::ExchangingKitty, kKittySeconds, hakemIndex);
    case GamePhase::Playing: {
      float own = gameRules->PlayCardSeconds();
      return StartGameplayTimer(TimerType::PlayingCard, own > 0 ? own : config.playCardDuration,
                                currentTurnIndex);
    }
    case GamePhase::ZodarPlaying:
      return StartGameplayTimer(TimerType::ZodarTurn, zodarGame->Settings().TurnSeconds, currentTurnIndex);
    default: return;
  }
}

void DoviGameSession::StartGameplayTimer(TimerType timerType, float duration, int expectedPlayerIndex) {
  turnDeadlineSeat = expectedPlayerIndex;
  turnDeadline = Time() + duration;
  if (isTutorial && expectedPlayerIndex == MyPlayerIndex()) return;
  activeGameplayTimerPlayerIndex = expectedPlayerIndex;
  activeGameplayTimerContextId = gameplayTimerContextSequence = NextToken(gameplayTimerContextSequence);
  activeGameplayTimerType = timerType;
  int32_t context = activeGameplayTimerContextId, token = currentTurnToken;
  Timer.StartTimer(timerType, duration, Bind(this, [=, this](TimerType expired) {
                     HandleBoundTimerExpired(expired, timerType, expectedPlayerIndex, context, token);
                   }));
}

void DoviGameSession::StopGameplayTimer() {
  gameplayTimerContextSequence = NextToken(gameplayTimerContextSequence);
  activeGameplayTimerContextId = 0;
  activeGameplayTimerPlayerIndex = turnDeadlineSeat = -1;
  Timer.Stop();
}

bool DoviGameSession::IsTurnOverdue(int seat) const {
  double leeway = TurnTimerConfig::I().gracePeriod + TakeoverDelay() - kTick;
  return IsSeat(seat) && seat == turnDeadlineSeat && Time() >= turnDeadline + leeway;
}

bool DoviGameSession::IsTimedOutStateCurrent(TimerType timerType, int seat, int32_t turnToken) const {
  bool isSameTurn = seat == currentTurnIndex && turnToken == currentTurnToken;
  switch (timerType) {
    case TimerType::ChoosingTrump:
      return currentPhase == GamePhase::ChoosingTrump && isTrumpChoiceOpen && seat == hakemIndex;
    case TimerType::PlayingCard: return currentPhase == GamePhase::Playing && isSameTurn;
    case TimerType::Bidding: return currentPhase == GamePhase::Bidding && isSameTurn;
    case TimerType::ExchangingKitty: return IsKittyExchangeOpen() && seat == hakemIndex;
    case TimerType::ZodarTurn: return currentPhase == GamePhase::ZodarPlaying && isSameTurn;
  }
  return false;
}

// --- A turn whose time is up

void DoviGameSession::HandleBoundTimerExpired(TimerType timerType, TimerType expectedType,
                                              int expectedPlayerIndex, int32_t contextId, int32_t turnToken) {
  if (contextId != gameplayTimerContextSequence || contextId != activeGameplayTimerContextId ||
      timerType != expectedType || timerType != activeGameplayTimerType ||
      expectedPlayerIndex != activeGameplayTimerPlayerIndex ||
      !IsTimedOutStateCurrent(timerType, expectedPlayerIndex, turnToken))
    return;
  activeGameplayTimerContextId = 0;
  activeGameplayTimerPlayerIndex = -1;
  if (IsCatchingUp()) return;
  int missed = RegisterTimedOutAction(expectedPlayerIndex);
  if (expectedPlayerIndex == MyPlayerIndex() && !IsBot(expectedPlayerIndex))
    AnswerOwnTimeout(timerType, missed);
  IECall(IE_TryRemoteTimeoutTakeover(timerType, expectedPlayerIndex, contextId, turnToken, missed));
}

void DoviGameSession::AnswerOwnTimeout(TimerType timerType, int missedTurns) {
  bool isCard = timerType == TimerType::PlayingCard;
  if (isCard && HandlePendingLocalCardAtTurnTimeout()) return;
  if (missedTurns >= std::max(1, maxMissedTurnsBeforeAfk)) {
    if (isCard) SetCanAllCardsInteract(false);
    return SendSuspendState(true);
  }
  int own = MyPlayerIndex();
  if (isCard)
    if (CardList playable = gameRules->GetPlayableCards(players[own], CurrentTrick()); !playable.empty())
      ShowLocalCard(playable[0], "TimedOutCardPrediction");
  SendFallbackMove(timerType, own);
}

int DoviGameSession::RegisterTimedOutAction(int seat) {
  if (!IsSeat(seat)) return 0;
  if (!std::exchange(timedOutActionPending[seat], true)) ++consecutiveMissedTurnCounts[seat];
  return consecutiveMissedTurnCounts[seat];
}

// An answer to a time-out keeps the count; only a move made in time ends the run of misses.
void DoviGameSession::RecordAcceptedTurnAction(int seat) {
  if (!IsSeat(seat)) return;
  if (!std::exchange(timedOutActionPending[seat], false) && !isBot[seat])
    consecutiveMissedTurnCounts[seat] = 0;
}

void DoviGameSession::ResetConsecutiveMissedTurnsForPlayer(int seat) {
  if (!IsSeat(seat)) return;
  consecutiveMissedTurnCounts[seat] = 0;
  timedOutActionPending[seat] = false;
}

// People who are there come first, by seat; then those who are suspended, whose apps still run.
int DoviGameSession::GetProxyRank(int seat) const {
  auto isPresent = [&](int other) {
    const SessionMember* member = MemberAt(other);
    return member && member->Type == MemberType::Player && !member->Left && !hasGivenUp[other] &&
           (other != seat || isBot[other]);
  };
  auto place = [&](int other) { return isBot[other] ? other + kSeatCount : other; };
  int own = MyPlayerIndex(), rank = 0;
  if (!IsSeat(own) || !isPresent(own)) return -1;
  for (int other = 0; other < kSeatCount; ++other) rank += isPresent(other) && place(other) < place(own);
  return rank;
}

// Every client waits for its rank, and again when its move changed nothing, also the one whose turn it is:
// neither silent clients nor lost calls can stop the match.
Routine DoviGameSession::IE_TryRemoteTimeoutTakeover(TimerType timerType, int afkPlayerIndex,
                                                     int32_t timeoutContextId, int32_t timeoutTurnToken,
                                                     int missedTurnCount) {
  while (true) {
    bool wasBot = IsBot(afkPlayerIndex);
    double remaining = TakeoverDelay() * (std::max(GetProxyRank(afkPlayerIndex), 0) + 1);
    while (remaining > 0) {
      co_await NextFrame();
      if (!IsCatchingUp()) remaining -= DeltaTime();
    }
    if (gameplayTimerContextSequence != timeoutContextId ||
        !IsTimedOutStateCurrent(timerType, afkPlayerIndex, timeoutTurnToken))
      co_return;
    if (IsBot(afkPlayerIndex) != wasBot) continue;  // the bot that took over is still thinking
    if (afkPlayerIndex != MyPlayerIndex() && GetProxyRank(afkPlayerIndex) < 0) continue;
    if (IsBot(afkPlayerIndex) || missedTurnCount < std::max(1, maxMissedTurnsBeforeAfk))
      SendFallbackMove(timerType, afkPlayerIndex);
    else
      SendCall("Net_PlayerSuspended", {afkPlayerIndex, true});
  }
}

void DoviGameSession::SendFallbackMove(TimerType timerType, int seat) {
  switch (timerType) {
    case TimerType::Bidding: SendCall("Net_PlaceBid", {seat, GetFallbackBid()}); break;
    case TimerType::ChoosingTrump: SendCall("Net_ChooseTrump", {GetDeterministicFallbackTrump(seat)}); break;
    case TimerType::ExchangingKitty: SendCall("Net_DiscardKitty", {seat, GetFallbackDiscards(seat)}); break;
    case TimerType::PlayingCard:
      if (CardList playable = gameRules->GetPlayableCards(players[seat], CurrentTrick()); !playable.empty())
        SendCall("Net_PlayCard", {seat, playable[0].Id()});
      break;
    case TimerType::ZodarTurn: SendZodarFallback(seat); break;
  }
}

int DoviGameSession::GetFallbackBid() const {
  return !currentAuction || currentAuction->CanPass() ? Auction::PassBid : currentAuction->MinimumBid();
}

int DoviGameSession::GetDeterministicFallbackTrump(int seat) const {
  return IsSeat(seat) ? ToIndex(gameRules->GetFallbackTrump(players[seat].Hand)) : 0;
}

std::string DoviGameSession::GetFallbackDiscards(int seat) {
  BotContext context = CreateBotContext(seat);
  return FormatCardIds(botPolicy->ChooseDiscards(context, gameRules->KittySize()));
}

// --- Suspended players

void DoviGameSession::SendSuspendState(bool isSuspended) {
  int own = MyPlayerIndex();
  if (hasSessionStarted && IsSeat(own) && !isTutorial) SendCall("Net_PlayerSuspended", {own, isSuspended});
}

void DoviGameSession::RequestReturnFromAfk() {
  int own = MyPlayerIndex();
  if (!hasSessionStarted || !IsSeat(own)) return;
  ResetConsecutiveMissedTurnsForPlayer(own);
  // Whoever asks in the last moment isn't thrown out before the answer is here.
  if (suspendTimers[own].IsRunning()) {
    suspendTimers[own].Stop();
    suspendTimers[own] = Run(IE_GiveUpTimer(own));
  }
  SendSuspendState(false);
}

void DoviGameSession::Net_PlayerSuspended(int32_t seat, bool isSuspended) {
  if (!IsSeat(seat) || hasGivenUp[seat] || isBot[seat] == isSuspended) return;
  if (!isSuspended) {
    if (CallerSeat() != seat) return;
    ResumeSeat(seat);
  } else {
    if (!MayCallerActFor(seat)) return;
    MakeBot(seat);
    if (seat == MyPlayerIndex()) InvokeGameEventSafely(OnLocalPlayerAfkStateChanged, true);
    suspendTimers[seat].Stop();
    if (enableAfkKick) {
      giveUpDue[seat] = Time() + afkKickTimeout;
      suspendTimers[seat] = Run(IE_GiveUpTimer(seat));
    }
  }
  TryBotAction();
}

double DoviGameSession::SecondsUntilGiveUp(int seat) const {
  return IsSeat(seat) && giveUpDue[seat] ? std::max(0.0, *giveUpDue[seat] - Time()) : 0;
}

void DoviGameSession::ResumeSeat(int seat) {
  bool wasBot = std::exchange(isBot[seat], false);
  ResetConsecutiveMissedTurnsForPlayer(seat);
  suspendTimers[seat].Stop();
  giveUpDue[seat].reset();
  if (!wasBot) return;
  if (seat == MyPlayerIndex()) InvokeGameEventSafely(OnLocalPlayerAfkStateChanged, false);
  GiveTurnBack(seat);
}

void DoviGameSession::GiveTurnBack(int seat) {
  if (seat != SeatToAct()) return;
  StartTimerOfTurn();
  if (seat != MyPlayerIndex()) return;
  bidRequestPending = kittyRequestPending = false;
  SetCanAllCardsInteract(true);
  switch (currentPhase) {
    case GamePhase::ChoosingTrump:
      return InvokeGameEventSafely(OnHakemMustChooseTrump, seat, players[seat].Hand);
    case GamePhase::ExchangingKitty: return InvokeGameEventSafely(OnKittyChanged);
    case GamePhase::Bidding: RaiseTurnChanged(seat); return InvokeGameEventSafely(OnBiddingChanged);
    default: return RaiseTurnChanged(seat);
  }
}

// In the app's own time: it also runs while the match catches up. The others wait for the session's time too,
// or their call would come too early.
Routine DoviGameSession::IE_GiveUpTimer(int seat) {
  co_await Seconds(afkKickTimeout);
  while (seat != MyPlayerIndex() && SecondsUntilGiveUp(seat) > 0) co_await NextFrame();
  if (currentPhase == GamePhase::MatchOver) co_return;
  if (seat == MyPlayerIndex()) {
    SendCall("Net_ForceGiveUp", {seat});
    ForceGiveUp(seat);  // at once, whether or not the link still carries anything
  } else if (AmIProxyForPlayer(seat)) {
    SendCall("Net_ForceGiveUp", {seat});
  }
}

void DoviGameSession::StopAllSuspendTimers() {
  for (RoutineHandle& timer : suspendTimers) timer.Stop();
}

void DoviGameSession::Net_ForceGiveUp(int32_t seat) {
  if (!IsSeat(seat) || CallerSeat() < 0) return;
  bool isDue = giveUpDue[seat] && Time() >= *giveUpDue[seat] - kTick;
  if (isDue || CallerSeat() == seat) ForceGiveUp(seat);
}

void DoviGameSession::ForceGiveUp(int seat) {
  if (!isBot[seat] || std::exchange(hasGivenUp[seat], true)) return;
  MakeBot(seat);
  if (seat != MyPlayerIndex() || currentPhase == GamePhase::MatchOver) return;
  if (!IsFriendlyMatch()) RequestMatchReward(CurrentTable->CurrentMode, false, 0);
  Giveup();
  Scenes::Load("Menu");
}

void DoviGameSession::EnableHardBotTakeover(int seat) {
  if (IsSeat(seat)) MakeBot(seat);
}

void DoviGameSession::DisableBotTakeover(int seat) {
  if (IsSeat(seat)) isBot[seat] = false;
}

}  // namespace match
