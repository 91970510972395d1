#include "palace/PalaceRules.h"

#include <limits>
#include <set>

namespace palace {
namespace PalaceRules {

bool InBounds(const PalaceConfig& config, const PalaceFootprint& f, int x, int y) {
  return x >= 0 && y >= 0 && int64_t{x} + f.w <= config.columns && int64_t{y} + f.h <= config.rows;
}

bool Overlap(int ax, int ay, const PalaceFootprint& a, int bx, int by, const PalaceFootprint& b) {
  return ax < int64_t{bx} + b.w && bx < int64_t{ax} + a.w && ay < int64_t{by} + b.h && by < int64_t{ay} + a.h;
}

bool CanPlace(const PalaceConfig& config, const PalaceLayout& layout, std::string_view uid,
              const PalaceFootprint& f, int x, int y) {
  if (!InBounds(config, f, x, y)) return false;
  return std::none_of(layout.items.begin(), layout.items.end(), [&](const PalacePlacedItem& item) {
    if (item.uid == uid) return false;
    PalaceFootprint other = config.FootprintOf(item.defId);
    return other.isFloor == f.isFloor && Overlap(x, y, f, item.x, item.y, other);
  });
}

std::optional<Place> FindFreeCell(const PalaceConfig& config, const PalaceLayout& layout,
                                  std::string_view uid, const PalaceFootprint& f, int nearX, int nearY) {
  std::optional<Place> found;
  double nearest = std::numeric_limits<double>::infinity();
  for (int y = 0; y + f.h <= config.rows; ++y)
    for (int x = 0; x + f.w <= config.columns; ++x) {
      double across = static_cast<double>(x) - nearX, down = static_cast<double>(y) - nearY;
      double distance = across * across + down * down;
      if (distance >= nearest || !CanPlace(config, layout, uid, f, x, y)) continue;
      nearest = distance;
      found = Place{x, y};
    }
  return found;
}

bool ChangeLayer(PalaceLayout& layout, std::string_view uid, PalaceLayerOp op,
                 const std::function<bool(std::string_view a, std::string_view b)>& visuallyOverlaps) {
  auto& items = layout.items;
  int index = layout.IndexOf(uid), last = static_cast<int>(items.size()) - 1;
  if (index < 0) return false;
  auto next = [&](int step, int end) {
    for (int at = index + step; at != end + step; at += step)
      if (visuallyOverlaps(uid, items[static_cast<size_t>(at)].uid)) return at;
    return index + step;
  };
  int target = index;
  if (op == PalaceLayerOp::Up && index < last) target = next(1, last);
  if (op == PalaceLayerOp::Down && index > 0) target = next(-1, 0);
  if (op == PalaceLayerOp::Front) target = last;
  if (op == PalaceLayerOp::Back) target = 0;
  if (target == index) return false;
  PalacePlacedItem moved = std::move(items[static_cast<size_t>(index)]);
  items.erase(items.begin() + index);
  items.insert(items.begin() + target, std::move(moved));
  return true;
}

int CountFloor(const PalaceConfig& config, const PalaceLayout& layout) {
  return static_cast<int>(
      std::count_if(layout.items.begin(), layout.items.end(),
                    [&](const PalacePlacedItem& item) { return config.FootprintOf(item.defId).isFloor; }));
}

void TryAdd(const PalaceConfig& config, PalaceLayout& layout, PalacePlacedItem item) {
  PalaceFootprint f = config.FootprintOf(item.defId);
  if (!CanPlace(config, layout, item.uid, f, item.x, item.y)) {
    auto free = FindFreeCell(config, layout, item.uid, f, item.x, item.y);
    if (!free) return;
    item.x = free->x;
    item.y = free->y;
  }
  auto& items = layout.items;
  items.insert(f.isFloor ? items.begin() + CountFloor(config, layout) : items.end(), std::move(item));
}

PalaceLayout Sanitize(const PalaceConfig& config, const PalaceLayout& loaded) {
  PalaceLayout sound;
  std::set<std::string_view> seen;
  for (const PalacePlacedItem& item : loaded.items)
    if (!item.uid.empty() && config.GetItem(item.defId) && seen.insert(item.uid).second)
      TryAdd(config, sound, item);
  for (const PalacePlacedItem& item : config.defaultLayout.items)
    if (!seen.contains(item.uid) && config.GetItem(item.defId)) TryAdd(config, sound, item);
  return sound;
}

}  // namespace PalaceRules

void PalaceHistory::Record(PalaceLayout before) {
  undo.push_back(std::move(before));
  if (undo.size() > limit) undo.erase(undo.begin());
  redo.clear();
}

PalaceLayout PalaceHistory::Step(Layouts& from, Layouts& to, PalaceLayout current) {
  if (from.empty()) return current;
  to.push_back(std::move(current));
  PalaceLayout next = std::move(from.back());
  from.pop_back();
  return next;
}

}  // namespace palace
