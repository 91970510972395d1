// Tables of friends that chats invite to: which of them are known to be closed, or to play already.
#pragma once

#include <string>

#include "platform/objects/Event.h"

namespace social::Invitations {

void Accept(const std::string& code);  // leads into the room
bool IsOver(const std::string& code);
void TellOver(const std::string& code);
Event<>& OnOver();

}  // namespace social::Invitations
