#include "social/ChatEmojiCatalog.h"

#include <algorithm>

#include "platform/text/Emoji.h"
#include "platform/text/Utf.h"

namespace social::ChatEmojiCatalog {

const std::array<EmojiSection, 8> kSections{{
    {"ایموجی‌های اخیر",
     "Icons/Clock",
     {"😂",    "❤️", "😍", "😊", "👍", "🙏",    "😭", "🥰", "🔥", "🎉", "😎", "🤔",
      "👋",    "💔",      "😘", "😅", "😢", "🤩", "😁", "🙈",    "💪", "😔", "😳", "😡",
      "🤗", "💯",      "✅", "😜", "🌹", "💙",    "😱", "💋",    "🙌", "👀", "😇", "😏"}},
    {"صورتک‌ها و افراد",
     "Icons/Smile",
     {"😀",    "😃",    "😄",    "😁",    "😆",    "😅",    "😂",    "🤣", "😊",    "😇",      "🙂", "🙃",
      "😉",    "😍",    "🥰", "😘",    "😋",    "😛",    "😜",    "🤪", "🤨", "🤔",   "😎",    "🤩",
      "🥳", "😏",    "😒",    "😞",    "😔",    "😢",    "😭",    "😤",    "😠",    "😡",      "🤯", "😳",
      "🥺", "😱",    "😴",    "🤗", "🤭", "🤫", "🤥", "😶",    "🙄", "😬",      "🤐", "🤢",
      "🤮", "🤧", "😷",    "🤒", "🤕", "👋",    "🤚", "✋",    "👌",    "✌️", "🤞", "🤟",
      "🤘", "👍",    "👎",    "👏",    "🙌",    "🙏",    "💪",    "👀",    "💋",    "❤️", "🧡", "💛",
      "💚",    "💙",    "💜",    "🖤", "🤍", "💔",    "💕",    "💖",    "💘"}},
    {"حیوانات و طبیعت", "Icons/Cat", {"🐶",    "🐱",    "🐭",    "🐹",    "🐰", "🦊",   "🐻", "🐼", "🐨",
                                      "🐯",    "🦁", "🐮",    "🐷",    "🐸", "🐵",      "🐔", "🐧", "🐦",
                                      "🦆", "🦅", "🦉", "🦋", "🐝", "🐢",      "🐬", "🐳", "🌸",
                                      "🌹",    "🌻",    "🌲",    "🌵",    "🍀", "☀️", "🌙", "⭐", "🌈"}},
    {"خوراکی‌ها", "Icons/Apple", {"🍎", "🍐",    "🍊", "🍋",    "🍌",    "🍉",    "🍇", "🍓",    "🍒",
                                            "🍑", "🥭", "🍍", "🥑", "🥕", "🌽",    "🍞", "🧀", "🥚",
                                            "🍔", "🍟",    "🍕", "🌭", "🥪", "🍿", "🍣", "🍚",    "🍜",
                                            "🍦", "🍩",    "🍪", "🎂",    "🍫",    "☕",    "🍵", "🧃", "🥤"}},
    {"بازی و ورزش", "Icons/Ball", {"⚽",    "🏀",    "🏈", "⚾", "🎾",    "🏐", "🎱",    "🏓", "🏸",
                                   "🥊", "🥋", "⛳", "🏆", "🥇", "🥈", "🥉", "🎮",    "🎯",
                                   "🎲",    "🎭",    "🎨", "🎤", "🎧",    "🎹",    "🎸",    "🎻",    "🎬"}},
    {"سفر و وسایل نقلیه", "Icons/Car", {"🚗", "🚕", "🚙",    "🚌",       "🚎", "🏎️", "🚓",      "🚑", "🚒",
                                        "🚚", "🚲", "🛵", "🏍️", "🚂", "🚆",       "✈️", "🚀", "🚁",
                                        "⛵", "🚢", "🏠",    "🏡",       "🏢", "🏰",       "🗼",      "🗽", "🌍"}},
    {"اشیا", "Icons/Bulb", {"💡", "🔦", "🕯️", "📱",      "💻", "⌨️", "🖥️", "🖨️", "📷",
                            "📺", "⏰", "⌚",       "🔋",      "🔌", "💰",      "💎",       "🔑",       "🔒",
                            "🎁", "🎈", "📚",       "✏️", "📝", "✉️", "📦",       "🛒",    "🧸"}},
    {"نمادها", "Icons/Symbols", {"❤️", "💯",      "✅",      "❌",      "❓",      "❗", "⚠️", "🚫",
                                 "♻️", "🔴",      "🟠",   "🟡",   "🟢",   "🔵", "🟣",   "⚫",
                                 "⚪",      "⬆️", "⬇️", "⬅️", "➡️", "➕", "➖",      "✖️",
                                 "➗",      "♠️", "♥️", "♦️", "♣️"}},
}};

namespace {

constexpr char32_t kAsText = 0xFE0E, kAsPicture = 0xFE0F;
constexpr size_t kLongest = 1000;  // UTF-16 units
constexpr int kMostBreaks = 2;     // line breaks in a row

// Characters that are emoji only when the variation selector U+FE0F follows.
const std::vector<char32_t>& Marked() {
  static const std::vector<char32_t> all = [] {
    std::vector<char32_t> found;
    for (const EmojiSection& section : kSections)
      for (std::string_view emoji : section.emojis) {
        size_t at = 0;
        char32_t letter = NextCodePoint(emoji, at);
        if (at < emoji.size() && NextCodePoint(emoji, at) == kAsPicture) found.push_back(letter);
      }
    std::ranges::sort(found);
    return found;
  }();
  return all;
}

}  // namespace

bool IsSupported(std::string_view emoji) {
  return std::ranges::any_of(kSections, [&](const EmojiSection& section) {
    return std::ranges::find(section.emojis, emoji) != section.emojis.end();
  });
}

platform::Picture PictureOf(std::string_view emoji) {
  size_t at = 0;
  char32_t first = NextCodePoint(emoji, at);
  return Picture::Load(EmojiAt(emoji, 0, first).picture);
}

std::string Format(std::string_view text) {
  text = Utf16Prefix(text, kLongest);
  std::string shown;
  shown.reserve(text.size() + 8);
  int breaks = 0;
  for (size_t at = 0; at < text.size();) {
    size_t from = at;
    char32_t letter = NextCodePoint(text, at);
    breaks = letter == '\n' || letter == '\r' ? breaks + 1 : letter == ' ' ? breaks : 0;
    if (breaks > kMostBreaks) continue;
    shown += text.substr(from, at - from);
    if (letter < 0x203C || !std::ranges::binary_search(Marked(), letter)) continue;
    size_t next = at;
    char32_t mark = at < text.size() ? NextCodePoint(text, next) : 0;
    if (mark != kAsPicture && mark != kAsText) AppendUtf8(shown, kAsPicture);
  }
  return shown;
}

}  // namespace social::ChatEmojiCatalog
