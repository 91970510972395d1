// The cards of the page of tables.
#pragma once

#include "shell/menu/GameTables.h"

namespace shell {

// Built inactive, in a column of their own.
Node& BuildTableCards(Node& content, const std::vector<match::GameModeConfig>& tables);

}  // namespace shell
