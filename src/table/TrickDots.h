// The tricks of a team: seven dots in their places, more of them spread over the same line.
#pragma once

#include "platform/objects/Node.h"

namespace table {

class TrickDots : public Component {
 public:
  static constexpr int kSlots = 7;
  std::vector<Ref<Node>> dots;  // one for each trick of a round
  float length = 0;             // from the first to the seventh

  void SetTricks(int count);
  Vec2 PlaceOfDot(int index, int count) const;  // when so many are seen, within the row
  // The team wins this trick: the others make room for its dot, whose place on the screen is returned.
  Vec2 Expect(int count);
  void Pop(int count);  // its dot appears
};

}  // namespace table
