#include "ui_kit/RecyclerView.h"

#include "platform/motion/Tween.h"
#include "platform/ui/Image.h"
#include "platform/ui/Layout.h"

namespace ui_kit {

void RecyclerViewBase::OnCreate() {
  float forward = IsReverse ? -1 : 1;
  way = orientation == Orientation::VERTICAL ? Vec2{0, -forward} : Vec2{forward, 0};
  node.DestroyChildren();
  node.GetOrAdd<Mask>();
  if (!node.Get<Graphic>()) node.Add<TouchSurface>();
  grid = node.AddChild("Grid");
  Vec2 start = Vec2{0.5f, 0.5f} - way * 0.5f;
  grid->SetAnchor(start).SetPivot(start).SetPosition({}).SetActive(true);
  scroll = node.GetOrAdd<ScrollView>();
  scroll->content = grid;
  scroll->vertical = orientation == Orientation::VERTICAL;
  scroll->horizontal = !scroll->vertical;
  scroll->edge = ScrollView::Edge::Clamped;
  scroll->deceleration = decelerationRate;
  ScrollTo(0);
}

// --- Where it stands

// The grid is never shorter than what is seen of it, so that few rows stay at their end.
void RecyclerViewBase::Fit() {
  float view = Along(node.RectSize());
  float length = std::max(view, row * static_cast<float>(GetItemCount()) - Along(Spacing));
  end = length - view;
  grid->SetSize(scroll->vertical ? Vec2{node.RectSize().x, length} : Vec2{length, 0});
}

void RecyclerViewBase::ScrollTo(int position) {
  int count = GetItemCount();
  if (!grid || position < 0 || position >= std::max(count, 1)) return;
  scroll->Stop();
  CancelTweens(*grid);
  grid->DestroyChildren();
  for (Holders* holders : {&attached, &cache, &pool}) holders->clear();
  row = 0;
  if (count > 0) {
    LayoutNow(node);
    Holder first = MakeRow(*grid);
    first->currentIndex = position;
    FillRow(*first);
    if (!first->itemView) return;  // that has begun anew
    first->itemView->SetActive(true);
    rowSize = WishedSize(*first->itemView, scroll->vertical ? node.RectSize().x : 0);
    row = std::max(1.f, Along(rowSize * first->itemView->Scale() + Spacing));
    Put(*first);
    attached = {first};
  }
  Fit();
  grid->SetPosition(-way * std::min(row * static_cast<float>(position), end));
  Update();
}

void RecyclerViewBase::SmothScrollTo(int position) { Glide(row * static_cast<float>(position)); }
void RecyclerViewBase::ScrollBy(Vec2 pos) { Glide(Along(pos) * end); }

void RecyclerViewBase::Glide(float to) {
  if (!grid || scroll->IsDragging()) return;
  constexpr float kSpeed = 3000;          // units a second
  to = std::min(std::max(0.f, to), end);  // also for what is no number
  scroll->Stop();
  CancelTweens(*grid);
  Tween(*grid).Move(-way * to, std::abs(to - Offset()) / kSpeed);
}

// Whoever touches it takes over.
void RecyclerViewBase::OnPossibleDrag(Pointer&) { CancelTweens(*grid); }

// --- Its rows

void RecyclerViewBase::OnLateFrame() {
  if (Offset() != seenFrom) Update();
}

void RecyclerViewBase::OnResize() {
  Fit();
  Update();
}

void RecyclerViewBase::Put(ViewHolder& holder) {
  Node& view = *holder.itemView;
  view.name = std::to_string(holder.currentIndex);
  view.SetAnchor(grid->Pivot()).SetPivot(grid->Pivot()).SetSize(rowSize);
  // A row that measures itself is as wide as the list.
  auto* item = view.Get<LayoutItem>();
  if (scroll->vertical && view.Get<Measured>() && (!item || item->width < 0))
    view.SetAnchors({0, grid->Pivot().y}, {1, grid->Pivot().y}).SetSize({0, rowSize.y});
  view.SetPosition(way * (row * static_cast<float>(holder.currentIndex)));
}

void RecyclerViewBase::Update() {
  seenFrom = Offset();
  if (row <= 0) return;
  for (Holders* holders : {&attached, &cache, &pool})
    std::erase_if(*holders, [](auto& holder) { return !holder->itemView; });  // its row was destroyed
  auto take = [](Holders& from, int index) {
    auto found = std::ranges::find(from, index, [](auto& holder) { return holder->currentIndex; });
    if (found == from.end()) return Holder();
    Holder holder = std::move(*found);
    from.erase(found);
    return holder;
  };
  // Both are rounded: together they reach at least to the end of the screen.
  int first = static_cast<int>(std::nearbyint(seenFrom / row));
  int last = first + static_cast<int>(std::nearbyint(Along(Display::CanvasSize()) / row));
  Holders now, changed;
  for (int index = std::max(0, first - 1); index <= std::min(last, GetItemCount() - 1); ++index) {
    Holder holder = take(attached, index);
    if (!holder) holder = take(cache, index);
    if (!holder) {
      holder = pool.empty() ? MakeRow(*grid) : take(pool, pool.front()->currentIndex);
      holder->lastIndex = std::exchange(holder->currentIndex, index);
      Put(*holder);
      changed.push_back(holder);
    }
    holder->status = ViewHolder::Status::SCRAP;
    now.push_back(std::move(holder));
  }
  for (auto& holder : std::exchange(attached, std::move(now))) PutAway(holder);
  for (auto& holder : changed) {
    // Each may build the list anew.
    if (holder->itemView) FillRow(*holder);
    if (holder->itemView) holder->itemView->SetActive(true);
  }
}

void RecyclerViewBase::PutAway(const Holder& holder) {
  holder->status = ViewHolder::Status::CACHE;
  cache.push_back(holder);
  if (std::ssize(cache) <= CacheSize) return;
  pool.push_back(cache.front());
  cache.pop_front();
  pool.back()->status = ViewHolder::Status::RECYCLED;
  pool.back()->itemView->SetActive(false);
  if (std::ssize(pool) <= PoolSize) return;
  pool.front()->itemView->Destroy();
  pool.pop_front();
}

std::string RecyclerViewBase::ToString() const {
  std::string text;
  for (auto [name, holders] :
       {std::pair{"Attached: {", &attached}, {"} Cache: {", &cache}, {"} Pool: {", &pool}}) {
    text += name;
    for (auto& holder : *holders) text += std::to_string(holder->currentIndex) + ",";
  }
  return text + "}";
}

}  // namespace ui_kit
