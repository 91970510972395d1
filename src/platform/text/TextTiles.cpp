// Letters become pixels.
#include <pango/pangocairo.h>

#include "platform/text/Fonts.h"
#include "platform/text/TextLayout.h"

namespace platform {
namespace {

constexpr int kTileWidth = 1024;
constexpr int kTallest = 2048;

Rect InkInPixels(const TextLine& line, float scale) {
  float left = std::floor(line.ink.x * scale), right = std::ceil(line.ink.Right() * scale);
  float bottom = std::floor(line.ink.y * scale), top = std::ceil(line.ink.Top() * scale);
  return {left, bottom, right - left, std::min<float>(top - bottom, kTallest)};
}

// Letters that no font has: plain boxes instead of the shaper's own, which show numbers.
void AddUnknown(cairo_t* pen, const PangoGlyphString& glyphs, double x, double size) {
  for (int i = 0; i < glyphs.num_glyphs; ++i) {
    double width = glyphs.glyphs[i].geometry.width / double(PANGO_SCALE);
    double left = x + 0.08 * size, right = x + width - 0.08 * size, edge = 0.06 * size, high = 0.7 * size;
    x += width;
    if (right - left < 3 * edge) continue;
    cairo_rectangle(pen, left, -high, right - left, high);
    // The other way round: a hole.
    cairo_move_to(pen, left + edge, -high + edge);
    cairo_line_to(pen, left + edge, -edge);
    cairo_line_to(pen, right - edge, -edge);
    cairo_line_to(pen, right - edge, -high + edge);
    cairo_close_path(pen);
  }
}

}  // namespace

_PangoLayoutLine* TextLayout::PangoLine(const TextLine& line) const {
  return pango_layout_get_line_readonly(layout, static_cast<int>(&line - lines.data()));
}

std::vector<TextLayout::Piece> TextLayout::PiecesOf(const TextLine& line) const {
  std::vector<Piece> pieces;
  float x = 0;
  for (GSList* at = PangoLine(line)->runs; at; at = at->next) {
    auto* glyphs = static_cast<PangoGlyphItem*>(at->data);
    float wide = pango_glyph_string_get_width(glyphs->glyphs) / float(PANGO_SCALE) * unit;
    auto begin = static_cast<uint32_t>(glyphs->item->offset);
    pieces.push_back({glyphs, x, wide, begin, begin + glyphs->item->length, glyphs->item->analysis.level,
                      &read.RunAt(begin)});
    x += wide;
  }
  return pieces;
}

int TextLayout::TileCount(const TextLine& line, float scale) const {
  return std::max(1, int(std::ceil(InkInPixels(line, scale).width / kTileWidth)));
}

Rect TextLayout::TilePlace(const TextLine& line, float scale, int tile) const {
  Rect ink = InkInPixels(line, scale);
  float left = float(tile) * kTileWidth;
  return {ink.x + left, ink.y, std::clamp(ink.width - left, 1.0f, float(kTileWidth)),
          std::max(ink.height, 1.0f)};
}

Pixels TextLayout::DrawTile(const TextLine& line, float scale, int tile) const {
  Rect place = TilePlace(line, scale, tile);
  Pixels pixels(int(place.width) + 2 * kRim, int(place.height) + 2 * kRim);
  cairo_surface_t* surface =
      cairo_image_surface_create_for_data(reinterpret_cast<unsigned char*>(pixels.data.data()),
                                          CAIRO_FORMAT_ARGB32, pixels.width, pixels.height, pixels.width * 4);
  cairo_t* pen = cairo_create(surface);
  cairo_translate(pen, kRim - place.x, kRim + place.Top());
  double zoom = double(scale) * unit;
  cairo_scale(pen, zoom, zoom);
  // Outlines, not ready-made letters: those would be moved to whole pixels, and joined letters would show it.
  auto fill = [&](const Color& color) {
    cairo_set_source_rgba(pen, color.r, color.g, color.b, color.a);
    cairo_fill(pen);
  };
  Color white;
  for (const Piece& piece : PiecesOf(line)) {
    const TextFormat& format = piece.run->format;
    double x = piece.x / unit;
    const PangoGlyphString& letters = *piece.glyphs->glyphs;
    // A font lacks either all letters of a piece or none.
    bool isUnknown = letters.num_glyphs > 0 && (letters.glyphs[0].glyph & PANGO_GLYPH_UNKNOWN_FLAG) &&
                     letters.glyphs[0].glyph != PANGO_GLYPH_EMPTY;
    if (isUnknown) {
      AddUnknown(pen, letters, x, Fonts::kNominalSize * format.size);
    } else if (!read.InlayAt(piece.begin)) {
      cairo_save(pen);
      if (format.italic) {
        cairo_matrix_t slant{1, 0, -0.2, 1, 0, 0};
        cairo_transform(pen, &slant);
      }
      cairo_move_to(pen, x, 0);
      pango_cairo_glyph_string_path(pen, piece.glyphs->item->analysis.font, piece.glyphs->glyphs);
      cairo_restore(pen);
    }
    if (format.underline) {
      double high = Fonts::kNominalSize * format.size;
      cairo_rectangle(pen, x, 0.18 * high, piece.width / unit, 0.055 * high);
    }
    // One fill for the whole line where it has one colour: letters that touch become one shape.
    if (!line.isPlain) fill(format.color.value_or(style.color));
  }
  if (line.isPlain) fill(white);
  cairo_destroy(pen);
  cairo_surface_destroy(surface);
  return pixels;
}

}  // namespace platform
