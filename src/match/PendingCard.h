// The player's own card, from the tap until the server has relayed it. It lies on the table already.
#pragma once

#include <cstdint>

#include "card_core/model/Card.h"

namespace match {

// Counts in real time, whatever the session's clock does: one more try when the echo is late, then the card
// comes back.
class PendingCard {
 public:
  explicit operator bool() const { return static_cast<bool>(card); }
  card_core::Card Card() const { return card; }
  int32_t ActionId() const { return actionId; }    // counts the player's cards in this match
  int32_t TurnToken() const { return turnToken; }  // of the turn for which it was played

  void Begin(card_core::Card played, int32_t action, int32_t token);
  void Clear() { *this = {}; }

  enum class Due { Nothing, Retry, TakeBack };
  // Once a frame. While the echo may still be on its way, offline or in a catch-up, both waits begin again.
  Due Watch(bool isEchoDelayed, double retrySeconds, double timeoutSeconds);

 private:
  card_core::Card card;
  int32_t actionId = 0;
  int32_t turnToken = -1;
  double begun = 0;
  bool wasRetried = false;
};

}  // namespace match
