// Boards that rank every player by one of the named numbers.
#include "dev_server/services/Services.h"
#include "dev_server/services/Upkeep.h"

namespace dev_server {
namespace {

constexpr int kTops = 10, kNears = 5;

struct Board {
  const char *name, *resource, *timeLife;
  int schedule;
};
constexpr Board kBoards[] = {{"Global", "Trophy", "Permanent", 0}, {"Weekly", "WeeklyWins", "Weekly", 2}};

// The number by which the board ranks, in its present period: whoever hasn't been here since that began still
// has an older one.
Resource NumberNow(const Server& server, const Account& account, const Board& board) {
  auto found = account.resources.find(board.resource);
  Resource number = found == account.resources.end() ? Resource() : found->second;
  Upkeep::Renew(number, server.Utc());
  return number;
}

double Score(const Resource& number, bool isPrevious) {
  // The people who are always there win as much in each period.
  return isPrevious && number.timeLife ? number.resetFrom : number.value;
}

}  // namespace

const Service service([](Server& server) {
  server.OnRequest("Leaderboard.Get", [&](Account& me, const JsonObject& input) -> JsonObject {
    std::string name = Text(input, "LeaderboardName");
    const Board* board = std::ranges::find(kBoards, name, &Board::name);
    bool isKnown = board != std::end(kBoards);
    if (!isKnown) board = kBoards;

    using Ranking = std::vector<std::pair<double, const Account*>>;
    auto rank = [&](bool isPrevious) {
      Ranking ranking;
      for (auto& [id, account] : server.world.accounts)
        ranking.emplace_back(Score(NumberNow(server, account, *board), isPrevious), &account);
      std::ranges::stable_sort(ranking, std::greater(), &Ranking::value_type::first);
      return ranking;
    };
    auto rows = [&](const Ranking& ranking, int64_t from, int64_t to) {
      JsonArray array;
      for (int64_t i = std::max<int64_t>(from, 0); isKnown && i < std::min(to, std::ssize(ranking)); ++i) {
        JsonObject row{{"Rank", i + 1}};
        for (auto& member : Person(server, *ranking[i].second)) row[member.key()] = member.value();
        row["Score"] = Number(ranking[i].first);
        row["Delta"] = 0;
        array.push_back(std::move(row));
      }
      return array;
    };
    Ranking ranking = rank(false), before = board->schedule ? rank(true) : Ranking();
    int64_t mine = std::ranges::find(ranking, &me, &Ranking::value_type::second) - ranking.begin();
    double left = board->schedule ? (NumberNow(server, me, *board).resetAt - server.Utc()).Seconds() : 0;
    return {{"Data", JsonObject{{"Status", isKnown},
                                {"Config", JsonObject{{"LeaderboardName", name},
                                                      {"ResourceName", board->resource},
                                                      {"TimeLife", board->timeLife},
                                                      {"Tops", kTops},
                                                      {"Nears", kNears},
                                                      {"KeyEntitys", JsonArray()}}},
                                {"ResetAfter", TimeSpan::FromSeconds(std::floor(std::max(left, 0.0))).Text()},
                                {"Tops", rows(ranking, 0, kTops)},
                                {"Nears", rows(ranking, mine - kNears / 2, mine + kNears / 2 + 1)},
                                {"PrevTops", rows(before, 0, kTops)},
                                {"DataEntities", JsonArray()}}}};
  });
});

}  // namespace dev_server
