// The emoji keyboard's sections, and how a message's text is prepared for its label.
#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "platform/draw/Picture.h"

namespace social {

struct EmojiSection {
  const char* title;
  const char* icon;
  std::vector<const char*> emojis;
};

namespace ChatEmojiCatalog {

// The first section shows the recently used emoji, or its own list as long as there are none.
extern const std::array<EmojiSection, 8> kSections;
bool IsSupported(std::string_view emoji);  // some section holds exactly this

platform::Picture PictureOf(std::string_view emoji);

// A message's text for its label. Adds the variation selector U+FE0F that some phones leave out, so that the
// label draws an emoji and not a letter. Cuts texts over 1000 UTF-16 units and rows of empty lines.
std::string Format(std::string_view text);

}  // namespace ChatEmojiCatalog
}  // namespace social
