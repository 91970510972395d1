// What a lost connection means for the screen that the player is on.
#pragma once

#include <string>

#include "framework/net/DisconnectReason.h"
#include "platform/objects/Node.h"

namespace shell {

// At the match table, and while an account is being recovered, it connects again in place: one attempt at a
// time, three seconds apart. Anywhere else it goes back to the login.
class ConnectionMonitor : public Component {
 public:
  std::string loginSceneName = "LoginScene";
  std::string gameSceneName = "GameScene - Copy";

  void OnStart() override;

  // Online, but the match of the table on the screen has ended meanwhile: nobody will ever tell it.
  static bool IsTableDead();

 private:
  void HandleDisconnection(DisconnectReason reason);
  void LeaveDeadTable();
  Routine TryReconnectInGame();
  RoutineHandle reconnecting;
};

// Writes down when and how the connection or a match was lost. One for the whole run.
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
