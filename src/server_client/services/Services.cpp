#include "server_client/services/Services.h"

#include <fmt/format.h>

#include "platform/Log.h"

namespace server_client {

void OnOptionalContent(Registry& registry, ContentStep step, Registry::Reader reader) {
  registry.OnContent(step, [reader = std::move(reader)](const JsonObject& content) {
    try {
      reader(content);
    } catch (const std::exception& error) {
      Log::Error(fmt::format("A part of the content can't be read: {}", error.what()));
    }
  });
}

void RegisterServices(Registry& registry) {
  AddABTesting(registry);
  AddChatRooms(registry);
  AddClan(registry);
  AddFirebase(registry);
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
