// How fair each table is to whoever comes alone: whole matches in memory against three bots, whose levels are
// dealt out as in a real one.
#include <fmt/format.h>

#include <atomic>
#include <cmath>
#include <thread>

#include "bench/Rows.h"
#include "card_core/bots/DoviBotPolicy.h"
#include "card_core/rules/DoviMatchConfig.h"
#include "card_core/zodar/ZodarBotPolicy.h"
#include "framework/data/SampleContent.h"
#include "match/DoviGameSession.h"
#include "platform/device/Preferences.h"
#include "platform/ui/Headless.h"
#include "tests/card_core/bots/BotTable.h"
#include "tests/match/MatchTable.h"

namespace match {
namespace {

constexpr int kThreads = 2;
constexpr int kLineUps = 60;
constexpr int kMostDeals = 5000;
// A quarter of what the tables ask for, in a quarter of the time. Against a beginner that makes no difference
// that could be seen here, and equals stay equals.
constexpr int kMostWorlds = 10;

using Bots = std::array<BotSeat, 3>;  // in the order of the seats

// Names any trump and lays any card that the rules allow.
class Beginner : public IBotPolicy {
 public:
  explicit Beginner(const std::string& mode)
      : bidder(GameModes::CreateBotPolicy(mode, GameModes::CreateRules(mode))) {}

  Suit ChooseTrump(BotContext& context) override { return DoviBotPolicy().ChooseTrump(context); }
  Card ChooseCard(BotContext& context) override { return DoviBotPolicy().ChooseCard(context); }
  int ChooseBid(BotContext& context, const IAuction& auction) override {
    return bidder->ChooseBid(context, auction);
  }
  CardList ChooseDiscards(BotContext& context, int count) override {
    return bidder->ChooseDiscards(context, count);
  }

 private:
  std::unique_ptr<IBotPolicy> bidder;
};

struct Share {
  double won = 0, chance = 0;  // of all matches; how far off that may be

  Share(int matches, int wins)
      : won(1.0 * wins / matches), chance(2 * std::sqrt(won * (1 - won) / matches)) {}
  bool IsWithin(double least, double most) const { return won >= least && won <= most; }
};

// What a new player finds.
struct World {
  std::vector<GameModeConfig> tables;
  int coins = 0;

  World() {
    JsonObject sample = SampleContent::Read();
    const Json& content = *Find(sample, "Content");
    const Json& resources = *Find(*Find(content, "FlexData.Client"), "Resource");
    coins = static_cast<int>(IntOf(Find(resources, "Coin")));
    for (const Json& entity : Find(content, "Entities")->get_array())
      if (TextOf(Find(entity, "name")) == "TablesConfig")
        for (const Json& table : Find(Find(entity, "properties")->at(0), "data")->get_array())
          tables.push_back(GameModeConfig::Parse(table.get_object()).value());
  }
};

int WinsNeeded(const GameModeConfig& table) {
  auto own = DoviMatchConfig::TryGetWinsNeededForMode(table.modeName);
  return own ? GameModes::ResolveWinsNeeded(table.modeName, table.handsPerRound, *own) : table.handsPerRound;
}

std::vector<Bots> DealLevels(const GameModeConfig& table) {
  CurrentTable->CurrentMode = table;
  Preferences::SetText(DoviMatchConfig::ActiveModePrefKey, table.modeName);
  MatchBots bots;
  bots.Play(table.modeName, GameModes::CreateRules(table.modeName));
  std::vector<Bots> lineUps(kLineUps);
  for (int seed = 0; seed < kLineUps; ++seed) {
    bots.ShareLevels({1, 2, 3}, seed);
    for (int seat = 1; seat < kSeatCount; ++seat) {
      BotSeat& bot = lineUps[seed][seat - 1];
      bot.difficulty = bots.Level(seat);
      if (int worlds = bots.SearchWorldCount(bot.difficulty))
        bot.search = SearchSettings{.WorldCount = std::min(worlds, kMostWorlds)};
    }
  }
  return lineUps;
}

// Plays each deal four times, with the player on each seat in turn: nobody is lucky with the cards. Among
// equals that is the same match four times, and exactly half are won.
Share Play(const GameModeConfig& table, const std::vector<Bots>& lineUps, const BotSeat& player,
           double seconds) {
  int wins = WinsNeeded(table);
  std::atomic<int> next = 0, played = 0, won = 0;
  double end = bench::Now() + seconds;
  auto work = [&] {
    for (int deal = next++; deal < kMostDeals && (deal < kThreads || bench::Now() < end); deal = next++)
      for (int own = 0; own < kSeatCount; ++own) {
        std::array<BotSeat, kSeatCount> seats;
        seats[own] = player;
        for (int i = 0; i < 3; ++i) seats[(own + 1 + i) % kSeatCount] = lineUps[deal % lineUps.size()][i];
        BotTable match(table.modeName, seats, deal);
        match.winsNeeded = wins;
        won += match.PlayMatch(deal * 1000 + 1) == TeamOfSeat(own);
        ++played;
      }
  };
  std::vector<std::thread> threads;
  for (int i = 0; i < kThreads; ++i) threads.emplace_back(work);
  for (std::thread& thread : threads) thread.join();
  return {played, won};
}

void PrintTricks(const std::vector<GameModeConfig>& tables) {
  std::optional<Share> first, before;
  for (const GameModeConfig& table : tables) {
    if (table.modeName == ZodarGame::ModeName) continue;
    std::vector<Bots> lineUps = DealLevels(table);
    BotSeat equal = std::ranges::max(lineUps[0], {}, &BotSeat::difficulty);
    Beginner policy(table.modeName);
    BotSeat beginner{BotDifficulty::Easy, std::nullopt, &policy};
    // The numbered tables are a ladder; the other modes stand beside it.
    bool isStep = table.modeName.starts_with("Table_");
    Share equals = Play(table, lineUps, equal, 0.3);
    Share beginners = Play(table, lineUps, beginner, isStep ? 2.5 : 0.7);
    bool isFair = beginners.IsWithin(0.45, 0.505);
    std::string aim = "45 to 50 %";
    if (first) {
      const Share& easier = isStep ? *before : *first;
      isFair = beginners.won < easier.won + (isStep ? std::hypot(beginners.chance, easier.chance) : 0);
      aim = fmt::format("< {:.0f} %", easier.won * 100);
    }
    if (!first) first = beginners;
    if (isStep) before = beginners;
    bench::Rows::Print(fmt::format("{}: won by a player like its bots, by a beginner", table.modeName),
                       fmt::format("{:.1f} %, {:.1f} %", equals.won * 100, beginners.won * 100),
                       "47 to 53 %, " + aim, equals.IsWithin(0.47, 0.53) && isFair);
  }
}

// --- The bluffing game

using ZodarPlayer = std::function<ZodarBotDecision(const ZodarGame&, int seat)>;

struct Zodar {
  std::mt19937 random{1};
  std::function<int(int, int)> range = [this](int from, int to) {
    return from + static_cast<int>(random() % (to - from));
  };

  ZodarPlayer Bot(BotDifficulty level) {
    return [this, level](auto& game, int seat) { return ZodarBotPolicy::Decide(game, seat, level, range); };
  }
  int PlayMatch(const ZodarSettings& settings, const std::array<ZodarPlayer, kSeatCount>& players) {
    ZodarGame game(settings);
    game.StartMatch(static_cast<int32_t>(random()));
    int starter = range(0, kSeatCount);
    while (true) {
      game.StartRound(static_cast<int32_t>(random()), starter);
      std::optional<ZodarShowdown> end;
      while (!end) {
        int seat = game.CurrentTurn();
        ZodarBotDecision move = players[seat](game, seat);
        if (move.CallLiar || game.IsForcedCall())
          end = game.CallLiar(seat);
        else if (!game.TryPlay(seat, move.Cards))
          return -1;
      }
      if (game.Phase() == ZodarPhase::MatchOver) return game.Winner();
      starter = end->NextStarter;
    }
  }
};

// Of a match whose players take as long as bots do.
double SecondsOfMatch(const GameModeConfig& table, int matches) {
  FlexData settings;
  table.DeclareSettings(settings);
  double seconds = 0;
  for (int match = 0; match < matches; ++match) {
    Headless::Reset();
    MatchTable game;
    double next = 0;
    game.plays = {};
    game.prepare = [](DoviGameSession& session) {
      session.Bots.minDelay = 0.8f;
      session.Bots.maxDelay = 2.5f;
      session.Bots.allowSearch = false;
    };
    game.frameLength = [] { return 0.05; };
    game.Sit({.mode = table.modeName,
              .wins = WinsNeeded(table),
              .people = {true, false, false, false},
              .seed = match + 1,
              .input = WriteJson(settings.ToJObject())});
    while (game.At(0).CurrentPhase() != GamePhase::MatchOver && game.relay.time < 7200) {
      game.Step();
      if (game.relay.time < next) continue;
      game.Play(game.At(0));
      next = game.relay.time + 1.65;
    }
    seconds += game.relay.time / matches;
  }
  Frame::Reset();
  return seconds;
}

void PrintZodar(const World& world, const GameModeConfig& table) {
  ZodarSettings settings(table.zodarDevilCard, table.zodarJokerCount, table.zodarHandSize,
                         table.zodarChamberCount, static_cast<float>(table.zodarTurnSeconds));
  constexpr int kMatches = 60'000;
  Zodar zodar;
  int won = 0;
  for (int match = 0; match < kMatches; ++match) {
    std::array<ZodarPlayer, kSeatCount> players;
    players.fill(zodar.Bot(BotDifficulty::Hard));
    int own = match % kSeatCount;
    players[own] = zodar.Bot(BotDifficulty::Easy);
    won += zodar.PlayMatch(settings, players) == own;
  }
  Share beginners(kMatches, won);
  bench::Rows::Print("Zodar: won by a beginner", fmt::format("{:.1f} %", beginners.won * 100), "22 to 28 %",
                     beginners.IsWithin(0.22, 0.28));

  double hour = 3600 / SecondsOfMatch(table, 40);  // in matches
  auto earned = [](const GameModeConfig& at, double won) { return won * at.rewardAmount - at.entryCost; };
  const GameModeConfig* dearest = nullptr;
  for (const GameModeConfig& other : world.tables)
    if (other.modeName != table.modeName && other.entryCost <= world.coins &&
        (!dearest || other.entryCost > dearest->entryCost))
      dearest = &other;
  double most = -earned(*dearest, 0.5) * 3600 / SecondsOfMatch(*dearest, 4);
  double lost = -earned(table, 0.25) * hour;
  bench::Rows::Print("Zodar: lost by each of four equals", fmt::format("{:.0f} coins an hour", lost),
                     fmt::format("< {:.0f}, as at {}", most, dearest->modeName), lost < most);
}

void PrintTables() {
  Headless::Reset();
  World world;
  PrintTricks(world.tables);
  for (const GameModeConfig& table : world.tables)
    if (table.modeName == ZodarGame::ModeName) PrintZodar(world, table);
}

const bench::Rows rows(PrintTables);

}  // namespace
}  // namespace match
