#include "table/DoviGameplayLifecycleHandler.h"

#include "platform/device/Preferences.h"
#include "platform/objects/Frame.h"
#include "platform/time/Clock.h"
#include "server_client/core/QuarnServer.h"

namespace table {
namespace {

constexpr double kHeartbeat = 2;
constexpr double kResumeOnce = 1;  // a pause callback and a frame gap tell of the same return

}  // namespace

void DoviGameplayLifecycleHandler::OnStart() {
  lastRealTime = lastHeartbeatSaveTime = Clock::RealTime();
  Run(HeartbeatRoutine());
}

void DoviGameplayLifecycleHandler::WriteHeartbeat(bool flushToDisk) {
  // Whoever has left for good must not look present to the next start. Without a hash there is no match that
  // could be lost: it is a lesson, or the link was down when the table opened.
  if (hasLeft || (gameSession && !gameSession->IdHash)) return;
  if (QuarnServer::IsOnline()) clockError = Clock::UtcNow() - QuarnServer::ServerTime_utc();
  Preferences::SetText(LastActiveTimePref, (Clock::UtcNow() - clockError).Iso());
  if (gameSession) Preferences::SetInt(LastSessionIdHashPref, gameSession->IdHash);
  if (!flushToDisk) return;
  Preferences::Save();
  lastHeartbeatSaveTime = Clock::RealTime();
}

Routine DoviGameplayLifecycleHandler::HeartbeatRoutine() {
  while (true) {
    WriteHeartbeat(Clock::RealTime() - lastHeartbeatSaveTime >= heartbeatSaveInterval);
    co_await Seconds(kHeartbeat);
  }
}

void DoviGameplayLifecycleHandler::OnFrame() {
  if (hasLeft) return;
  if (Clock::RealTime() - lastRealTime > pauseThreshold) HandleResume();
  if (!hasLeft) lastRealTime = Clock::RealTime();
}

void DoviGameplayLifecycleHandler::OnPause(bool isPaused) {
  if (isPaused)
    WriteHeartbeat(true);
  else
    HandleResume();
}

bool DoviGameplayLifecycleHandler::LeaveAfterLongAbsence() {
  float limit = gameSession ? gameSession->afkKickTimeout : match::kSeatIsKept;
  bool isKicked = !gameSession || gameSession->enableAfkKick;
  // A match that is over can't be given up any more: its result waits. So does a lesson, and nobody waits
  // there.
  if (gameSession && (gameSession->CurrentPhase() == GamePhase::MatchOver || gameSession->IsSandboxMode()))
    isKicked = false;
  if (!isKicked || Clock::RealTime() - lastRealTime <= limit) return false;
  hasLeft = true;
  *Farewell = kWasAway;
  if (gameSession) gameSession->Giveup();
  QuarnServer::Flush();  // the word must be out before the link is closed
  QuarnServer::Disconnect(true);
  Scenes::Load(loginSceneName);
  return true;
}

void DoviGameplayLifecycleHandler::HandleResume() {
  // First of all: a fresh sign of life would hide how long it was.
  if (hasLeft || LeaveAfterLongAbsence()) return;
  double now = Clock::RealTime();
  if (lastResumeTriggerTime >= 0 && now - lastResumeTriggerTime < kResumeOnce) return;
  lastResumeTriggerTime = now;
  StopAllRoutines();
  Run(CheckNetworkOnResumeRoutine());
  Run(HeartbeatRoutine());
}

Routine DoviGameplayLifecycleHandler::CheckNetworkOnResumeRoutine() {
  co_await NextFrame();
  bool needsLink = !gameSession || !gameSession->IsSandboxMode();
  if (needsLink && !QuarnServer::IsConnected()) Scenes::Load(loginSceneName);
}

}  // namespace table
