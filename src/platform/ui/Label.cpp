#include "platform/ui/Label.h"

namespace platform {

void Label::SetText(std::string_view value) {
  if (text == value) return;
  text = value;
  Forget();
  node.MarkChanged();
  node.MarkLayout();
}

void Label::SetStyle(const TextStyle& value) {
  if (style == value) return;
  style = value;
  Forget();
  node.MarkChanged();
  node.MarkLayout();
}

void Label::SetTextColor(Color value) {
  if (style.color == value) return;
  style.color = value;
  Forget();
  node.MarkChanged();
}

void Label::SetGradient(std::optional<Gradient> value) {
  gradient = value;
  node.MarkChanged();
}

void Label::Forget() {
  block = nullptr;
  measures.clear();
}

Vec2 Label::WishedSize(float width) {
  if (text.empty()) return {0, 0};
  auto measured = [this](float at) {
    auto known = std::ranges::find(measures, at, &Measure::width);
    if (known != measures.end()) return known->size;
    constexpr size_t kMost = 4;
    if (measures.size() >= kMost) measures.erase(measures.begin() + 1);
    auto made = TextBlock::Make(text, style, at);
    // A hair wider, so that rounding never makes the last word wrap.
    measures.push_back({at, made->Size() + Vec2{1, 0}, made});
    return measures.back().size;
  };
  // Most texts fit as they are: those are measured once, whatever the room.
  Vec2 natural = measured(0);
  return !style.wrap || width <= 0 || natural.x <= width ? natural : measured(width);
}

const TextBlock& Label::Block() {
  Vec2 size = node.RectSize();
  if (block && blockSize == size) return *block;
  blockSize = size;
  auto known = std::ranges::find(measures, size.x, &Measure::width);
  if (known != measures.end() && known->block && !known->block->IsCut() && known->size.y <= size.y) {
    block = known->block;
  } else {
    TextStyle fitted = style;
    if (minSize > 0 && minSize < style.size)
      fitted.size = TextBlock::FitSize(text, style, size, minSize, style.size);
    block = TextBlock::Make(text, fitted, size.x, size.y);
  }
  for (Measure& measure : measures) measure.block = nullptr;
  return *block;
}

Vec2 Label::BlockCorner() {
  Rect place = node.LocalRect();
  float spare = place.height - Block().Size().y;
  // A line has more room above its letters than below them: its middle is lower than theirs.
  constexpr float kRise = 0.1f;
  float middle = spare / 2 - kRise * style.size;
  float below = vertical == Vertical::Top ? spare : vertical == Vertical::Middle ? middle : 0;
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
