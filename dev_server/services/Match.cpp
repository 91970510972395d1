#include "dev_server/services/Match.h"

#include <fmt/format.h>

#include "dev_server/services/Clans.h"
#include "dev_server/services/Referee.h"
#include "dev_server/services/Services.h"
#include "framework/data/BinaryUtil.h"

namespace dev_server {
namespace {

constexpr double kPace = 0.1;          // between frames of time
constexpr double kAbandoned = 180;     // a match without any player ends
constexpr size_t kMostSaid = 1 << 18;  // bytes of calls by one member: all four of a long match need 70,000
constexpr size_t kEachCall = 50;       // bytes beside what it says
constexpr float kLastTricks = 10;      // seconds in which a match that is decided comes to its end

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

Scores ScoresIn(const JsonObject& finish) {
  Scores scores;
  for (const Json& team : List(Part(finish, "Info"), "TeamsScore"))
    scores[static_cast<int>(IntOf(Find(team, "TeamId")))] = NumberOf(Find(team, "Score"));
  return scores;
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

MatchMember MemberFrom(World& world, const JsonObject& described) {
  const Account* account = world.FindAccount(Text(described, "AccountId"));
  return {.playerId = static_cast<int>(Int(described, "PlayerId")),
          .teamId = static_cast<int>(Int(described, "TeamId")),
          .account = account ? &world.Edit(*account) : nullptr,
          .nickname = Text(described, "Nickname"),
          .avatar = Text(described, "Avatar"),
          .input = Part(described, "FlexData"),
          .gaveUp = true};
}

// The type and the player of a message to all; empty for any other frame.
std::pair<std::string, int64_t> MessageIn(ByteView frame) {
  ByteReader reader(frame);
  if (reader.Byte() != kMessage) return {};
  reader.Float();
  JsonObject message = ParseJsonObject(reader.Text());
  return {Text(message, "Type"), Int(message, "PlayerId")};
}

}  // namespace

Match::Match(Server& server, std::string matchId, Table table, std::vector<MatchMember> members)
    : id(std::move(matchId)),
      idHash(Util::CalculateHash(id)),
      table(std::move(table)),
      members(std::move(members)),
      server(server) {}

std::shared_ptr<Match> Match::From(Server& server, const MatchLog& log) {
  auto table = FindTable(server, Text(Part(log.match, "Config"), "Name"), Text(log.match, "ModeName"));
  if (!table) return nullptr;
  std::vector<MatchMember> members;
  for (const Json& member : List(log.match, "Members"))
    if (member.is_object()) members.push_back(MemberFrom(server.world, member.get_object()));
  auto match = std::make_shared<Match>(server, Text(log.match, "Id"), *table, std::move(members));
  for (const Bytes& frame : log.frames)
    if (auto [type, player] = MessageIn(frame); type == "GiveupMember")
      for (auto& member : match->members) member.forfeits |= member.playerId == player;
  match->record = log.frames;
  match->started = DateTime::Parse(Text(log.match, "Started")).value_or(server.Utc());
  match->synced = match->began = server.Now();
  if (!log.frames.empty()) match->clock = ByteReader(ByteView(log.frames.back()).subspan(1)).Float();
  match->clock += kLastTricks;
  match->Stamp();
  return match;
}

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
    log = MatchLogWriter(server.settings.data / "matches" / (id + ".log"), SoFar().match);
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
  for (auto& member : members)
    if (member.account) server.Get<Matches>().FollowLink(*member.account);  // it may have broken in the lobby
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
  JsonObject described = Describe(member);
  // Everybody who comes back hears of each return: without an end to them nobody could.
  if ((member.said += WriteJson(described).size()) > kMostSaid) return GiveUp(member);
  Tell({{"Type", "EnterMember"}, {"Member", std::move(described)}});
}

void Match::Leave(MatchMember& member) {
  if (over || member.gaveUp || std::exchange(member.left, true)) return;
  Tell({{"Type", "ExitMember"}, {"PlayerId", member.playerId}});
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
  if (over || member.gaveUp) return;
  member.gaveUp = member.forfeits = true;
  Tell({{"Type", "GiveupMember"}, {"PlayerId", member.playerId}});
  member.listening = false;  // the client has left the table for good
  TellClans();
  StopIfDeserted();
}

// Perhaps it has come to its end, and nobody could tell any more.
void Match::Abandon() {
  for (auto& member : members)
    if (!member.gaveUp) member.gaveUp = member.forfeits = true;
  AskReferee();
}

void Match::StopIfDeserted() {
  if (!questions && std::ranges::all_of(members, [](auto& other) { return !other.account || other.gaveUp; }))
    Stop();
}

// --- The end

// A report proves nothing: it has the referee look. Whoever reports what isn't so is soon heard no more.
void Match::Finish(MatchMember& member, const JsonObject& message) {
  if (over && member.finish) return;
  member.finish = ScoresIn(message);
  if (over) return Compare(member);
  if (member.account->falseEnds.Take(server.Now())) AskReferee();
}

// Honest apps all end with the scores that the referee has found.
void Match::Compare(const MatchMember& member) {
  if (!member.finish || scores.empty() || *member.finish == scores) return;
  ++server.mismatches;
  Log::Error(
      fmt::format("[Matches] OUT OF STEP: {} ended with other scores for player {}.", id, member.playerId));
}

void Match::AskReferee() {
  if (questions > 1) return;  // the last one hasn't begun, and will hear of all this
  ++questions;
  server.Get<Referee>().Look(*this);
}

MatchLog Match::SoFar() const {
  return {{{"Id", id},
           {"ModeName", table.modeName},
           {"Config", table.Config()},
           {"Members", Members()},
           {"Started", started.Iso()}},
          record,
          {},
          latest};
}

void Match::Judge(const std::optional<JsonObject>& finish) {
  --questions;
  if (over) return;
  Server::Round round(server);
  if (finish && finish->empty()) {
    StopIfDeserted();
    if (over) return;
    ++server.counts["early ends"];
    return Log::Warning(fmt::format("[Matches] {} isn't over, though somebody says so.", id));
  }
  if (finish) {
    scores = ScoresIn(*finish);
    for (auto& member : members) {
      Compare(member);
      member.forfeits = std::ranges::count(List(*finish, "Giveup"), Json(member.playerId)) > 0;
      if (member.finish) ++member.account->falseEnds.left;  // this end was a true one
    }
  } else {
    ++server.counts["undecided"];
    Log::Error(fmt::format("[Matches] {} can't be played again: it ends without a result.", id));
  }

  double best = -1;
  for (auto& [team, score] : scores) {
    if (score >= best) winningTeam = score > best ? team : 0;
    best = std::max(best, score);
  }
  Settle();  // clients read their balances when they hear of the end

  Tell({{"Type", "FinishedGame"}, {"FinishResult", FinishResult()}});
  ++server.counts["finished " + table.modeName];
  Close();
}

JsonObject Match::FinishResult() {
  JsonArray teams;
  for (auto& [team, score] : scores)
    teams.push_back(JsonObject{{"TeamId", team}, {"Score", Number(score)}, {"ClientFlexData", JsonObject()}});
  return {{"SessionId", id},
          {"SessionTime", Stamp()},
          {"KeyEntities", "[]"},
          {"DataEntities", "[]"},
          {"ClientFlexData", JsonObject()},
          {"TeamsInfo", teams},
          {"MembersInfo", Members()}};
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

void Match::BreakOff() {
  if (!std::exchange(over, true)) SendAll(ByteWriter().Byte(kClose).Float(Stamp()), false);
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

  JsonObject item = HistoryItem();
  for (auto& member : members) {
    if (!member.account) continue;
    auto& history = server.world.Edit(*member.account).matches;
    history.insert(history.begin(), item);
    if (history.size() > 30) history.pop_back();
  }
}

JsonObject Match::HistoryItem() const {
  JsonArray people;
  for (auto& member : members)
    if (member.account)
      people.push_back(JsonObject{{"Info", Summary(server, *member.account)},
                                  {"InputFlexData", member.input},
                                  {"ClientFlexData", JsonObject()},
                                  {"Type", 1}});
  return {{"Id", id},
          {"MatchName", table.matchName},
          {"ClientFlexData", JsonObject()},
          {"Live", !over},
          {"DateTime", started.Iso()},
          {"Members", people}};
}

// Their lists show who sits at a table.
void Match::TellClans() {
  for (auto& member : members)
    if (member.account) server.Get<Clans>().PresenceChanged(*member.account);
}

// --- What clients send

void Match::Receive(MatchMember& from, ByteReader& inner) {
  uint8_t kind = inner.Byte();
  if (!begun || from.gaveUp) return;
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
  if (call.Failed() || (from.said += payload.size() + kEachCall) > kMostSaid) return;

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
  constexpr int kMostRounds = 100;
  bool isHash = hash.size() == 8 && hash.find_first_not_of("0123456789abcdef") == hash.npos;
  if (!isHash || round < 0 || round > kMostRounds) return;
  auto& reported = hashes[round];
  if (reported.emplace(from.playerId, hash).second) log.Hash(from.playerId, round, hash);
  ++server.counts["hashes"];
  auto other = std::ranges::find_if(reported, [&](auto& one) { return one.second != hash; });
  if (other == reported.end()) return;
  ++server.mismatches;
  Log::Error(fmt::format("[Matches] OUT OF STEP: {} ({}), round {}: player {} has {}, player {} has {}.", id,
                         table.modeName, round, from.playerId, hash, other->first, other->second));
}

}  // namespace dev_server
