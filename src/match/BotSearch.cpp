#include "match/BotSearch.h"

#include <pthread.h>
#include <sys/resource.h>
#include <unistd.h>

#include <thread>

#include "card_core/bots/GenericBotPolicy.h"
#include "card_core/rules/GameModes.h"
#include "platform/Random.h"
#include "platform/device/DeviceInfo.h"

namespace match {
namespace {

// Searches that may still run. They outlive their sessions, but not the program.
class Searches {
 public:
  ~Searches() {
    for (auto& [job, thread] : running) job->Policy->Cancel();
    for (auto& [job, thread] : running) thread.join();
  }
  void Add(std::shared_ptr<SearchJob> job, std::thread thread) {
    std::erase_if(running, [](auto& search) {
      if (!search.first->Done) return false;
      search.second.join();
      return true;
    });
    running.emplace_back(std::move(job), std::move(thread));
  }

 private:
  std::vector<std::pair<std::shared_ptr<SearchJob>, std::thread>> running;
};

void RunSearch(SearchJob& job, BotQuestion& question) {
  pthread_setname_np(pthread_self(), "DoviBotSearch");
  setpriority(PRIO_PROCESS, static_cast<id_t>(gettid()), 5);
  try {
    job.Answer = question.PutTo(*job.Policy);
  } catch (const std::exception&) {  // no answer: the bot decides without
  }
  // Only a guess: the mode's own bot decides better.
  if (!job.Policy->Error().empty()) job.Answer.reset();
  job.Done.store(true, std::memory_order_release);
}

}  // namespace

BotMove BotQuestion::PutTo(IBotPolicy& policy) {
  switch (Decision) {
    case SearchDecision::Card: return {.Card = policy.ChooseCard(Context)};
    case SearchDecision::Trump: return {.Number = ToIndex(policy.ChooseTrump(Context))};
    case SearchDecision::Bid: return {.Number = policy.ChooseBid(Context, *Auction)};
    case SearchDecision::Discards: return {.Cards = policy.ChooseDiscards(Context, KittySize)};
  }
  return {};
}

int GetSearchMilliseconds(double thinkSeconds) {
  return std::clamp(static_cast<int>(std::lrint(thinkSeconds * 1000)) - 100, 150, 1500);
}

bool IsWeakDevice() {
  static const bool isWeak = [] {
    DeviceInfo device = ReadDeviceInfo();
    return device.processorCount <= 4 || device.memoryMegabytes < 3000;
  }();
  return isWeak;
}

std::shared_ptr<SearchJob> StartSearch(const BotQuestion& question, const std::string& modeName,
                                       const IGameRules& rules, const SearchSettings& settings,
                                       int32_t seed) {
  std::shared_ptr<IGameRules> copy = rules.Clone();
  auto own = std::make_shared<BotQuestion>(question);
  own->Context = question.Context.CopyOnto(*copy);
  auto random = std::make_shared<KnuthRandom>(seed);
  own->Context.RandomRange = [random](int from, int to) { return random->Between(from, to); };

  auto job = std::make_shared<SearchJob>();
  auto generic = std::make_shared<GenericBotPolicy>(copy, GameModes::CreateBotPolicy(modeName, copy));
  job->Policy = std::make_shared<SearchBotPolicy>(copy, std::move(generic), settings);
  static Searches searches;
  searches.Add(job, std::thread([job, own] { RunSearch(*job, *own); }));
  return {job.get(), [job](SearchJob*) { job->Policy->Cancel(); }};
}

}  // namespace match
