// Everything visible, in the order in which it is drawn.
#pragma once

#include <vector>

#include "platform/draw/ScreenPainter.h"
#include "platform/objects/Node.h"

namespace platform {

class Graphic;
class Mask;

class SceneWalk {
 public:
  SceneWalk() : painter(list) {}

  // Gathers the triangles of the scene and of what is kept above it.
  void Gather(Vec2 pixels, float pixelsPerUnit);
  DrawList list;

 private:
  struct Sight {  // what a node inherits
    float alpha = 1;
    const ClipRegion* clip = nullptr;
    int layer = 0;
  };
  void Visit(const Node& node, Sight sight);
  void CompareWithLast(const Node& node, const Affine& place);
  void Cut(ClipRegion& region, const Node& node, const Mask& mask) const;

  ScreenPainter painter;
  Affine screen;
  std::vector<Warp> warps;         // from the outermost
  std::vector<Graphic*> graphics;  // of the node that is looked at

  // Places at the last drawing. What moved since is drawn between pixels, and once more when it has come to
  // rest.
  struct Seen {
    const Node* node;
    Affine place;
  };
  std::vector<Seen> last, now;
};

}  // namespace platform
