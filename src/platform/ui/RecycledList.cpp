#include "platform/ui/RecycledList.h"

namespace platform {

void RecycledList::OnCreate() {
  scroll = node.Get<ScrollView>();
  Reload();
}

float RecycledList::VisibleHeight() const {
  return scroll && scroll->content ? scroll->content->Parent()->RectSize().y : 0;
}

float RecycledList::Position() const { return scroll && scroll->content ? scroll->content->Position().y : 0; }

void RecycledList::SetPosition(float value) {
  if (!scroll || !scroll->content) return;
  scroll->Stop();
  value = std::clamp(value, 0.f, std::max(0.f, total - VisibleHeight()));
  scroll->content->SetPosition({scroll->content->Position().x, value});
  Update();
}

void RecycledList::Measure() {
  LayoutNow(node);  // how much is visible
  RowSource* rows = Source();
  int count = rows ? std::max(0, rows->RowCount()) : 0;
  tops.assign(1, margin);
  for (int i = 0; i < count; ++i) tops.push_back(tops.back() + std::max(1.f, rows->RowHeight(i)) + gap);
  total = tops.back() + margin - (count ? gap : 0);
  if (!scroll || !scroll->content) return;
  scroll->content->SetAnchors({0, 1}, {1, 1}).SetPivot({0.5f, 1}).SetSize({0, total});
}

void RecycledList::Reload() {
  if (!scroll) return;
  RecycleAll();
  Measure();
  SetPosition(Position());
}

void RecycledList::ReloadAfterInsert(int rowsAbove) {
  if (!scroll) return;
  RecycleAll();
  Measure();
  if (rowsAbove > 0 && rowsAbove < static_cast<int>(tops.size()))
    scroll->Shift({0, tops[static_cast<size_t>(rowsAbove)] - tops[0]});
  Update();
}

void RecycledList::ReloadAt(float normalised) {
  if (!scroll) return;
  RecycleAll();
  Measure();
  SetPosition((1 - normalised) * std::max(0.f, total - VisibleHeight()));
}

void RecycledList::ShowRow(int index, float viewPart, float rowPart) {
  if (index < 0 || index + 1 >= static_cast<int>(tops.size())) return;
  LayoutNow(node);
  auto row = static_cast<size_t>(index);
  float height = tops[row + 1] - tops[row] - gap;
  SetPosition(tops[row] + rowPart * height - viewPart * VisibleHeight());
}

Node* RecycledList::RowAt(int index) const {
  auto found = shown.find(index);
  return found == shown.end() ? nullptr : found->second.node.Get();
}

void RecycledList::Recycle(Shown& row) {
  if (!row.node) return;
  row.node->SetActive(false);
  spare[row.kind].push_back(row.node);
}

void RecycledList::RecycleAll() {
  for (auto& [index, row] : shown) Recycle(row);
  shown.clear();
  shownFrom = -1;
}

void RecycledList::Update() {
  if (!scroll || !scroll->content) return;
  RowSource* rows = Source();
  if (!rows) {
    if (!shown.empty()) RecycleAll();
    return;
  }
  float from = Position(), height = VisibleHeight();
  if (from == shownFrom && height == shownHeight) return;
  shownFrom = from;
  shownHeight = height;

  int count = static_cast<int>(tops.size()) - 1;
  auto at = [this](float place) {
    return static_cast<int>(std::upper_bound(tops.begin(), tops.end(), place) - tops.begin()) - 1;
  };
  first = std::clamp(at(from), 0, std::max(0, count - 1));
  int last = std::clamp(at(from + height), -1, count - 1);
  for (auto row = shown.begin(); row != shown.end();) {
    if (row->first >= first && row->first <= last && row->second.node) {
      ++row;
    } else {
      Recycle(row->second);
      row = shown.erase(row);
    }
  }
  for (int index = first; index <= last; ++index) {
    if (shown.contains(index)) continue;
    int kind = rows->RowKind(index);
    auto& ready = spare[kind];
    std::erase_if(ready, [](auto& row) { return !row; });
    Ref<Node> row;
    if (ready.empty()) {
      row = rows->MakeRow(*scroll->content, kind);
    } else {
      row = ready.back();
      ready.pop_back();
    }
    auto top = static_cast<size_t>(index);
    row->SetAnchors({0, 1}, {1, 1}).SetPivot({0.5f, 1});
    row->SetSize({0, tops[top + 1] - tops[top] - gap});
    row->SetPosition({0, -tops[top]});
    shown[index] = {row, kind};
    rows->FillRow(*row, index);
    row->SetActive(true);
  }
}

}  // namespace platform
