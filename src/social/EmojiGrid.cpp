#include "social/EmojiGrid.h"

#include "platform/ui/ScrollView.h"
#include "social/ChatEmojiCatalog.h"

namespace social {
namespace {

// Nearly as dark as the keyboard: these get a rim.
constexpr std::string_view kDark = "🖤 ⚫ 🎮 🔌 ➕ ➖ ✖️ ➗ ♠️ ♣️";
constexpr Color kRimColor{0.62f, 0.7f, 0.82f};
constexpr float kRim = 2;

}  // namespace

void EmojiGrid::SetEmoji(const std::vector<std::string>& emoji) {
  std::vector<Cell> old = std::exchange(cells, {});
  for (const std::string& one : emoji) {
    auto known = std::ranges::find(old, one, &Cell::emoji);
    cells.push_back({one, known == old.end() ? Picture() : known->picture});
  }
  node.MarkLayout();
  node.MarkChanged();
}

Vec2 EmojiGrid::WishedSize(float width) {
  auto rows = (cells.size() + static_cast<size_t>(columns) - 1) / static_cast<size_t>(columns);
  return {width, static_cast<float>(rows) * Side(width)};
}

Rect EmojiGrid::PlaceOf(size_t index) const {
  Rect own = node.LocalRect();
  float side = Side(own.width);
  auto column = static_cast<float>(index % static_cast<size_t>(columns));
  auto row = static_cast<float>(index / static_cast<size_t>(columns));
  return {own.Right() - (column + 1) * side, own.Top() - (row + 1) * side, side, side};
}

// Drawing a picture for the first time takes a while, so a few come in each frame, and only those that are
// seen.
void EmojiGrid::OnFrame() {
  constexpr int kNewInAFrame = 3;
  const Node& view = *node.GetInParents<ScrollView>()->content->Parent();
  float top = node.WorldToLocal(view.LocalToWorld({0, view.LocalRect().Top()})).y;
  float bottom = node.WorldToLocal(view.LocalToWorld({0, view.LocalRect().y})).y;
  int added = 0;
  for (size_t i = 0; i < cells.size() && added < kNewInAFrame; ++i) {
    Rect place = PlaceOf(i);
    if (cells[i].picture || place.y > top || place.Top() < bottom) continue;
    cells[i].picture = ChatEmojiCatalog::PictureOf(cells[i].emoji);
    ++added;
  }
  if (added) node.MarkChanged();
}

void EmojiGrid::Draw(Painter& painter) {
  constexpr float kInset = 17, kPressedInset = 26;
  for (size_t i = 0; i < cells.size(); ++i) {
    if (!cells[i].picture) continue;
    Rect place = PlaceOf(i);
    float inset = static_cast<int>(i) == pressed ? kPressedInset : kInset;
    Rect inner{place.x + inset, place.y + inset, place.width - 2 * inset, place.height - 2 * inset};
    if (kDark.find(cells[i].emoji) != kDark.npos)
      for (Vec2 by : {Vec2{-kRim, 0}, {kRim, 0}, {0, -kRim}, {0, kRim}})
        painter.DrawPicture(cells[i].picture, {inner.x + by.x, inner.y + by.y, inner.width, inner.height},
                            {.tint = kRimColor, .silhouette = true});
    painter.DrawPicture(cells[i].picture, inner, {.tint = color});
  }
}

int EmojiGrid::At(Vec2 canvasPoint) const {
  Rect own = node.LocalRect();
  Vec2 point = node.WorldToLocal(canvasPoint);
  float side = Side(own.width);
  int column = std::clamp(static_cast<int>((own.Right() - point.x) / side), 0, columns - 1);
  int index = static_cast<int>((own.Top() - point.y) / side) * columns + column;
  return index >= 0 && index < std::ssize(cells) ? index : -1;
}

void EmojiGrid::Press(int index) {
  if (std::exchange(pressed, index) != index) node.MarkChanged();
}

void EmojiGrid::OnTap(Pointer& pointer) {
  int index = At(pointer.position);
  if (index >= 0) onChosen(std::string(cells[static_cast<size_t>(index)].emoji));
}

}  // namespace social
