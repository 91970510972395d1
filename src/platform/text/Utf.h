// Strings are UTF-8. Where a limit or a caret counts letters it counts UTF-16 units, through these helpers.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "platform/Namespaces.h"

namespace platform {

// The code point at `position`, which moves behind it. A broken byte gives U+FFFD and is stepped over alone.
char32_t NextCodePoint(std::string_view text, size_t& position);
void AppendUtf8(std::string& text, char32_t codePoint);
// Broken bytes become U+FFFD; sound text comes back as it is.
std::string ValidUtf8(std::string_view text);

size_t Utf16Length(std::string_view text);
// The byte at which a UTF-16 unit begins; inside a pair, the byte of the pair; past the end, the end.
size_t Utf16ToByte(std::string_view text, size_t unit);
size_t ByteToUtf16(std::string_view text, size_t byte);
// The first `units` units, without half of a pair at the end.
std::string_view Utf16Prefix(std::string_view text, size_t units);

// By Unicode white space.
std::string_view Trim(std::string_view text);
bool IsBlank(std::string_view text);

std::string LowerAscii(std::string_view text);
std::string UpperAscii(std::string_view text);
bool EqualIgnoringAsciiCase(std::string_view a, std::string_view b);
// For searches: the same for all spellings of a name. Small letters of any alphabet, Persian ی and ک for the
// Arabic ones, Latin digits for all others, no spaces or half-spaces.
std::string SearchForm(std::string_view text);

// '0'..'9' become U+06F0..U+06F9.
std::string PersianDigits(std::string_view text);
// 1234567 -> "1,234,567"
std::string GroupedNumber(int64_t value);

}  // namespace platform
