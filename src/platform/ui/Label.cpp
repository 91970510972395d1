#include "platform/ui/Label.h"

namespace platform {

void Label::SetText(std::string_view value) {
  if (text == value) return;
  text = value;
  block = nullptr;
  node.MarkChanged();
  node.MarkLayout();
}

void Label::SetStyle(const TextStyle& value) {
  if (style == value) return;
  style = value;
  block = nullptr;
  node.MarkChanged();
  node.MarkLayout();
}

void Label::SetTextColor(Color value) {
  if (style.color == value) return;
  style.color = value;
  block = nullptr;
  node.MarkChanged();
}

void Label::SetGradient(std::optional<Gradient> value) {
  gradient = value;
  node.MarkChanged();
}

Vec2 Label::WishedSize(float width) {
  if (text.empty()) return {0, 0};
  // Its own rectangle may be just right: then the text is shaped only once.
  float room = style.wrap ? width : 0;
  auto measured = block && blockSize.x == room && minSize <= 0 ? block : TextBlock::Make(text, style, room);
  // A hair wider, so that rounding never makes the last word wrap.
  return measured->Size() + Vec2{1, 0};
}

float Label::HeightAt(float width) { return WishedSize(width).y; }

const TextBlock& Label::Block() {
  Vec2 size = node.RectSize();
  if (!block || blockSize != size) {
    TextStyle fitted = style;
    if (minSize > 0 && minSize < style.size)
      fitted.size = TextBlock::FitSize(text, style, size, minSize, style.size);
    block = TextBlock::Make(text, fitted, size.x, size.y);
    blockSize = size;
  }
  return *block;
}

Vec2 Label::BlockCorner() {
  Rect place = node.LocalRect();
  float spare = place.height - Block().Size().y;
  float below = vertical == Vertical::Top ? spare : vertical == Vertical::Middle ? spare / 2 : 0;
  return {place.x, place.y + below};
}

std::string Label::LinkAt(Vec2 canvasPoint) {
  return text.empty() ? "" : Block().LinkAt(node.WorldToLocal(canvasPoint) - BlockCorner());
}

bool Label::IsCut() { return !text.empty() && Block().IsCut(); }

void Label::Draw(Painter& painter) {
  if (!text.empty()) painter.DrawText(Block(), BlockCorner(), color, gradient ? gradient->data() : nullptr);
}

}  // namespace platform
