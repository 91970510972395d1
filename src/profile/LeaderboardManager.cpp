#include "profile/LeaderboardManager.h"

#include "framework/data/FlexData.h"
#include "platform/Log.h"
#include "platform/objects/Global.h"
#include "server_client/core/Entity.h"
#include "server_client/core/QuarnServer.h"

namespace profile {
namespace {

template <class Row>
struct Board {
  std::vector<Row> rows;
  Event<> updated;
  int asked = 0;  // only the answer to the latest question counts
};

struct State {
  Board<LeaderboardRow> players, previousPlayers;
  Board<ClanLeaderboardRow> clans, previousClans;
  std::optional<ClanLeaderboardRow> myClan;
};
Global<State> state;

int Int(const JsonObject& object, std::string_view key) {
  constexpr int64_t kMost = 2'000'000'000;
  return static_cast<int>(std::clamp<int64_t>(IntOf(Find(object, key)), -kMost, kMost));
}

const JsonObject* ObjectIn(const JsonObject& object, std::string_view key) {
  const Json* member = Find(object, key);
  return member && member->is_object() ? &member->get_object() : nullptr;
}

std::optional<LeaderboardRow> ReadPlayer(const JsonObject& row) {
  const JsonObject* player = ObjectIn(row, "PlayerInfo");
  if (!player) return {};
  const Json* looks = Find(*player, "AvatarFlexData");
  return LeaderboardRow{
      .Rank = Int(row, "Rank"),
      .Delta = Int(row, "Delta"),
      .Score = Int(row, "Score"),
      .AccountId = TextOf(Find(*player, "AccountId")),
      .UniqueId = TextOf(Find(*player, "UniqueId")),
      .Nickname = TextOf(Find(*player, "Nickname"), "Unknown"),
      .AvatarFlexData = looks && looks->is_object() ? WriteJson(*looks) : TextOf(looks, "{}")};
}

std::optional<ClanLeaderboardRow> ReadClan(const JsonObject& row) {
  const JsonObject* clan = ObjectIn(row, "ClanInfo");
  if (!clan) return {};
  return ClanLeaderboardRow{.Rank = Int(row, "Rank"),
                            .Delta = Int(row, "Delta"),
                            .Score = Int(row, "Score"),
                            .ClanId = TextOf(Find(*clan, "ClanId")),
                            .UniqueId = TextOf(Find(*clan, "UniqueId")),
                            .Name = TextOf(Find(*clan, "Name")),
                            .EmblemIndex = Int(*clan, "EmblemIndex")};
}

JsonObject ReadReply(const RPCCallBack& result, const char* failure) {
  if (!result.Success || result.Value.empty()) return {};
  auto reply = ParseJson(result.Value);
  if (reply && reply->is_object()) return std::move(reply->get_object());
  Log::Error(std::string(failure) + "the answer is no JSON object");
  return {};
}

template <class Row, class Read>
void Fill(std::vector<Row>& rows, const JsonObject& reply, size_t most, Read read) {
  rows.clear();
  const Json* list = Find(reply, "rows");
  if (!list || !list->is_array()) return;
  for (const Json& element : list->get_array()) {
    if (most-- == 0) break;
    if (!element.is_object()) continue;
    if (std::optional<Row> row = read(element.get_object())) rows.push_back(std::move(*row));
  }
}

constexpr size_t kAll = 100'000, kPodium = 3;

void AskForPlayers(Board<LeaderboardRow>& board, const std::string& type, size_t most) {
  EntityRef entity = QuarnServer::EntityManager::GetEntity("Leaderboard", "Manager");
  if (!entity) return;
  entity->RPC("Global",
              Bind(state,
                   [&board, question = ++board.asked, most](const RPCCallBack& result) {
                     if (question != board.asked) return;
                     Fill(board.rows, ReadReply(result, "[LeaderboardManager] JSON Parse Error: "), most,
                          ReadPlayer);
                     board.updated();
                   }),
              {FlexData::Parse(JsonObject{{"Type", type}})});
}

void AskForClans(Board<ClanLeaderboardRow>& board, const char* type, bool readsMine, size_t most) {
  auto take = [&board, readsMine, most](const JsonObject& reply) {
    Fill(board.rows, reply, most, ReadClan);
    if (readsMine) {
      const JsonObject* mine = ObjectIn(reply, "MyClan");
      state->myClan = mine ? ReadClan(*mine) : std::nullopt;
    }
    board.updated();
  };
  EntityRef entity = QuarnServer::EntityManager::GetEntity("ClanWeeklyLeaderboard", "Manager");
  int question = ++board.asked;
  if (!entity) return take({});
  entity->RPC("Global",
              Bind(state,
                   [&board, question, take](const RPCCallBack& result) {
                     if (question == board.asked)
                       take(ReadReply(result, "[LeaderboardManager] Clan JSON Parse Error: "));
                   }),
              {FlexData::Parse(JsonObject{{"Type", type}})});
}

}  // namespace

namespace LeaderboardManager {

const std::vector<LeaderboardRow>& Rows() { return state->players.rows; }
const std::vector<LeaderboardRow>& PreviousTop3Rows() { return state->previousPlayers.rows; }
const std::vector<ClanLeaderboardRow>& ClanRows() { return state->clans.rows; }
const std::vector<ClanLeaderboardRow>& PreviousClanTop3Rows() { return state->previousClans.rows; }
const std::optional<ClanLeaderboardRow>& MyClanRow() { return state->myClan; }

Event<>& OnLeaderboardUpdated() { return state->players.updated; }
Event<>& OnPreviousTop3Updated() { return state->previousPlayers.updated; }
Event<>& OnClanLeaderboardUpdated() { return state->clans.updated; }
Event<>& OnPreviousClanTop3Updated() { return state->previousClans.updated; }

void FetchLeaderboard(const std::string& boardType) { AskForPlayers(state->players, boardType, kAll); }
void FetchPreviousTop3(const std::string& period) {
  AskForPlayers(state->previousPlayers, "previous_" + period, kPodium);
}
void FetchClanLeaderboard() { AskForClans(state->clans, "clan_weekly", true, kAll); }
void FetchPreviousClanTop3() { AskForClans(state->previousClans, "previous_clan_weekly", false, kPodium); }

}  // namespace LeaderboardManager
}  // namespace profile
