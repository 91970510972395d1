#include "platform/text/Emoji.h"

#include <unicode/uchar.h>

#include <filesystem>

#include "platform/device/Folders.h"
#include "platform/text/Utf.h"

namespace platform {
namespace {

constexpr const char* kFolder = "node_modules/@twemoji/svg";
constexpr char32_t kAsText = 0xFE0E, kAsPicture = 0xFE0F, kJoiner = 0x200D;

void AppendHex(std::string& name, char32_t codePoint) {
  if (!name.empty()) name += '-';
  char digits[9];
  int count = 0;
  for (; codePoint; codePoint >>= 4) digits[count++] = "0123456789abcdef"[codePoint & 15];
  while (count > 0) name += digits[--count];
}

// The files' names by their names without variation selectors, which texts set as they like.
const std::unordered_map<std::string, std::string>& Names() {
  static const auto& names = *[] {
    auto* found = new std::unordered_map<std::string, std::string>;
    std::error_code error;
    for (auto& entry : std::filesystem::directory_iterator(Folders::Assets() / kFolder, error)) {
      if (entry.path().extension() != ".svg") continue;
      std::string name = entry.path().stem().string(), key = name;
      for (size_t at; (at = key.find("-fe0f")) != key.npos;) key.erase(at, 5);
      found->emplace(std::move(key), std::move(name));
    }
    return found;
  }();
  return names;
}

bool GoesOn(char32_t c) {
  return c == kAsPicture || c == kJoiner || c == 0x20E3 || (c >= 0xE0020 && c <= 0xE007F) ||
         u_hasBinaryProperty(c, UCHAR_EMOJI);
}

}  // namespace

EmojiMatch EmojiAt(std::string_view text, size_t byte, char32_t codePoint) {
  bool isSign = codePoint >= 0x203C || codePoint == 0xA9 || codePoint == 0xAE;
  bool isKey = codePoint == '#' || codePoint == '*' || (codePoint >= '0' && codePoint <= '9');
  if ((!isSign && !isKey) || !u_hasBinaryProperty(codePoint, UCHAR_EMOJI)) return {};

  EmojiMatch match;
  std::string name;
  size_t position = byte;
  int letters = 0;
  bool asPicture = u_hasBinaryProperty(codePoint, UCHAR_EMOJI_PRESENTATION);
  while (position < text.size() && letters < 10) {
    char32_t next = NextCodePoint(text, position);
    if (letters > 0 && !GoesOn(next)) {
      if (letters == 1 && next == kAsText) return {};
      break;
    }
    if (next == kAsPicture) {
      // It belongs to the sign before it.
      if (letters == 1) asPicture = true;
      if (match.bytes || (letters == 1 && !isKey)) {
        auto found = Names().find(name);
        if (found != Names().end()) match = {position - byte, found->second};
      }
      continue;
    }
    AppendHex(name, next);
    ++letters;
    if (next == kJoiner || (letters == 1 && (isKey || !asPicture))) continue;
    auto found = Names().find(name);
    if (found != Names().end()) match = {position - byte, found->second};
    if (isKey && letters == 2) break;
  }
  if (match.bytes) match.picture = std::string(kFolder) + '/' + match.picture;
  return match;
}

}  // namespace platform
