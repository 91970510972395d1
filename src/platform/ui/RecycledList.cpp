#include "platform/ui/RecycledList.h"

#include "platform/motion/Ease.h"
#include "platform/time/Clock.h"

namespace platform {

void RecycledList::OnCreate() {
  scroll = node.Get<ScrollView>();
  Reload();
}

float RecycledList::VisibleHeight() const {
  return scroll && scroll->content ? scroll->content->Parent()->RectSize().y : 0;
}

float RecycledList::Position() const { return scroll && scroll->content ? scroll->content->Position().y : 0; }

float RecycledList::HiddenBelow() const { return std::max(0.f, End() - Position()); }

bool RecycledList::IsAtEnd() const { return HiddenBelow() <= std::max(24.f, 0.03f * VisibleHeight()); }

void RecycledList::MoveTo(float position) {
  if (position != Position()) scroll->Shift({0, position - Position()});
}

// Only what is still seen can glide: where more has come than there is room for, the end is shown at once.
void RecycledList::KeepToEnd() {
  if (!keepsToEnd || !wasAtEnd || scroll->IsDragging()) return;
  MoveTo(End());
  if (formerEnd < 0) return;
  glide = formerGlide + Top(Count()) - Top(formerEnd + 1);
  if (glide >= VisibleHeight()) glide = 0;
}

void RecycledList::OnLateFrame() {
  constexpr float kTime = 0.09f;
  if (glide > 0) glide = SmoothDamp(glide, 0, glideSpeed, kTime, Clock::UnscaledDeltaTime());
  if (glide < 0.5f) glide = glideSpeed = 0;
  Update();
}

void RecycledList::SetPosition(float value) {
  if (!scroll || !scroll->content) return;
  scroll->Stop();
  MoveTo(std::clamp(value, 0.f, End()));
  wasAtEnd = IsAtEnd();
  Update();
}

// --- What there is

// Every row's place anew. Shown rows keep their nodes where they are still there, and so do
// heights that were measured.
void RecycledList::ReadRows() {
  LayoutNow(node);  // how much is visible
  RowSource* rows = Source();
  size_t count = rows ? static_cast<size_t>(std::max(0, rows->RowCount())) : 0;
  std::vector<uint64_t> newIds(count);
  std::vector<float> newTops{margin};
  newTops.reserve(count + 1);
  for (size_t i = 0; i < count; ++i) {
    int index = static_cast<int>(i);
    uint64_t id = newIds[i] = rows->RowId(index);
    float height = rows->RowHeight(index);
    if (height <= 0) {
      // In a long list most rows stand where they stood: that is known without a search.
      bool stays = i < ids.size() && ids[i] == id;
      auto own = stays ? ownHeights.end() : ownHeights.find(id);
      height = stays ? HeightOf(index) : own != ownHeights.end() ? own->second : usualHeight;
    }
    newTops.push_back(newTops.back() + std::max(1.f, height) + gap);
  }
  ids = std::move(newIds);
  for (auto& [index, row] : std::exchange(shown, {})) {
    auto at = static_cast<size_t>(index);
    if (at >= count || ids[at] != row.id)
      at = static_cast<size_t>(std::ranges::find(ids, row.id) - ids.begin());
    int now = static_cast<int>(at);
    if (!row.node || at == count || rows->RowKind(now) != row.kind || !shown.try_emplace(now, row).second)
      Recycle(row);
  }
  TakeTops(std::move(newTops));
  for (auto& [index, row] : shown) rows->FillRow(*row.node, index);
}

void RecycledList::TakeTops(std::vector<float> newTops) {
  tops = std::move(newTops);
  total = tops.back() + margin - (Count() ? gap : 0);
  if (scroll && scroll->content) PutAll();
}

void RecycledList::PutAll() {
  seenGlide = glide;
  scroll->content->SetAnchors({0, 1}, {1, 1}).SetPivot({0.5f, 1}).SetSize({0, Room() + total});
  for (auto& [index, row] : shown)
    if (row.node) Put(*row.node, index);
}

void RecycledList::Reload() {
  if (!scroll || !scroll->content) return;
  float from = Position(), beyond = std::max(0.f, from - End());  // it may hang there for a moment
  std::unordered_map<uint64_t, float> places;                     // of the rows that are seen
  for (auto& [index, row] : shown)
    if (Top(index + 1) > from) places[row.id] = Top(index);
  uint64_t last = Count() ? ids.back() : 0;
  formerGlide = glide;
  bool wasSeen = Count() && node.IsVisible();
  ReadRows();
  if (auto still = std::find(ids.rbegin(), ids.rend(), last); wasSeen && still != ids.rend())
    formerEnd = static_cast<int>(ids.rend() - still) - 1;
  else
    glide = 0;
  // What is seen stays where it is, but for a row that now stands elsewhere: so the smallest way counts.
  std::optional<float> shift;
  for (auto& [index, row] : shown)
    if (auto place = places.find(row.id); place != places.end()) {
      float own = Top(index) - place->second;
      if (!shift || std::abs(own) < std::abs(*shift)) shift = own;
    }
  MoveTo(std::min(from + shift.value_or(0), End() + beyond));
  seenFrom = -1;
  Update();
  formerEnd = -1;
}

void RecycledList::ReloadAt(float normalised) {
  if (!scroll || !scroll->content) return;
  ReadRows();
  seenFrom = -1;
  // Rows that are measured on the way move the place that was meant.
  for (int i = 0; i < 4; ++i) {
    float place = (1 - normalised) * End();
    if (i && place == Position()) return;
    SetPosition(place);
  }
}

void RecycledList::ShowRow(int index, float viewPart, float rowPart) {
  if (index < 0 || index >= Count()) return;
  LayoutNow(node);
  for (int i = 0; i < 4; ++i) {
    float place = std::clamp(Top(index) + rowPart * HeightOf(index) - viewPart * VisibleHeight(), 0.f, End());
    if (i && place == Position()) return;
    SetPosition(place);
  }
}

// --- What is seen

Node* RecycledList::RowAt(int index) const {
  auto found = shown.find(index);
  return found == shown.end() ? nullptr : found->second.node.Get();
}

void RecycledList::Recycle(const Shown& row) {
  if (!row.node) return;
  row.node->SetActive(false);
  spare[row.kind].push_back(row.node);
}

void RecycledList::Put(Node& row, int index) const {
  row.SetAnchors({0, 1}, {1, 1}).SetPivot({0.5f, 1});
  row.SetSize({0, HeightOf(index)}).SetPosition({0, -Room() - Top(index) - glide});
}

void RecycledList::Update() {
  if (!scroll || !scroll->content) return;
  if (!Source()) {
    for (auto& [index, row] : shown) Recycle(row);
    shown.clear();
    seenFrom = -1;
    return;
  }
  Vec2 size = scroll->content->Parent()->RectSize();
  if (size.x != seenSize.x) ownHeights.clear();
  bool isOther = size != seenSize || seenFrom < 0;
  if (size.y != seenSize.y) PutAll();
  seenSize = size;
  // A row that measures itself may have changed its mind.
  bool hasGrown = std::ranges::any_of(
      shown, [](auto& row) { return row.second.node && row.second.node->LayoutMarked(); });
  if (isOther) KeepToEnd();
  if (!isOther && !hasGrown && Position() == seenFrom && glide == seenGlide) return;
  // Measuring may bring more rows into view, or take some out of it.
  for (int round = 0; round < 8; ++round) {
    bool isNew = ShowRows();
    if (!Measure() && !isNew) break;
    if (isOther) KeepToEnd();
  }
  if (glide != seenGlide) PutAll();
  seenFrom = Position();
  wasAtEnd = IsAtEnd();
}

// Whether any has come into view.
bool RecycledList::ShowRows() {
  RowSource& rows = *Source();
  float from = Position() - glide;
  auto at = [this](float place) {
    return static_cast<int>(std::upper_bound(tops.begin(), tops.end(), place) - tops.begin()) - 1;
  };
  first = std::clamp(at(from), 0, std::max(0, Count() - 1));
  int last = std::clamp(at(Position() + VisibleHeight()), -1, Count() - 1);
  int begin = std::max(0, first - ahead), end = std::min(last + ahead, Count() - 1);
  for (auto row = shown.begin(); row != shown.end();) {
    if (row->first >= begin && row->first <= end && row->second.node) {
      ++row;
    } else {
      Recycle(row->second);
      row = shown.erase(row);
    }
  }
  bool any = false;
  for (int index = begin; index <= end; ++index) {
    if (shown.contains(index)) continue;
    any = true;
    int kind = rows.RowKind(index);
    auto& ready = spare[kind];
    std::erase_if(ready, [](auto& row) { return !row; });
    Ref<Node> row;
    if (ready.empty()) {
      row = rows.MakeRow(*scroll->content, kind);
    } else {
      row = ready.back();
      ready.pop_back();
    }
    shown[index] = {row, kind, rows.RowId(index)};
    Put(*row, index);
    rows.FillRow(*row, index);
    row->SetActive(true);
  }
  return any;
}

// Rows without a height say theirs, now that they are filled. What is seen stays where it is, whatever that
// does to rows above. Whether any place has changed.
bool RecycledList::Measure() {
  RowSource& rows = *Source();
  std::vector<std::pair<int, float>> grown;  // by how much
  for (auto& [index, row] : shown) {
    if (!row.node || rows.RowHeight(index) > 0) continue;
    float height = std::max(1.f, WishedSize(*row.node, seenSize.x).y);
    ownHeights[row.id] = height;
    if (std::abs(height - HeightOf(index)) > 0.5f) grown.emplace_back(index, height - HeightOf(index));
  }
  if (grown.empty()) return false;
  // The last row that begins above the upper edge keeps its end: reading goes on below it.
  float from = Position(), above = 0, by = 0;
  auto newTops = tops;
  auto next = grown.begin();
  for (int index = grown.front().first; index < Count(); ++index) {
    if (next != grown.end() && next->first == index) {
      if (Top(index) < from) above += next->second;
      by += (next++)->second;
    }
    newTops[static_cast<size_t>(index) + 1] += by;
  }
  TakeTops(std::move(newTops));
  MoveTo(from + above);
  return true;
}

}  // namespace platform
