// What becomes of a label's text before it is shaped: tags turn into runs, emoji into pictures, and whatever
// would be too much for the shaper is left out. Every letter remembers where it stood.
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
  // Follow one another without gaps from the first byte to the last.
  struct Run {
    uint32_t begin, end;
    TextFormat format;
  };
  struct Inlay {
    uint32_t byte;  // of the sign in `shown` that keeps its place
    Picture picture;
    bool tinted;
  };
  std::string shown;
  std::vector<Letter> letters;
  std::vector<Run> runs;
  std::vector<Inlay> inlays;
  std::vector<std::string> links;
  uint32_t units = 0;  // of the text as given
  bool rightToLeft = false;
  bool isCut = false;  // there was more than anybody would read
  bool isOdd = false;  // holds marks or joiners without a letter before them

  const Run& RunAt(uint32_t byte) const;
  const Inlay* InlayAt(uint32_t byte) const;
  // The first `count` letters and an ellipsis.
  ReadText Cut(size_t count) const;
};

ReadText ReadMarkup(std::string_view text, const TextStyle& style);

}  // namespace platform
