// Makes the table's pictures ready while a match is on its way, a little in each frame, so that the table stands
// at once when it comes.
#pragma once

#include "platform/objects/Node.h"

namespace table {

// Works for as long as it is seen; the screen comes to rest between its rounds.
class TableWarmUp : public Component {
 public:
  std::string lesson;  // the mode that it teaches; none before a match

  void OnEnable() override { next = 0; }  // another table may have been chosen
  void OnFrame() override;

 private:
  void Choose();

  size_t next = 0;
  int begun = 0;  // this turn, in drawn frames
};

// Below everything that the parent holds.
TableWarmUp& AddTableWarmUp(Node& parent);

}  // namespace table
