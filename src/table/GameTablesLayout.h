// The cards of the page of tables.
#pragma once

#include "table/GameTables.h"

namespace table {

// Asleep, in a column of their own.
Node& BuildTableCards(Node& content, const std::vector<match::GameModeConfig>& tables);

}  // namespace table
