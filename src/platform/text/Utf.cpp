#include "platform/text/Utf.h"

#include <unicode/uchar.h>
#include <unicode/utf8.h>

namespace platform {

char32_t NextCodePoint(std::string_view text, size_t& position) {
  auto bytes = reinterpret_cast<const uint8_t*>(text.data());
  auto length = static_cast<int32_t>(std::min<size_t>(text.size() - position, 8));
  int32_t step = 0;
  UChar32 codePoint;
  U8_NEXT(bytes + position, step, length, codePoint);
  if (codePoint < 0) {
    ++position;
    return 0xFFFD;
  }
  position += static_cast<size_t>(step);
  return static_cast<char32_t>(codePoint);
}

void AppendUtf8(std::string& text, char32_t codePoint) {
  if (codePoint > 0x10FFFF || (codePoint >= 0xD800 && codePoint < 0xE000)) codePoint = 0xFFFD;
  if (codePoint < 0x80) {
    text += static_cast<char>(codePoint);
    return;
  }
  uint8_t bytes[4];
  int32_t length = 0;
  U8_APPEND_UNSAFE(bytes, length, static_cast<UChar32>(codePoint));
  text.append(reinterpret_cast<char*>(bytes), static_cast<size_t>(length));
}

std::string ValidUtf8(std::string_view text) {
  std::string valid;
  valid.reserve(text.size());
  for (size_t at = 0; at < text.size();) AppendUtf8(valid, NextCodePoint(text, at));
  return valid;
}

size_t Utf16Length(std::string_view text) { return ByteToUtf16(text, text.size()); }

size_t ByteToUtf16(std::string_view text, size_t byte) {
  size_t units = 0;
  for (size_t at = 0; at < std::min(byte, text.size());) units += NextCodePoint(text, at) > 0xFFFF ? 2 : 1;
  return units;
}

size_t Utf16ToByte(std::string_view text, size_t unit) {
  size_t at = 0;
  for (size_t units = 0; at < text.size();) {
    size_t next = at;
    units += NextCodePoint(text, next) > 0xFFFF ? 2 : 1;
    if (units > unit) return at;
    at = next;
  }
  return at;
}

std::string_view Utf16Prefix(std::string_view text, size_t units) {
  return text.substr(0, Utf16ToByte(text, units));
}

std::string_view Trim(std::string_view text) {
  size_t begin = 0;
  while (begin < text.size()) {
    size_t next = begin;
    if (!u_isUWhiteSpace(static_cast<UChar32>(NextCodePoint(text, next)))) break;
    begin = next;
  }
  size_t end = begin;
  for (size_t at = begin; at < text.size();)
    if (!u_isUWhiteSpace(static_cast<UChar32>(NextCodePoint(text, at)))) end = at;
  return text.substr(begin, end - begin);
}

bool IsBlank(std::string_view text) { return Trim(text).empty(); }

std::string LowerAscii(std::string_view text) {
  std::string lower(text);
  for (char& c : lower)
    if (c >= 'A' && c <= 'Z') c = static_cast<char>(c + 32);
  return lower;
}

std::string UpperAscii(std::string_view text) {
  std::string upper(text);
  for (char& c : upper)
    if (c >= 'a' && c <= 'z') c = static_cast<char>(c - 32);
  return upper;
}

bool EqualIgnoringAsciiCase(std::string_view a, std::string_view b) {
  return a.size() == b.size() && LowerAscii(a) == LowerAscii(b);
}

std::string SearchForm(std::string_view text) {
  constexpr UChar32 kHalfSpace = 0x200C, kArabicYeh = 0x64A, kAlefMaksura = 0x649, kArabicKaf = 0x643;
  std::string form;
  for (size_t at = 0; at < text.size();) {
    auto c = static_cast<UChar32>(NextCodePoint(text, at));
    if (c == kHalfSpace || u_isUWhiteSpace(c)) continue;
    if (c == kArabicYeh || c == kAlefMaksura) c = 0x6CC;
    if (c == kArabicKaf) c = 0x6A9;
    if (int digit = u_charDigitValue(c); digit >= 0) c = '0' + digit;
    AppendUtf8(form, static_cast<char32_t>(u_foldCase(c, U_FOLD_CASE_DEFAULT)));
  }
  return form;
}

std::string PersianDigits(std::string_view text) {
  std::string result;
  for (char c : text) {
    if (c >= '0' && c <= '9')
      AppendUtf8(result, 0x06F0 + static_cast<char32_t>(c - '0'));
    else
      result += c;
  }
  return result;
}

std::string GroupedNumber(int64_t value) {
  std::string digits = std::to_string(value);
  for (auto at = static_cast<int>(digits.size()) - 3; at > (value < 0 ? 1 : 0); at -= 3)
    digits.insert(static_cast<size_t>(at), 1, ',');
  return digits;
}

}  // namespace platform
