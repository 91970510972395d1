// Where players can be found elsewhere. What they wrote about that is foreign input.
#pragma once

#include <string_view>

namespace profile {

enum class SocialPlatform { Telegram, Instagram, Rubika };

// The page of that name, or the app's own view of it. An "@" before the name is left out; nothing opens for
// none.
void OpenSocialPage(SocialPlatform platform, std::string_view id);

}  // namespace profile
