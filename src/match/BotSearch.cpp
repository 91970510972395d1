#include "match/BotSearch.h"

#include <pthread.h>
#include <sys/resource.h>
#include <unistd.h>

#include <thread>

#include "card_core/bots/GenericBotPolicy.h"
#include "card_core/rules/GameModes.h"
#include "match/AuctionSnapshot.h"
#include "match/DoviGameSession.h"
#include "platform/Log.h"
#include "platform/device/DeviceInfo.h"

namespace match {
namespace {

constexpr int kMaxWorlds = 40;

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

void RunSearch(SearchJob& job, SearchDecision decision, BotContext& context,
               const std::optional<AuctionSnapshot>& auction, int kittySize) {
  pthread_setname_np(pthread_self(), "DoviBotSearch");
  setpriority(PRIO_PROCESS, static_cast<id_t>(gettid()), 5);
  SearchBotPolicy& policy = *job.Policy;
  try {
    switch (decision) {
      case SearchDecision::Card: job.Card = policy.ChooseCard(context); break;
      case SearchDecision::Trump: job.Number = ToIndex(policy.ChooseTrump(context)); break;
      case SearchDecision::Bid:
        if (auction) job.Number = policy.ChooseBid(context, *auction);
        break;
      case SearchDecision::Discards: job.Cards = policy.ChooseDiscards(context, kittySize); break;
    }
  } catch (const std::exception&) {  // no answer: the bot decides without
  }
  if (!policy.Error().empty()) {  // only a guess: the mode's own bot decides better
    job.Card = {};
    job.Number.reset();
    job.Cards.clear();
  }
  job.Done.store(true, std::memory_order_release);
}

bool IsWeakDevice() {
  static const bool isWeak = [] {
    DeviceInfo device = ReadDeviceInfo();
    return device.processorCount <= 4 || device.memoryMegabytes < 3000;
  }();
  return isWeak;
}

}  // namespace

int GetSearchMilliseconds(double thinkSeconds) {
  return std::clamp(static_cast<int>(std::lrint(thinkSeconds * 1000)) - 100, 150, 1500);
}

int DoviGameSession::GetSearchWorldCount(int seat) const {
  const auto& mode = CurrentTable->CurrentMode;
  if (!allowSearchBots || botDifficulties[seat] != BotDifficulty::Hard || !mode ||
      mode->botSearchWorlds <= 0 || mode->modeName != activeModeName)
    return 0;
  int worlds = std::min(mode->botSearchWorlds, kMaxWorlds);
  return IsWeakDevice() ? std::max(1, worlds / 2) : worlds;
}

std::shared_ptr<SearchJob> DoviGameSession::TryStartSearch(int seat, SearchDecision decision,
                                                           const CardList& playable, double thinkSeconds) {
  int worlds = GetSearchWorldCount(seat);
  if (worlds <= 0) return nullptr;
  SearchSettings settings;
  settings.WorldCount = worlds;
  settings.MaxMilliseconds = GetSearchMilliseconds(thinkSeconds);

  std::shared_ptr<IGameRules> rules = gameRules->Clone();
  auto context = std::make_shared<BotContext>(CreateBotContext(seat, playable).CopyOnto(*rules));
  auto random = std::make_shared<KnuthRandom>(static_cast<int32_t>(localRandom()));
  context->RandomRange = [random](int from, int to) { return random->Between(from, to); };
  std::optional<AuctionSnapshot> auction;
  if (currentAuction) auction.emplace(*currentAuction);

  auto job = std::make_shared<SearchJob>();
  auto generic =
      std::make_shared<GenericBotPolicy>(*rules, GameModes::CreateBotPolicy(activeModeName, rules));
  job->Policy = std::make_shared<SearchBotPolicy>(rules, std::move(generic), settings);
  static Searches searches;
  try {
    searches.Add(job, std::thread([=, kitty = rules->KittySize()] {
                   RunSearch(*job, decision, *context, auction, kitty);
                 }));
  } catch (const std::system_error& error) {  // no thread to be had
    if (!std::exchange(searchFailureLogged, true)) Log::Exception(error.what());
    return nullptr;
  }
  return job;
}

Routine DoviGameSession::IE_WaitForSearch(std::shared_ptr<SearchJob> job) {
  if (!job) co_return;
  for (int i = 0; i < 8 && !job->Done; ++i) co_await IEWait(0.05);
  if (job->Done) co_return;
  job->Policy->Cancel();
  for (int i = 0; i < 6 && !job->Done; ++i) co_await IEWait(0.05);
}

Card DoviGameSession::TakeSearchCard(const SearchJob* job, const CardList& playable) const {
  return job && job->Done && playable.contains(job->Card) ? job->Card : Card();
}

std::optional<int> DoviGameSession::TakeSearchTrump(const SearchJob* job) const {
  return job && job->Done ? job->Number : std::nullopt;
}

std::optional<int> DoviGameSession::TakeSearchBid(const SearchJob* job) const {
  if (!job || !job->Done || !job->Number || !currentAuction || !currentAuction->IsLegalBid(*job->Number))
    return std::nullopt;
  return job->Number;
}

std::optional<std::string> DoviGameSession::TakeSearchDiscards(const SearchJob* job, int seat) const {
  if (!job || !job->Done) return std::nullopt;
  std::string ids = FormatCardIds(job->Cards);
  return TryParseDiscards(ids, players[seat]) ? std::optional(ids) : std::nullopt;
}

}  // namespace match
