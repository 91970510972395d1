// Finds out who has won a match: plays the server's log through the match's own rules, without table or bots.
#pragma once

#include "framework/store/MatchLog.h"

namespace referee {

// The "Finish" that an honest app would send by now, and in "Giveup" the numbers of those players who had
// lost their seats before the end. Empty while the match isn't over.
framework::JsonObject ResultOf(const framework::MatchLog& log);

// The "Finish" in a frame that an app sends; empty for any other.
framework::JsonObject FinishIn(framework::ByteView frame);

}  // namespace referee
