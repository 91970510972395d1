// What the app takes from here when it starts.
#pragma once

#include "shell/menu/MenuParts.h"
#include "table/TableParts.h"

namespace profile {

void JoinMenu(shell::MenuParts& menu);
void JoinTable(table::TableParts& table);

}  // namespace profile
