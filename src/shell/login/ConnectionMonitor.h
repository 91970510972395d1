// What a lost connection means for the screen that the player is on.
#pragma once

#include <string>

#include "framework/net/DisconnectReason.h"
#include "platform/objects/Node.h"

namespace shell {

// At the match table, and while an account is being recovered, it reconnects without leaving the scene: one
// attempt at a time, 3 s apart. Everywhere else it loads the login scene.
class ConnectionMonitor : public Component {
 public:
  std::string loginSceneName = "LoginScene";
  std::string gameSceneName = "GameScene - Copy";

  void OnStart() override;

  // Online, but the server no longer has the match that the table shows.
  static bool IsTableDead();

 private:
  void HandleDisconnection(DisconnectReason reason);
  void LeaveDeadTable();
  Routine TryReconnectInGame();
  RoutineHandle reconnecting;
};

// Logs when and how the connection or a match was lost. One object for the whole run of the app.
class SessionDebugger : public Component {
 public:
  void OnCreate() override;
  void OnEnable() override;
  void OnFrame() override;
  void OnDisable() override;
  void OnDestroy() override;

 private:
  static inline Ref<SessionDebugger> instance;
  void OnDisconnected(DisconnectReason reason);
  std::string Duration(const char* none) const;

  Subscription subscription;
  double sessionStartTime = -1;
  bool lastSessionState = false;
};

}  // namespace shell
