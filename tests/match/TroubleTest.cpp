// Matches on bad networks, with players who vanish, sleep and come back. Whatever happens, the match reaches
// its end and every client tells the same story. A seed that fails can be run again alone:
//   match_tests --gtest_filter='*Trouble*' with DOVI_SEED=17; DOVI_MATCHES=1000 plays that many.
#include <cstdlib>

#include "tests/match/MatchTest.h"

namespace match {
namespace {

constexpr const char* kModes[] = {"Table_1", "Coup",   "Upside",  "Treasure",
                                  "Thunder", "Shelem", "Tarneeb", "Zodar"};

int NumberFrom(const char* variable, int fallback) {
  const char* text = std::getenv(variable);
  return text ? std::atoi(text) : fallback;
}

class TroubleTest : public MatchTest {
 protected:
  int Draw(int limit) { return static_cast<int>(trouble() % static_cast<unsigned>(limit)); }

  // One player at a time is in trouble, so that somebody is always there to play for the others.
  void MakeTrouble() {
    int seat = Draw(4);
    if (!table.people[seat] || !sessions[seat] || !relay.clients[seat]->isOnline) return;
    double seconds = 0.5 + Draw(40);
    switch (Draw(6)) {
      case 0:  // the link stands still
        relay.clients[seat]->isOnline = false;
        Advance(seconds / 4);
        relay.clients[seat]->isOnline = true;
        break;
      case 1:  // the link is lost and found
        Leave(seat);
        Advance(seconds);
        relay.clients[seat]->isOnline = true;
        Enter(seat);
        break;
      case 2:  // the app is started anew
        Kill(seat);
        Advance(seconds);
        Return(seat);
        break;
      case 3:  // the player sleeps, and maybe comes back
        plays[seat] = false;
        Advance(seconds * 3);
        plays[seat] = true;
        if (sessions[seat]) sessions[seat]->RequestReturnFromAfk();
        break;
      case 4:  // the app sleeps
        if (sessions[seat]) sessions[seat]->SetEnabled(false);
        Advance(seconds);
        if (sessions[seat]) sessions[seat]->SetEnabled(true);
        break;
      case 5:
        relay.clients[seat]->delay = 0.01 * Draw(60);
        relay.clients[seat]->jitter = 0.01 * Draw(80);
        break;
    }
  }

  // Round by round; whoever came back has told some rounds twice.
  std::map<std::string, std::set<std::string>> Stories() const {
    std::map<std::string, std::set<std::string>> hashes;
    for (int seat = 0; seat < 4; ++seat)
      for (const std::string& report : Reports(seat)) {
        size_t space = report.find(' ');
        hashes[report.substr(0, space)].insert(report.substr(space + 1));
      }
    return hashes;
  }

  std::mt19937 trouble;
};

TEST_F(TroubleTest, EveryMatchEndsTheSameForAll) {
  Log::SetConsole(false);
  int first = NumberFrom("DOVI_SEED", 1), count = NumberFrom("DOVI_MATCHES", first == 1 ? 64 : 1);
  for (int seed = first; seed < first + count; ++seed) {
    SCOPED_TRACE(fmt::format("seed {}", seed));
    Frame::Reset();
    relay = Relay();
    sessions = {};
    plays = {true, true, true, true};
    errors.clear();
    trouble.seed(static_cast<unsigned>(seed));
    random.seed(static_cast<unsigned>(seed));
    frameLength = [&] { return 0.005 + 0.001 * Draw(60); };

    Table setup{.mode = kModes[seed % 8], .seed = seed};
    if (setup.mode == "Shelem") setup.wins = 200;
    for (bool& person : setup.people) person = Draw(4) != 0;
    setup.people[Draw(4)] = true;
    Sit(setup);
    auto isOver = [&] {
      return std::all_of(sessions.begin(), sessions.end(), [](auto& session) {
        return !session || (session->CurrentPhase() == GamePhase::MatchOver && !session->IsCatchingUp());
      });
    };
    while (relay.time < 9000 && !isOver()) {
      Until(isOver, 1 + Draw(30));
      if (!isOver()) MakeTrouble();
    }
    ASSERT_TRUE(isOver()) << "stands still in phase "
                          << NameOf(std::find_if(sessions.begin(), sessions.end(), [](auto& s) { return s; })
                                        ->Get()
                                        ->CurrentPhase());
    auto stories = Stories();
    EXPECT_FALSE(stories.empty());
    for (auto& [round, hashes] : stories) EXPECT_EQ(hashes.size(), 1u) << "round " << round;
    for (const JsonObject& finish : relay.finishes) EXPECT_EQ(finish, relay.finishes[0]);
    EXPECT_THAT(errors, testing::IsEmpty());
    if (HasFailure()) break;
  }
  Log::SetConsole(true);
}

}  // namespace
}  // namespace match
