// The only implementation of TextBlock, with what the painter needs of it.
#pragma once

#include "platform/draw/Atlas.h"
#include "platform/text/Markup.h"

struct _PangoLayout;
struct _PangoLayoutLine;
struct _PangoGlyphItem;

namespace platform {

struct TextLine {
  Vec2 origin;  // left end of the baseline, from the block's lower left corner
  Rect ink;     // what is drawn, around the origin
  float width = 0;
  float bottom = 0, top = 0;  // of the line, in the block
  bool rightToLeft = false;
  bool isPlain = true;          // one colour throughout: drawn white, and tinted
  uint32_t begin = 0, end = 0;  // bytes, without the line break
  std::unique_ptr<SizedSprites> sprites;
};

// A picture among the letters.
struct TextPicture {
  Picture picture;
  Rect place;
  bool tinted;
};

class TextLayout final : public TextBlock {
 public:
  TextLayout(std::string_view text, const TextStyle& style, float width, float height);
  ~TextLayout() override;

  Vec2 Size() const override { return size; }
  int LineCount() const override { return static_cast<int>(lines.size()); }
  bool IsRightToLeft() const override { return lines.front().rightToLeft; }
  bool IsCut() const override { return read.isCut; }
  CaretPlace CaretAt(size_t unit) const override;
  size_t UnitAt(Vec2 point) const override;
  std::vector<Rect> SelectionRects(size_t from, size_t to) const override;
  std::string LinkAt(Vec2 point) const override;

  // --- For the painter. A line is drawn in tiles, at a scale in pixels per unit.
  const TextStyle& Style() const { return style; }
  const std::vector<TextLine>& Lines() const { return lines; }
  const std::vector<TextPicture>& Pictures() const { return pictures; }
  Rect Bounds() const;  // of all lines, from the block's lower left corner
  int TileCount(const TextLine& line, float scale) const;
  Rect TilePlace(const TextLine& line, float scale, int tile) const;  // pixels around the line's origin
  Pixels DrawTile(const TextLine& line, float scale, int tile) const;

 private:
  // Letters of one font, direction and format within a line, from left to right.
  struct Piece {
    _PangoGlyphItem* glyphs;
    float x, width;  // units
    uint32_t begin, end;
    int level;  // odd: runs to the left
    const ReadText::Run* run;
  };
  std::vector<Piece> PiecesOf(const TextLine& line) const;
  _PangoLayoutLine* PangoLine(const TextLine& line) const;

  float BoxInFontUnits() const { return width / unit; }
  bool Fits(_PangoLayout* candidate, const ReadText& of) const;
  void CutToFit();
  void PlaceLines();

  size_t LetterAt(size_t unitOfText) const;
  size_t UnitOfLetter(size_t letter) const;
  const TextLine& LineOf(uint32_t byte) const;
  const TextLine& LineAt(float y) const;
  float CaretX(const TextLine& line, const std::vector<Piece>& pieces, uint32_t byte) const;

  ReadText read;
  TextStyle style;
  float width, height;
  float unit;  // of one pixel at the nominal font size
  _PangoLayout* layout = nullptr;
  std::vector<TextLine> lines;  // from the top
  std::vector<TextPicture> pictures;
  Vec2 size;
};

}  // namespace platform
