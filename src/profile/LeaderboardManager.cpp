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

std::optional<ClanLeaderboardRow> ReadMyClan(const JsonObject& reply) {
  const JsonObject* mine = ObjectIn(reply, "MyClan");
  return mine ? LeaderboardManager::ParseClanRow(*mine) : std::nullopt;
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

using Take = std::function<void(const JsonObject& reply)>;  // an empty one after a failure

void Ask(const char* entity, const std::string& type, const char* failure, const Take& take) {
  auto answered = [failure, take](const RPCCallBack& result) {
    take(ReadReply(result, {.parseLog = failure}).json);
  };
  QuarnServer::EntityManager::Call(entity, "Global", Bind(state, answered),
                                   {FlexData::Parse(JsonObject{{"Type", type}})}, kShortPatience);
}

void AskForPlayers(const std::string& type, const Take& take) {
  Ask("Manager>Leaderboard", type, "[LeaderboardManager] JSON Parse Error: ", take);
}

void AskForClans(const std::string& type, const Take& take) {
  Ask("Manager>ClanWeeklyLeaderboard", type, "[LeaderboardManager] Clan JSON Parse Error: ", take);
}

// `board.asked` numbers the requests, and only the latest one's answer is used.
template <class Row>
Take Into(Board<Row>& board, const std::string& type) {
  return [&board, question = ++board.asked, type](const JsonObject& reply) {
    if (question == board.asked) LeaderboardManager::TakeBoard(type, reply);
  };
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

void FetchLeaderboard(const std::string& boardType) {
  AskForPlayers(boardType, Into(state->players, boardType));
}
void FetchPreviousTop3(const std::string& period) {
  std::string type = "previous_" + period;
  AskForPlayers(type, Into(state->previousPlayers, type));
}
void FetchClanLeaderboard() { AskForClans("clan_weekly", Into(state->clans, "clan_weekly")); }
void FetchPreviousClanTop3() {
  AskForClans("previous_clan_weekly", Into(state->previousClans, "previous_clan_weekly"));
}

void SendLeaderboardRequest(const std::string& requestType, Callback<const std::vector<LeaderboardRow>*> done,
                            int maxRows) {
  AskForPlayers(requestType, [done, maxRows](const JsonObject& reply) {
    Board<LeaderboardRow> board;
    Fill(board, reply, static_cast<size_t>(maxRows), ReadPlayer);
    done(board.isLost ? nullptr : &board.rows);
  });
}

void SendClanRequest(
    const std::string& requestType,
    Callback<const std::vector<ClanLeaderboardRow>*, const std::optional<ClanLeaderboardRow>&> done,
    int maxRows) {
  AskForClans(requestType, [done, maxRows](const JsonObject& reply) {
    Board<ClanLeaderboardRow> board;
    Fill(board, reply, static_cast<size_t>(maxRows), ParseClanRow);
    done(board.isLost ? nullptr : &board.rows, ReadMyClan(reply));
  });
}

std::optional<ClanLeaderboardRow> ParseClanRow(const JsonObject& row) {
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

void TakeBoard(std::string_view boardType, const JsonObject& reply) {
  bool isPrevious = boardType.starts_with("previous_");
  auto take = [&](auto& board, auto read) {
    Fill(board, reply, isPrevious ? kPodium : kAll, read);
    if (!isPrevious) HeardOf(board.rows);
    if (boardType == "clan_weekly") state->myClan = ReadMyClan(reply);
    board.updated();
  };
  if (boardType.ends_with("clan_weekly"))
    take(isPrevious ? state->previousClans : state->clans, ParseClanRow);
  else
    take(isPrevious ? state->previousPlayers : state->players, ReadPlayer);
}

}  // namespace LeaderboardManager
}  // namespace profile
