// The settings of the match being played, and the names under which players declare a mode's switches.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace card_core {

// Where settings outlive the app's run. Filled at start with the device's preferences.
class IPreferenceStore {
 public:
  virtual ~IPreferenceStore() = default;
  virtual void SetString(const std::string& key, const std::string& value) = 0;
  virtual void SetInt(const std::string& key, int value) = 0;
  virtual void Save() = 0;
};

struct DoviMatchConfig {
  static DoviMatchConfig& I();  // the one instance, main thread only

  int WinsNeeded = 3;                       // round wins, or points in Shelem and Tarneeb
  float RoundEndDelay = 2.5f;               // seconds after a round is scored
  IPreferenceStore* Preferences = nullptr;  // outlives the matches; without one nothing is kept

  // Does nothing without wins. `persist` keeps the number, and the name if there is one, for the next run.
  void ApplyRules(std::string_view modeName, int winsNeeded, bool persist);
  // The number built in for a mode or a table.
  static std::optional<int> TryGetWinsNeededForMode(std::string_view modeName);

  // The hands that win a match among friends, as its host chooses.
  static constexpr int FriendlyHands[] = {1, 3, 5, 7}, UsualFriendlyHands = 5;

  static constexpr const char* ActiveModePrefKey = "ActiveTableModeName";
  static constexpr const char* ActiveWinsNeededPrefKey = "ActiveMatchWinsNeeded";

  static constexpr const char* CoupOnCutInputKey = "CoupOnCut";
  static constexpr const char* CoupOnJackInputKey = "CoupOnJack";
  static constexpr const char* UpsideRevolutionInputKey = "UpsideRevolution";
  static constexpr const char* UpsideBlindHakemInputKey = "UpsideBlindHakem";
  static constexpr const char* UpsideFlameInputKey = "UpsideFlame";
  static constexpr const char* TreasureStarsInputKey = "TreasureStars";
  static constexpr const char* TreasureBombInputKey = "TreasureBomb";
  static constexpr const char* TreasureGoldenInputKey = "TreasureGolden";
  static constexpr const char* ThunderTenCardInputKey = "ThunderTenCard";
  static constexpr const char* ThunderSpeedRumbleInputKey = "ThunderSpeedRumble";
  static constexpr const char* ZodarDevilCardInputKey = "ZodarDevilCard";
  static constexpr const char* ZodarJokerCountInputKey = "ZodarJokerCount";
  static constexpr const char* ZodarHandSizeInputKey = "ZodarHandSize";
  static constexpr const char* ZodarChamberCountInputKey = "ZodarChamberCount";
  static constexpr const char* ZodarTurnSecondsInputKey = "ZodarTurnSeconds";
};

}  // namespace card_core
