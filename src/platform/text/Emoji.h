// Emoji are pictures: which of them stands at a place in a text.
#pragma once

#include <string>
#include <string_view>

#include "platform/Namespaces.h"

namespace platform {

struct EmojiMatch {
  size_t bytes = 0;     // of the text; 0: none stands here
  std::string picture;  // below the assets
};
// `codePoint` is the one at `byte`, known to the caller already.
EmojiMatch EmojiAt(std::string_view text, size_t byte, char32_t codePoint);

}  // namespace platform
