// The player's own name and portrait, the public profile that others see, and fetching other profiles.
#pragma once

#include <string>

#include "framework/data/FlexData.h"
#include "platform/objects/Event.h"

namespace profile::ProfileManager {

const std::string& Nickname();
std::string CurrentAvatarKey();                  // "Avatar01" while none is chosen
Event<const std::string&>& OnNicknameChanged();  // with the new one
Event<const std::string&>& OnAvatarChanged();    // with its key

// Sets the defaults of a new account, once the server has answered, and raises both events. From then on each
// change of XP and trophies is sent to the public profile.
void Initialize(const std::string& defaultNickname, const std::string& defaultAvatarKey);

bool IsName(std::string_view text);  // 2 to 20 UTF-16 units after trimming
// Ignores what is no name. Only the first change is free: for a later one the player must have paid
// (BuyNickname).
void SetNickname(std::string_view newName);
bool IsNewNameFree();
// Pays for the name and sets it, also when the screen has closed meanwhile or the answer comes late. `done`
// gets whether it succeeded.
void BuyNickname(const std::string& newName, Callback<bool> done);
void SetAvatar(const std::string& avatarKey);  // one that the player owns
bool HasAvatar(std::string_view avatarKey);
void UnlockAvatar(std::string_view avatarKey);
void SyncPublicProfile();

// Gives the server's answer about a player, or none when it fails or takes longer than 10 s.
void FetchUserProfileNetwork(const std::string& targetAccountId, Callback<const FlexData*> onComplete);

}  // namespace profile::ProfileManager
