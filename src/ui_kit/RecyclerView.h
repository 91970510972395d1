// A long list of rows of one size, of which only those around the visible part exist. They stand below or
// beside each other, from either end; when the data has changed, all of them are made anew.
//
// Where rows differ in height, or come and go while somebody reads, take the RecycledList of platform/ui.
#pragma once

#include <deque>
#include <memory>
#include <string>

#include "platform/ui/ScrollView.h"

namespace ui_kit {

// What a screen keeps for a row, which shows one item after another.
class ViewHolder : public Tracked {
 public:
  enum class Status { SCRAP, CACHE, RECYCLED };  // in use, scrolled out but still in its place, hidden

  explicit ViewHolder(Node& view) : itemView(view) {}
  int GetAdapterPosition() const { return currentIndex; }

  Ref<Node> itemView;
  int lastIndex = -1, currentIndex = -1;  // of the item that it showed before, and of the present one
  Status status = Status::SCRAP;
};

// All that doesn't depend on the kind of holder. It makes its own node scroll.
class RecyclerViewBase : public Component, public DragHandler {
 public:
  enum class Orientation { VERTICAL, HORIZONTAL };
  Orientation orientation = Orientation::VERTICAL;
  bool IsReverse = false;  // from the bottom up, or from right to left
  Vec2 Spacing;            // between the rows
  float decelerationRate = 0.5f;
  int CacheSize = 3;  // so many rows that were scrolled out still show their item
  int PoolSize = 3;   // so many more wait for another one

  void NotifyDatasetChanged() { ScrollTo(0); }
  void ScrollTo(int position);  // nothing happens where there is no such item
  void SmothScrollTo(int position);
  void ScrollBy(Vec2 pos);  // to this part of the way, 0..1
  std::string ToString() const;

  void OnCreate() override;
  void OnLateFrame() override;
  void OnResize() override;
  void OnPossibleDrag(Pointer&) override;
  void OnDrag(Pointer& pointer) override { OnPossibleDrag(pointer); }

 private:
  using Holder = std::shared_ptr<ViewHolder>;
  using Holders = std::deque<Holder>;
  virtual int GetItemCount() = 0;
  virtual Holder MakeRow(Node& parent) = 0;
  virtual void FillRow(ViewHolder& holder) = 0;

  float Along(Vec2 size) const { return orientation == Orientation::VERTICAL ? size.y : size.x; }
  float Offset() const { return -Along(grid->Position() * way); }
  void Fit();
  void Glide(float to);
  void Put(ViewHolder& holder);
  void Update();
  void PutAway(const Holder& holder);

  Ref<ScrollView> scroll;
  Ref<Node> grid;
  Vec2 way;  // in which the rows follow each other
  Vec2 rowSize;
  float row = 0;                  // from one to the next; 0 while there is none
  float end = 0;                  // the largest offset
  float seenFrom = 0;             // the offset for which there are rows
  Holders attached, cache, pool;  // in the last two the oldest first
};

// T is derived from ViewHolder and made from the node of a row.
template <class T>
class RecyclerView : public RecyclerViewBase {
 private:
  virtual Node& OnCreateViewHolder(Node& parent) = 0;  // left asleep
  virtual void OnBindViewHolder(T& holder, int i) = 0;

  std::shared_ptr<ViewHolder> MakeRow(Node& parent) final {
    return std::make_shared<T>(OnCreateViewHolder(parent));
  }
  void FillRow(ViewHolder& holder) final { OnBindViewHolder(static_cast<T&>(holder), holder.currentIndex); }
};

}  // namespace ui_kit
