// The player's own name and portrait, what others see of the player, and the profiles of others.
#pragma once

#include <string>

#include "framework/data/FlexData.h"
#include "platform/objects/Event.h"

namespace profile::ProfileManager {

const std::string& Nickname();
std::string CurrentAvatarKey();                  // "Avatar01" while none is chosen
Event<const std::string&>& OnNicknameChanged();  // with the new one
Event<const std::string&>& OnAvatarChanged();    // with its key

// Fills what a new account lacks, once the server has answered, and raises both events. From then on others
// see each change of experience and trophies.
void Initialize(const std::string& defaultNickname, const std::string& defaultAvatarKey);

// A name of 2 to 20 letters, without the space around it; any other is ignored. Only the first one is free:
// whoever sets another has let the player pay for it.
void SetNickname(std::string_view newName);
bool IsNewNameFree();
// Pays for it and sets it, also where the screen is gone by then or the answer comes late. `done` hears
// whether that has worked.
void BuyNickname(const std::string& newName, Callback<bool> done);
void SetAvatar(const std::string& avatarKey);  // one that the player owns
bool HasAvatar(std::string_view avatarKey);
void SyncPublicProfile();

// The server's answer about anybody; none when there is none to be had, or none in time.
void FetchUserProfileNetwork(const std::string& targetAccountId, Callback<const FlexData*> onComplete);

}  // namespace profile::ProfileManager
