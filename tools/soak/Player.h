// Plays a match through its session, without a screen: any allowed move, after 0.3 to 2.2 seconds.
#pragma once

#include <random>

#include "match/DoviGameSession.h"

namespace soak {

class Player {
 public:
  explicit Player(unsigned seed) : random(seed) {}

  void Play(match::DoviGameSession& session);  // once a frame

  bool isSilent = false;  // looks away
  // Whoever wrote this player's app means no good: it also makes calls that no app of ours would make.
  bool isRogue = false;

 private:
  int Draw(int limit) { return static_cast<int>(random() % static_cast<unsigned>(limit)); }
  void Act(match::DoviGameSession& session);
  void Disturb(match::DoviGameSession& session);

  std::mt19937 random;
  double actsAt = 0, disturbsAt = 0;  // on the app's clock
};

}  // namespace soak
