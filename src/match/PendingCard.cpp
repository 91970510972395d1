#include "match/PendingCard.h"

#include <algorithm>

#include "platform/Namespaces.h"
#include "platform/time/Clock.h"

namespace match {

void PendingCard::Begin(card_core::Card played, int32_t action, int32_t token) {
  card = played;
  actionId = action;
  turnToken = token;
  begun = Clock::RealTime();
  wasRetried = false;
}

PendingCard::Due PendingCard::Watch(bool isEchoDelayed, double retrySeconds, double timeoutSeconds) {
  if (isEchoDelayed) begun = Clock::RealTime();
  double waited = Clock::RealTime() - begun;
  retrySeconds = std::max(retrySeconds, 0.5);
  if (waited >= std::max(timeoutSeconds, retrySeconds + 0.5)) return Due::TakeBack;
  if (wasRetried || waited < retrySeconds) return Due::Nothing;
  wasRetried = true;
  return Due::Retry;
}

}  // namespace match
