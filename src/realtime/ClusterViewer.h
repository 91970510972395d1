// Shows the point index at work: one component fills it with items, others follow their place in the scene
// and keep the items around them. For measurements and experiments; a full index takes a moment to fill.
#pragma once

#include "platform/objects/Node.h"
#include "realtime/Cluster3D.h"

namespace realtime {

struct Character2 {
  Vec3 position;
};

class Cluster3DViewer : public Component {
 public:
  int count = 600'000;  // of items, spread over a square of 4000
  Cluster3D<const Character2*> index;

  void OnStart() override;

 private:
  std::vector<Character2> items;
};

class ClusterFollower : public Component {
 public:
  Ref<Cluster3DViewer> viewer;
  float radius = 3;
  std::vector<const Character2*> visibleItems;

  void OnStart() override;
  void OnFrame() override;
  void OnDestroy() override;

 private:
  Vec3 Place() const;
  Ref<ClusterObserver<const Character2*>> observer;
};

}  // namespace realtime
