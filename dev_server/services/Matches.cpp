#include "dev_server/services/Matches.h"

#include <fmt/format.h>

#include "framework/util/Numbers.h"

namespace dev_server {
namespace {

constexpr double kGrace = 6;    // a broken wire may stand again before the others are told
constexpr int kKeptLogs = 100;  // of the last matches, for whoever looks for a client that fell out of step

}  // namespace

Matches::Matches(Server& server) : server(server) {
  server.After(0, [this] { SettleOpen(); });

  // Sandboxes send frames too, with a hash of no match. Who sent one is known from the connection alone.
  server.OnFrame(10, [this](Account& me, ByteReader& reader) {
    int32_t hash = reader.Int32();
    ByteReader inner(reader.Block());
    if (reader.Failed()) return;
    for (auto& [id, match] : matches)
      if (match->idHash == hash)
        if (MatchMember* member = match->MemberOf(me)) {
          auto held = match;
          return held->Receive(*member, inner);
        }
  });

  server.OnContent([this](Account& me, JsonObject& content) {
    Match* current = Of(me);
    content["GameSession"] = current ? current->GameSession() : JsonObject();
    for (auto& [id, match] : matches)
      if (MatchMember* member = match->MemberOf(me)) member->isAnnounced = match.get() == current;
  });
  // The match may have ended while the content was on its way.
  server.OnArrival([this](Account& me) {
    for (auto& [id, match] : matches)
      if (MatchMember* member = match->MemberOf(me); member && std::exchange(member->isAnnounced, false))
        match->Rejoin(*member);
  });
  server.OnDeparture([this](Account& me) {
    for (auto& [id, match] : matches)
      if (MatchMember* member = match->MemberOf(me))
        for (auto& [call, isLost] : member->paidCalls) isLost = true;
    if (Match* match = Of(me)) {
      MatchMember& member = *match->MemberOf(me);
      member.listening = false;
      match->Leave(member);
    }
  });
  server.OnAway([this](Account& me) { FollowLink(me); });

  server.OnRequest("Match.History", [this](Account& me, const JsonObject& input) -> JsonObject {
    std::string name = Text(input, "MatchName");
    std::vector<JsonObject> found(me.matches.begin(), me.matches.end());
    if (Match* running = Of(me)) found.insert(found.begin(), running->HistoryItem());
    std::erase_if(found, [&](auto& match) { return !name.empty() && Text(match, "MatchName") != name; });
    return {{"Data", JsonObject{{"Success", true},
                                {"Total", static_cast<int64_t>(found.size())},
                                {"Items", ArrayOf(Page(found, input))}}}};
  });
}

void Matches::FollowLink(Account& me) {
  Match* match = Of(me);
  if (!match) return;
  auto isAway = [this, &me] {
    Connection* connection = server.Find(me.id);
    return connection && connection->away;
  };
  if (!isAway()) return match->Return(*match->MemberOf(me));
  int number = ++match->MemberOf(me)->breaks;
  server.After(kGrace, [&me, isAway, number, match = match->weak_from_this()] {
    auto held = match.lock();
    if (held && isAway() && held->MemberOf(me)->breaks == number) held->Leave(*held->MemberOf(me));
  });
}

std::shared_ptr<Match> Matches::Create(Table table, std::vector<MatchMember> members) {
  Forget();
  std::string id = fmt::format("m-{:04}", ++server.world.lastMatch);
  return matches[id] = std::make_shared<Match>(server, id, std::move(table), std::move(members));
}

void Matches::Forget() {
  std::erase_if(matches,
                [&](auto& entry) { return entry.second->IsOver() && entry.second->OverFor() > kRemembered; });
  if (server.settings.data.empty()) return;
  std::error_code none;
  for (auto& file : std::filesystem::directory_iterator(server.settings.data / "matches", none)) {
    std::string id = file.path().stem();  // "m-0017"
    if (!id.starts_with("m-") || file.path().extension() != ".log") continue;
    int64_t number = ParseInt(id.substr(2)).value_or(INT_MAX);
    if (number > server.world.lastMatch - kKeptLogs || matches.contains(id)) continue;
    std::filesystem::remove(file, none);
    server.world.chatRooms.erase("match_" + id);
  }
}

Match* Matches::Of(const Account& account) {
  for (auto& [id, match] : matches)
    if (MatchMember* member = match->IsOver() ? nullptr : match->MemberOf(account); member && !member->gaveUp)
      return match.get();
  return nullptr;
}

Match* Matches::ById(std::string_view id) {
  auto found = matches.find(std::string(id));
  return found == matches.end() ? nullptr : found->second.get();
}

Match* Matches::LastOf(const Account& account) {
  Match* last = nullptr;
  for (auto& [id, match] : matches)
    if (match->MemberOf(account) && (!last || match->BeganAt() >= last->BeganAt())) last = match.get();
  return last;
}

size_t Matches::Running() const {
  return std::ranges::count_if(matches, [](auto& entry) { return !entry.second->IsOver(); });
}

void Matches::BreakOff() {
  for (auto& [id, match] : matches) match->BreakOff();
}

void Matches::SettleOpen() {
  std::set<std::string> open;
  for (auto& [id, account] : server.world.accounts)
    for (auto& [match, stake] : account.stakes)
      if (!matches.contains(match)) open.insert(match);
  for (auto& id : open) {
    auto log = MatchLog::Read(server.settings.data / "matches" / (id + ".log"));
    if (auto match = log ? Match::From(server, *log) : nullptr) {
      matches[id] = match;
      match->AskReferee();
      continue;
    }
    for (auto& [owner, account] : server.world.accounts)
      if (account.stakes.contains(id)) {
        Account& its = server.world.Edit(account);
        server.Get<DataTrees>().Earn(its, its.stakes.extract(id).mapped());
      }
  }
}

}  // namespace dev_server
