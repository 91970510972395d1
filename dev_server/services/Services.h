// Each of these makes one family of requests work; most live in the source file of their name.
#pragma once

#include "dev_server/Summaries.h"

namespace dev_server {

void AddLogin(Server& server);
void AddProfiles(Server& server);
void AddEdits(Server& server);  // the players' own changes of data trees and resources
void AddFriends(Server& server);
void AddGameRequests(Server& server);
void AddChatRooms(Server& server);
void AddInbox(Server& server);
void AddMarket(Server& server);
void AddLeaderboards(Server& server);
void AddInvites(Server& server);
void AddPhone(Server& server);
void AddReports(Server& server);
void AddFriendlyRooms(Server& server);
void AddMatchEconomy(Server& server);
void AddCurrencies(Server& server);
void AddBoosters(Server& server);
void AddGachaInventory(Server& server);

// Both leave the old one when the new one won't do.
void SetNickname(Account& account, std::string_view nickname);
void SetAvatar(Account& account, const std::string& avatar);
// Adds to a number that clients count by themselves. Of the server's own ones they get the true value back.
void EarnResource(Server& server, Account& account, const std::string& name, double amount);

// "Accepted", "Requested", "RequestPending" or "NotRelate": what the other player is to me.
const char* RelationName(const Account& me, const Account& other);

// "booster_gold": multiplies what the account's matches bring, for its hours.
void GrantBooster(Server& server, Account& account, const std::string& boosterId);
// For a won match, if there is room for another one.
void GiveChest(Account& account);

}  // namespace dev_server
