// What keeps a match going when somebody doesn't act: turn timers, moves in a player's place, suspended
// players.
#include <fmt/format.h>

#include "match/DoviGameSession.h"
#include "platform/Log.h"
#include "platform/objects/Frame.h"

namespace match {
namespace {

constexpr float kKittySeconds = 30;

}  // namespace

// --- Turn timers

void DoviGameSession::StartTimerOfTurn(bool isGivenBack) {
  isTurnGivenBack = isGivenBack;
  takeover.Stop();
  const TurnTimerConfig& times = TurnTimerConfig::I();
  auto start = [this](TimerType type, float seconds) {
    if (!isTutorial || SeatToAct() != MyPlayerIndex()) Timer.StartTimer(type, seconds);
  };
  switch (currentPhase) {
    case GamePhase::Bidding: return start(TimerType::Bidding, times.chooseTrumpDuration);
    case GamePhase::ChoosingTrump: return start(TimerType::ChoosingTrump, times.chooseTrumpDuration);
    case GamePhase::ExchangingKitty: return start(TimerType::ExchangingKitty, kKittySeconds);
    case GamePhase::ZodarPlaying: return start(TimerType::ZodarTurn, zodarGame->Settings().TurnSeconds);
    case GamePhase::Playing: {
      float own = gameRules->PlayCardSeconds();
      return start(TimerType::PlayingCard, own > 0 ? own : times.playCardDuration);
    }
    default: return;
  }
}

void DoviGameSession::StopGameplayTimer() {
  takeover.Stop();
  Timer.Stop();
}

double DoviGameSession::SecondsOverdue() const {
  return Time() - Timer.DeadlineGameTime() - TurnTimerConfig::I().gracePeriod;
}

bool DoviGameSession::IsTurnOverdue(int seat) const {
  return IsSeat(seat) && seat == SeatToAct() && SecondsOverdue() >= TakeoverDelay() - kTick;
}

void DoviGameSession::RecordAcceptedTurnAction(int seat) { attendance.CountTurn(seat, SecondsOverdue() > 0); }

// --- A turn whose time is up

void DoviGameSession::HandleTurnTimeout() {
  int seat = SeatToAct();
  if (seat == MyPlayerIndex() && !IsBot(seat)) AnswerOwnTimeout();
  takeover = IECall(IE_TryRemoteTimeoutTakeover(seat));
}

bool DoviGameSession::MustBeSuspended(int seat) const {
  return !IsBot(seat) && attendance.MissedTurns(seat) + 1 >= std::max(1, maxMissedTurnsBeforeAfk);
}

void DoviGameSession::AnswerOwnTimeout() {
  int own = MyPlayerIndex();
  bool isCard = currentPhase == GamePhase::Playing;
  if (isCard && HandlePendingLocalCardAtTurnTimeout()) return;
  if (MustBeSuspended(own)) {
    if (isCard) SetCanAllCardsInteract(false);
    return SendSuspendState(true);
  }
  if (isCard) ShowLocalCard(GetPlayableCardsForPlayer(own)[0], "TimedOutCardPrediction");
  SendFallbackMove(own);
}

// People who are there, by seat, but a partner before all: nobody plays for the other side who needn't.
int DoviGameSession::GetProxyRank(int client, int seat) const {
  auto isPresent = [&](int other) {
    const SessionMember* member = MemberAt(other);
    return member && member->Type == MemberType::Player && other != seat && !IsBot(other);
  };
  auto place = [&](int other) { return TeamOfSeat(other) == TeamOfSeat(seat) ? -1 : other; };
  if (!IsSeat(client) || !isPresent(client)) return -1;
  int rank = 0;
  for (int other = 0; other < kSeatCount; ++other) rank += isPresent(other) && place(other) < place(client);
  return rank;
}

// Every client waits for its rank, and again when its move changed nothing, also the one whose turn it is:
// neither silent clients nor lost calls can stop the match. It ends with the turn. Whoever is suspended plays
// for nobody: with everybody away the table waits.
Routine DoviGameSession::IE_TryRemoteTimeoutTakeover(int seat) {
  while (true) {
    bool wasBot = IsBot(seat);
    double remaining = TakeoverDelay() * (std::max(GetProxyRank(MyPlayerIndex(), seat), 0) + 1);
    while (remaining > 0) {
      co_await NextFrame();
      if (!IsCatchingUp() && !IsBot(MyPlayerIndex())) remaining -= DeltaTime();
    }
    if (IsBot(seat) && !wasBot) continue;  // the bot that took over is still thinking
    if (seat != MyPlayerIndex() && GetProxyRank(MyPlayerIndex(), seat) < 0) continue;
    if (MustBeSuspended(seat)) {
      SendCall("Net_PlayerSuspended", {seat, true});
      continue;
    }
    try {
      SendFallbackMove(seat);
    } catch (const std::exception& error) {
      Log::Error(fmt::format("[DOVI-003][AFK] Proxy fallback failed for P{}. {}", seat, error.what()));
      co_return;  // the next move goes on
    }
  }
}

void DoviGameSession::SendFallbackMove(int seat) {
  switch (currentPhase) {
    case GamePhase::ZodarPlaying: return SendZodarFallback(seat);
    case GamePhase::Bidding:
      return SendMove(
          seat, {.Number = currentAuction->CanPass() ? Auction::PassBid : currentAuction->MinimumBid()});
    case GamePhase::ChoosingTrump:
      return SendMove(seat, {.Number = ToIndex(gameRules->GetFallbackTrump(players[seat].Hand))});
    case GamePhase::ExchangingKitty: return SendMove(seat, Bots.Decide(AskBot(seat)));
    default: return SendMove(seat, {.Card = GetPlayableCardsForPlayer(seat)[0]});
  }
}

// --- Suspended players

void DoviGameSession::SendSuspendState(bool isSuspended) {
  int own = MyPlayerIndex();
  if (hasSessionStarted && IsSeat(own) && !isTutorial) SendCall("Net_PlayerSuspended", {own, isSuspended});
}

void DoviGameSession::RequestReturnFromAfk() {
  int own = MyPlayerIndex();
  if (!hasSessionStarted || !IsSeat(own)) return;
  // Whoever asks in the last moment isn't thrown out before the answer is here.
  if (suspendTimers[own].IsRunning()) {
    suspendTimers[own].Stop();
    suspendTimers[own] = Run(IE_GiveUpTimer(own));
  }
  SendSuspendState(false);
}

void DoviGameSession::Net_PlayerSuspended(int32_t seat, bool isSuspended) {
  if (!IsSeat(seat) || IsBot(seat) == isSuspended ||
      !(isSuspended ? MayCallerActFor(seat) : CallerSeat() == seat))
    return;
  if (!isSuspended) attendance.ForgetMissedTurns(seat);
  SetSitter(seat, isSuspended ? Sitter::Suspended : Sitter::Player);
  if (!isSuspended || !enableAfkKick) return;
  attendance.SetGiveUpDue(seat, Time() + afkKickTimeout);
  suspendTimers[seat].Stop();
  suspendTimers[seat] = Run(IE_GiveUpTimer(seat));
}

double DoviGameSession::SecondsUntilGiveUp(int seat) const {
  auto due = IsSeat(seat) ? attendance.GiveUpDue(seat) : std::nullopt;
  return due ? std::max(0.0, *due - Time()) : 0;
}

void DoviGameSession::SetSitter(int seat, Sitter sitter) {
  Sitter was = attendance.At(seat);
  if (was == Sitter::GaveUp) return;
  attendance.Set(seat, sitter);
  if (sitter != was) InvokeGameEventSafely(OnSitterChanged, seat, sitter);
  if (sitter == Sitter::Suspended && seat == MyPlayerIndex())
    InvokeGameEventSafely(OnLocalPlayerAfkStateChanged, true);
  if (sitter == Sitter::Player) {
    suspendTimers[seat].Stop();
    if (was != sitter) GiveTurnBack(seat);
  }
  TryBotAction();
}

void DoviGameSession::GiveTurnBack(int seat) {
  if (seat == MyPlayerIndex()) InvokeGameEventSafely(OnLocalPlayerAfkStateChanged, false);
  if (seat != SeatToAct()) return;
  if (!isTurnGivenBack) StartTimerOfTurn(true);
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
  } else if (GetProxyRank(MyPlayerIndex(), seat) == 0) {
    SendCall("Net_ForceGiveUp", {seat});
  }
}

void DoviGameSession::StopAllSuspendTimers() {
  for (RoutineHandle& timer : suspendTimers) timer.Stop();
}

void DoviGameSession::Net_ForceGiveUp(int32_t seat) {
  if (!IsSeat(seat) || CallerSeat() < 0) return;
  auto due = attendance.GiveUpDue(seat);
  bool isDue = due && Time() >= *due - kTick;
  if (isDue || CallerSeat() == seat) ForceGiveUp(seat);
}

void DoviGameSession::ForceGiveUp(int seat) {
  if (!IsBot(seat) || HasGivenUp(seat)) return;
  SetSitter(seat, Sitter::GaveUp);
  if (seat == MyPlayerIndex() && currentPhase != GamePhase::MatchOver) Leave(kWasAway);
}

void DoviGameSession::Leave(std::string_view why) {
  if (currentPhase != GamePhase::MatchOver && !isBrokenOff) {
    if (IsFriendlyMatch())
      Link->Call("FriendlyMatch", "ClearActiveRoomCode", {}, {});
    else
      RequestMatchReward(TableConfigManager::GetActiveMode(), false, 0);
    Giveup();
  }
  *Farewell = why;
  Scenes::Load(menuScene);
}

void DoviGameSession::EnableHardBotTakeover(int seat) {
  if (IsSeat(seat)) attendance.Set(seat, Sitter::Left);
}

void DoviGameSession::DisableBotTakeover(int seat) {
  if (IsSeat(seat)) attendance.Set(seat, Sitter::Player);
}

}  // namespace match
