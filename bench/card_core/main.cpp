// The strength and the speed of the bots, one row for each figure: name, figure, aim, met or missed.
#include <fmt/core.h>

#include <atomic>
#include <chrono>
#include <climits>
#include <thread>

#include "bench/Rows.h"
#include "tests/card_core/bots/BotTable.h"

namespace card_core {
namespace {

using SteadyClock = std::chrono::steady_clock;

double SecondsSince(SteadyClock::time_point start) {
  return std::chrono::duration<double>(SteadyClock::now() - start).count();
}

// Without an aim: 0.
void Print(const std::string& name, const std::string& figure, double value, double aim,
           const std::string& aimText) {
  bench::Rows::Print(name, figure, aim > 0 ? aimText : "-", value >= aim);
}

// Each pair of matches is dealt the same cards, with the sides changed. Answers how many of the matches the
// first won.
void PrintStrength(const char* name, BotSeat first, BotSeat second, int matches) {
  std::atomic<int> next = 0;
  std::atomic<int> won = 0;
  std::vector<std::thread> workers;
  for (unsigned i = 0; i < std::max(1u, std::thread::hardware_concurrency()); ++i) {
    workers.emplace_back([&] {
      for (int match = next++; match < matches; match = next++) {
        int firstTeam = match % 2;
        BotSeat team0 = firstTeam == 0 ? first : second;
        BotSeat team1 = firstTeam == 0 ? second : first;
        int32_t seed = match / 2 * 1000 + 1;
        BotTable table("Table_2", {team0, team1, team0, team1}, seed);
        won += table.PlayMatch(seed) == firstTeam;
      }
    });
  }
  for (std::thread& worker : workers) worker.join();
  double share = 100.0 * won / matches;
  Print(fmt::format("{}, {} mirrored Dovi matches", name, matches), fmt::format("{:.1f} % won", share), share,
        50.1, "> 50 %");
}

// Whole rounds on one core, the heuristic in every seat, from worlds dealt beforehand.
void PrintRoundsPerSecond(const char* name, const char* mode, double aim) {
  constexpr int kDeals = 8192;  // too many for the processor to learn by heart
  std::vector<DealtRound> deals;
  for (int32_t seed = 0; seed < kDeals; ++seed) deals.push_back(BotTable(mode, {}, seed).DealRound(0, seed));
  std::vector<CompactRules> rules;
  for (const DealtRound& deal : deals) rules.emplace_back(*deal.rules);
  int rounds = 0;
  int64_t sum = 0;
  auto start = SteadyClock::now();
  while (SecondsSince(start) < 1) {
    for (int i = 0; i < kDeals; ++i, ++rounds) {
      const RoundRecord& record = deals[i].record;
      CompactRound round(rules[i], deals[i].seats, record.hakem, record.trump, rounds);
      round.PlayToEnd();
      sum += round.GetRoundScore(record.winningBid, 0).Team0Delta;
    }
  }
  double perSecond = rounds / SecondsSince(start);
  if (sum == INT64_MAX) return;  // the scores are really made
  Print(fmt::format("{} rounds simulated a second", name), fmt::format("{:.0f}", perSecond), perSecond, aim,
        fmt::format(">= {:.0f}", aim));
}

// Searches for the first lead of a Dovi round until the time is up. Answers how many worlds it tried.
int SearchFor(int milliseconds) {
  BotTable table("Table_2", {}, 1);
  DealtRound dealt = table.DealRound(0, 1);
  std::shared_ptr<const IGameRules> rules = std::move(dealt.rules);
  auto generic = std::make_shared<GenericBotPolicy>(rules, GameModes::CreateBotPolicy("Table_2", rules));
  SearchBotPolicy policy(rules, generic,
                         {.WorldCount = 100'000'000, .LeadWorldFactor = 1, .MaxMilliseconds = milliseconds});
  BotContext context;
  context.TrumpSuit = context.RoundTrump = dealt.record.trump;
  context.Hand = context.Playable = dealt.seats[0].Hand;
  context.Trick.emplace(*rules, context.TrumpSuit);
  context.RandomRange = [random = KnuthRandom(1)](int from, int to) mutable {
    return random.Between(from, to);
  };
  policy.ChooseCard(context);
  return policy.WorldsSearched();
}

void PrintWorldsWithin(int milliseconds) {
  Print(fmt::format("worlds searched for a first lead within {} ms", milliseconds),
        fmt::format("{}", SearchFor(milliseconds)), 0, 0, "");
}

// The middle of many tries, since other programs may take the processor in between.
void PrintLateness() {
  constexpr int kBudget = 10;
  std::array<double, 51> late;
  for (double& milliseconds : late) {
    auto start = SteadyClock::now();
    SearchFor(kBudget);
    milliseconds = SecondsSince(start) * 1000 - kBudget;
  }
  std::ranges::sort(late);
  double middle = late[late.size() / 2];
  bench::Rows::Print("search answers after its time is up", fmt::format("{:.2f} ms", middle), "<= 5 ms",
                     middle <= 5);
}

int Run() {
  PrintRoundsPerSecond("Dovi", "Table_2", 100'000);
  for (const char* mode : {"Coup", "Thunder", "Treasure", "Upside", "Shelem", "Tarneeb"})
    PrintRoundsPerSecond(mode, mode, 0);
  for (int milliseconds : {150, 900, 1500}) PrintWorldsWithin(milliseconds);
  PrintLateness();

  constexpr int kMatches = 2000;
  BotSeat easy = {BotDifficulty::Easy};
  BotSeat medium = {BotDifficulty::Medium};
  BotSeat hard = {BotDifficulty::Hard};
  BotSeat searching = {BotDifficulty::Hard, SearchSettings()};
  PrintStrength("Medium against Easy", medium, easy, kMatches);
  PrintStrength("Hard against Medium", hard, medium, kMatches);
  PrintStrength("Hard with search against Hard", searching, hard, kMatches);
  return 0;
}

}  // namespace
}  // namespace card_core

int main() { return card_core::Run(); }
