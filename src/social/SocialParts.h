// What the app takes from here when it starts.
#pragma once

#include "match/Surroundings.h"
#include "shell/menu/MenuParts.h"
#include "table/TableParts.h"

namespace social {

void MakeKeptObjects();  // the rooms of chats and voices, and the phone gate
void JoinMenu(shell::MenuParts& menu);
void JoinMatch(match::MatchServices& services);
void JoinTable(table::TableParts& table);

}  // namespace social
