#include "server_client/core/Registry.h"

namespace server_client {

void RegisterServices(Registry&) {}

}  // namespace server_client
