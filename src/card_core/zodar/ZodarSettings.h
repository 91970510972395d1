// The cards and limits of a Zodar match, bounded to what can be played.
#pragma once

namespace card_core {

struct ZodarSettings {
  static constexpr int CopiesPerRank = 6;
  static constexpr int MaxCardsPerPlay = 3;
  static constexpr int MaxJokers = 4;
  static constexpr int MinChambers = 2;
  static constexpr int MaxChambers = 12;
  static constexpr float DefaultTurnSeconds = 20.0f;

  ZodarSettings() : ZodarSettings(false, 2, 5, 6, DefaultTurnSeconds) {}
  ZodarSettings(bool devilCard, int jokerCount, int handSize, int chamberCount, float turnSeconds);

  static int Clamp(int value, int min, int max) { return value < min ? min : value > max ? max : value; }

  bool DevilCard;
  int JokerCount;
  int DeckSize;
  int HandSize;
  int ChamberCount;
  float TurnSeconds;
};

}  // namespace card_core
