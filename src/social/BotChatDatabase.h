// Goodbye lines for bots after a match.
#pragma once

#include <string>

namespace social::BotChatDatabase {

std::string GetRandomGoodbye();

}  // namespace social::BotChatDatabase
