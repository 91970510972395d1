// What the app takes from here when it starts.
#pragma once

#include "shell/login/LoginRoad.h"
#include "shell/menu/MenuParts.h"
#include "table/TableParts.h"

namespace profile {

void JoinLogin(shell::LoginRoad& road);
void JoinMenu(shell::MenuParts& menu);
void JoinTable(table::TableParts& table);

}  // namespace profile
