// One player's app without a screen. It takes orders and reports on its standard input and output, a line
// each.
//
//   play MODE         looks for a match; again and again, should one not come about
//   host              opens a room for friends
//   join CODE         enters it
//   start             lets the room's match begin
//   silent SECONDS    the player looks away
//   sleep SECONDS     the app is in the background
//   offline SECONDS   the app has no connection
//   speed N           its clock runs N times as fast
//   at TIME           asks what was on the table at that time of the match
//
//   online            logged in, and in no match
//   room CODE         the answer to "host"
//   waiting           for the match, in its lobby
//   table SECONDS TIME STATE     at the table and up to date, so long after the program's start
//   was TIME STATE    the answer to "at": whose turn it was and a hash of all cards and scores
//   round N           was played to its end
//   left              has given up
//   over              the match has come to its end
//   missed            the match had ended before the app was back
//   agrees            with its match, what its screen shows
//   differs TEXT      what its screen shows otherwise than the match is
//   error TEXT        something in the log that shouldn't be there
#pragma once

#include "tools/soak/Options.h"

namespace soak {

int RunClient(const Options& options);

}  // namespace soak
