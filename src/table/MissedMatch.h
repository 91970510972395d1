// What came of a match whose end the player missed, and of which no table can tell any more.
#pragma once

#include <string>

namespace table::MissedMatch {

// What the player has at this moment of the match.
void Note();
// Who won, and what it brought since the last note, or that the match was broken off and its price came back;
// empty where neither is so. Once.
std::string Tell();
void Forget();  // the player knows

}  // namespace table::MissedMatch
