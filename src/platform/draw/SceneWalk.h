// Everything visible, in the order in which it is drawn.
#pragma once

#include <deque>
#include <vector>

#include "platform/draw/ScreenPainter.h"
#include "platform/objects/Node.h"

namespace platform {

class Graphic;
class Mask;

class SceneWalk {
 public:
  SceneWalk() : painter(list) {}

  // Gathers the triangles of the scene and of what is kept above it. `isPatient` for a picture of the moment:
  // what stands has come to rest.
  void Gather(Vec2 pixels, float pixelsPerUnit, bool isPatient);
  // When something that was drawn between pixels will have come to rest: then it is drawn once more.
  static constexpr double kNever = 1e300;
  double RestsAt() const { return restsAt; }
  DrawList list;

 private:
  struct Sight {  // what a node inherits
    float alpha = 1;
    const ClipRegion* clip = nullptr;
    int layer = 0;
  };
  void Visit(const Node& node, Sight sight);
  void CompareWithLast(const Node& node, const Affine& place);
  void Cut(ClipRegion& region, const Node& node, const Mask& mask);

  ScreenPainter painter;
  Affine screen;
  std::vector<Warp> warps;         // from the outermost
  std::vector<Graphic*> graphics;  // of the node that is looked at
  // Kept from frame to frame, so that drawing takes no memory: of the masks around that node, the outermost
  // first, and the corners of one of them.
  std::deque<ClipRegion> regions;
  size_t masks = 0;
  std::vector<ClipRegion::Corner> corners;

  // Places at the last drawing. What has just moved is drawn between pixels.
  struct Seen {
    const Node* node;
    Affine place;
    double restsAt;
  };
  std::vector<Seen> last, now;
  double restsAt = kNever;
  bool isPatient = false;
};

}  // namespace platform
