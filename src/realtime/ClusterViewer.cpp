#include "realtime/ClusterViewer.h"

#include <fmt/format.h>

#include "platform/Chance.h"

namespace realtime {

void Cluster3DViewer::OnStart() {
  std::uniform_real_distribution<float> place(-2000, 2000);
  items.resize(static_cast<size_t>(count));
  for (Character2& item : items) {
    item.position = {place(Chance()), place(Chance()), 0};
    index.AddOrUpdate(&item, item.position);
  }
  Log::Info(fmt::format("Clusters {}", index.Clusters()));
}

Vec3 ClusterFollower::Place() const {
  Vec2 place = node.WorldPosition();
  return {place.x, place.y, 0};
}

void ClusterFollower::OnStart() {
  if (!viewer) return;
  observer = viewer->index.CreateObserver(Place(), radius);
  visibleItems = observer->VisibleItems();
  Listen(observer->OnHideItem, [this](auto* item) { std::erase(visibleItems, item); });
  Listen(observer->OnShowItem, [this](auto* item) { visibleItems.push_back(item); });
}

void ClusterFollower::OnFrame() {
  if (!observer) return;
  observer->SetPosition(Place());
  observer->SetRadius(radius);
}

void ClusterFollower::OnDestroy() {
  if (observer && viewer) viewer->index.RemoveObserver(*observer);
}

}  // namespace realtime
