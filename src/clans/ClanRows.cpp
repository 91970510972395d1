#include "clans/ClanRows.h"

#include "platform/ui/Theme.h"

namespace clans {

void ClanRows::Show(std::vector<Entry> newEntries) {
  entries = std::move(newEntries);
  list->Reload();
}

ClanRows& AddClanRows(Node& parent, float gap, std::string name) {
  RecycledList& list = LongList(parent, gap, std::move(name));
  auto& rows = list.node.Add<ClanRows>([&](ClanRows& source) { source.list = list; });
  list.SetSource(rows);
  return rows;
}

}  // namespace clans
