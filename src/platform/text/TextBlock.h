// A shaped, wrapped piece of text: made once, drawn every frame.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/Geometry.h"
#include "platform/text/Fonts.h"

namespace platform {

enum class TextAlign { Start, Center, End, Left, Right };  // Start is right for Persian, left for Latin
enum class TextWeight { Regular, Medium, Bold, Black };

struct TextStyle {
  float size = 36;
  std::string font = Fonts::kFamily;  // letters that another one lacks come from this one
  TextWeight weight = TextWeight::Regular;
  TextAlign align = TextAlign::Start;
  Color color{0.91f, 0.94f, 0.98f, 1};
  float lineSpacing = 1;    // of the font's own line height
  float letterSpacing = 0;  // units
  bool wrap = true;
  int maxLines = 0;     // 0: any; what does not fit ends in an ellipsis
  bool markup = false;  // tags: <b> <i> <u> <size=N> <color=#RRGGBB[AA]|name> <sprite index=N> <link=ID>
  // For <sprite>: a text file of the assets, without its ending, that names a picture in each line. Emoji in
  // the text are drawn as pictures in any case.
  std::string pictureSheet;
  bool persianDigits = false;  // 0..9 are shown as Persian digits; the text keeps them as they are
  bool evenDigits = false;     // digits of one width, so that changing numbers don't jump
  bool operator==(const TextStyle&) const = default;
};

// Where a caret or a letter stands, from the block's lower left corner.
struct CaretPlace {
  Vec2 bottom;
  float height = 0;
  bool rightToLeft = false;
};

class TextBlock {
 public:
  // The block is `width` wide and as high as its lines. Width 0: one line of any length. Lines beyond
  // `height` are cut (0: none are). Safe and quick for any text, also for damaged or hostile ones.
  static std::shared_ptr<const TextBlock> Make(std::string_view text, const TextStyle& style, float width = 0,
                                               float height = 0);
  // The largest size between the two at which the text fits.
  static float FitSize(std::string_view text, TextStyle style, Vec2 box, float minSize, float maxSize);

  virtual ~TextBlock() = default;
  virtual Vec2 Size() const = 0;  // of what is drawn
  virtual int LineCount() const = 0;
  // A line runs to the left once half of the words so far are Persian, and one without words as the line
  // before it. This is the first one's.
  virtual bool IsRightToLeft() const = 0;
  virtual bool IsCut() const = 0;  // an ellipsis stands for some of it

  // Positions count UTF-16 units of the text as given.
  virtual CaretPlace CaretAt(size_t unit) const = 0;
  virtual size_t UnitAt(Vec2 point) const = 0;
  virtual std::vector<Rect> SelectionRects(size_t from, size_t to) const = 0;
  virtual std::string LinkAt(Vec2 point) const = 0;  // "" where there is none
};

// Makes a text harmless where markup is on: players' names, chat texts.
std::string EscapeMarkup(std::string_view text);
// Keeps a player's name from turning the text around it: isolated, without direction marks of its own.
std::string IsolateName(std::string_view name);
// Phone numbers, signed numbers and Latin terms inside Persian text.
std::string IsolateLeftToRight(std::string_view text);

}  // namespace platform
