// What came of a match whose end the player missed, and of which no table can tell any more.
#pragma once

#include <string>

namespace table::MissedMatch {

// What the player has at this moment of the match.
void Note();
// Who won, and what it brought since the last note; empty where no match was counted. Once.
std::string Tell();
void Forget();  // the player knows

}  // namespace table::MissedMatch
