// Boards that rank every player by one of the named numbers.
#include "dev_server/services/Services.h"

namespace dev_server {
namespace {

constexpr int kTops = 10, kNears = 5;

struct Board {
  const char *name, *resource, *timeLife;
  int schedule;
};
constexpr Board kBoards[] = {{"Global", "Trophy", "Permanent", 0}, {"Weekly", "WeeklyWins", "Weekly", 2}};

double Score(const Account& account, const char* resource) {
  auto found = account.resources.find(resource);
  return found == account.resources.end() ? 0 : found->second.value;
}

}  // namespace

const Service service([](Server& server) {
  server.OnRequest("Leaderboard.Get", [&](Account& me, const JsonObject& input) -> JsonObject {
    std::string name = Text(input, "LeaderboardName");
    const Board* board = std::ranges::find(kBoards, name, &Board::name);
    bool isKnown = board != std::end(kBoards);
    if (!isKnown) board = kBoards;

    std::vector<const Account*> ranking;
    for (auto& [id, account] : server.world.accounts) ranking.push_back(&account);
    std::ranges::stable_sort(ranking, std::greater(),
                             [&](auto* account) { return Score(*account, board->resource); });
    auto rows = [&](int64_t from, int64_t to) {
      JsonArray array;
      for (int64_t i = std::max<int64_t>(from, 0); isKnown && i < std::min(to, std::ssize(ranking)); ++i) {
        JsonObject row{{"Rank", i + 1}};
        for (auto& member : Person(server, *ranking[i])) row[member.key()] = member.value();
        row["Score"] = Number(Score(*ranking[i], board->resource));
        row["Delta"] = 0;
        array.push_back(std::move(row));
      }
      return array;
    };
    int64_t mine = std::ranges::find(ranking, &me) - ranking.begin();

    auto reset = me.resources.find(board->resource);
    double left =
        board->schedule && reset != me.resources.end() ? (reset->second.resetAt - server.Utc()).Seconds() : 0;
    return {{"Data", JsonObject{{"Status", isKnown},
                                {"Config", JsonObject{{"LeaderboardName", name},
                                                      {"ResourceName", board->resource},
                                                      {"TimeLife", board->timeLife},
                                                      {"Tops", kTops},
                                                      {"Nears", kNears},
                                                      {"KeyEntitys", JsonArray()}}},
                                {"ResetAfter", TimeSpan::FromSeconds(std::floor(std::max(left, 0.0))).Text()},
                                {"Tops", rows(0, kTops)},
                                {"Nears", rows(mine - kNears / 2, mine + kNears / 2 + 1)},
                                {"PrevTops", JsonArray()},
                                {"DataEntities", JsonArray()}}}};
  });
});

}  // namespace dev_server
