// A look at any clan, from wherever its name stands.
#pragma once

#include <functional>
#include <string>

#include "platform/objects/Global.h"

namespace clans::ClanPreviewOpener {

// The clans' own menu sets it; until then nothing opens.
inline Global<std::function<void(const std::string& clanId)>> opener;

inline void Open(const std::string& clanId) {
  if (*opener && !clanId.empty()) (*opener)(clanId);
}

}  // namespace clans::ClanPreviewOpener
