// A long list of a clan's messages or people, of which only the visible rows exist. Each row carries what it
// shows: a list that has just been emptied or replaced elsewhere can't be read past its end.
#pragma once

#include "platform/ui/RecycledList.h"

namespace clans {

class ClanRows : public Component, public RowSource {
 public:
  struct Entry {
    std::string id;  // by which a row is known again
    int kind = 0;
    Callback<Node&> fill;
  };

  Ref<RecycledList> list;
  std::vector<std::function<Node&(Node& parent)>> kinds;  // make rows, asleep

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

// In a panel or column, like LongList.
ClanRows& AddClanRows(Node& parent, float gap, std::string name);

}  // namespace clans
