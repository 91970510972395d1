// How each service joins the server client; for Services.cpp.
#pragma once

#include "server_client/core/Registry.h"

namespace server_client {

// For parts of the content that nobody needs to play: where one can't be read, that is logged, and the login
// goes on.
void OnOptionalContent(Registry& registry, ContentStep step, Registry::Reader reader);

void AddABTesting(Registry& registry);
void AddChatRooms(Registry& registry);
void AddClan(Registry& registry);
void AddFirebase(Registry& registry);
void AddFriends(Registry& registry);
void AddGooglePlay(Registry& registry);
void AddInbox(Registry& registry);
void AddInvites(Registry& registry);
void AddLobby(Registry& registry);
void AddMaintenance(Registry& registry);
void AddMarket(Registry& registry);
void AddPhoneNumber(Registry& registry);
void AddResources(Registry& registry);
void AddTimers(Registry& registry);

}  // namespace server_client
