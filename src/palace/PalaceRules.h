// Where furniture may stand, what lies over what, and the way back.
#pragma once

#include "palace/PalaceConfig.h"

namespace palace {

enum class PalaceLayerOp { Up, Down, Front, Back };

// Rugs collide with rugs, furniture with furniture. Coordinates may come from a damaged file: any are safe.
namespace PalaceRules {

bool InBounds(const PalaceConfig& config, const PalaceFootprint& f, int x, int y);
bool Overlap(int ax, int ay, const PalaceFootprint& a, int bx, int by, const PalaceFootprint& b);
// A piece never stands in its own way.
bool CanPlace(const PalaceConfig& config, const PalaceLayout& layout, std::string_view uid,
              const PalaceFootprint& f, int x, int y);

struct Place {
  int x = 0, y = 0;
};
std::optional<Place> FindFreeCell(const PalaceConfig& config, const PalaceLayout& layout,
                                  std::string_view uid, const PalaceFootprint& f, int nearX, int nearY);

// Over or under the next piece whose picture it touches. False: nothing changed.
bool ChangeLayer(const PalaceConfig& config, PalaceLayout& layout, std::string_view uid, PalaceLayerOp op);

// What of a stored layout can stand in this room, and the first arrangement's pieces that it lacks. Pieces in
// impossible places move to the nearest free one.
PalaceLayout Sanitize(const PalaceConfig& config, const PalaceLayout& loaded);

}  // namespace PalaceRules

class PalaceHistory {
 public:
  explicit PalaceHistory(int limit = 60) : limit(static_cast<size_t>(std::max(limit, 1))) {}
  bool CanUndo() const { return !undo.empty(); }
  bool CanRedo() const { return !redo.empty(); }
  void Record(PalaceLayout before);
  // They give what to go to, and keep what was.
  PalaceLayout Undo(PalaceLayout current) { return Step(undo, redo, std::move(current)); }
  PalaceLayout Redo(PalaceLayout current) { return Step(redo, undo, std::move(current)); }

 private:
  using Layouts = std::vector<PalaceLayout>;
  static PalaceLayout Step(Layouts& from, Layouts& to, PalaceLayout current);

  size_t limit;
  Layouts undo, redo;  // the next one last
};

}  // namespace palace
