// Long lists of which only the visible rows exist.
#pragma once

#include <map>
#include <vector>

#include "platform/ui/Layout.h"
#include "platform/ui/ScrollView.h"

namespace platform {

// Whoever owns the data answers these. Rows may differ in height and in kind.
class RowSource {
 public:
  virtual ~RowSource() = default;
  virtual int RowCount() = 0;
  virtual float RowHeight(int index) = 0;
  virtual int RowKind(int) { return 0; }
  virtual Node& MakeRow(Node& parent, int kind) = 0;  // left asleep
  virtual void FillRow(Node& row, int index) = 0;     // the row may have shown another index before
};

// Fills the content of the ScrollView on its own node. Heights are asked for once a reload.
class RecycledList : public Component {
 public:
  float gap = 0;
  float margin = 0;  // above the first and below the last row

  // A component, or another tracked object: the list is empty once it is gone.
  template <class Source>
  void SetSource(Source& newSource) {
    source = &newSource;
    sourceLife = newSource.Life();
    Reload();
  }

  void Reload();  // the distance from the top stays, as far as it can
  // So many rows have come in above the others: what is seen stays where it is, under a finger too.
  void ReloadAfterInsert(int rowsAbove);
  void ReloadAt(float normalised);  // 1 shows the top, 0 the end
  // The place at `rowPart` of the row's height (0 its top, 1 its end) comes to `viewPart` of the visible
  // height.
  void ShowRow(int index, float viewPart = 0, float rowPart = 0);

  float Position() const;  // how much is hidden above the visible part
  void SetPosition(float value);
  float TotalHeight() const { return total; }
  float VisibleHeight() const;
  int FirstVisible() const { return first; }
  Node* RowAt(int index) const;  // none while it is out of sight

  void OnCreate() override;
  void OnResize() override { Update(); }
  void OnFrame() override { Update(); }

 private:
  struct Shown {
    Ref<Node> node;
    int kind = 0;
  };
  RowSource* Source() const { return sourceLife.IsAlive() ? source : nullptr; }
  void Measure();
  void Update();
  void Recycle(Shown& row);
  void RecycleAll();

  RowSource* source = nullptr;
  Lifeline sourceLife;
  Ref<ScrollView> scroll;
  std::vector<float> tops;  // of each row, and one more: the end
  float total = 0;
  int first = 0;
  std::map<int, Shown> shown;
  std::map<int, std::vector<Ref<Node>>> spare;  // hidden rows of each kind
  float shownFrom = -1, shownHeight = -1;
};

}  // namespace platform
