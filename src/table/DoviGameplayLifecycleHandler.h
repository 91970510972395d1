// Keeps a sign of life while the player is at the table. The next start of the app reads from it whether the
// match may be rejoined; here it decides what a return from the background means.
#pragma once

#include "match/DoviGameSession.h"

namespace table {

class DoviGameplayLifecycleHandler : public Component {
 public:
  static constexpr char LastActiveTimePref[] = "LastActiveTime",
                        LastSessionIdHashPref[] = "LastSessionIdHash";

  Ref<DoviGameSession> gameSession;
  std::string loginSceneName = "LoginScene";
  float pauseThreshold = 1.5f;       // a longer gap between two frames is a return from the background
  float heartbeatSaveInterval = 30;  // between two savings to disk

  void OnStart() override;
  void OnFrame() override;
  void OnPause(bool isPaused) override;
  void OnQuit() override { WriteHeartbeat(true); }

 private:
  void WriteHeartbeat(bool flushToDisk);
  bool LeaveAfterLongAbsence();  // true where the match is given up
  void HandleResume();
  Routine HeartbeatRoutine();
  Routine CheckNetworkOnResumeRoutine();

  double lastRealTime = 0, lastResumeTriggerTime = -1, lastHeartbeatSaveTime = 0;
  TimeSpan clockError;  // of the device, as it was when the server could last be asked
  bool hasLeft = false;
};

}  // namespace table
