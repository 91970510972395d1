// Whether the player may write to others: the server may ask for a verified phone number first.
//
// Everybody who sends asks RequestSendPermission just before. Until the server has told, nobody may send.
#pragma once

#include "platform/objects/Event.h"

namespace profile::ChatPhoneAccess {

void Bootstrap();  // once, at the start of the app: from then on the server is asked again and again
void Refresh();    // something has changed, such as the player's number: forgets the answer and asks anew

bool IsReady();  // the server has told
bool RequireVerifiedPhone();
bool HasVerifiedPhone();
bool CanSend();
bool RequiresPhoneRegistration();
const char* BlockReason();  // for the player

// CanSend; where a number is missing, whoever registers phones hears of it too.
bool RequestSendPermission();

Event<>& Changed();
Event<>& RegistrationRequested();

}  // namespace profile::ChatPhoneAccess
