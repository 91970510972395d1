#include "server_client/services/Services.h"

namespace server_client {

void RegisterServices(Registry& registry) {
  AddABTesting(registry);
  AddChatRooms(registry);
  AddClan(registry);
  AddFriends(registry);
  AddGooglePlay(registry);
  AddInbox(registry);
  AddInvites(registry);
  AddLobby(registry);
  AddMaintenance(registry);
  AddMarket(registry);
  AddPhoneNumber(registry);
  AddResources(registry);
  AddTimers(registry);
}

}  // namespace server_client
