// Arithmetic on sets of cards, whose places CardPlaces gives.
#pragma once

#include <bit>
#include <cstdint>

namespace card_core {

constexpr int kPlacesPerSuit = 16;
constexpr uint64_t kWeakestOfEachSuit = 0x0001000100010001;

constexpr uint64_t At(int place) { return uint64_t{1} << place; }
constexpr int SuitAt(int place) { return place / kPlacesPerSuit; }
constexpr uint64_t OfSuit(int suit) { return uint64_t{0xFFFF} << (suit * kPlacesPerSuit); }
constexpr uint64_t Below(int place) { return At(place) - 1; }
constexpr uint64_t Above(int place) { return ~Below(place) ^ At(place); }
inline int Lowest(uint64_t cards) { return std::countr_zero(cards); }
inline int Highest(uint64_t cards) { return 63 - std::countl_zero(cards); }
inline bool IsSingle(uint64_t cards) { return (cards & (cards - 1)) == 0; }

// How many cards of each suit, in the suit's 16 bits.
inline uint64_t CountBySuit(uint64_t cards) {
  cards -= (cards >> 1) & 0x5555555555555555;
  cards = (cards & 0x3333333333333333) + ((cards >> 2) & 0x3333333333333333);
  cards = (cards + (cards >> 4)) & 0x0F0F0F0F0F0F0F0F;
  return (cards + (cards >> 8)) & 0x00FF00FF00FF00FF;
}
inline int CountAt(uint64_t counts, int suit) {
  return static_cast<int>(counts >> (suit * kPlacesPerSuit) & 0xFF);
}

// The cards themselves and all weaker ones of their suits.
inline uint64_t UpTo(uint64_t cards) {
  cards |= (cards >> 1) & 0x7FFF7FFF7FFF7FFF;
  cards |= (cards >> 2) & 0x3FFF3FFF3FFF3FFF;
  cards |= (cards >> 4) & 0x0FFF0FFF0FFF0FFF;
  cards |= (cards >> 8) & 0x00FF00FF00FF00FF;
  return cards;
}

}  // namespace card_core
