#include "profile/LeaderboardManager.h"

#include "framework/data/FlexData.h"
#include "platform/Log.h"
#include "platform/objects/Global.h"
#include "server_client/core/ManagerCall.h"
#include "server_client/core/QuarnServer.h"
#include "server_client/services/People.h"

namespace profile {
namespace {

template <class Row>
struct Board {
  std::vector<Row> rows;
  Event<> updated;
  int asked = 0;  // only the answer to the latest question counts
  bool isLost = false;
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

template <class Row, class Read>
void Fill(Board<Row>& board, const JsonObject& reply, size_t most, Read read) {
  board.rows.clear();
  const Json* list = Find(reply, "rows");
  board.isLost = !list || !list->is_array();
  if (board.isLost) return;
  for (const Json& element : list->get_array()) {
    if (most-- == 0) break;
    if (!element.is_object()) continue;
    if (std::optional<Row> row = read(element.get_object())) board.rows.push_back(std::move(*row));
  }
}

// Only for current boards: past ones hold old names and portraits.
void HeardOf(const std::vector<LeaderboardRow>& rows) {
  for (const LeaderboardRow& row : rows)
    QuarnServer::People::Heard(row.AccountId, QuarnServer::Person(row.Nickname, row.AvatarFlexData));
}
void HeardOf(const std::vector<ClanLeaderboardRow>&) {}

constexpr size_t kAll = 100'000, kPodium = 3;

// Requests a board. `board.asked` numbers the requests, and only the latest one's answer is used.
template <class Row>
void Ask(Board<Row>& board, const char* entity, const std::string& type, const char* failure) {
  auto answered = [&board, question = ++board.asked, type, failure](const RPCCallBack& result) {
    if (question == board.asked)
      LeaderboardManager::TakeBoard(type, ReadReply(result, {.parseLog = failure}).json);
  };
  QuarnServer::EntityManager::Call(entity, "Global", Bind(state, answered),
                                   {FlexData::Parse(JsonObject{{"Type", type}})}, kShortPatience);
}

void AskForPlayers(Board<LeaderboardRow>& board, const std::string& type) {
  Ask(board, "Manager>Leaderboard", type, "[LeaderboardManager] JSON Parse Error: ");
}

void AskForClans(Board<ClanLeaderboardRow>& board, const std::string& type) {
  Ask(board, "Manager>ClanWeeklyLeaderboard", type, "[LeaderboardManager] Clan JSON Parse Error: ");
}

}  // namespace

namespace LeaderboardManager {

const std::vector<LeaderboardRow>& Rows() { return state->players.rows; }
const std::vector<LeaderboardRow>& PreviousTop3Rows() { return state->previousPlayers.rows; }
const std::vector<ClanLeaderboardRow>& ClanRows() { return state->clans.rows; }
const std::vector<ClanLeaderboardRow>& PreviousClanTop3Rows() { return state->previousClans.rows; }
const std::optional<ClanLeaderboardRow>& MyClanRow() { return state->myClan; }

bool AreRowsLost() { return state->players.isLost; }
bool AreClansLost() { return state->clans.isLost; }

Event<>& OnLeaderboardUpdated() { return state->players.updated; }
Event<>& OnPreviousTop3Updated() { return state->previousPlayers.updated; }
Event<>& OnClanLeaderboardUpdated() { return state->clans.updated; }
Event<>& OnPreviousClanTop3Updated() { return state->previousClans.updated; }

void FetchLeaderboard(const std::string& boardType) { AskForPlayers(state->players, boardType); }
void FetchPreviousTop3(const std::string& period) {
  AskForPlayers(state->previousPlayers, "previous_" + period);
}
void FetchClanLeaderboard() { AskForClans(state->clans, "clan_weekly"); }
void FetchPreviousClanTop3() { AskForClans(state->previousClans, "previous_clan_weekly"); }

void TakeBoard(std::string_view boardType, const JsonObject& reply) {
  bool isPrevious = boardType.starts_with("previous_");
  auto take = [&](auto& board, auto read) {
    Fill(board, reply, isPrevious ? kPodium : kAll, read);
    if (!isPrevious) HeardOf(board.rows);
    if (boardType == "clan_weekly") {
      const JsonObject* mine = ObjectIn(reply, "MyClan");
      state->myClan = mine ? ReadClan(*mine) : std::nullopt;
    }
    board.updated();
  };
  if (boardType.ends_with("clan_weekly"))
    take(isPrevious ? state->previousClans : state->clans, ReadClan);
  else
    take(isPrevious ? state->previousPlayers : state->players, ReadPlayer);
}

}  // namespace LeaderboardManager
}  // namespace profile
