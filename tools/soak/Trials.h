// What soak tries: each of these functions is one trial, in a process of its own. What it leaves in its data
// folder stays for whoever wants to know why something went wrong. It answers:
//
//   "Problem"             what went wrong, a line each; empty when all went well
//   "Said"                a line about it that is shown in any case
//   "Done", "Troubles"    what happened how often, to be summed up over all trials: {"taps": 12}
#pragma once

#include "platform/Json.h"
#include "tools/soak/Options.h"

namespace soak {

using platform::JsonObject;

// A match on a server of its own, with everything that can happen to the people at its table.
JsonObject RunMatch(const Options& options);
// An app dies in the tenth minute of a match and is started anew.
JsonObject RunReturn(const Options& options);
// Two players who spend money while everything breaks that can, and the accounts at the end.
JsonObject RunShopping(const Options& options);
// A shared world on bad links: whether all clients see at the end what its owners last set. It runs on the
// app's own clock.
JsonObject RunWorld(const Options& options);
// An app that visits every page, popup and button, while the answers of its game server go wrong one after
// another.
JsonObject RunAnswers(const Options& options);
// A page lies open while something happens elsewhere: all pages with all events.
JsonObject RunCompany(const Options& options);
size_t CompanySize();                    // so many encounters there are
std::string CompanyName(unsigned seed);  // "clan chat, a member leaves the clan"

}  // namespace soak
