// Whether the player may send chat messages: the server can require a verified phone number.
//
// Call RequestSendPermission before each message. It is false until the server has answered.
#pragma once

#include "platform/objects/Event.h"

namespace profile::ChatPhoneAccess {

void Bootstrap();  // once, at the start of the app: then asks the server every 15 s
void Refresh();    // forgets the answer and asks again, as when a phone was bound

bool IsReady();  // the server has answered
bool RequireVerifiedPhone();
bool HasVerifiedPhone();
bool CanSend();
bool RequiresPhoneRegistration();
const char* BlockReason();  // a text for the player

// Returns CanSend. When only a verified phone is missing, raises RegistrationRequested, which opens a popup;
// otherwise the player reads that the server hasn't answered yet.
bool RequestSendPermission();

Event<>& Changed();
Event<>& RegistrationRequested();

}  // namespace profile::ChatPhoneAccess
