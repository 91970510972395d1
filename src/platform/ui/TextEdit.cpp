#include "platform/ui/TextEdit.h"

#include <unicode/brkiter.h>
#include <unicode/uchar.h>
#include <unicode/utext.h>

#include "platform/text/Utf.h"

namespace platform {
namespace {

// Calls `look` with an iterator over the letters of a text.
template <class Look>
size_t WithLetters(std::string_view text, size_t otherwise, Look look) {
  UErrorCode status = U_ZERO_ERROR;
  static icu::BreakIterator* letters =
      icu::BreakIterator::createCharacterInstance(icu::Locale::getRoot(), status);
  if (!letters) return otherwise;
  UText view = UTEXT_INITIALIZER;
  utext_openUTF8(&view, text.data(), static_cast<int64_t>(text.size()), &status);
  letters->setText(&view, status);
  int32_t found = U_SUCCESS(status) ? look(*letters) : icu::BreakIterator::DONE;
  utext_close(&view);
  return found == icu::BreakIterator::DONE ? otherwise : static_cast<size_t>(found);
}

bool IsEmoji(std::string_view letter) {
  for (size_t at = 0; at < letter.size();) {
    auto code = static_cast<UChar32>(NextCodePoint(letter, at));
    if (code > 0xFF && (u_hasBinaryProperty(code, UCHAR_EXTENDED_PICTOGRAPHIC) ||
                        u_hasBinaryProperty(code, UCHAR_REGIONAL_INDICATOR)))
      return true;
    if (code == 0x20E3) return true;  // a framed digit
  }
  return false;
}

size_t LastCodePoint(std::string_view text, size_t end) {
  size_t start = 0;
  for (size_t at = 0; at < end;) {
    start = at;
    NextCodePoint(text, at);
  }
  return start;
}

}  // namespace

size_t LetterBefore(std::string_view text, size_t byte) {
  if (byte == 0) return 0;
  return WithLetters(
      text, 0, [&](icu::BreakIterator& letters) { return letters.preceding(static_cast<int32_t>(byte)); });
}

size_t LetterAfter(std::string_view text, size_t byte) {
  if (byte >= text.size()) return text.size();
  return WithLetters(text, text.size(), [&](icu::BreakIterator& letters) {
    return letters.following(static_cast<int32_t>(byte));
  });
}

void TextEdit::SetText(std::string_view value) {
  text.clear();
  caret = anchor = 0;
  Insert(value);
}

std::string_view TextEdit::Selected() const {
  size_t from = Utf16ToByte(text, From());
  return std::string_view(text).substr(from, Utf16ToByte(text, To()) - from);
}

void TextEdit::MoveTo(size_t unit, bool selecting) {
  size_t byte = Utf16ToByte(text, unit);
  if (byte > 0 && byte < text.size()) {
    // Onto the nearer end of the letter that it falls into.
    size_t before = LetterBefore(text, byte), after = LetterAfter(text, before);
    if (after != byte) byte = byte - before < after - byte ? before : after;
  }
  caret = ByteToUtf16(text, byte);
  if (!selecting) anchor = caret;
}

void TextEdit::Step(int letters, bool selecting) {
  if (HasSelection() && !selecting) {
    MoveTo(letters > 0 ? To() : From());
    return;
  }
  size_t byte = Utf16ToByte(text, caret);
  for (; letters > 0; --letters) byte = LetterAfter(text, byte);
  for (; letters < 0; ++letters) byte = LetterBefore(text, byte);
  caret = ByteToUtf16(text, byte);
  if (!selecting) anchor = caret;
}

void TextEdit::SelectAll() {
  anchor = 0;
  caret = Utf16Length(text);
}

std::string TextEdit::Accepted(std::string_view typed) const {
  std::string sound = ValidUtf8(typed), result;
  for (size_t at = 0; at < sound.size();) {
    char32_t code = NextCodePoint(sound, at);
    if (code == '\n' || code == '\r' || code == '\t') {
      if (code == '\r' && at < sound.size() && sound[at] == '\n') continue;
      result += multiLine && code != '\t' ? '\n' : ' ';
    } else if (code >= 0x20 && (code < 0x7F || code > 0x9F)) {
      AppendUtf8(result, code);
    }
  }
  return result;
}

bool TextEdit::Insert(std::string_view typed) {
  std::string added = Accepted(typed);
  if (limit > 0) {
    size_t kept = Utf16Length(text) - (To() - From());
    size_t room = limit > kept ? limit - kept : 0, fits = 0;
    while (fits < added.size()) {
      size_t next = LetterAfter(added, fits);
      size_t units = Utf16Length(std::string_view(added).substr(fits, next - fits));
      if (units > room) break;
      room -= units;
      fits = next;
    }
    added.resize(fits);
  }
  if (added.empty() && (!HasSelection() || !typed.empty())) return false;
  Replace(Utf16ToByte(text, From()), Utf16ToByte(text, To()), added);
  return true;
}

bool TextEdit::EraseBefore() {
  if (HasSelection()) return Insert("");
  size_t end = Utf16ToByte(text, caret);
  if (end == 0) return false;
  size_t start = LetterBefore(text, end);
  if (!IsEmoji(std::string_view(text).substr(start, end - start))) start = LastCodePoint(text, end);
  Replace(start, end, "");
  return true;
}

bool TextEdit::EraseAfter() {
  if (HasSelection()) return Insert("");
  size_t start = Utf16ToByte(text, caret);
  if (start >= text.size()) return false;
  Replace(start, LetterAfter(text, start), "");
  return true;
}

void TextEdit::Replace(size_t fromByte, size_t toByte, std::string_view with) {
  text.replace(fromByte, toByte - fromByte, with);
  caret = anchor = ByteToUtf16(text, fromByte + with.size());
}

}  // namespace platform
