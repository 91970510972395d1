// What a full trick, a decided round and a won match lead to.
#include <fmt/format.h>

#include "card_core/rules/DoviMatchConfig.h"
#include "match/DoviGameSession.h"
#include "platform/Log.h"
#include "platform/device/Preferences.h"

namespace match {
namespace {

constexpr double kTrickSeconds = 1.5;  // a full trick stays on the table
constexpr const char* kFirstMatchKey = "IsFirstMatchEverPlayed";

void RefreshBalances() {
  Services->RefreshCurrencies(Bind(Services, [] { Services->RefreshProgress({}); }));
}

}  // namespace

// The new trick is in place, and nobody is on turn, before anybody hears of the last card.
int DoviGameSession::CompleteTrick() {
  StopGameplayTimer();
  int winner = currentTrick->DetermineWinner();
  int points = gameRules->GetTrickPoints(*currentTrick, round.trickNumber + 1);
  int team = players[winner].TeamIndex();
  ++round.tricks[team];
  round.points[team] += points;
  ++round.trickNumber;

  if (auto newTrump = gameRules->TryGetTrumpAfterTrick(*currentTrick)) {
    round.pendingTrumpCoup = true;
    trumpSuit = *newTrump;
  }
  auto seed =
      static_cast<int32_t>(static_cast<uint32_t>(round.trickNumber) + static_cast<uint32_t>(roundSeed) * 31u);
  round.pendingBonusCards = gameRules->GrantBonusCards(players, round.tricks[0], round.tricks[1], seed);

  currentTurnIndex = -1;
  currentTrick.emplace(*gameRules, trumpSuit);
  round.validCuts = 0;
  return winner;
}

Routine DoviGameSession::IE_CompleteTrickTransition(int winner) {
  InvokeGameEventSafely(OnTrickWon, winner, round.tricks[0], round.tricks[1]);
  if (std::exchange(round.pendingTrumpCoup, false)) InvokeGameEventSafely(OnTrumpCoup, winner, trumpSuit);
  if (CardList granted = std::exchange(round.pendingBonusCards, {}); !granted.empty())
    InvokeGameEventSafely(OnBonusCardsGranted, granted);
  co_await IEWait(kTrickSeconds);

  auto roundWinner = gameRules->TryGetRoundWinnerByPoints(round.tricks[0], round.tricks[1], round.points[0],
                                                          round.points[1], players[hakemIndex].TeamIndex());
  if (roundWinner)
    co_await IE_EndRound(*roundWinner);
  else
    SetNextTurn(winner);
}

RoundContext DoviGameSession::GetRoundContext(int winningTeam) const {
  int hakemTeam = players[hakemIndex].TeamIndex();
  return {.TrickWinningTeam = winningTeam,
          .Team0Tricks = round.tricks[0],
          .Team1Tricks = round.tricks[1],
          .HakemTeam = hakemTeam,
          .WinningBid = winningBid,
          .Team0Points = round.points[0] + (hakemTeam == 0 ? round.discardedPoints : 0),
          .Team1Points = round.points[1] + (hakemTeam == 1 ? round.discardedPoints : 0)};
}

Routine DoviGameSession::IE_EndRound(int winningTeam) {
  StopGameplayTimer();
  if (TutorialHandlesRoundEnd(winningTeam)) co_return;
  RoundScore score = gameRules->ScoreRound(GetRoundContext(winningTeam));
  team0MatchScore += score.Team0Delta;
  team1MatchScore += score.Team1Delta;
  hakemIndex = gameRules->GetNextHakem(roundDealerIndex, players[hakemIndex].TeamIndex(), score.WinningTeam,
                                       kSeatCount);
  ReportRoundHashForDesyncCheck();

  SetPhase(GamePhase::RoundOver);
  PlaySound("RoundEndAudio", [](IMatchAudio& audio) { audio.PlayRoundEnd(); });
  InvokeGameEventSafely(OnRoundOver, score.WinningTeam);
  bool isTeam0 = score.WinningTeam == 0;
  InvokeGameEventSafely(OnRoundScored, score.WinningTeam, isTeam0 ? score.Team0Delta : score.Team1Delta,
                        isTeam0 ? team0MatchScore : team1MatchScore);
  co_await IEWait(DoviMatchConfig::I().RoundEndDelay);

  if (auto winner =
          gameRules->TryGetMatchWinner(team0MatchScore, team1MatchScore, DoviMatchConfig::I().WinsNeeded)) {
    EndMatch(*winner);
    co_return;
  }
  redealCountInCurrentHand = 0;
  ++currentHandInRound;
  roundSeed = GenerateDeterministicSeed();
  IECall(IE_StartRound());
}

// --- The match

void DoviGameSession::EndMatch(int winnerTeam) {
  SetPhase(GamePhase::MatchOver);
  StopAllSuspendTimers();

  int own = MyPlayerIndex();
  int team = IsSeat(own) ? players[own].TeamIndex() : -1;
  bool isWinner = IsZodarMode() ? own >= 0 && own == zodarGame->Winner() : team == winnerTeam;
  int points =
      IsZodarMode() ? isWinner : gameRules->GetRewardPoints(team == 1 ? team1MatchScore : team0MatchScore);
  PlaySound("MatchResultAudio", [&](IMatchAudio& audio) { isWinner ? audio.PlayWin() : audio.PlayLose(); });
  if (IsSeat(own)) ClaimReward(isWinner, points);
  InvokeGameEventSafely(OnMatchOver, winnerTeam);

  RunPresentationSafely("MatchEndChat", [&] {
    std::string room = ClientFlexData["MatchInfo"]["ChatRoomId"].asString();
    auto isPerson = [this](const Player& player) { return !IsBot(player.Index); };
    if (!room.empty() && std::count_if(players.begin(), players.end(), isPerson) > 1)
      Services->PrepareMatchChat("match_" + room);
  });

  if (IsSandboxMode()) return InvokeGameEventSafely(OnMatchSettled, std::nullopt);
  auto info = GetFinishInfo();
  if (!info) return;
  if (Preferences::GetInt(kFirstMatchKey) == 0) {
    Preferences::SetInt(kFirstMatchKey, 1);
    Preferences::SetInt("HasCompletedFirstGame", 1);
  }
  FinishGame(info);
}

void DoviGameSession::ClaimReward(bool isWinner, int points) {
  if (IsFriendlyMatch()) return;
  std::string modeName = Preferences::GetText(DoviMatchConfig::ActiveModePrefKey);
  if (!DoviMatchConfig::TryGetWinsNeededForMode(modeName))
    return Log::Error(
        "[Reward] Could not resolve the active table mode after reconnect; reward request was not sent.");
  if (auto mode = TableConfigManager::GetActiveMode())
    RequestMatchReward(mode, isWinner, points);
  else
    RequestMatchReward(modeName, CurrencyType::Coin, isWinner, points, std::nullopt);
}

void DoviGameSession::RequestMatchReward(const std::optional<GameModeConfig>& modeConfig, bool isWinner,
                                         int myPoints) {
  if (modeConfig)
    RequestMatchReward(modeConfig->modeName, modeConfig->rewardType, isWinner, myPoints, modeConfig);
}

void DoviGameSession::RequestMatchReward(const std::string& modeName, CurrencyType rewardType, bool isWinner,
                                         int myPoints, const std::optional<GameModeConfig>& modeConfig) {
  if (IsSandboxMode() || std::exchange(rewardClaimed, true)) return;
  FlexData claim;
  claim.Set("ModeName", modeName);
  claim.Set("IsWinner", isWinner);
  claim.Set("MyPoints", myPoints);
  claim.Set("RewardType", static_cast<int32_t>(rewardType));
  if (modeConfig) {
    claim.Set("RewardAmount", modeConfig->rewardAmount);
    claim.Set("XpReward", modeConfig->xpReward);
    claim.Set("WinTrophy", modeConfig->winTrophy);
    claim.Set("LoseTrophyPenalty", modeConfig->loseTrophyPenalty);
  }
  // The player may have left the table when the answer comes.
  Link->Call("Economy", "ClaimMatchReward", {claim}, Bind(Services, [](const RPCCallBack& reply) {
               if (reply.Success) Services->RefreshCurrencies({});
             }));
}

// The server counts a score for each team of its own, and the seat of a team's first member tells which side
// that is.
std::optional<FinishInfo> DoviGameSession::GetFinishInfo() const {
  FinishInfo info;
  for (const SessionTeam& team : Teams) {
    int seat = 0;
    while (MemberAt(seat) && MemberAt(seat)->TeamId != team.TeamId) ++seat;
    if (!MemberAt(seat)) {
      Log::Error(fmt::format("Missing member for finished team {}", team.TeamId));
      return std::nullopt;
    }
    int score = TeamOfSeat(seat) == 1 ? team1MatchScore : team0MatchScore;
    if (IsZodarMode()) score = seat == zodarGame->Winner();
    info.SetTeamScore(team.TeamId, static_cast<float>(std::max(score, 0)));
  }
  return info;
}

// All clients reach the end of a match before the server can have heard of it.
void DoviGameSession::BreakOff() {
  if (currentPhase == GamePhase::MatchOver || std::exchange(isBrokenOff, true)) return;
  StopGameplayTimer();
  StopAllSuspendTimers();
  botTurn.Stop();
  InvokeGameEventSafely(OnMatchBrokenOff);
}

void DoviGameSession::OnSessionEnd() { BreakOff(); }

// The server has settled the match: what it changed is read anew, and once more when a chest came of it.
void DoviGameSession::OnFinishedGame(const std::optional<FinishResult>& result) {
  BreakOff();
  InvokeGameEventSafely(OnMatchSettled, result);
  RefreshBalances();
  Services->RefreshGacha(Bind(Services, [](bool succeeded) {
    if (succeeded) RefreshBalances();
  }));
}

}  // namespace match
