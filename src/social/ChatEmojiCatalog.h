// Emoji as the chats know them: the sections of their keyboard, and how a message is shown.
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

// The first shows what was used last; until there is anything, what it holds here.
extern const std::array<EmojiSection, 8> kSections;
bool IsSupported(std::string_view emoji);  // some section holds exactly this

platform::Picture PictureOf(std::string_view emoji);

// A message as it is shown. Labels draw emoji as pictures by themselves; some phones leave out the mark that
// tells a heart from its letter, so it is put in here. Each line reads the way it begins. What no player's
// device can have sent, because it is far too long or mostly empty lines, is cut.
std::string Format(std::string_view text);

}  // namespace ChatEmojiCatalog
}  // namespace social
