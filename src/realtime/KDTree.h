// Finds the nearest of many things that move, by the places they had when the tree was last built.
#pragma once

#include <cmath>
#include <functional>
#include <limits>
#include <vector>

#include "platform/time/Clock.h"
#include "realtime/Space.h"

namespace realtime {

// Items stand in the order in which they were added, which every rebuild keeps. A search reads where they
// are now: after they have moved it may miss the nearest, until UpdatePositions. Main thread.
template <class T>
class KDTree {
 public:
  using PositionOf = std::function<Vec3(const T&)>;
  // A flat tree looks at x and z alone.
  KDTree(bool just2D, PositionOf positionOf) : just2D(just2D), positionOf(std::move(positionOf)) {}

  void Add(T item) {
    Insert(positionOf(item));
    items.push_back(std::move(item));
  }
  void AddAll(const std::vector<T>& more) {
    for (const T& item : more) Add(item);
  }
  size_t Count() const { return items.size(); }
  const std::vector<T>& Items() const { return items; }

  // The first that matches; none: none does.
  template <class Match>
  const T* Find(Match match) const {
    auto found = std::ranges::find_if(items, match);
    return found == items.end() ? nullptr : &*found;
  }
  template <class Match>
  KDTree FindAll(Match match) const {
    KDTree found(just2D, positionOf);
    for (const T& item : items)
      if (match(item)) found.Add(item);
    return found;
  }
  template <class Match>
  size_t CountAll(Match match) const {
    return static_cast<size_t>(std::ranges::count_if(items, match));
  }

  template <class Match>
  size_t RemoveAll(Match match) {
    size_t removed = std::erase_if(items, match);
    if (removed) UpdatePositions();
    return removed;
  }
  bool RemoveAt(size_t index) {
    if (index >= items.size()) return false;
    items.erase(items.begin() + static_cast<ptrdiff_t>(index));
    UpdatePositions();
    return true;
  }
  void Clear() {
    items.clear();
    nodes.clear();
  }

  void UpdatePositions() {
    nodes.clear();
    for (const T& item : items) Insert(positionOf(item));
  }
  // At most so many times a second, however often it is called.
  void UpdatePositions(float rate) {
    double now = Clock::Time();
    bool wentBack = now < lastUpdate;
    if (!wentBack && now - lastUpdate < 1 / rate) return;
    lastUpdate = now;
    UpdatePositions();
  }

  // None in an empty tree. `traversed` gets all that were looked at, in that order.
  const T* FindClosest(Vec3 position, std::vector<T>* traversed = nullptr) {
    if (nodes.empty()) return nullptr;
    open.resize(nodes.size());
    size_t read = 0, write = 0;
    open[write++] = 0;
    int32_t best = -1;
    float bestDistance = std::numeric_limits<float>::max();
    while (read < write) {
      int32_t at = open[read++];
      const Node& node = nodes[static_cast<size_t>(at)];
      const T& item = items[static_cast<size_t>(at)];
      if (traversed) traversed->push_back(item);
      Vec3 place = positionOf(item);
      if (float distance = DistanceOf(position, place); distance < bestDistance) {
        best = at;
        bestDistance = distance;
      }
      float apart = Along(node.level, position) - Along(node.level, place);
      int32_t near = apart < 0 ? node.left : node.right, far = apart < 0 ? node.right : node.left;
      if (near >= 0) open[write++] = near;
      if (far >= 0 && apart * apart < bestDistance) open[write++] = far;
    }
    averageSearchLength = (99 * averageSearchLength + static_cast<float>(read)) / 100;
    if (best < 0) return nullptr;
    averageSearchDeep =
        (99 * averageSearchDeep + static_cast<float>(nodes[static_cast<size_t>(best)].level)) / 100;
    return &items[static_cast<size_t>(best)];
  }
  std::vector<T> FindClose(Vec3 position) {
    std::vector<T> traversed;
    FindClosest(position, &traversed);
    return traversed;
  }

  // Running averages: how many items a search looks at, and how deep the found ones lie.
  float AverageSearchLength() const { return averageSearchLength; }
  float AverageSearchDeep() const { return averageSearchDeep; }

 private:
  struct Node {  // of the item with the same index
    int32_t left = -1, right = -1;
    int32_t level = 0;
  };

  float Along(int32_t level, Vec3 place) const {
    if (just2D) return level % 2 ? place.z : place.x;
    return level % 3 == 0 ? place.x : level % 3 == 1 ? place.y : place.z;
  }
  float DistanceOf(Vec3 a, Vec3 b) const {
    Vec3 apart = a - b;
    if (just2D) apart.y = 0;
    return Dot(apart, apart);
  }

  void Insert(Vec3 position) {
    Node added;
    auto index = static_cast<int32_t>(nodes.size());
    for (int32_t at = index ? 0 : -1; at >= 0;) {
      Node& parent = nodes[static_cast<size_t>(at)];
      float split = Along(parent.level, positionOf(items[static_cast<size_t>(at)]));
      int32_t& child = Along(parent.level, position) < split ? parent.left : parent.right;
      added.level = parent.level + 1;
      if (child < 0) {
        child = index;
        break;
      }
      at = child;
    }
    nodes.push_back(added);
  }

  bool just2D;
  PositionOf positionOf;
  std::vector<T> items;
  std::vector<Node> nodes;
  std::vector<int32_t> open;  // what a search has still to look at, kept between searches
  double lastUpdate = -1;
  float averageSearchLength = 0, averageSearchDeep = 0;
};

}  // namespace realtime
