// Reads a label's text before it is shaped: tags become runs, emoji become pictures, and texts that would
// take the shaper too long are cut. Each letter keeps its position in the text as given.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/draw/Picture.h"
#include "platform/text/TextBlock.h"

namespace platform {

// "#33AA33", "#33AA33FF" or a colour's name.
std::optional<Color> ReadColor(std::string_view value);

struct TextFormat {
  bool bold = false, italic = false, underline = false;
  float size = 1;  // times the text's own
  std::optional<Color> color;
  int link = -1;
  bool operator==(const TextFormat&) const = default;
};

struct ReadText {
  struct Letter {
    uint32_t byte;           // in `shown`
    uint32_t unit, unitEnd;  // in the text as given
  };
  // Runs cover `shown` from the first byte to the last, without gaps.
  struct Run {
    uint32_t begin, end;
    TextFormat format;
  };
  struct Inlay {
    uint32_t byte;  // of its placeholder in `shown`
    Picture picture;
    bool tinted;
  };
  std::string shown;
  std::vector<Letter> letters;
  std::vector<Run> runs;
  std::vector<Inlay> inlays;
  std::vector<std::string> links;
  uint32_t units = 0;        // of the text as given
  bool rightToLeft = false;  // any line runs that way, or there are only emoji
  bool isCut = false;        // the text was too long
  bool isOdd = false;        // holds marks or joiners without a letter before them

  const Run& RunAt(uint32_t byte) const;
  const Inlay* InlayAt(uint32_t byte) const;
  // The first `count` letters and an ellipsis.
  ReadText Cut(size_t count) const;
};

ReadText ReadMarkup(std::string_view text, const TextStyle& style);

}  // namespace platform
