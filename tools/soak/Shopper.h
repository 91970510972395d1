// A player who buys: the whole app without a display, whose buttons are tapped at random. It takes orders on
// its standard input and reports on its standard output, a line each.
//
//   settle            no more taps: wait until everything has come to rest, then buy something once more
//
//   menu              has come to the menu
//   tap NAME          has just touched that button
//   settled ACCOUNT COINS CASH     what the counters show at the end
//   stuck WHY         it doesn't come to rest
//   error TEXT        something in the log that shouldn't be there
#pragma once

#include "tools/soak/Options.h"

namespace soak {

int RunShopper(const Options& options);

}  // namespace soak
