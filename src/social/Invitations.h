// Invitations to friendly rooms in chats. Remembers which rooms have closed or begun to play.
#pragma once

#include <string>

#include "platform/objects/Event.h"

namespace social::Invitations {

void Accept(const std::string& code);  // joins the room
bool IsOver(const std::string& code);
void TellOver(const std::string& code);
Event<>& OnOver();

}  // namespace social::Invitations
