// What a running match costs, and how soon a player who comes back is at the table.
#include "bench/Rows.h"
#include "platform/ui/Headless.h"
#include "tests/match/MatchTable.h"

namespace match {
namespace {

using namespace bench;

void Print(const char* name, const char* unit, double value, double aim) {
  Rows::Print(name, fmt::format("{:.2f} {}", value, unit), fmt::format("< {} {}", aim, unit), value < aim);
}

// Relay, frames and the players' taps included.
void PrintTick() {
  Headless::Reset();
  MatchTable table;
  table.Sit({.mode = "Shelem", .wins = 1165});
  double begun = Now();
  if (!table.UntilAll(GamePhase::MatchOver, 20000)) return;
  double ticks = 0;
  for (auto& session : table.sessions) ticks += session->SimulateTime() / GameSessionBase::kTick;
  Print("A session's tick in a running match", "us", (Now() - begun) / ticks * 1e6, 20);
  Frame::Reset();
}

void PrintReturn() {
  Headless::Reset();
  MatchTable table;
  table.Sit({.mode = "Shelem", .wins = 5000});
  table.Advance(600);
  table.Kill(2);
  table.Advance(40);
  table.Return(2);
  double longest = 0, atTable = 0;
  do {
    double begun = Now();
    table.Step();
    longest = std::max(longest, Now() - begun);
    atTable += std::max(1 / 60.0, Now() - begun);
  } while (atTable < 60 && (table.At(2).IsCatchingUp() || table.At(2).SimulateTime() < table.relay.time - 1));
  Print("Back at the table after ten minutes of a match", "s", atTable, 3);
  Print("The longest frame of that, with three other clients in it", "ms", longest * 1000, 8 + 1);
  Frame::Reset();
}

}  // namespace
}  // namespace match

int main() {
  platform::Log::SetConsole(false);
  match::PrintTick();
  match::PrintReturn();
  bench::Rows::PrintAll();
}
