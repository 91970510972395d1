// The bots of a match: how well each one plays, how long it seems to think, and what it decides.
#pragma once

#include <array>
#include <memory>
#include <string>
#include <vector>

#include "match/BotSearch.h"
#include "platform/Chance.h"

namespace match {

// Keeps no state of the match: each question brings all that the bot may know.
class MatchBots {
 public:
  MatchBots();

  float minDelay = 1, maxDelay = 6;                         // seconds
  BotDifficulty defaultDifficulty = BotDifficulty::Medium;  // where the table says nothing
  bool allowSearch = true;

  // Sets the mode. `rules` must be the match's own object, from which bots read the round's special cards.
  void Play(const std::string& modeName, std::shared_ptr<const IGameRules> rules);
  // Deals out the levels of the active table, the same on every client that gives the same seed.
  void ShareLevels(const std::vector<int>& seats, int32_t seed);
  void SetLevels(BotDifficulty level) { levels.fill(level); }
  BotDifficulty Level(int seat) const { return levels[seat]; }

  double DrawThinkSeconds(float longest);
  int RandomRange(int from, int to);  // below `to`
  BotMove Decide(BotQuestion question) const { return question.PutTo(*policy); }
  // Null for a bot that doesn't search, and where there is only one choice.
  std::shared_ptr<SearchJob> TryStartSearch(const BotQuestion& question, double thinkSeconds);
  int SearchWorldCount(BotDifficulty level) const;

 private:
  friend struct MatchProbe;  // tests

  std::string modeName;
  std::shared_ptr<const IGameRules> rules;
  std::unique_ptr<IBotPolicy> policy;
  std::array<BotDifficulty, kSeatCount> levels{};
  int searchWorlds = 0;             // that the table gives to hard bots
  std::mt19937 random{Chance()()};  // this client's own
  bool searchFailureLogged = false;
};

}  // namespace match
