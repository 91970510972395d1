// Who won the most cups today, this week and this month; the badges and prizes for those who did before.
//
// The people who are always there play along.
#include <fmt/format.h>

#include "dev_server/services/Calls.h"
#include "dev_server/services/Periods.h"
#include "dev_server/services/Services.h"
#include "framework/util/Numbers.h"

namespace dev_server {
namespace {

constexpr size_t kLongest = 100;
constexpr int64_t kPrizes[] = {900, 500, 300, 100, 100, 100, 100, 100, 100, 100};  // cash, by rank

struct Board {
  const char *name, *title;
  Span span;
  int64_t share;  // of all their cups, a whole over this, is the most that one of the others wins in it
};
constexpr Board kBoards[] = {{"daily", "روزانه", Span::Day, 60},
                             {"weekly", "هفتگی", Span::Week, 4},
                             {"monthly", "ماهانه", Span::Month, 1}};

std::string KeyOf(const Board& board, int64_t period) {
  return std::string(board.name) + std::to_string(period);
}

// How much of it has passed.
double Passed(const Server& server, const Board& board, int64_t period) {
  DateTime begin = Periods::EndOf(board.span, period - 1), end = Periods::EndOf(board.span, period);
  return std::clamp((server.Utc() - begin).Seconds() / (end - begin).Seconds(), 0.0, 1.0);
}

int64_t ScoreOf(const Server& server, const Account& account, const Board& board, int64_t period) {
  if (!account.resident) return IntOf(Find(account.boards, KeyOf(board, period)));
  // Each in its own way, but the same whoever asks, and never more than they show on their own page.
  auto cups = account.resources.find("Trophy");
  int64_t most = cups == account.resources.end() ? 0 : static_cast<int64_t>(cups->second.value) / board.share;
  std::seed_seq seed{static_cast<uint32_t>(std::hash<std::string>()(account.id)),
                     static_cast<uint32_t>(period)};
  std::mt19937 luck(seed);
  int64_t whole = most / 2 + static_cast<int64_t>(luck() % static_cast<uint32_t>(most / 2 + 1));
  return static_cast<int64_t>(static_cast<double>(whole) * Passed(server, board, period));
}

struct Ranked {
  const Account* account;
  int64_t score;
};
std::vector<Ranked> Rank(const Server& server, const Board& board, int64_t period) {
  std::vector<Ranked> ranking;
  for (auto& [id, account] : server.world.accounts)
    if (int64_t score = ScoreOf(server, account, board, period)) ranking.push_back({&account, score});
  std::ranges::stable_sort(ranking, std::greater(), &Ranked::score);
  if (ranking.size() > kLongest) ranking.resize(kLongest);
  return ranking;
}

// Rankings of what has ended, by key: they never change again.
struct Ended {
  explicit Ended(Server&) {}
  std::map<std::string, std::vector<Ranked>> rankings;
};

int64_t PlaceOf(const std::vector<Ranked>& ranking, const Account* account) {
  auto found = std::ranges::find(ranking, account, &Ranked::account);
  return found == ranking.end() ? 0 : found - ranking.begin() + 1;
}

struct Asked {
  const Board* board;
  bool isPrevious;
};
Asked BoardOf(std::string type) {
  bool isPrevious = type.starts_with("previous_");
  if (isPrevious) type.erase(0, 9);
  const Board* found = std::ranges::find(kBoards, type, &Board::name);
  return {found == std::end(kBoards) ? nullptr : found, isPrevious};
}

JsonObject PlayerBoard(Server& server, const Asked& asked) {
  int64_t period = server.Get<Periods>().Now(asked.board->span) - asked.isPrevious;
  std::vector<Ranked> ranking = Rank(server, *asked.board, period),
                      before = Rank(server, *asked.board, period - 1);
  JsonArray rows;
  for (auto& [account, score] : ranking) {
    int64_t rank = std::ssize(rows) + 1, old = PlaceOf(before, account);
    rows.push_back({{"Rank", rank},
                    {"Delta", old ? old - rank : 0},
                    {"Score", score},
                    {"PlayerInfo", JsonObject{{"AccountId", account->id},
                                              {"UniqueId", account->uniqueId},
                                              {"Nickname", account->nickname},
                                              {"AvatarFlexData", ParseJsonObject(account->avatar)}}}});
  }
  return {{"rows", std::move(rows)}};
}

// A clan has what its members have won in the week.
JsonObject ClanBoard(Server& server, const Account& me, bool isPrevious) {
  const Board& week = kBoards[1];
  int64_t period = server.Get<Periods>().Now(week.span) - isPrevious;
  std::vector<std::pair<int64_t, const Clan*>> ranking;
  for (auto& [id, clan] : server.world.clans) {
    int64_t score = 0;
    for (auto& member : clan.members)
      if (const Account* account = server.world.FindAccount(member.accountId);
          account && member.access < Pending)
        score += ScoreOf(server, *account, week, period);
    ranking.emplace_back(score, &clan);
  }
  std::ranges::stable_sort(ranking, std::greater(), &std::pair<int64_t, const Clan*>::first);
  JsonObject board;
  JsonArray rows;
  int64_t rank = 0;
  for (auto& [score, clan] : ranking) {
    JsonObject row{{"Rank", ++rank},
                   {"Delta", 0},
                   {"Score", score},
                   {"ClanInfo", JsonObject{{"ClanId", clan->id},
                                           {"UniqueId", clan->uniqueId},
                                           {"Name", clan->name},
                                           {"EmblemIndex", IntOf(Find(clan->avatar, "DoviEmblemIndex"))}}}};
    if (clan->id == me.clanId) board["MyClan"] = row;
    if (rows.size() < kLongest) rows.push_back(std::move(row));
  }
  board["rows"] = std::move(rows);
  return board;
}

// For what a player has done so far. Each is given once.
void AwardForPlaying(Server& server, Account& me) {
  struct Feat {
    const char *badge, *counter;
    int64_t needed;
  };
  for (auto [badge, counter, needed] : {Feat{"first_win", "TotalWins", 1}, Feat{"wins_100", "TotalWins", 100},
                                        Feat{"games_500", "TotalGames", 500}})
    if (IntOf(DataTrees::Look(me, Tree::Profile, {"Stats", counter})) >= needed)
      server.Get<DataTrees>().Set(me, Tree::Profile, {"Badges", badge}, 1);
}

// The first three of each board that has ended get a badge, the first ten of a month a prize: once, whenever
// they come back.
void Award(Server& server, Account& me) {
  static constexpr const char* kPlaces[] = {"اول", "دوم", "سوم"};
  auto& periods = server.Get<Periods>();
  std::map<std::string, int> won;  // how often
  for (const Board& board : kBoards) {
    int64_t now = periods.Now(board.span);
    for (auto& member : JsonObject(me.boards)) {
      std::string key(member.key());
      auto period =
          key.starts_with(board.name) ? ParseLong(key.substr(std::strlen(board.name))) : std::nullopt;
      std::string mark = "awarded_" + key;
      if (!period || *period >= now || me.boards.contains(mark)) continue;
      auto [ended, isFirst] = server.Get<Ended>().rankings.try_emplace(key);
      if (isFirst) ended->second = Rank(server, board, *period);
      int64_t place = PlaceOf(ended->second, &me);
      me.boards[mark] = place;
      if (place >= 1 && place <= 3) {
        std::string badge = std::string(board.name) + "_" + std::to_string(place);
        int64_t had = IntOf(DataTrees::Look(me, Tree::Profile, {"Badges", badge}));
        server.Get<DataTrees>().Set(me, Tree::Profile, {"Badges", badge}, had + 1);
        ++won[fmt::format("نفر {} رقابت {}", kPlaces[place - 1], board.title)];
      }
      if (board.span != Span::Month || place < 1 || place > std::ssize(kPrizes)) continue;
      JsonArray& prizes = me.boards.emplace("prizes", JsonArray()).first->value().as_array();
      prizes.push_back({{"Cash", kPrizes[place - 1]},
                        {"Rank", place},
                        {"Board", fmt::format("monthly-{}-{}", *period / 12, *period % 12 + 1)}});
    }
  }
  if (won.empty()) return;
  std::string places;
  for (auto& [place, times] : won) {
    if (!places.empty()) places += "، ";
    places += times > 1 ? fmt::format("{} بار {}", PersianDigits(std::to_string(times)), place) : place;
  }
  SendLetter(server, me,
             {.fromId = "SERVER",
              .subject = "نشان تازه",
              .body = fmt::format("{} شدید! نشانش در پروفایل شماست.", places)});
}

JsonArray PrizesOf(const Account& account) {
  const Json* prizes = Find(account.boards, "prizes");
  return prizes && prizes->is_array() ? prizes->get_array() : JsonArray();
}

}  // namespace

void CountCups(Server& server, Account& account, int64_t cups) {
  if (cups <= 0) return;
  auto& periods = server.Get<Periods>();
  for (const Board& board : kBoards) {
    std::string key = KeyOf(board, periods.Now(board.span));
    account.boards[key] = IntOf(Find(account.boards, key)) + cups;
  }
}

namespace {

const Service service([](Server& server) {
  server.Get<Periods>().OnEnd([&](Account& me) { Award(server, me); });
  for (auto& [id, account] : server.world.accounts)  // those who never ask for it
    if (account.resident) AwardForPlaying(server, server.world.Edit(account));

  server.OnCall("Manager>Leaderboard>Global", [&](Account&, const JsonArray& arguments) -> Json {
    Asked asked = BoardOf(Text(TreeIn(arguments), "Type"));
    return asked.board ? PlayerBoard(server, asked) : JsonObject{{"rows", JsonArray()}};
  });
  server.OnCall("Manager>ClanWeeklyLeaderboard>Global", [&](Account& me, const JsonArray& arguments) -> Json {
    return ClanBoard(server, me, Text(TreeIn(arguments), "Type") == "previous_clan_weekly");
  });

  server.OnCall("Manager>Leaderboard>CheckAndClaimBadges", [&](Account& me, const JsonArray&) -> Json {
    AwardForPlaying(server, me);
    const Json* badges = DataTrees::Look(me, Tree::Profile, {"Badges"});
    return Done({{"Badges", badges && badges->is_object() ? *badges : Json(JsonObject())},
                 {"MonthlyPrizes", PrizesOf(me)}});
  });
  server.OnCall("Manager>Leaderboard>CollectMonthlyPrizes", [&](Account& me, const JsonArray&) -> Json {
    JsonArray prizes = PrizesOf(me);
    me.boards.erase("prizes");
    int64_t cash = 0;
    for (const Json& prize : prizes) cash += IntOf(Find(prize, "Cash"));
    if (cash) server.Get<DataTrees>().Earn(me, {0, cash});
    return Done({{"MonthlyPrizes", std::move(prizes)}});
  });
});

}  // namespace
}  // namespace dev_server
