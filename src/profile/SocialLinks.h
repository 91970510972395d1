// Opens players' pages on social media. The ids are written by players: never trust them as part of a link.
#pragma once

#include <string_view>

namespace profile {

enum class SocialPlatform { Telegram, Instagram, Rubika };

// Opens the page of this id, in the platform's app when there is one. "@" is removed; an empty id opens
// nothing.
void OpenSocialPage(SocialPlatform platform, std::string_view id);

}  // namespace profile
