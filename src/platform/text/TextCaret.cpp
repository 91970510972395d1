// Where carets stand and what lies under a finger.
#include <pango/pangocairo.h>

#include "platform/text/TextLayout.h"

namespace platform {

size_t TextLayout::LetterAt(size_t unitOfText) const {
  return std::partition_point(read.letters.begin(), read.letters.end(),
                              [&](const ReadText::Letter& letter) { return letter.unitEnd <= unitOfText; }) -
         read.letters.begin();
}

size_t TextLayout::UnitOfLetter(size_t letter) const {
  return letter < read.letters.size() ? read.letters[letter].unit : read.units;
}

const TextLine& TextLayout::LineOf(uint32_t byte) const {
  auto next = std::upper_bound(lines.begin(), lines.end(), byte,
                               [](uint32_t b, const TextLine& line) { return b < line.begin; });
  return next == lines.begin() ? lines.front() : *(next - 1);
}

const TextLine& TextLayout::LineAt(float y) const {
  for (const TextLine& line : lines)
    if (y >= line.bottom) return line;
  return lines.back();
}

// Where directions change, a caret has two places. It stays with the text that runs the paragraph's own way:
// so the beginning and the end of a Latin word in a Persian line are two different places.
float TextLayout::CaretX(const TextLine& line, const std::vector<Piece>& pieces, uint32_t byte) const {
  const Piece *before = nullptr, *at = nullptr;
  for (const Piece& piece : pieces) {
    if (piece.begin < byte && byte <= piece.end) before = &piece;
    if (piece.begin <= byte && byte < piece.end) at = &piece;
  }
  if (at && at == before) {
    PangoItem* item = at->glyphs->item;
    int x = 0;
    pango_glyph_string_index_to_x(at->glyphs->glyphs, const_cast<char*>(read.shown.data()) + item->offset,
                                  item->length, &item->analysis, static_cast<int>(byte - at->begin), FALSE,
                                  &x);
    return at->x + x / float(PANGO_SCALE) * unit;
  }
  int paragraph = line.rightToLeft ? 1 : 0;
  int levelBefore = before ? before->level : paragraph, levelAt = at ? at->level : paragraph;
  if (levelBefore < levelAt) {
    if (!before) return line.rightToLeft ? line.width : 0;  // the line's beginning
    return before->level & 1 ? before->x : before->x + before->width;
  }
  if (at) return at->level & 1 ? at->x + at->width : at->x;
  return line.rightToLeft ? 0 : line.width;  // the line's end
}

CaretPlace TextLayout::CaretAt(size_t unitOfText) const {
  size_t letter = LetterAt(unitOfText);
  uint32_t byte =
      letter < read.letters.size() ? read.letters[letter].byte : static_cast<uint32_t>(read.shown.size());
  const TextLine& line = LineOf(byte);
  std::vector<Piece> pieces = PiecesOf(line);
  bool toLeft = line.rightToLeft;
  for (const Piece& piece : pieces)
    if (piece.begin < byte && byte <= piece.end) toLeft = piece.level & 1;
  return {{line.origin.x + CaretX(line, pieces, byte), line.bottom}, line.top - line.bottom, toLeft};
}

size_t TextLayout::UnitAt(Vec2 point) const {
  const TextLine& line = LineAt(point.y);
  bool isLast = &line == &lines.back();
  // Behind the last letter of a wrapped line the next line begins.
  bool endCounts = isLast || read.shown[line.end] == '\n';
  std::vector<Piece> pieces = PiecesOf(line);
  int count = 0;
  const PangoLogAttr* attributes = pango_layout_get_log_attrs_readonly(layout, &count);
  auto first = std::lower_bound(read.letters.begin(), read.letters.end(), line.begin,
                                [](const ReadText::Letter& l, uint32_t byte) { return l.byte < byte; });
  size_t best = first - read.letters.begin();
  float nearest = 1e9f;
  for (size_t i = best; i <= read.letters.size(); ++i) {
    uint32_t byte = i < read.letters.size() ? read.letters[i].byte : static_cast<uint32_t>(read.shown.size());
    if (byte > line.end || (byte == line.end && !endCounts)) break;
    if (static_cast<int>(i) < count && !attributes[i].is_cursor_position) continue;
    float distance = std::abs(line.origin.x + CaretX(line, pieces, byte) - point.x);
    if (distance < nearest) {
      nearest = distance;
      best = i;
    }
  }
  return UnitOfLetter(best);
}

std::vector<Rect> TextLayout::SelectionRects(size_t from, size_t to) const {
  std::vector<Rect> rects;
  auto byteAt = [&](size_t u) {
    size_t letter = LetterAt(u);
    return letter < read.letters.size() ? read.letters[letter].byte
                                        : static_cast<uint32_t>(read.shown.size());
  };
  uint32_t begin = byteAt(std::min(from, to)), end = byteAt(std::max(from, to));
  for (const TextLine& line : lines) {
    if (line.end < begin || line.begin >= end) continue;
    size_t firstOfLine = rects.size();
    for (const Piece& piece : PiecesOf(line)) {
      uint32_t low = std::max(begin, piece.begin), high = std::min(end, piece.end);
      if (low >= high) continue;
      PangoItem* item = piece.glyphs->item;
      auto edge = [&](uint32_t byte) {
        int x = 0;
        pango_glyph_string_index_to_x(piece.glyphs->glyphs,
                                      const_cast<char*>(read.shown.data()) + item->offset, item->length,
                                      &item->analysis, static_cast<int>(byte - piece.begin), FALSE, &x);
        return line.origin.x + piece.x + x / float(PANGO_SCALE) * unit;
      };
      float a = edge(low), b = edge(high);
      Rect rect{std::min(a, b), line.bottom, std::abs(b - a), line.top - line.bottom};
      if (rects.size() > firstOfLine && std::abs(rects.back().Right() - rect.x) < 0.01f)
        rects.back().width += rect.width;
      else
        rects.push_back(rect);
    }
  }
  return rects;
}

std::string TextLayout::LinkAt(Vec2 point) const {
  if (read.links.empty()) return {};
  for (const TextLine& line : lines) {
    if (point.y < line.bottom || point.y >= line.top) continue;
    for (const Piece& piece : PiecesOf(line)) {
      float left = line.origin.x + piece.x;
      if (piece.run->format.link >= 0 && point.x >= left && point.x < left + piece.width)
        return read.links[piece.run->format.link];
    }
  }
  return {};
}

}  // namespace platform
