#include "card_core/model/Card.h"

namespace card_core {
namespace {

std::string RankText(Rank rank) {
  switch (rank) {
    case Rank::Jack: return "J";
    case Rank::Queen: return "Q";
    case Rank::King: return "K";
    case Rank::Ace: return "A";
    default: return std::to_string(static_cast<int>(rank));
  }
}

}  // namespace

std::string Card::ToShortString() const {
  return *this ? RankText(Rank()) + "CDHS"[ToIndex(Suit())] : std::string();
}

std::string Card::ToEmojiString() const {
  static constexpr const char* kSigns[] = {"♣", "♦", "♥", "♠"};
  return *this ? RankText(Rank()) + kSigns[ToIndex(Suit())] : std::string();
}

}  // namespace card_core
