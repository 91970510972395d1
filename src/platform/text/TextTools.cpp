#include "platform/text/TextBlock.h"
#include "platform/text/Utf.h"

namespace platform {

std::string EscapeMarkup(std::string_view text) {
  std::string safe;
  safe.reserve(text.size());
  for (char c : text) {
    if (c == '<')
      safe += "&lt;";
    else if (c == '&')
      safe += "&amp;";
    else
      safe += c;
  }
  return safe;
}

std::string IsolateName(std::string_view name) {
  std::string isolated = "\u2068";
  for (size_t position = 0; position < name.size();) {
    char32_t c = NextCodePoint(name, position);
    bool isDirectionMark = c == 0x200E || c == 0x200F || c == 0x061C || (c >= 0x202A && c <= 0x202E) ||
                           (c >= 0x2066 && c <= 0x2069);
    if (isDirectionMark) continue;
    // A new paragraph would end the isolation.
    bool endsLine = c < 0x20 || c == 0x85 || c == 0x2028 || c == 0x2029;
    AppendUtf8(isolated, endsLine ? U' ' : c);
  }
  return isolated + "\u2069";
}

std::string IsolateLeftToRight(std::string_view text) { return "\u2066" + std::string(text) + "\u2069"; }

}  // namespace platform
