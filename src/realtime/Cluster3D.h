// Items at points in space, found by their distance from any other point; and observers that hear which of
// them come into view. Filed in nested cubes like the spheres of World, with finer ones. Main thread.
#pragma once

#include <memory>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "platform/Log.h"
#include "platform/objects/Event.h"
#include "realtime/Space.h"

namespace realtime {

template <class T>
class ClusterObserver;

// An item stays where it was filed. Observers are told of nothing by themselves: they look when they move.
template <class T>
class Cluster3D : public Tracked {
 public:
  struct SubCluster {
    Cell cell;
    Box bounds;
    SubCluster* parent = nullptr;
    std::vector<SubCluster*> subClusters;
    std::vector<std::pair<T, Vec3>> datas;  // of the smallest alone
  };

  // An item that is already there is refused and stays where it is.
  bool AddOrUpdate(const T& data, Vec3 position) {
    SubCluster& leaf = Upsert(position, kMinSize);
    if (!dataToCluster.emplace(data, &leaf).second) {
      Log::Error("An item is filed in a cluster already.");
      return false;
    }
    leaf.datas.emplace_back(data, position);
    return true;
  }

  void Remove(const T& data) {
    auto found = dataToCluster.find(data);
    if (found == dataToCluster.end()) return;
    std::erase_if(found->second->datas, [&](auto& filed) { return filed.first == data; });
    dataToCluster.erase(found);
  }

  void Clear() {
    root.subClusters.clear();
    dataToCluster.clear();
    idToCluster.clear();
  }

  // Nearer than the radius; on request also the clusters that were searched.
  std::vector<T> VisibleItems(Vec3 point, float radius,
                              std::vector<const SubCluster*>* clusters = nullptr) const {
    std::vector<T> found;
    Box reach{point, radius};
    auto enter = [&](auto& self, const SubCluster& cluster) -> void {
      if (clusters) clusters->push_back(&cluster);
      for (auto& [item, place] : cluster.datas)
        if (Distance(place, point) < radius) found.push_back(item);
      for (const SubCluster* inner : cluster.subClusters)
        if (reach.Touches(inner->bounds)) self(self, *inner);
    };
    enter(enter, root);
    return found;
  }

  size_t Clusters() const { return idToCluster.size(); }  // but for the one that spans everything
  size_t Count() const { return dataToCluster.size(); }
  std::vector<const SubCluster*> GetSubClusters() const {  // in no order
    std::vector<const SubCluster*> all;
    for (auto& [id, cluster] : idToCluster) all.push_back(cluster.get());
    return all;
  }
  std::vector<std::pair<T, const SubCluster*>> GetDatas() const {
    return {dataToCluster.begin(), dataToCluster.end()};
  }

  ClusterObserver<T>& CreateObserver(Vec3 position, float radius) {
    observers.push_back(std::make_shared<ClusterObserver<T>>(position, radius, *this));
    observers.back()->Refresh();
    return *observers.back();
  }
  // It hears nothing more, also when it leaves in the middle of its news.
  void RemoveObserver(ClusterObserver<T>& observer) {
    observer.index = nullptr;
    std::erase_if(observers, [&](auto& kept) { return kept.get() == &observer; });
  }

 private:
  static constexpr int32_t kMinSize = 20, kBelowTheRoot = 1000;

  SubCluster& Upsert(Vec3 position, int32_t size) {
    Cell cell = CellOf(position, size);
    std::unique_ptr<SubCluster>& place = idToCluster[cell.id];
    if (place) return *place;
    place = std::make_unique<SubCluster>();
    SubCluster& cluster = *place;
    cluster.cell = cell;
    cluster.bounds = {cell.Center(), static_cast<float>(size) / 2};
    cluster.parent = 2 * size < kBelowTheRoot ? &Upsert(cluster.bounds.center, 2 * size) : &root;
    cluster.parent->subClusters.push_back(&cluster);
    return cluster;
  }

  std::unordered_map<int64_t, std::unique_ptr<SubCluster>> idToCluster;
  std::unordered_map<T, SubCluster*> dataToCluster;
  SubCluster root;
  std::vector<std::shared_ptr<ClusterObserver<T>>> observers;
};

// Watches a sphere in an index: each item that comes into view is shown, each that leaves it hidden. Who
// hears of it may move the observer, or take it away.
template <class T>
class ClusterObserver : public Tracked, public std::enable_shared_from_this<ClusterObserver<T>> {
 public:
  ClusterObserver(Vec3 position, float radius, const Cluster3D<T>& index)
      : position(position), radius(radius), index(&index) {}

  Event<const T&> OnShowItem, OnHideItem;  // all shows come before any hide

  Vec3 Position() const { return position; }
  float Radius() const { return radius; }
  void SetPosition(Vec3 value) {
    if (!AreSame(std::exchange(position, value), value)) Refresh();
  }
  void SetRadius(float value) {
    if (std::exchange(radius, value) != value) Refresh();
  }
  std::vector<T> VisibleItems() const {
    return index ? index->VisibleItems(position, radius) : std::vector<T>();
  }

  void Refresh() {
    isStale = true;
    if (isTelling) return;  // looks again when all have heard of the view before
    auto self = this->weak_from_this().lock();
    isTelling = true;
    while (index && std::exchange(isStale, false)) Compare();
    isTelling = false;
  }

 private:
  friend class Cluster3D<T>;

  void Compare() {
    std::vector<T> now = VisibleItems();
    std::vector<T> before = std::exchange(lastObserve, now);
    std::unordered_set<T> seen(now.begin(), now.end()), known(before.begin(), before.end());
    for (const T& item : now)
      if (index && !known.contains(item)) OnShowItem(item);
    for (const T& item : before)
      if (index && !seen.contains(item)) OnHideItem(item);
  }

  Vec3 position;
  float radius;
  const Cluster3D<T>* index;  // none once it was taken away
  std::vector<T> lastObserve;
  bool isStale = false, isTelling = false;
};

}  // namespace realtime
