#include "platform/text/TextLayout.h"

#include <pango/pangocairo.h>

#include "platform/text/Fonts.h"
#include "platform/text/Utf.h"

namespace platform {
namespace {

using Fonts::kNominalSize;
constexpr float kPango = PANGO_SCALE;

// An inline picture is a little larger than the capitals beside it.
constexpr float kPictureHeight = 1.12f, kPictureSink = 0.22f, kPictureGap = 0.06f;  // of the font's size

struct LayoutFreer {
  void operator()(PangoLayout* layout) const { g_object_unref(layout); }
};
using OwnedLayout = std::unique_ptr<PangoLayout, LayoutFreer>;

PangoWeight WeightOf(TextWeight weight) {
  switch (weight) {
    case TextWeight::Medium: return PANGO_WEIGHT_MEDIUM;
    case TextWeight::Bold: return PANGO_WEIGHT_BOLD;
    case TextWeight::Black: return PANGO_WEIGHT_HEAVY;
    default: return PANGO_WEIGHT_NORMAL;
  }
}

const PangoFontDescription* FontOf(const TextStyle& style) {
  static auto& fonts = *new std::map<std::pair<std::string, TextWeight>, PangoFontDescription*>;
  PangoFontDescription*& font = fonts[{style.font, style.weight}];
  if (font) return font;
  font = pango_font_description_new();
  std::string families = style.font == Fonts::kFamily ? style.font : style.font + "," + Fonts::kFamily;
  pango_font_description_set_family(font, families.c_str());
  pango_font_description_set_absolute_size(font, kNominalSize * kPango);
  pango_font_description_set_weight(font, WeightOf(style.weight));
  return font;
}

Vec2 PictureSize(const Picture& picture, float fontSize) {
  Vec2 natural = picture.Size();
  float aspect = natural.y > 0 ? std::clamp(natural.x / natural.y, 0.25f, 4.0f) : 1;
  return {fontSize * kPictureHeight * aspect, fontSize * kPictureHeight};
}

// Where a line may end but a letter may not (a mark behind a space is such a place), the shaper ends the
// whole program once the line is too narrow. So no line may end there.
template <class Add>
void KeepTogether(const ReadText& read, Add add) {
  size_t count = read.letters.size();
  std::vector<PangoLogAttr> places(count + 1);
  pango_default_break(read.shown.data(), static_cast<int>(read.shown.size()), nullptr, places.data(),
                      static_cast<int>(places.size()));
  auto isTrap = [&](size_t i) { return i < count && places[i].is_line_break && !places[i].is_char_break; };
  for (size_t i = 1; i < count; ++i) {
    if (!isTrap(i)) continue;
    size_t begin = i - 1;
    while (isTrap(i)) ++i;
    add(pango_attr_allow_breaks_new(FALSE), read.letters[begin].byte,
        i < count ? read.letters[i].byte : static_cast<uint32_t>(read.shown.size()));
  }
}

PangoAttrList* AttributesOf(const ReadText& read, const TextStyle& style) {
  PangoAttrList* list = pango_attr_list_new();
  auto add = [&](PangoAttribute* attribute, uint32_t begin, uint32_t end) {
    attribute->start_index = begin;
    attribute->end_index = end;
    pango_attr_list_insert(list, attribute);
  };
  auto all = static_cast<uint32_t>(read.shown.size());
  add(pango_attr_insert_hyphens_new(FALSE), 0, all);  // a broken address or code would get a sign more
  auto space = [&](float ems, uint32_t begin, uint32_t end) {
    add(pango_attr_letter_spacing_new(int(ems * kNominalSize * kPango)), begin, end);
  };
  // Space between joined letters would tear them apart.
  if (style.letterSpacing != 0 && !read.rightToLeft) space(style.letterSpacing / style.size, 0, all);
  if (style.evenDigits) {
    add(pango_attr_font_features_new("tnum=1"), 0, all);
    // As wide as the widest of them, Persian ones would stand far apart.
    for (size_t at = 0; (at = read.shown.find('\xDB', at)) < all; at += 2)
      if (auto last = static_cast<unsigned char>(read.shown[at + 1]); last >= 0xB0 && last <= 0xB9)
        space(-0.1f, static_cast<uint32_t>(at), static_cast<uint32_t>(at + 2));
  }
  if (read.runs.size() > 1 || !(read.runs[0].format == TextFormat{}))
    for (size_t i = 0; i < read.runs.size(); ++i) {
      auto& [begin, end, format] = read.runs[i];
      // A colour of its own for each run, never shown: it makes the shaper give us the runs apart.
      add(pango_attr_foreground_new(i & 0xffff, 0, 0), begin, end);
      if (format.bold)
        add(pango_attr_weight_new(std::max(PANGO_WEIGHT_BOLD, WeightOf(style.weight))), begin, end);
      if (format.size != 1)
        add(pango_attr_size_new_absolute(int(format.size * kNominalSize * kPango)), begin, end);
    }
  for (const ReadText::Inlay& inlay : read.inlays) {
    float fontSize = kNominalSize * read.RunAt(inlay.byte).format.size;
    PangoRectangle none{0, 0, 0, 0};
    PangoRectangle room{
        0, 0, int((PictureSize(inlay.picture, fontSize).x + 2 * kPictureGap * fontSize) * kPango), 0};
    add(pango_attr_shape_new(&none, &room), inlay.byte, inlay.byte + 3);
  }
  if (read.isOdd) KeepTogether(read, add);
  return list;
}

// `width` at the nominal size. Thousands of letters with room for only a few in each line would take the
// shaper seconds.
ReadText ReadFor(std::string_view text, const TextStyle& style, float width) {
  constexpr float kNarrow = 8 * kNominalSize;
  constexpr size_t kMostInNarrow = 1000;
  ReadText read = ReadMarkup(text, style);
  size_t count = read.letters.size();
  if (style.wrap && width > 0 && width < kNarrow) count = std::min(count, kMostInNarrow);
  return read.isCut || count < read.letters.size() ? read.Cut(count) : std::move(read);
}

// `width` at the nominal size; 0: as wide as it wants.
OwnedLayout Lay(const ReadText& read, const TextStyle& style, float width, PangoWrapMode wrap) {
  OwnedLayout layout(pango_layout_new(Fonts::Context(read.rightToLeft)));
  pango_layout_set_font_description(layout.get(), FontOf(style));
  if (width > 0 && style.wrap) {
    pango_layout_set_width(layout.get(), int(std::min(width, 1e6f) * kPango));
    pango_layout_set_wrap(layout.get(), wrap);
  }
  PangoAttrList* attributes = AttributesOf(read, style);
  pango_layout_set_attributes(layout.get(), attributes);
  pango_attr_list_unref(attributes);
  pango_layout_set_text(layout.get(), read.shown.data(), static_cast<int>(read.shown.size()));
  return layout;
}

// The tallest of the formats in a part of the text decides a line's height; fallback fonts do not.
float LineSize(const ReadText& read, uint32_t begin, uint32_t end) {
  if (read.runs.size() == 1) return read.runs[0].format.size;
  float largest = 0;
  for (const ReadText::Run* run = &read.RunAt(begin); run != read.runs.data() + read.runs.size(); ++run) {
    if (run->begin >= end && largest > 0) break;
    largest = std::max(largest, run->format.size);
  }
  return largest;
}

float FontHeight() { return Fonts::LineMetrics().ascent + Fonts::LineMetrics().descent; }

float WidthOf(PangoLayoutLine* line) {
  PangoRectangle logical;
  pango_layout_line_get_extents(line, nullptr, &logical);
  return logical.width / kPango;
}

TextStyle Sound(TextStyle style) {
  style.size = std::clamp(std::isfinite(style.size) ? style.size : 36, 1.0f, 600.0f);
  style.lineSpacing = std::clamp(style.lineSpacing, 0.2f, 10.0f);
  return style;
}

}  // namespace

TextLayout::TextLayout(std::string_view text, const TextStyle& wished, float width, float height)
    : style(Sound(wished)), width(std::max(width, 0.0f)), height(height), unit(style.size / kNominalSize) {
  read = ReadFor(text, style, BoxInFontUnits());
  layout = Lay(read, style, BoxInFontUnits(), PANGO_WRAP_WORD_CHAR).release();
  if (!Fits(layout, read)) CutToFit();
  PlaceLines();
}

TextLayout::~TextLayout() { g_object_unref(layout); }

bool TextLayout::Fits(PangoLayout* candidate, const ReadText& of) const {
  int count = pango_layout_get_line_count(candidate);
  if (style.maxLines > 0 && count > style.maxLines) return false;
  if (height > 0 && count > 1) {
    float left = height * 1.01f;
    for (int i = 0; i < count && left >= 0; ++i) {
      PangoLayoutLine* line = pango_layout_get_line_readonly(candidate, i);
      left -= FontHeight() * style.lineSpacing * unit *
              LineSize(of, line->start_index, line->start_index + line->length);
    }
    if (left < 0) return false;
  }
  if (style.maxLines > 0 && width > 0 && !style.wrap)
    for (int i = 0; i < count; ++i)
      if (WidthOf(pango_layout_get_line_readonly(candidate, i)) > BoxInFontUnits() * 1.001f) return false;
  return true;
}

// Shortens the text until it fits together with an ellipsis.
void TextLayout::CutToFit() {
  int count = 0;
  const PangoLogAttr* attributes = pango_layout_get_log_attrs_readonly(layout, &count);
  std::vector<size_t> stops;  // letters before which a text may end
  size_t most = read.letters.size();
  if (style.maxLines > 0 && pango_layout_get_line_count(layout) > style.maxLines) {
    // What fills the lines without an ellipsis is the most that can stay.
    uint32_t end = pango_layout_get_line_readonly(layout, style.maxLines)->start_index;
    while (most > 0 && read.letters[most - 1].byte >= end) --most;
  }
  for (size_t i = 0; i <= most && i < size_t(count); ++i)
    if (attributes[i].is_cursor_position) stops.push_back(i);

  size_t low = 0, high = stops.size();  // the first is taken to fit, whatever comes of it
  OwnedLayout best;
  ReadText bestText;
  while (low < high) {
    // Where most of it goes, the end is near the beginning.
    size_t middle = high - low > 400 ? low + 200 : (low + high) / 2;
    ReadText cut = read.Cut(stops[middle]);
    OwnedLayout candidate = Lay(cut, style, BoxInFontUnits(), PANGO_WRAP_WORD_CHAR);
    bool fits = Fits(candidate.get(), cut);
    if (fits || !best) {
      best = std::move(candidate);
      bestText = std::move(cut);
    }
    if (fits)
      low = middle + 1;
    else
      high = middle;
  }
  if (!best) return;
  g_object_unref(layout);
  layout = best.release();
  read = std::move(bestText);
}

void TextLayout::PlaceLines() {
  const Fonts::Metrics& font = Fonts::LineMetrics();
  int count = pango_layout_get_line_count(layout);
  lines.reserve(count);
  float top = 0;  // of the next line, downwards from 0
  for (int i = 0; i < count; ++i) {
    PangoLayoutLine* from = pango_layout_get_line_readonly(layout, i);
    TextLine& line = lines.emplace_back();
    line.begin = from->start_index;
    line.end = from->start_index + from->length;
    line.rightToLeft = from->resolved_dir == PANGO_DIRECTION_RTL;
    PangoRectangle ink, logical;
    pango_layout_line_get_extents(from, &ink, &logical);
    line.width = logical.width / kPango * unit;
    size.x = std::max(size.x, line.width);

    float lineSize = LineSize(read, line.begin, line.end) * unit;
    float high = FontHeight() * lineSize * style.lineSpacing;
    float gap = (high - FontHeight() * lineSize) / 2;  // half of the extra space above, half below
    line.top = top;
    line.bottom = top - high;
    line.origin.y = top - gap - font.ascent * lineSize;
    top -= high;

    line.ink = {ink.x / kPango * unit, -(ink.y + ink.height) / kPango * unit, ink.width / kPango * unit,
                ink.height / kPango * unit};
    line.sprites = std::make_unique<SizedSprites>();
  }
  size.y = -top;

  float box = width > 0 ? width : size.x;
  bool formatted = read.runs.size() > 1 || !(read.runs[0].format == TextFormat{});
  for (TextLine& line : lines) {
    bool toRight = style.align == TextAlign::Right || (style.align == TextAlign::Start && line.rightToLeft) ||
                   (style.align == TextAlign::End && !line.rightToLeft);
    line.origin.x = (box - line.width) * (style.align == TextAlign::Center ? 0.5f : toRight ? 1 : 0);
    line.origin.y += size.y;
    line.top += size.y;
    line.bottom += size.y;
    if (!formatted && read.inlays.empty()) continue;
    for (const Piece& piece : PiecesOf(line)) {
      const TextFormat& format = piece.run->format;
      float fontSize = style.size * format.size;
      if (const ReadText::Inlay* inlay = read.InlayAt(piece.begin)) {
        Vec2 room = PictureSize(inlay->picture, fontSize);
        // Several pictures side by side come as one piece.
        float each = piece.width / std::max(1u, (piece.end - piece.begin) / 3);
        int next = piece.level & 1 ? -1 : 1;
        float x = piece.x + (next < 0 ? piece.width - each : 0) + (each - room.x) / 2;
        for (uint32_t byte = piece.begin; byte < piece.end; byte += 3, x += each * next)
          if (const ReadText::Inlay* one = read.InlayAt(byte)) {
            Vec2 own = PictureSize(one->picture, fontSize);
            pictures.push_back({one->picture,
                                {line.origin.x + x, line.origin.y - kPictureSink * fontSize, own.x, own.y},
                                one->tinted});
          }
        continue;
      }
      if (format.color) line.isPlain = false;
      if (format.underline) {
        float low = std::min(line.ink.y, -0.24f * fontSize), high = std::max(line.ink.Top(), 0.0f);
        float left = std::min(line.ink.x, piece.x), right = std::max(line.ink.Right(), piece.x + piece.width);
        line.ink = {left, low, right - left, high - low};
      }
      if (format.italic) {
        line.ink.x -= 0.1f * fontSize;
        line.ink.width += 0.4f * fontSize;
      }
    }
  }
}

Rect TextLayout::Bounds() const {
  float left = lines.front().origin.x;
  for (const TextLine& line : lines) left = std::min(left, line.origin.x);
  return {left, 0, size.x, size.y};
}

// --- Making them

std::shared_ptr<const TextBlock> TextBlock::Make(std::string_view text, const TextStyle& style, float width,
                                                 float height) {
  return std::make_shared<TextLayout>(text, style, width, height);
}

float TextBlock::FitSize(std::string_view text, TextStyle style, Vec2 box, float minSize, float maxSize) {
  if (!(maxSize > minSize) || box.x <= 0 || box.y <= 0) return minSize;
  style.size = maxSize;
  style = Sound(style);
  ReadText read = ReadFor(text, style, box.x / minSize * kNominalSize);
  OwnedLayout layout = Lay(read, style, box.x / style.size * kNominalSize, PANGO_WRAP_WORD);
  // Where lines may break, one that is a hair too wide does.
  float room = style.wrap ? box.x : box.x * 1.001f;
  auto fits = [&](float size) {
    float unit = size / kNominalSize;
    if (style.wrap) pango_layout_set_width(layout.get(), int(box.x / unit * kPango));
    int count = pango_layout_get_line_count(layout.get());
    if (style.maxLines > 0 && count > style.maxLines) return false;
    float high = 0;
    for (int i = 0; i < count; ++i) {
      PangoLayoutLine* line = pango_layout_get_line_readonly(layout.get(), i);
      if (WidthOf(line) * unit > room) return false;
      high += FontHeight() * unit * style.lineSpacing *
              LineSize(read, line->start_index, line->start_index + line->length);
    }
    return high <= box.y * 1.001f;
  };
  if (fits(maxSize)) return maxSize;
  if (!fits(minSize)) return minSize;  // far too long a text is not tried at every size
  float low = minSize, high = maxSize;
  while (high - low > 0.25f) {
    float middle = (low + high) / 2;
    (fits(middle) ? low : high) = middle;
  }
  return low;
}

}  // namespace platform
