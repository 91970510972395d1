#include "shell/login/ConnectionMonitor.h"

#include <fmt/format.h>

#include "match/Surroundings.h"
#include "platform/Log.h"
#include "platform/device/Device.h"
#include "platform/objects/Frame.h"
#include "platform/time/Clock.h"
#include "server_client/core/MatchBinding.h"
#include "server_client/core/QuarnServer.h"
#include "sessions/GameSessionBase.h"
#include "shell/login/LoginRoad.h"

namespace shell {

void ConnectionMonitor::OnStart() {
  Listen(QuarnServer::OnDisconnect(), [this](DisconnectReason reason) { HandleDisconnection(reason); });
  Listen(QuarnServer::OnLoginToServer(), [this] { LeaveDeadTable(); });
  // Whoever may not come back in place is told why by the login scene.
  for (auto* refusal :
       {&QuarnServer::OnForceUpdate(), &QuarnServer::OnLimitedAccount(), &QuarnServer::OnMaintenance(),
        &QuarnServer::OnNotFoundAccount(), &QuarnServer::OnOpenElsewhere()})
    Listen(*refusal, [this] {
      if (Scenes::Active() != loginSceneName) Scenes::Load(loginSceneName);
    });
  // The table can also be left without a connection, and nobody would tell the menu any more.
  if (Scenes::Active() == "Menu" && !QuarnServer::IsOnline()) Scenes::Load(loginSceneName);
}

void ConnectionMonitor::HandleDisconnection(DisconnectReason) {
  if (Scenes::Active() == loginSceneName) return;  // the login sees to it
  LoginRoad& road = LoginRoad::I();
  if (road.isSwitchingAccount && road.isSwitchingAccount()) return;
  bool inPlace =
      Scenes::Active() == gameSceneName ||
      std::any_of(road.staysInPlace.begin(), road.staysInPlace.end(), [](auto& stays) { return stays(); });
  if (inPlace) {
    if (!reconnecting.IsRunning()) reconnecting = Run(TryReconnectInGame());
  } else {
    Scenes::Load(loginSceneName);
  }
}

Routine ConnectionMonitor::TryReconnectInGame() {
  // An attempt ends by itself when it takes too long. A link that is up has to log in, or it is given up.
  constexpr int kPatience = 4;
  int waited = 0;
  while (!QuarnServer::IsOnline()) {
    bool isUp = QuarnServer::IsConnected();
    waited = isUp ? waited + 1 : 0;
    if (!QuarnServer::IsConnecting() && (!isUp || waited >= kPatience) &&
        Device::I().network->Reachable() != Reachability::None) {
      waited = 0;
      if (isUp) QuarnServer::Disconnect(true);
      QuarnServer::Connect();
    }
    co_await Seconds(3);
  }
}

bool ConnectionMonitor::IsTableDead() {
  auto* session = sessions::GameSessionBase::Instance();
  // A table that has heard of the end shows its result, or that there is none.
  if (!session || session->IsFinishedGame() || session->HasEnded()) return false;
  // The link may have gone before the match began on this device.
  bool neverBegan = !session->IsInit() && !session->IsSandboxMode() && !QuarnServer::HasGameSession();
  return QuarnServer::IsBoundMatchGone() || neverBegan;
}

void ConnectionMonitor::LeaveDeadTable() {
  if (Scenes::Active() != gameSceneName || !IsTableDead()) return;
  *match::Farewell = "بازی در نبود شما به پایان رسید.";
  Scenes::Load("Menu");
}

// --- SessionDebugger

namespace {

const char* YesNo(bool value) { return value ? "True" : "False"; }

void ErrorLines(std::initializer_list<std::string> lines) {
  for (auto& line : lines) Log::Error(line);
}

}  // namespace

void SessionDebugger::OnCreate() {
  if (!TakePlace(instance, *this)) return;
  node.KeepAcrossScenes();
}

void SessionDebugger::OnEnable() {
  subscription =
      Listen(QuarnServer::OnDisconnect(), [this](DisconnectReason reason) { OnDisconnected(reason); });
}

std::string SessionDebugger::Duration(const char* none) const {
  return sessionStartTime < 0 ? none : fmt::format("{:.1f}s", Clock::Time() - sessionStartTime);
}

void SessionDebugger::OnDisconnected(DisconnectReason reason) {
  ErrorLines({"[SessionDebugger] ❌ DISCONNECTED!", fmt::format("  → Reason: {}", NameOf(reason)),
              fmt::format("  → HasGameSession: {}", YesNo(QuarnServer::HasGameSession())),
              fmt::format("  → IsOnline: {}", YesNo(QuarnServer::IsOnline())),
              fmt::format("  → Session alive for: {}", Duration("N/A")),
              "  → StackTrace:\n" + Log::StackTrace()});
}

void SessionDebugger::OnFrame() {
  bool session = QuarnServer::HasGameSession();
  if (session == lastSessionState) return;
  lastSessionState = session;
  if (session) {
    sessionStartTime = Clock::Time();
    return;
  }
  ErrorLines({"[SessionDebugger] 🔴 SESSION LOST!",
              fmt::format("  → IsOnline: {}", YesNo(QuarnServer::IsOnline())),
              fmt::format("  → IsConnected: {}", YesNo(QuarnServer::IsConnected())),
              fmt::format("  → Duration: {}", Duration("unknown")),
              fmt::format("  → Frame: {}", Clock::FrameCount()), "  → StackTrace:\n" + Log::StackTrace()});
  sessionStartTime = -1;
}

void SessionDebugger::OnDisable() {
  QuarnServer::OnDisconnect().Remove(subscription);
  if (instance != this || Frame::IsQuitting()) return;
  ErrorLines({"[SessionDebugger] It was disabled, which must never happen.",
              "  → StackTrace:\n" + Log::StackTrace()});
}

void SessionDebugger::OnDestroy() {
  if (instance != this || Frame::IsQuitting()) return;
  ErrorLines({"[SessionDebugger] It was destroyed.",
              fmt::format("  → HasGameSession: {}", YesNo(QuarnServer::HasGameSession())),
              fmt::format("  → IsOnline: {}", YesNo(QuarnServer::IsOnline())),
              "  → StackTrace:\n" + Log::StackTrace()});
}

}  // namespace shell
