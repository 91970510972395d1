// Draws the table's pictures ahead while a match is being searched for, a few in each frame, so that the
// table opens without a delay.
#pragma once

#include "platform/draw/Graphic.h"

namespace table {

// The pictures stay cached as long as it is active.
class TableWarmUp : public Graphic {
 public:
  std::string lesson;  // the mode that it teaches; none before a match

  void OnEnable() override { frames = 0; }  // another table may have been chosen
  void OnFrame() override;
  void Draw(Painter& painter) override;

 private:
  void Choose();

  size_t frames = 0;
};

TableWarmUp& AddTableWarmUp(Node& parent);

}  // namespace table
