// Matches on bad networks, with players who vanish, sleep and come back, and some who send nonsense. Whatever
// happens, the match reaches its end and every client tells the same story. A seed that fails can be run
// again alone:
//   DOVI_SEED=17 match_tests --gtest_filter='*Trouble*'; with DOVI_MATCHES=1000 it plays that many.
#include <cstdlib>

#include "tests/card_core/Modes.h"
#include "tests/match/MatchTest.h"

namespace match {
namespace {

int NumberFrom(const char* variable, int fallback) {
  const char* text = std::getenv(variable);
  return text ? std::atoi(text) : fallback;
}

class TroubleTest : public MatchTest {
 protected:
  struct Trouble {
    double until = 0;
    std::function<void()> end;
  };

  int Draw(int limit) { return static_cast<int>(dice() % static_cast<unsigned>(limit)); }

  void Begin(int seat) {
    if (!table.people[seat] || troubles[seat].end || !sessions[seat]) return;
    double seconds = 0.3 + Draw(50);
    Relay::Client& link = *relay.clients[seat];
    std::function<void()> end;
    switch (Draw(8)) {
      case 0:  // the link stands still
        seconds /= 5;
        link.isOnline = false;
        end = [&] { link.isOnline = true; };
        break;
      case 1:  // the link is lost and found
        Leave(seat);
        end = [this, seat] {
          relay.clients[seat]->isOnline = true;
          Enter(seat);
        };
        break;
      case 2:  // the app is started anew
        Kill(seat);
        end = [this, seat] { Return(seat); };
        break;
      case 3:  // the player sleeps
        seconds *= 2;
        plays[seat] = false;
        end = [this, seat] {
          plays[seat] = true;
          sessions[seat]->RequestReturnFromAfk();
        };
        break;
      case 4:  // the app sleeps, and the server doesn't know
        sessions[seat]->SetEnabled(false);
        end = [this, seat] { sessions[seat]->SetEnabled(true); };
        break;
      case 5:
        link.delay = 0.01 * Draw(60);
        link.jitter = 0.01 * Draw(80);
        return;
      case 6: return SendNonsense(seat);
      case 7:  // what the client sends never arrives
        isUnheard[seat] = true;
        end = [this, seat] { isUnheard[seat] = false; };
        break;
    }
    troubles[seat] = {relay.time + seconds, std::move(end)};
  }

  void SendNonsense(int seat) {
    static constexpr const char* kCalls[] = {"Net_PlaceBid",     "Net_ChooseTrump",   "Net_PlayCard",
                                             "Net_ReDeal",       "Net_ZodarPlay",     "Net_PlayerSuspended",
                                             "Net_DiscardKitty", "Net_ForceGiveUp",   "Giveup",
                                             "Net_ThrowItem",    "Net_ZodarCallLiar", "Net_SendQuickChat"};
    for (int i = Draw(30); i > 0; --i) {
      Arguments arguments;
      for (int k = Draw(6); k > 0; --k) {
        int number = Draw(60) - 4;
        if (Draw(6) == 0)
          arguments.emplace_back(number > 20);
        else if (Draw(6) == 0)
          arguments.emplace_back(fmt::format("{},{}", number, Draw(52)));
        else
          arguments.emplace_back(number % (Draw(2) ? 4 : 60));
      }
      relay.Forge(seat + 1, kCalls[Draw(std::size(kCalls))], arguments);
    }
  }

  void EndTroubles() {
    for (Trouble& trouble : troubles)
      if (trouble.end && relay.time >= trouble.until) std::exchange(trouble.end, nullptr)();
  }

  bool IsOver() const {
    bool everybodyGaveUp = true;
    for (int seat = 0; seat < 4; ++seat) {
      if (troubles[seat].end) return false;
      if (sessions[seat] && !sessions[seat]->HasGivenUp(seat)) everybodyGaveUp = false;
    }
    return everybodyGaveUp || std::all_of(sessions.begin(), sessions.end(), [](auto& session) {
             return !session || (session->CurrentPhase() == GamePhase::MatchOver && !session->IsCatchingUp());
           });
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

  std::string Where() const {
    std::string where;
    for (auto& s : sessions)
      if (s)
        where +=
            fmt::format(" [{} turn {} of {}]", NameOf(s->CurrentPhase()), s->CurrentTurnIndex(), s->Time());
    return where;
  }

  void PlayInTrouble(int seed) {
    Frame::Reset();
    relay = Relay();
    sessions = {};
    troubles = {};
    isUnheard = {};
    relay.swallow = [this](int player, int32_t) { return isUnheard[player - 1]; };
    plays = {true, true, true, true};
    dice.seed(static_cast<unsigned>(seed));
    random.seed(static_cast<unsigned>(seed));
    frameLength = [&] { return 0.005 + 0.001 * Draw(60); };
    prepare = [&](DoviGameSession& s) { MatchProbe{s}.LocalRandom().seed(static_cast<unsigned>(seed)); };

    static const std::vector<std::string> modes = AllModes();
    Table setup{.mode = modes[static_cast<size_t>(seed) % modes.size()], .seed = seed};
    if (setup.mode == "Shelem") setup.wins = 200;
    for (bool& person : setup.people) person = Draw(4) != 0;
    setup.people[Draw(4)] = true;
    Sit(setup);
    bool hasEnded = false;
    while (relay.time < 20000 && !IsOver()) {
      Advance(0.1 + 0.1 * Draw(40));
      EndTroubles();
      for (auto& session : sessions) hasEnded |= session && session->CurrentPhase() == GamePhase::MatchOver;
      if (!hasEnded && Draw(3) == 0) Begin(Draw(4));
    }
    ASSERT_TRUE(IsOver()) << Where();
    auto stories = Stories();
    for (auto& [round, hashes] : stories) EXPECT_EQ(hashes.size(), 1u) << "round " << round;
    for (const JsonObject& finish : relay.finishes) EXPECT_EQ(finish, relay.finishes[0]);
    rounds += stories.size();
  }

  std::array<Trouble, 4> troubles;
  std::array<bool, 4> isUnheard{};
  std::mt19937 dice;
  size_t rounds = 0;
};

TEST_F(TroubleTest, EveryMatchEndsTheSameForAll) {
  int first = NumberFrom("DOVI_SEED", 1), count = NumberFrom("DOVI_MATCHES", first == 1 ? 64 : 1);
  Log::SetConsole(false);
  for (int seed = first; seed < first + count && !HasFailure(); ++seed) {
    SCOPED_TRACE(fmt::format("seed {}", seed));
    PlayInTrouble(seed);
  }
  Log::SetConsole(true);
  EXPECT_GE(rounds, static_cast<size_t>(count) / 2);
}

}  // namespace
}  // namespace match
