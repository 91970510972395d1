#include "dev_server/services/Match.h"

#include <fmt/format.h>

#include "dev_server/services/Clans.h"
#include "dev_server/services/Services.h"
#include "framework/data/BinaryUtil.h"

namespace dev_server {
namespace {

constexpr double kPace = 0.1;      // between frames of time
constexpr double kLastFinish = 2;  // after the first client has finished, the others have so long to agree
// Nobody who plays lets a match stand still for longer: by then every turn has been played for who was away.
constexpr double kSilent = 45;
constexpr double kAbandoned = 180;     // a match without any player ends
constexpr size_t kMostSaid = 1 << 18;  // bytes of calls by one member: all four of a long match need 70,000

enum Inner : uint8_t { kTime = 0, kCall = 1, kMessage = 2, kClose = 6 };

// A call that costs money, as MatchMember::paidCalls names it; empty for any other.
std::string CallToPay(ByteView payload) {
  ByteReader reader(payload);
  reader.Byte();
  int32_t method = reader.Int32();
  for (std::string name : {"Net_ReDeal", "Net_ExtendVoiceChat"})
    if (method == Util::CalculateHash(name)) return name;
  if (method != Util::CalculateHash("Net_ThrowItem")) return "";
  auto arguments = BinaryUtil::ReadParams(reader);
  const std::string* item =
      arguments && arguments->size() == 3 ? std::get_if<std::string>(&arguments->at(2)) : nullptr;
  return "Net_ThrowItem " + (item ? *item : "");
}

JsonObject Describe(const MatchMember& member) {
  return {{"Nickname", member.nickname},
          {"Avatar", member.avatar},
          {"PlayerId", member.playerId},
          {"TeamId", member.teamId},
          {"AccountId", member.account ? member.account->id : ""},
          {"Type", member.account ? 1 : 2},
          {"FlexData", member.input},
          {"Left", member.left},
          {"Giveup", member.gaveUp},
          {"Resource", member.account ? Resources(*member.account) : JsonObject()}};
}

}  // namespace

Match::Match(Server& server, std::string matchId, Table table, std::vector<MatchMember> members)
    : id(std::move(matchId)),
      idHash(Util::CalculateHash(id)),
      table(std::move(table)),
      members(std::move(members)),
      server(server) {}

JsonObject Match::GameSession() const { return {{"Id", id}, {"Config", table.Config()}}; }

JsonArray Match::Members() const {
  JsonArray array;
  for (auto& member : members) array.push_back(Describe(member));
  return array;
}

MatchMember* Match::MemberOf(const Account& account) {
  for (auto& member : members)
    if (member.account == &account) return &member;
  return nullptr;
}

// --- Frames

float Match::Stamp() {
  double passed = server.Now() - std::exchange(synced, server.Now());
  if (!server.faults.holdTime) clock += passed;
  return latest = std::max(latest, static_cast<float>(clock));
}

void Match::Send(const MatchMember& to, ByteView inner) {
  if (!to.listening) return;
  if (Connection* connection = server.Find(to.account->id))
    connection->Send(std::move(ByteWriter().Byte(10).Int32(idHash).Block(inner).data));
}

void Match::SendAll(const ByteWriter& inner, bool keep) {
  if (keep) {
    record.push_back(inner.data);
    log.Frame(inner.data);
  }
  for (auto& member : members) Send(member, inner.data);
}

void Match::Tell(JsonObject message) {
  SendAll(ByteWriter().Byte(kMessage).Float(Stamp()).Text(WriteJson(message)));
}

void Match::Tick() {
  if (over) return;
  float time = Stamp();  // also while the clock is held: what passes now is never made up for
  if (!server.faults.holdTime) SendAll(ByteWriter().Byte(kTime).Byte(1).Float(time), false);
  Conclude();  // time may have decided it
  server.After(kPace, [match = weak_from_this()] {
    if (auto held = match.lock()) held->Tick();
  });
}

// --- The course of a match

void Match::Begin() {
  begun = true;
  synced = began = server.Now();
  started = server.Utc();
  if (!server.settings.data.empty())
    log = MatchLogWriter(
        server.settings.data / "matches" / (id + ".log"),
        {{"Id", id}, {"ModeName", table.modeName}, {"Config", table.Config()}, {"Members", Members()}});
  Log::Info(
      fmt::format("[Matches] {} begins: {}, {} people.", id, table.modeName,
                  std::ranges::count_if(members, [](auto& member) { return member.account != nullptr; })));

  TellClans();
  for (auto& member : members) member.listening = member.account != nullptr;
  JsonObject session = GameSession();
  session["KeyEntities"] = "[]";
  session["DataEntities"] = "[]";
  Tell({{"Type", "SessionData"},
        {"Seed", static_cast<int64_t>(server.random() % 1'000'000'000 + 1)},
        {"GameSession", session},
        {"KeyEntities", "[]"},
        {"DataEntities", "[]"},
        {"ClientFlexData", JsonObject{{"MatchInfo", JsonObject{{"ChatRoomId", id}}}}}});
  for (auto& member : members) Tell({{"Type", "EnterMember"}, {"Member", Describe(member)}});
  server.After(server.settings.startDelay, [match = weak_from_this()] {
    if (auto held = match.lock(); held && !held->over) held->Tell({{"Type", "OnSessionStart"}});
  });
  Tick();
}

void Match::Rejoin(MatchMember& member) {
  if (member.gaveUp) return;
  member.listening = true;
  for (auto& frame : record) Send(member, frame);
  Return(member);
}

void Match::Return(MatchMember& member) {
  if (over || member.gaveUp || !std::exchange(member.left, false)) return;
  Tell({{"Type", "EnterMember"}, {"Member", Describe(member)}});
}

void Match::Leave(MatchMember& member) {
  if (over || member.gaveUp || std::exchange(member.left, true)) return;
  Tell({{"Type", "ExitMember"}, {"PlayerId", member.playerId}});
  Conclude();  // perhaps only this one's scores were missing
  auto isEmpty = [](const Match& match) {
    return std::ranges::none_of(match.members, &MatchMember::IsPlaying);
  };
  if (isEmpty(*this))
    server.After(kAbandoned, [match = weak_from_this(), isEmpty, leave = ++leaves] {
      // Somebody may have been back, and have left again since.
      if (auto held = match.lock(); held && !held->over && leave == held->leaves && isEmpty(*held))
        held->Abandon();
    });
}

void Match::GiveUp(MatchMember& member) {
  if (over || std::exchange(member.gaveUp, true)) return;
  Tell({{"Type", "GiveupMember"}, {"PlayerId", member.playerId}});
  member.listening = false;  // the client has left the table for good
  if (member.account) server.world.Edit(*member.account).stake = {};
  TellClans();
  Conclude();
  if (std::ranges::all_of(members, [](auto& other) { return !other.account || other.gaveUp; })) Stop();
}

void Match::Abandon() {
  for (auto& member : members) member.gaveUp |= member.account != nullptr;
  Stop();
}

void Match::Finish(MatchMember& member, const JsonObject& message) {
  int winsNeeded = 0;
  for (auto& other : members)
    if (other.account && !winsNeeded) winsNeeded = static_cast<int>(Int(other.input, "WinsNeeded"));
  if (Stamp() < table.ShortestMatch(winsNeeded)) {
    ++server.counts["early ends"];
    return Log::Warning(
        fmt::format("[Matches] {} says that {} is over, which can't be yet.", member.account->id, id));
  }
  if (std::ranges::none_of(members, [](auto& other) { return other.finish.has_value(); }))
    reported = server.Now();
  Scores& scores = member.finish.emplace();
  for (const Json& team : List(Part(message, "Info"), "TeamsScore"))
    scores[static_cast<int>(IntOf(Find(team, "TeamId")))] = NumberOf(Find(team, "Score"));
  Conclude();
}

// Ends the match once most of those who play on have reported the same scores. The others have a moment to
// join in; whoever neither reports nor makes a move for long counts as gone.
void Match::Conclude() {
  if (over || std::ranges::none_of(members, [](auto& member) { return member.finish.has_value(); })) return;
  auto waiting =
      std::ranges::count_if(members, [](auto& member) { return member.IsPlaying() && !member.finish; });
  if (server.Now() - std::max(reported, moved) > kSilent) waiting = 0;

  std::map<Scores, int> votes;
  for (auto& member : members)
    if (member.finish && !member.finish->empty()) ++votes[*member.finish];
  auto most = std::ranges::max_element(votes, {}, [](auto& vote) { return vote.second; });
  int64_t voters = waiting;
  for (auto& vote : votes) voters += vote.second;
  bool isAgreed = most != votes.end() && 2 * most->second > voters;
  if (waiting && !(isAgreed && server.Now() - reported >= kLastFinish)) return;

  if (votes.size() > 1) {
    ++server.mismatches;
    Log::Error(fmt::format("[Matches] OUT OF STEP: {} ended with {} different scores.", id, votes.size()));
  }
  JsonArray teams;
  double best = -1;
  if (isAgreed) scores = most->first;
  for (auto& [team, score] : scores) {
    if (score >= best) winningTeam = score > best ? team : 0;
    best = std::max(best, score);
    teams.push_back(JsonObject{{"TeamId", team}, {"Score", Number(score)}, {"ClientFlexData", JsonObject()}});
  }
  Settle();  // clients read their balances when they hear of the end

  Tell({{"Type", "FinishedGame"},
        {"FinishResult", JsonObject{{"SessionId", id},
                                    {"SessionTime", Stamp()},
                                    {"KeyEntities", "[]"},
                                    {"DataEntities", "[]"},
                                    {"ClientFlexData", JsonObject()},
                                    {"TeamsInfo", teams},
                                    {"MembersInfo", Members()}}}});
  ++server.counts["finished " + table.modeName];
  Close();
}

void Match::WhenSettled(std::function<void()> work) {
  if (settled)
    work();
  else
    whenSettled.push_back(std::move(work));
}

void Match::Settle() {
  if (std::exchange(settled, true)) return;
  BookMatch(server, *this);
  for (auto& work : std::exchange(whenSettled, {})) work();
}

void Match::Stop() {
  if (over) return;
  ++server.counts["abandoned"];
  Close();
}

void Match::Close() {
  Settle();
  ByteWriter last;
  last.Byte(kClose).Float(Stamp());
  record.push_back(last.data);
  SendAll(last, false);
  over = true;
  ended = server.Now();
  log.End(latest);
  TellClans();
  Log::Info(fmt::format("[Matches] {} is over after {:.0f} s.", id, latest));

  JsonArray people;
  for (auto& member : members)
    if (member.account)
      people.push_back(JsonObject{{"Info", Summary(server, *member.account)},
                                  {"InputFlexData", member.input},
                                  {"ClientFlexData", JsonObject()},
                                  {"Type", 1}});
  for (auto& member : members) {
    if (!member.account) continue;
    auto& history = server.world.Edit(*member.account).matches;
    history.insert(history.begin(), JsonObject{{"Id", id},
                                               {"MatchName", table.matchName},
                                               {"ClientFlexData", JsonObject()},
                                               {"Live", false},
                                               {"DateTime", started.Iso()},
                                               {"Members", people}});
    if (history.size() > 30) history.pop_back();
  }
}

// Their lists show who sits at a table.
void Match::TellClans() {
  for (auto& member : members)
    if (member.account) server.Get<Clans>().PresenceChanged(*member.account);
}

// --- What clients send

void Match::Receive(MatchMember& from, ByteReader& inner) {
  uint8_t kind = inner.Byte();
  if (!begun || from.gaveUp || (over && kind != kCall)) return;  // those who still talk prolong that for all
  switch (kind) {
    case kCall: return Relay(from, inner);
    case kMessage: {
      JsonObject message = ParseJsonObject(inner.Text());
      std::string type = Text(message, "Type");
      if (type == "Giveup") GiveUp(from);
      if (type == "Finish") Finish(from, message);
    }
  }
}

void Match::Relay(MatchMember& from, ByteReader& call) {
  int32_t object = call.Int32();
  float senderTime = call.Float();
  ByteView payload = call.Block();
  if (call.Failed() || (from.said += payload.size()) > kMostSaid) return;
  if (!from.finish) moved = server.Now();

  ByteReader method(payload);
  method.Byte();
  if (server.faults.lostCalls > 0 && method.Int32() == Util::CalculateHash(server.faults.lostCall)) {
    --server.faults.lostCalls;
    return;
  }
  // The server took the money for these, so it is the one that lets them through.
  if (std::string call = CallToPay(payload); !call.empty()) {
    auto paid = from.paidCalls.find(call);
    if (paid == from.paidCalls.end()) return (void)++server.counts["unpaid calls"];
    from.paidCalls.erase(paid);
  }
  SendAll(ByteWriter()
              .Byte(kCall)
              .Float(Stamp())
              .Int32(from.playerId)
              .Int32(object)
              .Float(senderTime)
              .Block(payload),
          !over);
}

void Match::ReportHash(const MatchMember& from, int round, const std::string& hash) {
  log.Hash(from.playerId, round, hash);
  ++server.counts["hashes"];
  const std::string& first = hashes.try_emplace(round, hash).first->second;
  if (first == hash) return;
  ++server.mismatches;
  Log::Error(fmt::format("[Matches] OUT OF STEP: {} ({}), round {}: player {} has {}, the first had {}.", id,
                         table.modeName, round, from.playerId, hash, first));
}

}  // namespace dev_server
