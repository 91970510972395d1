#pragma once

#include <string>

#include "platform/objects/Event.h"

namespace platform {

// Words for the player: nothing here took a link or a text, so that it lies in the clipboard now.
Event<const std::string&>& OnCopiedInstead();

}  // namespace platform
