// What bots say when a match is over.
#pragma once

#include <string>

namespace social::BotChatDatabase {

std::string GetRandomGoodbye();

}  // namespace social::BotChatDatabase
