#include "clans/ClanRecords.h"

#include <algorithm>

#include "framework/util/Util.h"

namespace clans {

std::string ClanCommand::NewId() {
  std::string id = Util::NewGuid();
  std::erase(id, '-');
  return id;
}

const ClanMember* ClanSnapshot::FindMember(std::string_view id) const {
  auto found = std::ranges::find(Members, id, &ClanMember::Id);
  return found == Members.end() ? nullptr : &*found;
}

bool ClanSnapshot::Blocks(std::string_view id) const {
  return std::ranges::find(Blocked, id, &ClanMember::Id) != Blocked.end();
}

bool ClanMessageCache::Upsert(ClanMessage message) {
  if (message.Id.empty()) return false;
  bool isNew = !Remove(message.Id);
  auto place = std::ranges::upper_bound(items, std::tie(message.SentAt, message.Id), {},
                                        [](auto& held) { return std::tie(held.SentAt, held.Id); });
  items.insert(place, std::move(message));
  if (items.size() > capacity) items.erase(items.begin());
  return isNew;
}

bool ClanMessageCache::Remove(std::string_view id) {
  return std::erase_if(items, [&](auto& held) { return held.Id == id; }) > 0;
}

namespace ClanPermissions {

using enum ClanRole;

bool CanChat(ClanRole role) { return role <= Member; }
bool CanManage(ClanRole role) { return role <= Admin; }

bool CanModerate(ClanRole actor, ClanRole target) {
  return target != Owner && (actor == Owner || (actor == Admin && target != Admin));
}

bool CanAssign(ClanRole actor, ClanRole target, ClanRole next) {
  if (!CanModerate(actor, target) || next > Member) return false;
  if (next == Owner) return actor == Owner && target != Pending;
  return actor == Owner || next == Member;
}

bool CanRequestJoin(const std::optional<ClanSummary>& clan, bool hasClan, bool blocked, double trophy) {
  return clan && !hasClan && !blocked && clan->Visibility != ClanVisibility::Closed && !clan->IsFull() &&
         clan->MinimumScore <= trophy;
}

}  // namespace ClanPermissions
}  // namespace clans
