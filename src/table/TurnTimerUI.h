// The ring around the panel of the player whose turn it is, draining with the time that is left.
#pragma once

#include <array>

#include "match/TurnTimerManager.h"
#include "platform/ui/Image.h"

namespace table {

// Moves with every frame, and corrects itself to the session's timer only where it shows too much time.
class TurnTimerUI : public Component {
 public:
  Ref<TurnTimerManager> manager;               // of the match that is shown
  std::array<Ref<Image>, 4> playerFillImages;  // by the panels' places
  float authoritativeSnapThresholdSeconds = 0.35f;

  // The panel whose player is to act; -1 for none. Called at every change of turn.
  void SetCurrentPlayer(int playerIndex);

  void OnCreate() override;
  void OnFrame() override;

 private:
  Image* Ring() const;
  void HideRings();
  void Reset();
  void Fill(float remaining);

  float totalDuration = 0;
  float visualRemaining = 0;
  int currentPlayerIndex = -1;
  bool isRunning = false;
  bool hasVisualSample = false;
};

}  // namespace table
