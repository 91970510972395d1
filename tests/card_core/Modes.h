// The modes of the game, for tests that hold for each of them: a new mode is tested without a word here.
#pragma once

#include <algorithm>
#include <string>
#include <typeindex>
#include <vector>

#include "card_core/rules/GameModes.h"

namespace card_core {

// One name for each set of rules.
inline std::vector<std::string> TrickModes() {
  std::vector<std::string> names;
  std::vector<std::type_index> known;
  for (const GameMode& mode : GameModes::All()) {
    auto owner = GameModes::CreateRules(mode.Name);
    const IGameRules& rules = *owner;
    std::type_index kind = typeid(rules);
    if (std::ranges::find(known, kind) != known.end()) continue;
    known.push_back(kind);
    names.emplace_back(mode.Name);
  }
  return names;
}

// And those that are no games of tricks.
inline std::vector<std::string> AllModes() {
  std::vector<std::string> names = TrickModes();
  for (const GameMode& mode : GameModes::All())
    if (mode.ForSingles) names.emplace_back(mode.Name);
  return names;
}

}  // namespace card_core
