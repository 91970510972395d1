// Names of hosts become addresses on threads of their own: a slow name server never holds up anything else,
// and quitting doesn't wait for it.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "platform/Namespaces.h"

namespace platform {

// `found` gets the addresses as text, the preferred one first, none when there is no such host.
// It runs on the calling thread at once for an address, else later on a thread that nobody waits
// for: it should only post.
void LookUpHost(const std::string& host, std::function<void(std::vector<std::string> addresses)> found);

}  // namespace platform
