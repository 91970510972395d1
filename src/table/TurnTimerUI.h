// The ring around the panel of the player whose turn it is, draining with the time that is left.
#pragma once

#include <array>

#include "match/TurnTimerManager.h"
#include "platform/ui/Image.h"

namespace table {

// Runs smoothly on the frame's clock between the ticks of the session's, and jumps only forward to the true
// time.
class TurnTimerUI : public Component {
 public:
  std::array<Ref<Image>, 4> playerFillImages;  // by the panels' places
  float authoritativeSnapThresholdSeconds = 0.35f;

  // The panel whose player is to act; -1 for none. Called at every change of turn.
  void SetCurrentPlayer(int playerIndex);

  void OnEnable() override;
  void OnDisable() override;
  void OnFrame() override;

 private:
  Image* Ring() const;
  void HideRings();
  void Reset();
  bool Subscribe();
  void Fill(float remaining);

  Ref<TurnTimerManager> manager;  // that of the match being played
  Subscription started, stopped;
  float totalDuration = 0;
  float visualRemaining = 0;
  int currentPlayerIndex = -1;
  bool isRunning = false;
  bool hasVisualSample = false;
};

}  // namespace table
