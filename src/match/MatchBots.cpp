#include "match/MatchBots.h"

#include "card_core/rules/DoviRules.h"
#include "card_core/rules/GameModes.h"
#include "match/TableConfig.h"
#include "platform/Log.h"
#include "platform/Random.h"

namespace match {
namespace {

constexpr int kMaxWorlds = 40;

void Shuffle(std::vector<BotDifficulty>& levels, int32_t seed) {
  KnuthRandom random(seed);
  for (int n = static_cast<int>(levels.size()); n > 1;) {
    int k = random.Below(n--);
    std::swap(levels[k], levels[n]);
  }
}

}  // namespace

MatchBots::MatchBots() { Play("", std::make_shared<DoviRules>()); }

void MatchBots::Play(const std::string& mode, std::shared_ptr<const IGameRules> modeRules) {
  modeName = mode;
  rules = std::move(modeRules);
  policy = GameModes::CreateBotPolicy(modeName, rules);
}

void MatchBots::ShareLevels(const std::vector<int>& seats, int32_t seed) {
  std::vector<BotDifficulty> shares;
  auto mode = TableConfigManager::GetActiveMode();
  searchWorlds = mode && mode->modeName == modeName ? std::clamp(mode->botSearchWorlds, 0, kMaxWorlds) : 0;
  if (mode) {
    shares.insert(shares.end(), std::max(mode->easyBotCount, 0), BotDifficulty::Easy);
    shares.insert(shares.end(), std::max(mode->mediumBotCount, 0), BotDifficulty::Medium);
    shares.insert(shares.end(), std::max(mode->hardBotCount, 0), BotDifficulty::Hard);
  }
  while (shares.size() < 3) shares.push_back(defaultDifficulty);
  Shuffle(shares, seed);
  shares.resize(std::max(shares.size(), seats.size()), defaultDifficulty);
  for (size_t i = 0; i < seats.size(); ++i) levels[seats[i]] = shares[i];
}

double MatchBots::DrawThinkSeconds(float longest) {
  return std::uniform_real_distribution<double>(minDelay, std::max(minDelay, longest))(random);
}

int MatchBots::RandomRange(int from, int to) {
  return to <= from ? from : std::uniform_int_distribution<int>(from, to - 1)(random);
}

int MatchBots::SearchWorldCount(BotDifficulty level) const {
  if (!allowSearch || level != BotDifficulty::Hard || searchWorlds == 0) return 0;
  return IsWeakDevice() ? std::max(1, searchWorlds / 2) : searchWorlds;
}

std::shared_ptr<SearchJob> MatchBots::TryStartSearch(const BotQuestion& question, double thinkSeconds) {
  SearchSettings settings;
  settings.WorldCount = SearchWorldCount(question.Context.Difficulty);
  settings.MaxMilliseconds = GetSearchMilliseconds(thinkSeconds);
  if (settings.WorldCount <= 0 || !question.HasChoice()) return nullptr;
  try {
    return StartSearch(question, modeName, *rules, settings, static_cast<int32_t>(random()));
  } catch (const std::exception& error) {
    if (!std::exchange(searchFailureLogged, true)) Log::Exception(error.what());
    return nullptr;
  }
}

}  // namespace match
