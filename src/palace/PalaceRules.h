// The rules of the palace editor: where items may stand, which is drawn above which, undo and redo.
#pragma once

#include "palace/PalaceConfig.h"

namespace palace {

enum class PalaceLayerOp { Up, Down, Front, Back };

// Rugs collide only with rugs, furniture only with furniture. All coordinates are safe, also those of a
// damaged file.
namespace PalaceRules {

bool InBounds(const PalaceConfig& config, const PalaceFootprint& f, int x, int y);
bool Overlap(int ax, int ay, const PalaceFootprint& a, int bx, int by, const PalaceFootprint& b);
// The item with that uid is left out.
bool CanPlace(const PalaceConfig& config, const PalaceLayout& layout, std::string_view uid,
              const PalaceFootprint& f, int x, int y);

struct Place {
  int x = 0, y = 0;
};
std::optional<Place> FindFreeCell(const PalaceConfig& config, const PalaceLayout& layout,
                                  std::string_view uid, const PalaceFootprint& f, int nearX, int nearY);

// Moves an item above or below the next one whose picture overlaps its own, as the caller judges. False:
// nothing has changed.
bool ChangeLayer(PalaceLayout& layout, std::string_view uid, PalaceLayerOp op,
                 const std::function<bool(std::string_view a, std::string_view b)>& visuallyOverlaps);

int CountFloor(const PalaceConfig& config, const PalaceLayout& layout);  // its rugs
// Puts an item on its place or the nearest free one, rugs below all furniture. Without room it is dropped.
void TryAdd(const PalaceConfig& config, PalaceLayout& layout, PalacePlacedItem item);

// Repairs a stored layout: drops unknown items, adds missing ones of the default layout, and moves items from
// impossible places to the nearest free one.
PalaceLayout Sanitize(const PalaceConfig& config, const PalaceLayout& loaded);

}  // namespace PalaceRules

class PalaceHistory {
 public:
  explicit PalaceHistory(int limit = 60) : limit(static_cast<size_t>(std::max(limit, 1))) {}
  bool CanUndo() const { return !undo.empty(); }
  bool CanRedo() const { return !redo.empty(); }
  void Record(PalaceLayout before);
  // Return the layout to change to, and remember the present one.
  PalaceLayout Undo(PalaceLayout current) { return Step(undo, redo, std::move(current)); }
  PalaceLayout Redo(PalaceLayout current) { return Step(redo, undo, std::move(current)); }

 private:
  using Layouts = std::vector<PalaceLayout>;
  static PalaceLayout Step(Layouts& from, Layouts& to, PalaceLayout current);

  size_t limit;
  Layouts undo, redo;  // the next one to use stands last
};

}  // namespace palace
