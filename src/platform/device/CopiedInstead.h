#pragma once

#include <string>

#include "platform/objects/Event.h"

namespace platform {

// No program could open a link or send a text, so it was copied to the clipboard: a sentence that says so.
Event<const std::string&>& OnCopiedInstead();

}  // namespace platform
