// How messages describe people and clans. Every service sends the same forms.
#pragma once

#include "dev_server/Server.h"

namespace dev_server {

// {"AccountId","UniqueId","IsOnline","Nickname","Avatar","Resources"}
JsonObject Summary(Server& server, const Account& account);
// The clan of a player with the player's role in it; an empty object without one.
JsonObject ClanSummary(Server& server, const Account& account);
// {"Info","ClanInfo"}, as friends and rows of boards carry them.
JsonObject Person(Server& server, const Account& account);
// Numbers by name, the form of "Resources" and "Resource".
JsonObject Resources(const Account& account);
double ClanScore(Server& server, const Clan& clan);

}  // namespace dev_server
