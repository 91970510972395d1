// Long lists of which only the visible rows exist.
#pragma once

#include <map>
#include <unordered_map>
#include <vector>

#include "platform/ui/Layout.h"
#include "platform/ui/ScrollView.h"

namespace platform {

// Whoever owns the data answers these. Rows may differ in height and in kind.
class RowSource {
 public:
  virtual ~RowSource() = default;
  virtual int RowCount() = 0;
  // By which a row is known again when others come and go around it: a message's number, a player's.
  virtual uint64_t RowId(int index) { return static_cast<uint64_t>(index); }
  virtual float RowHeight(int) { return 0; }  // 0: the filled row says how high it wants to be
  virtual int RowKind(int) { return 0; }
  virtual Node& MakeRow(Node& parent, int kind) = 0;  // left asleep
  virtual void FillRow(Node& row, int index) = 0;     // the row may have shown another index before
};

// Fills the content of the ScrollView on its own node. LongList in Theme.h makes both.
class RecycledList : public Component {
 public:
  float gap = 0;
  float margin = 0;         // above the first and below the last row
  float usualHeight = 200;  // of a row that says its own, until it is seen
  int ahead = 0;            // rows beyond each edge that are ready before anybody sees them
  // Few rows stand at the lower edge; and whoever is at the end stays there, whatever comes or takes its
  // room. What is seen then glides up to make way for the new rows.
  bool keepsToEnd = false;

  // A component, or another tracked object: the list is empty once it is gone.
  template <class Source>
  void SetSource(Source& newSource) {
    source = &newSource;
    sourceLife = newSource.Life();
    Reload();
  }

  // After any change of the data. Whoever reads, scrolls or taps notices nothing: what is seen stays where it
  // is, in the same nodes, though rows have come or gone above it.
  void Reload();
  void ReloadAt(float normalised);  // 1 shows the top, 0 the end
  // The place at `rowPart` of the row's height (0 its top, 1 its end) comes to
  // `viewPart` of the visible height.
  void ShowRow(int index, float viewPart = 0, float rowPart = 0);

  float Position() const;  // how much is hidden above the visible part
  void SetPosition(float value);
  float HiddenBelow() const;
  bool IsAtEnd() const;  // or as good as there
  float TotalHeight() const { return total; }
  float VisibleHeight() const;
  int FirstVisible() const { return first; }
  Node* RowAt(int index) const;  // none while it is far out of sight

  void OnCreate() override;
  void OnResize() override { Update(); }
  void OnDisable() override { glide = glideSpeed = 0; }
  void OnLateFrame() override;

 private:
  struct Shown {
    Ref<Node> node;
    int kind = 0;
    uint64_t id = 0;
  };
  RowSource* Source() const { return sourceLife.IsAlive() ? source : nullptr; }
  int Count() const { return static_cast<int>(tops.size()) - 1; }
  float Top(int index) const { return tops[static_cast<size_t>(index)]; }
  float HeightOf(int index) const { return Top(index + 1) - Top(index) - gap; }
  float End() const { return std::max(0.f, total - VisibleHeight()); }
  float Room() const { return keepsToEnd ? std::max(0.f, VisibleHeight() - total) : 0; }  // above all rows
  void ReadRows();
  void TakeTops(std::vector<float> newTops);
  void PutAll();
  void MoveTo(float position);  // under a finger, or a run that goes on
  void KeepToEnd();
  void Update();
  bool ShowRows();
  bool Measure();
  void Put(Node& row, int index) const;
  void Recycle(const Shown& row);

  RowSource* source = nullptr;
  Lifeline sourceLife;
  Ref<ScrollView> scroll;
  std::vector<uint64_t> ids;   // of each row
  std::vector<float> tops{0};  // the same, and one more: the end
  float total = 0;
  int first = 0;
  std::map<int, Shown> shown;
  std::map<int, std::vector<Ref<Node>>> spare;     // hidden rows of each kind
  std::unordered_map<uint64_t, float> ownHeights;  // of rows that said theirs, at this width
  float seenFrom = -1;
  Vec2 seenSize;
  bool wasAtEnd = true;
  // The rows are drawn so far below their places: only that moves, so nothing else has to know of it.
  float glide = 0, glideSpeed = 0, seenGlide = 0;
  int formerEnd = -1;     // while it is reloaded: the row that was the last
  float formerGlide = 0;  // and what was left then
};

}  // namespace platform
