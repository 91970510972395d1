// When things happen at the table, in seconds. Motions, words and sounds keep to these moments, and the
// recordings are made to them (tools/sounds/Table.cpp): after a change they have to be made anew.
#pragma once

namespace table::Moments {

// A played card has left the hand.
inline constexpr float kCardLands = 0.4f;
inline constexpr float kCutLands = 0.28f;  // one that beats the trick with a trump, heavily

// The last card of a trick has landed.
inline constexpr float kTrickRests = 0.5f;    // all four can be read
inline constexpr float kTrickGathers = 0.25f;  // each card, kTrickBetween after the one before
inline constexpr float kTrickBetween = 0.06f;
inline constexpr float kTrickFlies = 0.25f;  // to the winner's side

inline constexpr float kTrumpShows = 0.3f;  // after its choice: the panel has gone
inline constexpr float kRoundTold = 0.3f;   // after its end: the last trick has reached its place

inline constexpr float kStaysLifted = 3;  // whoever hasn't played a lifted card by then is told how

}  // namespace table::Moments
