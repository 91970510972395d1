// Makes the table's pictures ready while a match is on its way, a little in each frame, so that the table
// stands at once when it comes.
#pragma once

#include "platform/draw/Graphic.h"

namespace table {

// What it has made ready stays so for as long as it is active.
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
