// A long list of messages or members that creates only the visible rows. Each entry holds a copy of what its
// row shows, so a row stays valid when the service's lists change.
#pragma once

#include "platform/ui/RecycledList.h"

namespace clans {

class ClanRows : public Component, public RowSource {
 public:
  struct Entry {
    std::string id;  // identifies the row when the entries change
    int kind = 0;
    Callback<Node&> fill;
  };

  Ref<RecycledList> list;
  std::vector<std::function<Node&(Node& parent)>> kinds;  // build an inactive row, by `kind`

  void Show(std::vector<Entry> newEntries);
  void ShowEnd() { list->ReloadAt(0); }

  int RowCount() override { return static_cast<int>(entries.size()); }
  uint64_t RowId(int index) override { return std::hash<std::string>{}(At(index).id); }
  int RowKind(int index) override { return At(index).kind; }
  Node& MakeRow(Node& parent, int kind) override { return kinds[static_cast<size_t>(kind)](parent); }
  void FillRow(Node& row, int index) override { At(index).fill(row); }

 private:
  const Entry& At(int index) const { return entries[static_cast<size_t>(index)]; }
  std::vector<Entry> entries;
};

// Adds the list to a panel or column.
ClanRows& AddClanRows(Node& parent, float gap, std::string name);

}  // namespace clans
