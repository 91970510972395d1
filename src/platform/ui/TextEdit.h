// A text that is being written: letters, caret and selection, without a screen.
#pragma once

#include <string>
#include <string_view>

#include "platform/Namespaces.h"

namespace platform {

// Positions and the limit count UTF-16 units. The caret never stands inside a letter: an emoji of several
// code points is one, and so is a letter with its marks.
class TextEdit {
 public:
  size_t limit = 0;  // 0: none
  bool multiLine = false;

  const std::string& Text() const { return text; }
  void SetText(std::string_view value);  // the caret goes to its end

  size_t Caret() const { return caret; }
  size_t Anchor() const { return anchor; }  // the other end of the selection
  size_t From() const { return caret < anchor ? caret : anchor; }
  size_t To() const { return caret < anchor ? anchor : caret; }
  bool HasSelection() const { return caret != anchor; }
  std::string_view Selected() const;

  void MoveTo(size_t unit, bool selecting = false);
  void Step(int letters, bool selecting = false);  // forward in reading order; out of a selection to its end
  void SelectAll();

  // In place of the selection. Signs that nobody can see are left out, what exceeds the limit is cut off
  // between letters. False when nothing has changed.
  bool Insert(std::string_view typed);
  // The selection, or what stands before the caret: a whole emoji, but of other letters only the last mark,
  // so that a half-space typed by mistake goes alone.
  bool EraseBefore();
  bool EraseAfter();

 private:
  std::string Accepted(std::string_view typed) const;
  void Replace(size_t fromByte, size_t toByte, std::string_view with);

  std::string text;
  size_t caret = 0, anchor = 0;
};

// Ends of the letter that stands before or behind a byte of a text.
size_t LetterBefore(std::string_view text, size_t byte);
size_t LetterAfter(std::string_view text, size_t byte);

}  // namespace platform
