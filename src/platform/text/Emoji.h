// Finds the picture of an emoji in a text.
#pragma once

#include <string>
#include <string_view>

#include "platform/Namespaces.h"

namespace platform {

struct EmojiMatch {
  size_t bytes = 0;     // length in the text; 0: no emoji stands here
  std::string picture;  // below the assets
};
// `codePoint` is the one at `byte`.
EmojiMatch EmojiAt(std::string_view text, size_t byte, char32_t codePoint);

}  // namespace platform
