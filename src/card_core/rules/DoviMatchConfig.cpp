#include "card_core/rules/DoviMatchConfig.h"

#include "card_core/rules/GameModes.h"

namespace card_core {

DoviMatchConfig& DoviMatchConfig::I() {
  static DoviMatchConfig instance;
  return instance;
}

void DoviMatchConfig::ApplyRules(std::string_view modeName, int winsNeeded, bool persist) {
  if (winsNeeded <= 0) return;
  WinsNeeded = winsNeeded;
  if (!persist || !Preferences) return;
  if (!modeName.empty()) Preferences->SetString(ActiveModePrefKey, std::string(modeName));
  Preferences->SetInt(ActiveWinsNeededPrefKey, winsNeeded);
  Preferences->Save();
}

std::optional<int> DoviMatchConfig::TryGetWinsNeededForMode(std::string_view modeName) {
  const GameMode* mode = GameModes::Find(modeName);
  return mode && mode->WinsNeeded > 0 ? std::optional(mode->WinsNeeded) : std::nullopt;
}

}  // namespace card_core
